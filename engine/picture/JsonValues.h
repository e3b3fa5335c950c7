// Single values of a record, written as docs/templates.md tells. For sources only.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/JsonFields.h"

namespace Engine {

// What stands under the key, or the fallback; throws std::runtime_error when it is of another kind.
template <class T>
T FieldOf(const JsonValue& record, std::string_view key, T fallback = {}) {
  JsonReader reader(record, [](const std::string& field, const std::string& problem) {
    throw std::runtime_error(field + ": " + problem);
  });
  reader.Field(key, fallback);
  return fallback;
}

}  // namespace Engine
