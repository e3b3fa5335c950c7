// Threads that run jobs beside the game, at less than its priority. Jobs start in the order in which they were added.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "game/services/Names.h"

namespace Pelko {

class SimpleThreadPool {
 public:
  using Job = std::function<void()>;  // what it throws is logged

  explicit SimpleThreadPool(int threadCount);
  ~SimpleThreadPool() { Dispose(); }
  SimpleThreadPool(const SimpleThreadPool&) = delete;

  void AddJob(Job job);
  void Wait();               // until every job has finished; not for a job to call
  int CountWaiting() const;  // jobs that haven't finished
  void Dispose();            // runs what is left and ends the threads; no job is taken after that

 private:
  void ThreadFunc();
  bool TryExecute();  // false when there is nothing left to wait for

  mutable std::mutex lock_;
  std::condition_variable jobAdded_, jobsDone_;
  std::deque<Job> queue_;
  int unfinished_ = 0;
  bool ending_ = false;
  std::vector<std::thread> threads_;
};

}  // namespace Pelko
