// The files of the progress record. Each holds 4 random bytes and the record as JSON, scrambled with them.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Doduva {

class PlayData;

class PlayDataFile {
 public:
  static std::string Path();        // "tnplaydata" in the app's folder
  static std::string BackupPath();  // the same bytes again

  static std::string Pack(const PlayData& data);
  static PlayData Unpack(std::string_view bytes);  // throws std::runtime_error

  // Replaces the file in one step; the old one stays when that fails. Throws std::runtime_error.
  static void Write(const std::string& path, std::string_view bytes);
  // Nothing when there is no record. A file that can't be read is logged and kept beside, where no save replaces it.
  static std::optional<PlayData> TryRead(const std::string& path);
  static std::map<std::string, PlayData> ReadKept();  // those that can be read after all, by their paths
  static void Delete();
};

}  // namespace Doduva
