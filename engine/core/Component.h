// Behaviour attached to a scene object.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Fields.h"
#include "engine/core/Object.h"
#include "engine/core/Routine.h"

namespace Engine {

class Collider;
class Component;
class Rigidbody;
class SceneObject;

struct Contact {
  Collider* other = nullptr;       // null when it is gone
  Rigidbody* otherBody = nullptr;  // null for scenery
  Vec3 relativeVelocity{};         // m/s, the other's minus one's own, before the solver answered
  float impulse = 0;               // N·s
  struct Point {
    Vec3 position, normal;
  };                              // normals point toward the receiver
  std::span<const Point> points;  // may be empty
};

// Asks a component whether it is a T, CastTo<T>(component), and remembers the answer for every class.
class Cast {
 public:
  constexpr explicit Cast(void* (*ask)(Component&)) : ask_(ask) {}
  Cast(const Cast&) = delete;
  Cast& operator=(const Cast&) = delete;
  void* operator()(Component& component) const;  // the T, or null

 private:
  static constexpr std::int32_t Unasked = INT32_MIN, No = INT32_MIN + 1;
  void* Learn(Component& component) const;
  void* (*ask_)(Component&);
  mutable std::int32_t* offsets_ = nullptr;  // where the T lies in each class, by the class's index
  mutable int classes_ = 0;
};
template <class T>
void* DynamicCast(Component& component) {
  return dynamic_cast<T*>(&component);
}
template <class T>
inline const Cast CastTo{DynamicCast<T>};

// What the engine knows of a component class. Made by itself on first use; COMPONENT adds the rest.
struct ComponentType {
  std::string name;
  int order = 0;
  bool single = false;
  std::vector<const ComponentType* (*)()> companions;
  unsigned callbacks = 0;          // which ones the class overrides: bits of Callback
  Component* (*make)() = nullptr;  // null for abstract classes
  bool hasFields = false;
  void (*visit)(Component&, FieldVisitor&) = nullptr;  // null until registered
  const Cast* cast = nullptr;
  int index = 0;
  mutable std::vector<Component*> present;  // all in the scene, in no particular order

  enum Callback : unsigned {
    Create = 1 << 0,
    Enable = 1 << 1,
    Start = 1 << 2,
    PhysicsStep = 1 << 3,
    ContactBegin = 1 << 4,
    ContactStay = 1 << 5,
    ContactEnd = 1 << 6,
    Frame = 1 << 7,
    LateFrame = 1 << 8,
    Gui = 1 << 9,
    Pause = 1 << 10,
    Focus = 1 << 11,
    Disable = 1 << 12,
    Destroy = 1 << 13,
    HierarchyChange = 1 << 14
  };
};

class Component : public Object {
 public:
  // Shadow these in a class to change them.
  static constexpr int Order = 0;        // lower numbers run first, in every phase and over the whole scene
  static constexpr bool Single = false;  // at most one on an object: adding a second gives the first
  // using Companions = With<Rigidbody, LineRenderer>;  what is added to the object with it

  ~Component() override;
  SceneObject& Owner() const { return *owner_; }
  const ComponentType& Type() const { return *type_; }
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  bool IsActiveAndEnabled() const;

  // Runs it up to its first wait. It ends with the object's deactivation or the component's destruction,
  // not with disabling; a class whose routine must end with that stops it in OnDisable.
  RoutineHandle Start(Routine routine);
  void Stop(RoutineHandle& routine) { routine.Stop(); }
  void StopAll();
  // Calls it after so many seconds of game time, unless the component is destroyed or its object deactivated.
  RoutineHandle After(float seconds, std::function<void()> action);

  // Only what a class overrides is ever called. They must be public in the class.
  virtual void OnCreate() {}  // inside Add, Instantiate or the first activation
  virtual void OnEnable() {}
  virtual void OnStart() {}  // once, before its first physics step and its first frame
  virtual void OnPhysicsStep() {}
  virtual void OnContactBegin(const Contact&) {}
  virtual void OnContactStay(const Contact&) {}
  virtual void OnContactEnd(const Contact&) {}
  virtual void OnFrame() {}
  virtual void OnLateFrame() {}  // this frame's animation stands in the bones
  virtual void OnGui() {}        // immediate-mode GUI
  virtual void OnPause(bool /*paused*/) {}
  virtual void OnFocus(bool /*focused*/) {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // its children still exist and may be saved by re-parenting them

  // For the engine's own classes: its object changed its layer, or at or above it an object was re-parented or a
  // component came or went. Only once it has been created.
  virtual void OnHierarchyChange() {}

 private:
  friend class Cast;
  friend class Copier;
  friend class SceneObject;
  friend class Scheduler;
  friend class TemplateReader;
  SceneObject* owner_ = nullptr;
  const ComponentType* type_ = nullptr;
  bool enabled_ = true;
  bool created_ = false;
  bool active_ = false;  // between OnEnable and OnDisable
  bool paused_ = false;  // the same, but set aside
  bool started_ = false;
  bool ended_ = false;  // its destruction has begun
  bool hasRoutines_ = false;
  unsigned listed_ = 0;       // callbacks in whose lists it stands
  int place_ = -1;            // in its type's list
  std::uint64_t serial_ = 0;  // order of creation
};

inline void* Cast::operator()(Component& component) const {
  const int index = component.type_->index;
  const std::int32_t offset = index < classes_ ? offsets_[index] : Unasked;
  if (offset == Unasked) return Learn(component);
  return offset == No ? nullptr : reinterpret_cast<char*>(&component) + offset;
}

// ---- Types -----------------------------------------------------------------------------------

namespace ComponentDetail {
void Register(ComponentType& type);
const ComponentType* Find(std::string_view name);  // a registered one
std::vector<std::string> Names();                  // of all that templates can hold
int NextIndex();
std::string TypeName(std::string_view prettyFunction);  // without its namespaces

template <class T>
constexpr unsigned Callbacks() {
  using Type = ComponentType;
  unsigned bits = 0;
#define DODUVA_CALLBACK(Name) \
  if constexpr (!std::is_same_v<decltype(&T::On##Name), decltype(&Component::On##Name)>) bits |= Type::Name;
  // clang-format off
  DODUVA_CALLBACK(Create) DODUVA_CALLBACK(Enable) DODUVA_CALLBACK(Start) DODUVA_CALLBACK(PhysicsStep)
  DODUVA_CALLBACK(ContactBegin) DODUVA_CALLBACK(ContactStay) DODUVA_CALLBACK(ContactEnd) DODUVA_CALLBACK(Frame)
  DODUVA_CALLBACK(LateFrame) DODUVA_CALLBACK(Gui) DODUVA_CALLBACK(Pause) DODUVA_CALLBACK(Focus)
  DODUVA_CALLBACK(Disable) DODUVA_CALLBACK(Destroy) DODUVA_CALLBACK(HierarchyChange)
#undef DODUVA_CALLBACK
  return bits;
  // clang-format on
}

template <class T>
const std::string& NameOf() {
  static const std::string name = TypeName(__PRETTY_FUNCTION__);
  return name;
}
}  // namespace ComponentDetail

template <class... T>
struct With {
  static std::vector<const ComponentType* (*)()> List();
};

template <class T>
ComponentType& TypeOf() {
  static ComponentType type = [] {
    ComponentType made;
    made.name = ComponentDetail::NameOf<T>();
    made.order = T::Order;
    made.single = T::Single;
    made.callbacks = ComponentDetail::Callbacks<T>();
    made.hasFields = HasFields<T>;
    made.cast = &CastTo<T>;
    made.index = ComponentDetail::NextIndex();
    if constexpr (std::is_default_constructible_v<T>) made.make = [] { return static_cast<Component*>(new T); };
    if constexpr (requires { typename T::Companions; }) made.companions = T::Companions::List();
    return made;
  }();
  return type;
}

template <class... T>
std::vector<const ComponentType* (*)()> With<T...>::List() {
  return {+[]() -> const ComponentType* { return &TypeOf<T>(); }...};
}

template <class T>
struct ComponentRegistration {
  ComponentRegistration() {
    ComponentType& type = TypeOf<T>();
    if constexpr (HasFields<T>)
      type.visit = [](Component& component, FieldVisitor& visitor) { static_cast<T&>(component).VisitFields(visitor); };
    ComponentDetail::Register(type);
  }
};

// Once in the class's source, outside namespaces or inside its own: templates can name it, copies know its fields.
#define COMPONENT(Class) static const ::Engine::ComponentRegistration<Class> Class##Registration

// The component or interface T on an object that a field refers to.
template <class T>
void FieldVisitor::Visit(Ref<T>& reference) {
  static_assert(sizeof(T) > 0, "include the header of what the field refers to");
  Ref<Object> target;
  if (T* present = reference.get()) target = Ref<Object>(dynamic_cast<Object*>(present));
  Reference(target,
            {ComponentDetail::NameOf<T>().c_str(), [](SceneObject& from) -> Object* { return PickFrom<T>(from); },
             [](Object& part) { return dynamic_cast<T*>(&part) != nullptr; }});
  reference = Ref<T>(dynamic_cast<T*>(target.get()));
}

}  // namespace Engine

#include "engine/core/SceneObject.h"
