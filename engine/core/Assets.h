// Packaged resources by path, without extension: "LevelTables/LT_cpi", "Props/Bench".
//
// Templates are stored scene trees; instances of them are made with Instantiate. Everything else is an
// asset: a shared record with defaults from its construction, read once and the same for everybody.
// docs/templates.md tells how both are written.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Fields.h"

namespace Engine {

struct AssetType;

class Asset {
 public:
  virtual ~Asset() = default;
  std::string name;                 // the last part of its path, unless its text says otherwise
  std::string path;                 // empty when made by code
  const AssetType* type = nullptr;  // null when made by code

  static constexpr const char* Extension = ".json";  // shadow both in classes with files of another kind
  // Reads the file's bytes; the default reads the fields. What makes it useless is thrown as std::runtime_error.
  virtual void Read(std::string_view bytes);
  virtual void OnLoaded() {}  // all its fields are set
};

struct AssetType {
  std::string name;
  const char* extension = ".json";
  bool (*matches)(Asset&) = nullptr;
  std::shared_ptr<Asset> (*make)() = nullptr;  // null until registered
  void (*visit)(Asset&, FieldVisitor&) = nullptr;
};

namespace Assets {

template <class T>
std::shared_ptr<T> Load(std::string_view path);  // null, quietly, when there is none
// For Asset::Read: what is copied into the one that is read. Throws when there is none, or when it is itself half read.
template <class T>
std::shared_ptr<T> Base(std::string_view path);
template <class T>
std::vector<std::shared_ptr<T>> LoadAll(std::string_view folder);  // by path, subfolders too
SceneObject* Template(std::string_view path);  // null, quietly, when there is none; keep it in a Ref
bool Exists(std::string_view path, std::string_view extension = ".json");
std::string WhyNone(std::string_view type, std::string_view path);  // for messages: "there is no Mesh Crat, but Crate"
std::string Text(std::string_view path);  // the whole file, with extension; empty when there is none

void SetRoot(std::string folder);  // where packaged resources lie
const std::string& Root();
const std::string& ShippedRoot();                               // the one that the program begins with
void Put(std::string_view path, std::shared_ptr<Asset> asset);  // made by code, found like the others
void ReleaseUnused(int lately = 0);  // what no shared_ptr and no Ref holds any more, nor did at so many calls before
void Clear();

// From any file, or from text; errors are logged with file, object and field, and the rest still loads.
// Null only when nothing could be read at all.
SceneObject* TemplateFromFile(const std::string& file);
SceneObject* TemplateFromText(std::string_view text, std::string_view name);

// For Asset::Read: long work that asks for no other assets. It runs beside the reading of others and is done before the
// outermost of them is handed out; what it throws is told as a problem of the asset that is read now.
void Beside(std::function<void()> work);
void Await(const Asset& asset);  // for those that need it earlier

void Register(AssetType& type);
std::shared_ptr<Asset> LoadAs(const AssetType& type, std::string_view path);
std::shared_ptr<Asset> BaseAs(const AssetType& type, std::string_view path);
std::vector<std::shared_ptr<Asset>> LoadAllAs(const AssetType& type, std::string_view folder);
// One that is written out where it is used; null after telling why.
std::shared_ptr<Asset> FromRecord(std::string_view type, std::string_view text,
                                  const std::function<void(const std::string& problem)>& tell);
}  // namespace Assets

template <class T>
AssetType& AssetTypeOf() {
  static AssetType type{ComponentDetail::NameOf<T>(), T::Extension,
                        [](Asset& asset) { return dynamic_cast<T*>(&asset) != nullptr; }};
  return type;
}

template <class T>
struct AssetRegistration {
  AssetRegistration() {
    AssetType& type = AssetTypeOf<T>();
    type.make = [] { return std::static_pointer_cast<Asset>(std::make_shared<T>()); };
    if constexpr (HasFields<T>)
      type.visit = [](Asset& asset, FieldVisitor& visitor) { static_cast<T&>(asset).VisitFields(visitor); };
    Assets::Register(type);
  }
};

// Once in the class's source: it can be loaded, and its fields are known.
#define ASSET(Class) static const ::Engine::AssetRegistration<Class> Class##Registration

template <class T>
std::shared_ptr<T> Assets::Load(std::string_view path) {
  return std::static_pointer_cast<T>(LoadAs(AssetTypeOf<T>(), path));
}

template <class T>
std::shared_ptr<T> Assets::Base(std::string_view path) {
  return std::static_pointer_cast<T>(BaseAs(AssetTypeOf<T>(), path));
}

template <class T>
std::vector<std::shared_ptr<T>> Assets::LoadAll(std::string_view folder) {
  std::vector<std::shared_ptr<T>> found;
  for (auto& asset : LoadAllAs(AssetTypeOf<T>(), folder)) found.push_back(std::static_pointer_cast<T>(asset));
  return found;
}

template <class T>
void FieldVisitor::Visit(std::shared_ptr<T>& asset) {
  static_assert(sizeof(T) > 0, "include the header of the asset that the field refers to");
  std::shared_ptr<Asset> any = asset;
  AssetReference(
      any, [](std::string_view path) { return Assets::LoadAs(AssetTypeOf<T>(), path); }, AssetTypeOf<T>().name.c_str());
  asset = std::static_pointer_cast<T>(any);
}

}  // namespace Engine
