// Plain records as JSON: keys are the field names in their order; missing fields keep their defaults, unknown
// ones are passed over. Include it in sources only.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/Fields.h"

namespace Engine::Json {

std::string Write(const std::function<void(FieldVisitor&)>& visit, bool pretty);
void Read(std::string_view text, const std::function<void(FieldVisitor&)>& visit);  // throws std::runtime_error

template <class Record>
std::string ToText(const Record& record, bool pretty = false) {
  return Write([&](FieldVisitor& visitor) { const_cast<Record&>(record).VisitFields(visitor); }, pretty);
}
template <class Record>
void FromText(std::string_view text, Record& record) {  // throws std::runtime_error; the record is then as it was
  Record read = record;
  Read(text, [&](FieldVisitor& visitor) { read.VisitFields(visitor); });
  record = std::move(read);
}

}  // namespace Engine::Json
