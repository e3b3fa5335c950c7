// How materials and mesh recipes write their values. For sources only.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include <nlohmann/json.hpp>

#include "engine/base/Maths.h"

namespace Engine {

using JsonValue = nlohmann::ordered_json;

inline JsonValue ParseJson(std::string_view text) {
  try {
    return JsonValue::parse(text, nullptr, true, true);
  } catch (const std::exception& problem) {
    throw std::runtime_error(problem.what());
  }
}

inline float NumberFrom(const JsonValue& value) {
  if (!value.is_number()) throw std::runtime_error("a number is expected, not " + value.dump());
  return value.get<float>();
}

template <class V>
V VectorFrom(const JsonValue& value) {  // one number stands for all parts
  if (value.is_number()) return V(value.get<float>());
  if (!value.is_array() || value.size() != static_cast<std::size_t>(V::length()))
    throw std::runtime_error(fmt::format("{} numbers are expected, not {}", V::length(), value.dump()));
  V vector;
  for (int i = 0; i < V::length(); ++i) vector[i] = NumberFrom(value[static_cast<std::size_t>(i)]);
  return vector;
}

// "#rgb", "#rrggbb" or "#rrggbbaa" as picked, or linear numbers that may pass 1.
inline Color ColorFrom(const JsonValue& value) {
  if (value.is_array()) {
    if (value.size() != 3 && value.size() != 4) throw std::runtime_error("a colour has three or four numbers, not " + value.dump());
    Color color;
    float* parts[] = {&color.r, &color.g, &color.b, &color.a};
    for (std::size_t i = 0; i < value.size(); ++i) *parts[i] = NumberFrom(value[i]);
    return color;
  }
  const std::string text = value.is_string() ? value.get<std::string>() : std::string();
  const bool isShort = text.size() == 4;
  if ((!isShort && text.size() != 7 && text.size() != 9) || text[0] != '#' ||
      text.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string::npos)
    throw std::runtime_error("a colour is expected, not " + value.dump());
  float parts[4] = {1, 1, 1, 1};
  for (std::size_t i = 0, at = 1; at < text.size(); ++i, at += isShort ? 1 : 2) {
    const int digits = std::stoi(text.substr(at, isShort ? 1 : 2), nullptr, 16);
    parts[i] = static_cast<float>(isShort ? digits * 17 : digits) / 255.0f;
  }
  return GammaToLinear({parts[0], parts[1], parts[2], parts[3]});
}

}  // namespace Engine
