/*
 * Keeps one name for each of 32 layers in a shared table and turns names into indices or bit
 * masks; SetName changes what every later lookup finds.
 */
#include "engine/core/Layers.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "engine/core/Alike.h"

namespace Engine {

namespace {
std::array<std::string, 32>& Texts() {
  static auto& names = *new std::array<std::string, 32>{"Default", "", "IgnoreQueries"};
  return names;
}
}  // namespace

void Layers::SetName(int layer, std::string name) {
  if (layer >= 0 && layer < 32) Texts()[static_cast<std::size_t>(layer)] = std::move(name);
}

int Layers::Named(std::string_view name) {
  const auto& names = Texts();
  const auto found = std::find(names.begin(), names.end(), name);
  // An empty name is refused first, since it would otherwise match slot 1, which starts unnamed.
  // Of equal names the lowest layer wins.
  return name.empty() || found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string Layers::WhyNone(std::string_view name) {
  return fmt::format("there is no layer {}{}", name, ButAlike(name, {Texts().begin(), Texts().end()}));
}

std::string Layers::NameOf(int layer) {
  return layer >= 0 && layer < 32 ? Texts()[static_cast<std::size_t>(layer)] : std::string();
}

// With the starting names, "Default" and "IgnoreQueries" give 1 | 4 = 5.
unsigned Layers::Mask(std::initializer_list<std::string_view> names) {
  unsigned bits = 0;
  for (const std::string_view name : names)
    if (const int layer = Named(name); layer >= 0) bits |= 1u << layer;
  return bits;
}

}  // namespace Engine
