/*
 * Turns the progress record into scrambled bytes and back, and looks after the files that hold
 * them. Pack and Unpack are each other's reverse: 4 random bytes stand in front and are mixed into
 * the fixed key that covers the JSON. TryRead moves a file it can't decode out of the way,
 * ReadKept tries such files once more, and Delete removes them along with the current ones.
 */
#include "game/flow/save/PlayDataFile.h"

#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/services/Json.h"
#include "engine/services/Services.h"
#include "game/flow/save/PlayData.h"

namespace Doduva {

namespace {
constexpr std::size_t RandomCount = 4;
// A format, no secret: stored files rely on these bytes.
constexpr std::string_view ScrambleKey = "\x5d\x2e\xb7\x91\x0c\xe4\x38\x6a\xf3\x47\x9b\x15\xd8\x62\xae\x71";
static_assert(ScrambleKey.size() == 16);

// The key repeats over the data, so with 16 key bytes data byte 16 meets key byte 0 again.
// Applying the same key twice gives the data back, which lets Pack and Unpack share this. The key
// must not be empty, as its size is the divisor.
std::string Xor(std::string_view data, std::string_view key) {
  std::string result(data);
  for (std::size_t i = 0; i < result.size(); ++i) result[i] = static_cast<char>(result[i] ^ key[i % key.size()]);
  return result;
}

std::string TempPath(const std::string& path) { return path + ".tmp"; }  // left by a save that was interrupted
}  // namespace

std::string PlayDataFile::Path() { return Files::DataFolder() + "/tnplaydata"; }
std::string PlayDataFile::BackupPath() { return Path() + ".bak"; }

std::string PlayDataFile::Pack(const PlayData& data) {
  const std::string random = Crypto::RandomBytes(RandomCount);
  // The random bytes go in front unscrambled, because Unpack needs them to rebuild the key before
  // it can read anything else.
  return random + Xor(Json::ToText(data), Xor(ScrambleKey, random));
}

PlayData PlayDataFile::Unpack(std::string_view bytes) {
  // Exactly 4 bytes is refused too: that is the random part with no JSON behind it.
  if (bytes.size() <= RandomCount) throw std::runtime_error("is too short");
  PlayData data;
  Json::FromText(Xor(bytes.substr(RandomCount), Xor(ScrambleKey, bytes.substr(0, RandomCount))), data);
  return data;
}

void PlayDataFile::Write(const std::string& path, std::string_view bytes) {
  Files::CreateFolder(Files::DataFolder());  // somebody may have cleared it away
  if (!Files::Replace(path, bytes)) throw std::runtime_error(fmt::format("{} can't be written", path));
}

std::optional<PlayData> PlayDataFile::TryRead(const std::string& path) {
  if (!Files::Exists(path)) return std::nullopt;
  try {
    const std::optional<std::string> bytes = Files::Read(path);
    if (!bytes) throw std::runtime_error("the device refuses");
    // So short a file counts as no record: it is neither logged nor put aside, unlike one whose
    // JSON fails in Unpack.
    if (bytes->size() <= RandomCount) return std::nullopt;
    return Unpack(*bytes);
  } catch (const std::exception& problem) {
    Log::Exception(std::runtime_error(fmt::format("{} can't be read: {}", path, problem.what())));
    Files::PutAside(path);
    return std::nullopt;
  }
}

std::map<std::string, PlayData> PlayDataFile::ReadKept() {
  std::map<std::string, PlayData> kept;
  for (const std::string& path : Files::AllPutAside(Path())) {
    try {
      // A file that can't be read becomes an empty text here, which Unpack refuses as too short,
      // so it is skipped like a broken one.
      kept.emplace(path, Unpack(Files::Read(path).value_or("")));
    } catch (const std::exception&) {  // told when it was put aside
    }
  }
  return kept;
}

void PlayDataFile::Delete() {
  std::vector<std::string> files = Files::AllPutAside(Path());
  // Adds four fixed names to those put aside: the record, its backup and a ".tmp" of each.
  for (const std::string& path : {Path(), BackupPath()}) files.insert(files.end(), {path, TempPath(path)});
  for (const std::string& file : files)
    if (Files::Exists(file) && !Files::Delete(file)) Log::Error(fmt::format("{} can't be deleted", file));
}

}  // namespace Doduva
