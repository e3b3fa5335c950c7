/*
 * Finds packaged files under a root, turns them into shared assets or template trees, and keeps
 * them until they are released. A load looks in the cache, then among the files known to be
 * broken, then on disk; Fill lets the asset read itself, which may load others on the way. State
 * carries the cache, the stack of half-read assets and the function that problems are told to.
 * Work given to Beside runs on other threads and is finished when the outermost load ends. State
 * has no lock, so everything but that work belongs on one thread.
 */
#include "engine/core/Assets.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <map>
#include <set>

#include "engine/core/Alike.h"
#include "engine/core/Copier.h"
#include "engine/core/JsonFields.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"
#include "engine/core/Templates.h"

namespace Engine {

namespace {
namespace fs = std::filesystem;

struct KeptAsset {
  std::shared_ptr<Asset> asset;
  bool byCode = false;
  int unused = 0;  // calls of ReleaseUnused in a row
  // The cache's own shared_ptr counts as one, so 1 means that nobody else holds it.
  bool IsUsed() const { return byCode || asset.use_count() > 1; }
};
struct KeptTemplate {
  SceneObject* top = nullptr;
  int unused = 0;
  bool IsUsed() const { return Copier::OuterReferences(*top) > 0; }
};
struct State {
  std::string root = Assets::ShippedRoot();
  std::map<std::string, std::vector<KeptAsset>, std::less<>> assets;  // by path; one for each class
  std::map<std::string, KeptTemplate, std::less<>> templates;
  std::vector<SceneObject*> loose;  // from texts and other files
  std::set<std::string> broken;     // files told of
  std::map<std::string, AssetType*, std::less<>> types;
  const std::function<void(const std::string&)>* tell = nullptr;  // of what is read now
  std::vector<std::shared_ptr<Asset>> reading;                    // those that are half read, the innermost last

  struct Work {
    std::shared_ptr<Asset> of;
    std::function<void(const std::string&)> tell;
    std::future<void> end;
  };
  std::vector<Work> beside;
  int depth = 0;  // of loads within loads
};
// Made on first use, since registrations reach it during static initialization in whatever order,
// and never deleted, so it still stands while other statics are destroyed at exit.
State& Its() {
  static State& state = *new State;
  return state;
}

std::string FileOf(std::string_view path) { return fmt::format("{}/{}", Its().root, path); }

std::optional<std::string> ReadFile(const std::string& file) {
  std::error_code error;
  if (!fs::is_regular_file(file, error)) return std::nullopt;
  std::string text(fs::file_size(file, error), '\0');
  std::ifstream stream(file, std::ios::binary);
  stream.read(text.data(), static_cast<std::streamsize>(text.size()));
  // Cut to what was really read, in case the file gave fewer bytes than its size said.
  text.resize(static_cast<std::size_t>(stream.gcount()));
  return text;
}

// get waits for the work and throws again here what it threw on its own thread, so the telling is
// done by the thread that loads.
void Finish(State::Work work) {
  try {
    work.end.get();
  } catch (const std::exception& exception) {
    work.tell(exception.what());
  }
}

// As long as one of them lives, work that runs beside needn't be done.
struct Loading {
  Loading() { ++Its().depth; }
  ~Loading() {
    // A nested load leaves its work running, so that it overlaps with the reading of the rest; the
    // outermost one waits for all that is left.
    if (--Its().depth > 0) return;
    for (State::Work& work : std::exchange(Its().beside, {})) Finish(std::move(work));
  }
  Loading(const Loading&) = delete;
};

// Lets it read its bytes; false after telling what was thrown.
bool Fill(const std::shared_ptr<Asset>& asset, std::string_view bytes,
          const std::function<void(const std::string&)>& tell) {
  // Puts both back on every way out, a throw included, so the outer asset has its own tell again
  // when a nested load ends.
  struct Reading {
    const std::function<void(const std::string&)>* outerTell;
    ~Reading() {
      Its().tell = outerTell;
      Its().reading.pop_back();
    }
  } const now{std::exchange(Its().tell, &tell)};
  Its().reading.push_back(asset);
  try {
    asset->Read(bytes);
    asset->OnLoaded();
    return true;
  } catch (const std::exception& exception) {
    tell(exception.what());
    return false;
  }
}

void TellTo(const std::function<void(const std::string&)>* tell, const std::string& problem) {
  if (tell)
    (*tell)(problem);
  else
    Log::Error(problem);
}

// Writes the asset out just to see the names of its fields: a class with a field of its own called
// base keeps that word for itself.
bool HasField(Asset& asset, const char* name) {
  JsonWriter fields;
  asset.type->visit(asset, fields);
  return fields.Record().contains(name);
}

void ReadRecord(Asset& asset, const JsonValue& record, std::vector<std::string>& bases);

// Reads the base's record into the same asset; no second one is made. bases is the chain so far,
// beginning with the asset's own path: if A builds on B and B on A, it holds A and B when A comes
// up again, which is told and ends the chain.
void ReadBase(Asset& asset, const std::string& path, std::vector<std::string>& bases) {
  const auto text = ReadFile(FileOf(path + asset.type->extension));
  if (!text) return TellProblem(fmt::format("base: there is no {}", path));
  if (std::find(bases.begin(), bases.end(), path) != bases.end())
    return TellProblem(fmt::format("base: {} would contain itself", path));
  bases.push_back(path);
  // A base that can't be parsed or doesn't fit is only told; the asset goes on with its own
  // fields.
  try {
    ReadRecord(asset, ParseJson(*text, TellProblem), bases);
  } catch (const std::runtime_error& error) {
    TellProblem(fmt::format("base {}: {}", path, error.what()));
  }
}

void ReadRecord(Asset& asset, const JsonValue& record, std::vector<std::string>& bases) {
  // A record that stands inside tells this one, which is no longer the innermost then.
  JsonReader reader(record, [tell = Its().tell](const std::string& field, const std::string& problem) {
    TellTo(tell, field.empty() ? problem : field + ": " + problem);
  });
  const JsonValue* base =
      record.is_object() && record.contains("base") && !HasField(asset, "base") ? reader.Take("base") : nullptr;
  // The base comes first, so that this record's own fields are set later and win. In a chain the
  // farthest base is applied first.
  if (base) ReadBase(asset, base->is_string() ? base->get<std::string>() : base->dump(), bases);
  reader.Field("name", asset.name);
  asset.type->visit(asset, reader);
  // For the asset's own record this fails the load; for a base's record ReadBase catches it.
  if (!reader.FitsAnything()) throw std::runtime_error(fmt::format("this is no {}", asset.type->name));
  reader.TellUnknown();
}
}  // namespace

void TellProblem(const std::string& problem) { TellTo(Its().tell, problem); }

void Asset::Read(std::string_view bytes) {
  // visit stays null for a class without fields, so such a class has to override Read.
  if (!type || !type->visit) throw std::runtime_error("it has no fields");
  std::vector<std::string> bases{path};
  ReadRecord(*this, ParseJson(bytes, TellProblem), bases);
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0: the whole path.
std::string LastPart(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

void Assets::Beside(std::function<void()> work) {
  State& state = Its();
  // With nothing half read there is no asset to tell of, so it runs at once and what it throws
  // goes straight to the caller.
  if (state.reading.empty()) return work();
  // The shared_ptr keeps the asset alive for the thread even if its reading fails. tell is copied
  // because the one in LoadAs is gone before its Loading finishes the work.
  state.beside.push_back({state.reading.back(), *state.tell, std::async(std::launch::async, std::move(work))});
}

void Assets::Await(const Asset& asset) {
  auto& beside = Its().beside;
  const auto found =
      std::find_if(beside.begin(), beside.end(), [&](const State::Work& work) { return work.of.get() == &asset; });
  if (found == beside.end()) return;
  // Taken out of the list first, so that ~Loading doesn't call get on the same future again.
  State::Work work = std::move(*found);
  beside.erase(found);
  Finish(std::move(work));
}

// ---- Types and files ---------------------------------------------------------------------------------

void Assets::Register(AssetType& type) {
  // Registering the same type twice is quiet; of two types with one name the first stays.
  const auto [place, isNew] = Its().types.emplace(type.name, &type);
  if (!isNew && place->second != &type) Log::Error(fmt::format("two asset classes are called {}", type.name));
}

void Assets::SetRoot(std::string folder) {
  // Paths are relative to the root, so what was kept or found broken under the old one no longer
  // holds.
  Clear();
  Its().root = std::move(folder);
}
const std::string& Assets::Root() { return Its().root; }
const std::string& Assets::ShippedRoot() {
  static const std::string root = DODUVA_ASSETS;
  return root;
}

bool Assets::Exists(std::string_view path, std::string_view extension) {
  std::error_code error;
  return fs::is_regular_file(FileOf(path) + std::string(extension), error);
}

std::string Assets::WhyNone(std::string_view type, std::string_view path) {
  const auto known = Its().types.find(type);
  const std::string_view extension = known == Its().types.end() ? ".json" : known->second->extension;
  if (Exists(path, extension)) return fmt::format("{} can't be read", path);
  std::vector<std::string> others;  // beside it, and those of its name anywhere
  // With this given, a root that can't be opened yields no names instead of a throw.
  std::error_code error;
  // For Props/Crat this gathers all files of that extension directly in Props, and those called
  // Crat in whatever folder.
  const fs::path folder = fs::path(FileOf(path)).parent_path();
  for (const auto& entry : fs::recursive_directory_iterator(Its().root, error))
    if (entry.path().extension() == extension &&
        (entry.path().parent_path() == folder || IsSameWord(entry.path().stem().string(), LastPart(path))))
      others.push_back(entry.path().lexically_relative(Its().root).replace_extension().generic_string());
  return fmt::format("there is no {} {}{}", type, path, ButAlike(path, std::move(others)));
}

std::string Assets::Text(std::string_view path) { return ReadFile(FileOf(path)).value_or(""); }

// ---- Assets --------------------------------------------------------------------------------------------

std::shared_ptr<Asset> Assets::LoadAs(const AssetType& type, std::string_view path) {
  State& state = Its();
  // One path can hold assets of several classes, hence the matching. A half-read asset is found
  // here too, which is what ends a circle of references.
  if (const auto known = state.assets.find(path); known != state.assets.end())
    for (const KeptAsset& kept : known->second)
      if (type.matches(*kept.asset)) return kept.asset;

  const std::string file = std::string(path) + type.extension;
  // broken goes by the file with its extension; such a file isn't tried or told of again until
  // Clear.
  if (path.empty() || state.broken.contains(file)) return nullptr;
  const auto bytes = ReadFile(FileOf(file));
  // A missing file isn't remembered, so one that appears later is still found.
  if (!bytes) return nullptr;
  const Loading loading;
  const auto tell = [file](const std::string& problem) { Log::Error(fmt::format("{}: {}", file, problem)); };
  if (!type.make) {
    tell(fmt::format("{} lacks its ASSET line", type.name));
    return nullptr;
  }
  const std::shared_ptr<Asset> asset = type.make();
  asset->name = LastPart(path);
  asset->path = path;
  asset->type = &type;
  // Loads nested in Fill may add other paths to the map, but references into a std::map stay
  // valid.
  auto& known = state.assets[asset->path];
  known.push_back({asset});  // already there for those that it refers to
  if (Fill(asset, *bytes, tell)) return asset;
  // Found by identity, as it need not be the last any more: a nested load may have added another
  // class under this path.
  std::erase_if(known, [&](const KeptAsset& kept) { return kept.asset == asset; });
  state.broken.insert(file);
  return nullptr;
}

std::shared_ptr<Asset> Assets::BaseAs(const AssetType& type, std::string_view path) {
  const std::shared_ptr<Asset> asset = LoadAs(type, path);
  if (!asset) throw std::runtime_error(WhyNone(type.name, path));
  // LoadAs hands out half-read assets as well, and copying from one would miss what it has yet to
  // read.
  const auto& halfRead = Its().reading;
  if (std::find(halfRead.begin(), halfRead.end(), asset) != halfRead.end())
    throw std::runtime_error(fmt::format("{} would contain itself", path));
  return asset;
}

std::vector<std::shared_ptr<Asset>> Assets::LoadAllAs(const AssetType& type, std::string_view folder) {
  std::set<std::string> paths;
  // The slash keeps Props from taking in PropsOld.
  const std::string prefix = folder.empty() ? "" : std::string(folder) + "/";
  // Assets put by code may have no file, so the kept ones are gathered too. The set drops paths
  // found twice and gives the order.
  for (const auto& [path, kept] : Its().assets)
    if (path.starts_with(prefix) &&
        std::any_of(kept.begin(), kept.end(), [&](const KeptAsset& one) { return type.matches(*one.asset); }))
      paths.insert(path);
  std::error_code error;
  for (const auto& entry : fs::recursive_directory_iterator(FileOf(folder), error)) {
    if (entry.path().extension() != type.extension) continue;
    const std::string file = entry.path().lexically_relative(Its().root).generic_string();
    // Props/Bench.json loses the 5 characters of .json and becomes Props/Bench, the form that the
    // cache uses.
    paths.insert(file.substr(0, file.size() - std::string_view(type.extension).size()));
  }
  std::vector<std::shared_ptr<Asset>> all;
  for (const std::string& path : paths)
    if (auto asset = LoadAs(type, path)) all.push_back(std::move(asset));
  return all;
}

std::shared_ptr<Asset> Assets::FromRecord(std::string_view name, std::string_view text,
                                          const std::function<void(const std::string&)>& tell) {
  const auto type = Its().types.find(name);
  if (type == Its().types.end() || !type->second->make) {
    tell(fmt::format("{} lacks its ASSET line", name));
    return nullptr;
  }
  const Loading loading;
  const std::shared_ptr<Asset> asset = type->second->make();
  // It gets no path and no place in the cache, so each call makes a new one.
  asset->type = type->second;
  if (!Fill(asset, text, tell)) return nullptr;
  Await(*asset);  // nobody can be told once this returns
  return asset;
}

void Assets::Put(std::string_view path, std::shared_ptr<Asset> asset) {
  asset->path = path;
  if (asset->name.empty()) asset->name = LastPart(path);
  auto& known = Its().assets[asset->path];
  // Replaces only one of exactly the same class. One of a derived class stays beside it, and
  // LoadAs returns the first that matches.
  std::erase_if(known, [&now = *asset](const KeptAsset& kept) {
    const Asset& before = *kept.asset;
    return typeid(before) == typeid(now);
  });
  // true is byCode, which counts as used: ReleaseUnused leaves it here until Clear or another Put
  // takes it out.
  known.push_back({std::move(asset), true});
}

// ---- Templates -------------------------------------------------------------------------------------------

SceneObject* Assets::Template(std::string_view path) {
  State& state = Its();
  if (const auto known = state.templates.find(path); known != state.templates.end()) return known->second.top;
  const std::string file = std::string(path) + ".json";
  if (path.empty() || state.broken.contains(file)) return nullptr;
  const auto text = ReadFile(FileOf(file));
  if (!text) return nullptr;
  const Loading loading;
  // Storing by path is left to this callback; TemplateFromText and TemplateFromFile pass one that
  // does nothing and list theirs in loose instead.
  const auto found = [&](SceneObject& top) { state.templates[std::string(path)] = {&top}; };
  SceneObject* top = ReadTemplate(*text, file, LastPart(path), found);
  if (!top) state.broken.insert(file);
  return top;
}

// Nothing is looked up by name here: the same text read twice gives two trees, and a failure isn't
// remembered.
SceneObject* Assets::TemplateFromText(std::string_view text, std::string_view name) {
  const Loading loading;
  SceneObject* top = ReadTemplate(text, std::string(name), std::string(name), [](SceneObject&) {});
  if (top) Its().loose.push_back(top);
  return top;
}

SceneObject* Assets::TemplateFromFile(const std::string& file) {
  const auto text = ReadFile(file);
  if (!text) {
    Log::Error(fmt::format("{} can't be read", file));
    return nullptr;
  }
  const Loading loading;
  SceneObject* top = ReadTemplate(*text, file, fs::path(file).stem().string(), [](SceneObject&) {});
  if (top) Its().loose.push_back(top);
  return top;
}

// ---- Letting go --------------------------------------------------------------------------------------------

void Assets::ReleaseUnused(int lately) {
  State& state = Its();
  for (bool isDone = false; !isDone;) {  // one may have held the next
    isDone = true;
    const auto letGo = [&](SceneObject* top) {
      if (Copier::OuterReferences(*top) > 0) return false;
      Scheduler::Discard(*top);
      isDone = false;
      return true;
    };
    std::erase_if(state.templates,
                  [&](const auto& entry) { return entry.second.unused >= lately && letGo(entry.second.top); });
    // Loose trees have no counter: they go as soon as nothing outside refers to them, whatever
    // lately is.
    std::erase_if(state.loose, letGo);
    for (auto& [path, list] : state.assets)
      if (std::erase_if(list, [&](const KeptAsset& kept) { return kept.unused >= lately && !kept.IsUsed(); }) > 0)
        isDone = false;
  }
  const auto count = [](auto& kept) { kept.unused = kept.IsUsed() ? 0 : kept.unused + 1; };
  for (auto& [path, kept] : state.templates) count(kept);
  for (auto& [path, list] : state.assets) std::for_each(list.begin(), list.end(), count);
}

void Assets::Clear() {
  State& state = Its();
  // The map is emptied before the first tree is discarded, so a lookup meanwhile can't return one
  // that is going.
  for (const auto& [path, kept] : std::exchange(state.templates, {})) Scheduler::Discard(*kept.top);
  for (SceneObject* top : std::exchange(state.loose, {})) Scheduler::Discard(*top);
  // Only the cache's hold ends: whoever has a shared_ptr keeps that asset, while the next load
  // makes a new one. The types stay, since they are registered just once.
  state.assets.clear();
  state.broken.clear();
}

}  // namespace Engine
