// Enumeration values as texts: templates, logs and saved data name them as the code does.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Engine {

namespace EnumDetail {
inline constexpr int Lowest = -1, Values = 130;

template <auto Value>
constexpr std::string_view Name() {
  std::string_view text = __PRETTY_FUNCTION__;  // "… [with auto Value = Space::Kind::First; …]" or "(Space::Kind)7"
  text = text.substr(text.find("Value = ") + 8);
  text = text.substr(0, text.find_first_of(";]"));
  if (text.empty() || text[0] == '(' || text[0] == '-' || (text[0] >= '0' && text[0] <= '9')) return {};
  return text.substr(text.rfind(':') + 1);
}

template <class E, int... I>
constexpr auto Names(std::integer_sequence<int, I...>) {
  return std::array<std::string_view, sizeof...(I)>{Name<static_cast<E>(I + Lowest)>()...};
}
}  // namespace EnumDetail

// The names of the values −1 to 128; empty where there is none. The enumeration needs a fixed underlying type.
template <class E>
inline constexpr auto EnumNames = EnumDetail::Names<E>(std::make_integer_sequence<int, EnumDetail::Values>());

template <class E>
std::string ToText(E value) {
  const long index = static_cast<long>(value) - EnumDetail::Lowest;
  if (index >= 0 && index < EnumDetail::Values && !EnumNames<E>[static_cast<std::size_t>(index)].empty())
    return std::string(EnumNames<E>[static_cast<std::size_t>(index)]);
  return std::to_string(static_cast<long>(value));
}

template <class E>
std::optional<E> FromText(std::string_view name) {
  for (int i = 0; i < EnumDetail::Values; ++i)
    if (!name.empty() && EnumNames<E>[static_cast<std::size_t>(i)] == name)
      return static_cast<E>(i + EnumDetail::Lowest);
  return std::nullopt;
}

}  // namespace Engine
