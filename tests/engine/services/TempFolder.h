// A data folder of the test's own, gone when the test is over.
#pragma once

#include <filesystem>

#include <stdlib.h>

#include "engine/services/Services.h"

namespace Engine {

struct TempFolder {
  TempFolder() {
    char pattern[] = "/tmp/engine-test-XXXXXX";
    path = mkdtemp(pattern);
    Files::SetDataFolder(path);
    Preferences::Reload();
  }
  ~TempFolder() { std::filesystem::remove_all(path); }
  std::string path;
};

}  // namespace Engine
