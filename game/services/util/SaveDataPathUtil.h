// Where saved files go.
#pragma once

#include <string>

#include "game/services/Names.h"

namespace Pelko {

class SaveDataPathUtil {
 public:
  static std::string GetFolderPath();
  static std::string MakeFullPath(const std::string& relativePath);  // throws when that would lead out of the folder
};

}  // namespace Pelko
