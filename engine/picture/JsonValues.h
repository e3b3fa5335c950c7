// Single values of a record, written as docs/templates.md tells. For sources only.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/JsonFields.h"

namespace Engine {

// Nothing in a picture is endless.
class ValueReader final : public JsonReader {
 public:
  explicit ValueReader(const JsonValue& record)
      : JsonReader(record, [](const std::string& field, const std::string& problem) {
          throw std::runtime_error(field + ": " + problem);
        }) {
    takesEndless_ = false;
  }
};

// What stands under the key, or the fallback; throws std::runtime_error when it is of another kind.
template <class T>
T FieldOf(const JsonValue& record, std::string_view key, T fallback = {}) {
  ValueReader reader(record);
  reader.Field(key, fallback);
  return fallback;
}

}  // namespace Engine
