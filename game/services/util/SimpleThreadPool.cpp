/*
 * Runs queued jobs on a fixed set of threads, each looping in TryExecute until the pool is ending
 * and the queue is empty. One mutex guards the queue, the count and the ending flag. The count
 * covers running jobs as well as queued ones, so Wait can't return while one still runs.
 */
#include "game/services/util/SimpleThreadPool.h"

#include <stdexcept>

#include <sys/resource.h>
#include <unistd.h>

#include "engine/core/World.h"

namespace Pelko {

SimpleThreadPool::SimpleThreadPool(int threadCount) {
  if (threadCount < 1) throw std::invalid_argument("a thread pool needs a thread");
  for (int i = 0; i < threadCount; ++i) threads_.emplace_back([this] { ThreadFunc(); });
}

void SimpleThreadPool::AddJob(Job job) {
  if (!job) throw std::invalid_argument("a thread pool can't run an empty job");
  {
    const std::lock_guard guard(lock_);
    if (ending_) throw std::logic_error("the thread pool takes no more jobs");
    queue_.push_back(std::move(job));
    ++unfinished_;
  }
  jobAdded_.notify_one();
}

void SimpleThreadPool::Wait() {
  std::unique_lock guard(lock_);
  jobsDone_.wait(guard, [this] { return unfinished_ == 0; });
}

int SimpleThreadPool::CountWaiting() const {
  const std::lock_guard guard(lock_);
  return unfinished_;
}

void SimpleThreadPool::Dispose() {
  {
    const std::lock_guard guard(lock_);
    // Set under the lock, or a thread between its check and its sleep could miss the wake-up.
    ending_ = true;
  }
  jobAdded_.notify_all();
  for (std::thread& thread : threads_) thread.join();
  // A second call, such as the destructor's, then finds nothing to join.
  threads_.clear();
}

void SimpleThreadPool::ThreadFunc() {
  constexpr int belowNormal = 5;
  // On Linux a thread's id makes this count for that thread alone.
  setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), belowNormal);
  while (TryExecute()) {
  }
}

bool SimpleThreadPool::TryExecute() {
  Job job;
  {
    std::unique_lock guard(lock_);
    jobAdded_.wait(guard, [this] { return ending_ || !queue_.empty(); });
    // Awake with an empty queue means ending; jobs still queued run first.
    if (queue_.empty()) return false;
    job = std::move(queue_.front());
    queue_.pop_front();
  }
  // Run without the lock, so other threads can take jobs meanwhile and a job may add more.
  World::Guarded(nullptr, job);
  job = nullptr;  // what it holds goes before anybody who waits goes on
  const std::lock_guard guard(lock_);
  if (--unfinished_ == 0) jobsDone_.notify_all();
  return true;
}

}  // namespace Pelko
