/*
 * Turns relative paths into full ones below the folder of saved data.
 */
#include "game/services/util/SaveDataPathUtil.h"

#include <filesystem>
#include <stdexcept>

#include "engine/services/Services.h"

namespace Pelko {

std::string SaveDataPathUtil::GetFolderPath() { return Files::DataFolder(); }

std::string SaveDataPathUtil::MakeFullPath(const std::string& relativePath) {
  const std::filesystem::path path = relativePath;
  // Whole path elements are compared: "a/../b" is refused although it would stay inside, while
  // "a..b" passes.
  if (path.is_absolute() || std::find(path.begin(), path.end(), "..") != path.end())
    throw std::invalid_argument("not a path below the folder of saved data: " + relativePath);
  return GetFolderPath() / path;
}

}  // namespace Pelko
