#include <limits>

#include <nlohmann/json.hpp>

#include "engine/core/Log.h"
#include "engine/services/Services.h"

namespace Engine {
namespace {

using Json = nlohmann::ordered_json;

struct Store {
  Json values = Json::object();
  bool inTheWay = false;  // an unreadable file still stands where the next one goes
};

std::string StorePath() { return Files::DataFolder() + "/preferences.json"; }

// Under a name of its own: an earlier one may be there too.
bool PutUnreadableAside() {
  std::string kept;
  for (int i = 1; kept.empty() || Files::Exists(kept); ++i)
    kept = fmt::format("{}/preferences.unreadable-{}.json", Files::DataFolder(), i);
  if (!Files::Move(StorePath(), kept)) {
    Log::Error(fmt::format("Preferences: \"{}\" is unreadable and can't be moved away; nothing is saved", StorePath()));
    return false;
  }
  Log::Warning(fmt::format("Preferences: the store was unreadable and is kept as \"{}\"", kept));
  return true;
}

Store Load() {
  Store store;
  if (!Files::Exists(StorePath())) return store;
  const std::optional<std::string> text = Files::Read(StorePath());
  Json read = text ? Json::parse(*text, nullptr, false) : Json();
  if (read.is_object()) store.values = std::move(read);
  else store.inTheWay = !PutUnreadableAside();
  return store;
}

Store& Current() {
  static Store store = Load();
  return store;
}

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
  if (store.inTheWay && !PutUnreadableAside()) return false;
  store.inTheWay = false;
  return Files::Replace(StorePath(), store.values.dump(2, ' ', false, Json::error_handler_t::replace) + "\n");
}

void Preferences::Reload() { Current() = Load(); }

}  // namespace Engine
