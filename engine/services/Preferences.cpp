/*
 * Keeps small values as one JSON object in memory, backed by preferences.json in the data folder.
 * The first access loads it; getters and setters then work in memory, and changes reach the disk
 * through Save. A file that makes no sense is renamed, and each later load tries the renamed ones
 * again and merges those that can be read.
 */
#include <limits>

#include "engine/core/JsonFields.h"
#include "engine/core/Log.h"
#include "engine/services/Services.h"

namespace Engine {
namespace {

using Json = JsonValue;

struct Store {
  Json values = Json::object();
  bool inTheWay = false;  // an unreadable file still stands where the next one goes
};

std::string StorePath() { return Files::DataFolder() + "/preferences.json"; }

bool PutUnreadableAside() {
  const std::optional<std::string> kept = Files::PutAside(StorePath());
  if (kept)
    Log::Warning(fmt::format("Preferences: the store was unreadable and is kept as \"{}\"", *kept));
  else
    Log::Error(fmt::format("Preferences: \"{}\" is unreadable and can't be moved away; nothing is saved", StorePath()));
  return kept.has_value();
}

Json ReadStore(const std::string& path) {  // null when it makes no sense
  try {
    Json read = ParseJson(Files::Read(path).value_or(""));
    // Only an object can hold keys, so a list or a number at the top counts as unreadable too.
    return read.is_object() ? read : Json();
  } catch (const std::runtime_error&) {
    return {};
  }
}

bool Write(const Json& values) {
  // Bytes that aren't valid UTF-8 are replaced; by default dump would throw on them.
  return Files::Replace(StorePath(), values.dump(2, ' ', false, Json::error_handler_t::replace) + "\n");
}

Store Load() {
  Store store;
  if (Files::Exists(StorePath())) {
    Json read = ReadStore(StorePath());
    if (read.is_object())
      store.values = std::move(read);
    else
      store.inTheWay = !PutUnreadableAside();
  }
  for (const std::string& kept : Files::AllPutAside(StorePath())) {  // what the device refused for a while
    const Json back = ReadStore(kept);
    if (!back.is_object()) continue;
    // Kept values win over those of the same key: {"a":1} updated with {"a":2,"b":3} gives a=2 and
    // b=3.
    store.values.update(back);
    // The kept file goes only once the merged store is on disk, so its values always lie in at
    // least one file.
    if (!store.inTheWay && Write(store.values)) Files::Delete(kept);
  }
  return store;
}

// Loaded at the first use, so the data folder should be set before; after a later change Reload is
// needed.
Store& Current() {
  static Store store = Load();
  return store;
}

// The pointer leads into the store: use it at once, before a value is deleted or the store
// reloaded.
const Json* Find(std::string_view key) {
  const auto found = Current().values.find(key);
  return found == Current().values.end() ? nullptr : &*found;
}

}  // namespace

bool Preferences::Has(std::string_view key) { return Find(key) != nullptr; }

int Preferences::GetInt(std::string_view key, int fallback) {
  const Json* value = Find(key);
  if (!value || !value->is_number_integer()) return fallback;
  const auto number = value->get<std::int64_t>();
  // 3000000000 changes when narrowed to int, so it gives the fallback rather than a wrong number.
  return number == static_cast<int>(number) ? static_cast<int>(number) : fallback;
}

void Preferences::SetInt(std::string_view key, int value) { Current().values[std::string(key)] = value; }

std::string Preferences::GetString(std::string_view key, std::string_view fallback) {
  const Json* value = Find(key);
  return value && value->is_string() ? value->get<std::string>() : std::string(fallback);
}

void Preferences::SetString(std::string_view key, std::string_view value) {
  Current().values[std::string(key)] = std::string(value);
}

void Preferences::Delete(std::string_view key) { Current().values.erase(std::string(key)); }

bool Preferences::Save() {
  Store& store = Current();
  // Each save tries again to move the unreadable file. Until that works nothing is written, as the
  // rename would destroy it.
  if (store.inTheWay && !PutUnreadableAside()) return false;
  store.inTheWay = false;
  return Write(store.values);
}

// Changes that weren't saved are lost.
void Preferences::Reload() { Current() = Load(); }

void Preferences::ForgetKept() {
  for (const std::string& kept : Files::AllPutAside(StorePath())) Files::Delete(kept);
}

}  // namespace Engine
