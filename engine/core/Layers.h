// The scene's layers by name, and sets of them.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace Engine {

namespace Layers {
inline constexpr int Default = 0;
inline constexpr int IgnoreQueries = 2;      // rays, casts and overlaps leave it out unless asked
int Named(std::string_view name);            // -1 when there is none
std::string WhyNone(std::string_view name);  // for messages: "there is no layer Floor, but Default"
std::string NameOf(int layer);               // empty when it has none
void SetName(int layer, std::string name);   // once, before templates are read
inline constexpr unsigned All = ~0u;
inline constexpr unsigned Usual = ~(1u << IgnoreQueries);
unsigned Mask(std::initializer_list<std::string_view> names);  // unknown ones are left out
}  // namespace Layers

// A set of layers as a field: "Everything", "Nothing", a name, or a list of names of which "-Name" takes one out.
struct LayerMask {
  unsigned bits = Layers::Usual;
  bool Has(int layer) const { return layer >= 0 && layer < 32 && (bits >> layer & 1u); }
  operator unsigned() const { return bits; }
};

}  // namespace Engine
