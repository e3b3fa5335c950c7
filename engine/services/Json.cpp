#include "engine/services/Json.h"

#include "engine/core/JsonFields.h"

namespace Engine {
namespace {

// Of saved records: null is an empty text or list, numbers may be any, and the first field that can't be read ends it.
class RecordReader final : public JsonReader {
 public:
  explicit RecordReader(const JsonValue& record)
      : JsonReader(record, [](const std::string& field, const std::string& problem) {
          throw std::runtime_error(field + ": " + problem);
        }) {
    hasLimits_ = false;
  }

 protected:
  using JsonReader::Value;
  void Value(std::string& text) override {
    if (Here().is_null())
      text.clear();
    else
      JsonReader::Value(text);
  }
  std::size_t ListSize(std::size_t present) override { return Here().is_null() ? 0 : JsonReader::ListSize(present); }
};

}  // namespace

std::string Json::Write(const std::function<void(FieldVisitor&)>& visit, bool pretty) {
  JsonWriter writer;
  visit(writer);
  return writer.Record().dump(pretty ? 2 : -1, ' ', false, JsonValue::error_handler_t::replace);
}

void Json::Read(std::string_view text, const std::function<void(FieldVisitor&)>& visit) {
  const JsonValue record = ParseJson(text);
  if (!record.is_object()) throw std::runtime_error("is not a record");
  RecordReader reader(record);
  visit(reader);
}

}  // namespace Engine
