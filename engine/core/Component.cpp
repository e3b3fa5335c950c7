/*
 * Switches components on and off, remembers the outcome of casts and keeps the registered classes
 * by name. NextIndex numbers the classes, and Cast uses that number as the place in its table of
 * offsets, which Learn fills when a class is first asked about.
 */
#include "engine/core/Component.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

namespace Engine {

Component::~Component() = default;

void Component::SetEnabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  Scheduler::FollowSwitch(*this);
}

bool Component::IsActiveAndEnabled() const { return enabled_ && !ended_ && owner_->IsActiveInScene(); }

void* Cast::Learn(Component& component) const {
  const int index = component.type_->index;
  if (index >= classes_) {
    // Index 70 with room for 64 gives max(128, 134) = 134; the first time, index 5 gives max(0,
    // 69) = 69.
    const int classes = std::max(2 * classes_, index + 64);
    auto* offsets = new std::int32_t[static_cast<std::size_t>(classes)];  // kept to the program's end
    std::fill(std::copy_n(offsets_, classes_, offsets), offsets + classes, Unasked);
    delete[] std::exchange(offsets_, offsets);
    classes_ = classes;
  }
  void* match = ask_(component);
  // Objects of one class share a layout, so the distance from the Component to the T holds for all
  // of them. A failed cast is remembered too, as No.
  offsets_[index] =
      match ? static_cast<std::int32_t>(static_cast<char*>(match) - reinterpret_cast<char*>(&component)) : No;
  return match;
}

// ---- Types -----------------------------------------------------------------------------------

namespace {
std::map<std::string, ComponentType*, std::less<>>& Registered() {
  static auto& types = *new std::map<std::string, ComponentType*, std::less<>>;
  return types;
}
}  // namespace

void ComponentDetail::Register(ComponentType& type) {
  const auto [place, isNew] = Registered().emplace(type.name, &type);
  if (!isNew && place->second != &type) Log::Error(fmt::format("two component classes are called {}", type.name));
}

const ComponentType* ComponentDetail::Find(std::string_view name) {
  const auto found = Registered().find(name);
  return found == Registered().end() ? nullptr : found->second;
}

std::vector<std::string> ComponentDetail::Names() {
  std::vector<std::string> names;
  // Classes that can't be made, such as abstract ones, are left out; the map gives the rest in
  // order of name.
  for (const auto& [name, type] : Registered())
    if (type->make) names.push_back(name);
  return names;
}

int ComponentDetail::NextIndex() {
  static int count = 0;
  return count++;
}

std::string ComponentDetail::TypeName(std::string_view prettyFunction) {  // "… [with T = Space::Class; …]"
  std::string_view name = prettyFunction.substr(prettyFunction.find("T = ") + 4);
  name = name.substr(0, name.find_first_of(";]"));
  // Looks for :: only before the first <, so A::Box<B::C> becomes Box<B::C> and not C>.
  const std::size_t space = name.substr(0, name.find('<')).rfind("::");
  return std::string(space == name.npos ? name : name.substr(space + 2));
}

}  // namespace Engine
