/*
 * Keeps a queue on the main thread and has its front written on a disk thread. Process hands the
 * front over, the job writes it and posts Finish back, and Finish pops it, tells the caller and
 * starts the next. life_ shows posted calls whether the writer still exists.
 */
#include "game/services/util/FileWriter.h"

#include <stdexcept>

#include "engine/core/World.h"
#include "engine/services/Services.h"

namespace Pelko {

void FileWriter::Item::Write() {
  // What the disk job has already tried isn't tried again by the destructor.
  if (!written) written = Files::Replace(path, bytes);
}

void FileWriter::Item::Tell() const {
  if (!onComplete) return;
  const std::runtime_error error("can't write " + path);
  World::Guarded(nullptr, [&] { onComplete(*written ? nullptr : &error); });
}

FileWriter::~FileWriter() {
  // Comes before the queue is touched, since a job may hold a reference to the front. Callbacks
  // below may save more: busy_ is still true, so this loop writes that too.
  disk_.Dispose();
  life_.reset();
  while (!queue_.empty()) {
    Item item = std::move(queue_.front());
    queue_.pop_front();
    item.Write();
    item.Tell();
  }
}

void FileWriter::SaveAsync(std::string path, std::string bytes, Saved onComplete) {
  queue_.push_back({std::move(path), std::move(bytes), std::move(onComplete), {}});
  if (!busy_) Process();
}

void FileWriter::Process() {
  busy_ = true;
  // The reference outlasts further saves, since push_back on a deque moves no elements.
  disk_.AddJob([this, &item = queue_.front(), life = std::weak_ptr(life_)] {
    item.Write();
    World::OnMainThread([this, life] {
      if (!life.expired()) Finish();
    });
  });
}

void FileWriter::Finish() {
  // Taken out before telling, as the callback may destroy the writer. busy_ stays true meanwhile,
  // so a save from there only queues.
  const Item item = std::move(queue_.front());
  queue_.pop_front();
  const std::weak_ptr life = life_;
  item.Tell();
  if (life.expired()) return;  // whoever was told has ended the writer
  busy_ = false;
  if (!queue_.empty()) Process();
}

void FileWriter::LoadBinaryAsync(std::string path, Loaded onComplete) {
  static SimpleThreadPool disk(1);
  disk.AddJob([path = std::move(path), onComplete = std::move(onComplete)] {
    // The captures are evaluated on the disk thread, so the reading happens there and only the
    // callback runs on the main thread.
    World::OnMainThread([path, onComplete, bytes = Files::Read(path), isThere = Files::Exists(path)] {
      const std::runtime_error error((isThere ? "can't read " : "there is no ") + path);
      onComplete(bytes, bytes ? nullptr : &error);
    });
  });
}

}  // namespace Pelko
