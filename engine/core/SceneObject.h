// A named place in the scene: a pose, components and children.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Component.h"
#include "engine/core/Object.h"

namespace Engine {

enum class Search { Active, IncludeInactive };
enum class Keep { WorldPose, LocalPose };

class SceneObject final : public Object {
 public:
  explicit SceneObject(std::string name, SceneObject* parent = nullptr);  // owned by the scene: make it with new

  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  int Layer() const { return layer_; }
  void SetLayer(int layer);            // 0 to 31
  void SetLayerInChildren(int layer);  // of the whole tree

  bool IsActive() const { return active_; }                // its own flag
  bool IsActiveInScene() const { return activeInScene_; }  // and that of every object above it
  void SetActive(bool active);                   // the creation and enable callbacks below it run before this returns
  bool IsTemplate() const { return template_; }  // part of a stored tree, not of the scene

  SceneObject* Parent() const { return parent_; }
  void SetParent(SceneObject* parent, Keep keep = Keep::WorldPose);
  const std::vector<SceneObject*>& Children() const { return children_; }
  int ChildIndex() const;  // its place among its siblings
  void SetChildIndex(int index);
  SceneObject* Child(std::string_view name) const;       // a direct child
  SceneObject* Descendant(std::string_view name) const;  // depth first, this object first
  SceneObject* AtPath(std::string_view path) const;  // "Eyes/LeftEye/LeftEye_Ball", from direct child to direct child
  bool IsBelow(const SceneObject& other) const;      // or that object itself
  SceneObject& Root();

  Vec3 Position() const;
  Quat Rotation() const;
  Vec3 Scale() const;  // the product of its own and its parents' scales, axis by axis, signed
  void SetPosition(Vec3 position);
  void SetRotation(Quat rotation);
  void SetPose(Vec3 position, Quat rotation);
  Vec3 LocalPosition() const { return localPosition_; }
  Quat LocalRotation() const { return localRotation_; }
  Vec3 LocalScale() const { return localScale_; }
  void SetLocalPosition(Vec3 position);
  void SetLocalRotation(Quat rotation);
  void SetLocalPose(Vec3 position, Quat rotation);
  void SetLocalScale(Vec3 scale);
  void SetLocalScale(float scale) { SetLocalScale(Vec3(scale)); }
  Vec3 Right() const { return Rotation() * Engine::Right; }
  Vec3 Up() const { return Rotation() * Engine::Up; }
  Vec3 Forward() const { return Rotation() * Engine::Forward; }
  void LookAt(Vec3 point, Vec3 up = Engine::Up);
  Vec3 PointToWorld(Vec3 local) const;  // with scale
  Vec3 PointToLocal(Vec3 world) const;
  Vec3 DirectionToWorld(Vec3 local) const { return Rotation() * local; }  // rotation only
  Vec3 DirectionToLocal(Vec3 world) const { return Inverse(Rotation()) * world; }
  const Mat4& LocalToWorld() const;
  Mat4 WorldToLocal() const;
  std::uint32_t PoseVersion() const {  // changes whenever its world pose or scale may have changed
    if (moved_) Refresh();
    return poseVersion_;
  }

  // T is a component class or an interface. Several results come in hierarchy order: an object
  // before its children, children in order, components in the order in which they were added.
  // Active means active in the scene, whether the component is enabled or not.
  template <class T>
  T& Add() {
    static_assert(std::is_default_constructible_v<T>);
    return static_cast<T&>(AddComponent(TypeOf<T>()));
  }
  template <class T>
  T* Get() const {
    return static_cast<T*>(Find(CastTo<T>));
  }
  template <class T>
  T& GetOrAdd() {
    if (T* present = Get<T>()) return *present;
    return Add<T>();
  }
  template <class T>
  std::vector<T*> GetAll() const {
    std::vector<T*> found;
    for (const auto& component : components_)
      if (void* match = CastTo<T>(*component)) found.push_back(static_cast<T*>(match));
    return found;
  }
  template <class T>
  T* InParents(Search search = Search::Active) const {
    return static_cast<T*>(FindInParents(CastTo<T>, search));
  }
  template <class T>
  T* InChildren(Search search = Search::Active) const {
    return static_cast<T*>(FindInChildren(CastTo<T>, search));
  }
  template <class T>
  std::vector<T*> AllInChildren(Search search = Search::Active) const {
    std::vector<T*> found;
    AllInChildren(found, search);
    return found;
  }
  template <class T>
  void AllInChildren(std::vector<T*>& into, Search search = Search::Active) const {  // replaces what is in it
    into.clear();
    VisitInChildren(
        CastTo<T>, search,
        [](void* match, void* list) { static_cast<std::vector<T*>*>(list)->push_back(static_cast<T*>(match)); }, &into);
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

  Component& AddComponent(const ComponentType& type);  // created and enabled before this returns

 private:
  friend class Component;
  friend class Copier;
  friend class Scheduler;
  friend class TemplateReader;
  ~SceneObject() override;
  enum class Made { ByCode, AsCopy, Stored };  // copies and stored trees are completed first
  SceneObject(std::string name, SceneObject* parent, Made made);

  void* Find(const Cast& cast) const;
  void* FindInParents(const Cast& cast, Search search) const;
  void* FindInChildren(const Cast& cast, Search search) const;
  void VisitInChildren(const Cast& cast, Search search, void (*take)(void* match, void* into), void* into) const;
  bool Counts(Search search) const {  // in a template, what would be active in a copy
    return search == Search::IncludeInactive || activeInScene_ || (template_ && active_);
  }
  void MarkMoved();
  void Refresh() const;  // brings its world pose up to date

  // What moving needs lies together, in few lines of the processor's cache: there are thousands of objects in a crowd.
  std::vector<SceneObject*> children_;
  SceneObject* parent_ = nullptr;
  mutable bool moved_ = true;  // then everything below has moved, too
  bool active_ = true;
  bool activeInScene_ = false;
  bool template_ = false;
  mutable std::uint32_t poseVersion_ = 0;
  Vec3 localPosition_{};
  Quat localRotation_;
  Vec3 localScale_{1, 1, 1};
  mutable Quat rotation_;
  mutable Mat4 localToWorld_{1.0f};
  std::vector<std::unique_ptr<Component>> components_;
  int layer_ = 0;
  bool ended_ = false;  // its destruction has begun
  std::string name_;
};

// Every active T of the scene, from lists that the engine keeps; in no particular order.
void* FindFirstMatch(const Cast& cast, Search search);
void FindAllMatches(const Cast& cast, Search search, void (*take)(void* match, void* into), void* into);
template <class T>
void FindAll(std::vector<T*>& into, Search search = Search::Active) {
  into.clear();
  FindAllMatches(
      CastTo<T>, search,
      [](void* match, void* list) { static_cast<std::vector<T*>*>(list)->push_back(static_cast<T*>(match)); }, &into);
}
template <class T>
T* FindFirst(Search search = Search::Active) {  // in hierarchy order
  return static_cast<T*>(FindFirstMatch(CastTo<T>, search));
}
SceneObject* FindObject(std::string_view name);  // an active one anywhere in the scene; for set-up, not for every frame

// The copy's whole tree is made first, then its creation callbacks run; OnStart comes later, so that the
// caller may still change fields. It is named after the original plus "(Clone)".
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr);  // keeps its local placement
SceneObject& Instantiate(const SceneObject& original, Vec3 position, Quat rotation, SceneObject* parent = nullptr);
template <class T>
T& InstantiateWith(const T& original, SceneObject* parent = nullptr) {  // of the object that carries it
  return *Instantiate(original.Owner(), parent).template Get<T>();
}

// An object or a component. Its memory stays until the present frame is over.
void Destroy(Object* target);                 // at the end of this frame; null is fine
void Destroy(Object* target, float seconds);  // of game time
void DestroyNow(Object* target);              // with its callbacks
void KeepAcrossLevels(SceneObject& object);   // moves it to the top of the scene

// Sets a tree aside as it stands, and takes it up again as if no time had passed. Meanwhile nothing in it runs, shows,
// sounds, is found or hears of anything, not even that it is set aside. One tree at a time; every body and collider of
// the scene goes with it, so what takes its place must be gone before it comes back.
void SetAside(SceneObject& top);
void TakeUp(SceneObject& top);

template <class T>
Object* PickFrom(SceneObject& from) {
  if constexpr (std::is_same_v<T, SceneObject>)
    return &from;
  else if constexpr (std::is_same_v<T, Component>)
    return from.Components().size() == 1 ? from.Get<T>() : nullptr;
  else if constexpr (std::is_base_of_v<Object, T>)
    return from.Get<T>();
  else
    return dynamic_cast<Object*>(from.Get<T>());
}

}  // namespace Engine
