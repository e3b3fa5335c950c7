// A data folder of the test's own, gone when the test is over. It lies in memory where there is some, so that nobody
// who saves thousands of times has to wait for a disk.
#pragma once

#include <filesystem>

#include <stdlib.h>

#include "engine/services/Services.h"

namespace Engine {

struct TempFolder {
  TempFolder() {
    std::string pattern =
        std::filesystem::exists("/dev/shm") ? "/dev/shm/doduva-test-XXXXXX" : "/tmp/doduva-test-XXXXXX";
    path = mkdtemp(pattern.data());
    Files::SetDataFolder(path);
    Preferences::Reload();
  }
  ~TempFolder() { std::filesystem::remove_all(path); }
  TempFolder(const TempFolder&) = delete;
  std::string path;
};

}  // namespace Engine
