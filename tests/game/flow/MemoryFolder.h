// A data folder in memory where there is one: these tests save thousands of times, and no device has to be waited for.
#pragma once

#include <filesystem>

#include <stdlib.h>

#include "engine/services/Services.h"

namespace Doduva {

struct MemoryFolder {
  MemoryFolder() {
    std::string pattern = std::filesystem::exists("/dev/shm") ? "/dev/shm/doduva-test-XXXXXX" : "/tmp/doduva-test-XXXXXX";
    path = mkdtemp(pattern.data());
    Engine::Files::SetDataFolder(path);
    Engine::Preferences::Reload();
  }
  ~MemoryFolder() { std::filesystem::remove_all(path); }
  MemoryFolder(const MemoryFolder&) = delete;
  std::string path;
};

}  // namespace Doduva
