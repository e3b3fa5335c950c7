// Writes files beside the game, one after another in the order asked for. Each is replaced whole or not at all.
#pragma once

#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "game/services/util/SimpleThreadPool.h"

namespace Pelko {

// All of it is for the main thread, which is also told what became of each file.
class FileWriter {
 public:
  using Saved = std::function<void(const std::exception* error)>;  // null: it is written
  using Loaded = std::function<void(const std::optional<std::string>& bytes, const std::exception* error)>;

  FileWriter() = default;
  ~FileWriter();  // writes what is left, and tells
  FileWriter(const FileWriter&) = delete;

  void SaveAsync(std::string path, std::string bytes, Saved onComplete = {});
  static void LoadBinaryAsync(std::string path, Loaded onComplete);

 private:
  struct Item {
    std::string path, bytes;
    Saved onComplete;
    std::optional<bool> written;  // unset: still to be tried

    void Write();
    void Tell() const;
  };
  void Process();  // begins with the first of the queue
  void Finish();

  std::deque<Item> queue_;
  bool busy_ = false;
  std::shared_ptr<bool> life_ = std::make_shared<bool>();  // gone when the writer is
  SimpleThreadPool disk_{1};
};

}  // namespace Pelko
