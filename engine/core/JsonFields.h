// Fields as JSON: docs/templates.md tells how each kind is written. Include it in sources only.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/Fields.h"

namespace Engine {

using JsonValue = nlohmann::ordered_json;

// What no file may go beyond: a digit too many is told then, and doesn't hang the game.
namespace Limits {
inline constexpr double Number = 1'000'000;  // either way; "inf" stands for what has no end
inline constexpr int Depth = 100;            // lists and records within each other
inline constexpr int Copies = 10'000;        // of a mesh's shape
inline constexpr int Vertices = 2'000'000;   // of one mesh
inline constexpr int Pixels = 8192;          // along each side of a picture

bool IsPassedBy(const JsonValue& value);  // it is a number, or a list that holds one, too large
std::string WhyTooLarge();
}  // namespace Limits

// Throws std::runtime_error with the place; comments are welcome. A key that stands twice in one object is told.
JsonValue ParseJson(std::string_view text, const std::function<void(const std::string& problem)>& warn = {});

// For assets that read their own text: told of the one that is being read, with its file or its place in another one.
void TellProblem(const std::string& problem);

// Sets those fields that the record names. What can't be read is told, and the field stays as it was.
class JsonReader : public FieldVisitor {
 public:
  using Tell = std::function<void(const std::string& field,
                                  const std::string& problem)>;  // "lanes[2].speed", "a number is expected"
  JsonReader(const JsonValue& record, Tell tell);

  const JsonValue* Take(std::string_view name);  // a key that is no field; null when it isn't there
  bool FitsAnything() const;  // after the visit: whether the record is empty, or has a key that was asked for
  void TellUnknown();         // after the visit: the keys that nobody has asked for; else they are passed over

  bool Sets() const override { return true; }

 protected:
  bool Enter(std::string_view name) override;
  bool EnterElement(std::size_t index) override;
  void Leave() override;
  std::size_t ListSize(std::size_t present) override;
  std::vector<std::string> MapKeys(const std::vector<std::string>& present) override;
  bool IsNull(bool present) override;
  void Value(bool&) override;
  void Value(std::int64_t&) override;
  void Whole(std::int64_t&, std::int64_t low, std::int64_t high) override;
  void Value(double&) override;
  void Value(float&) override;
  void Value(std::string&) override;
  void Value(Vec2&) override;
  void Value(Vec3&) override;
  void Value(Vec4&) override;
  void Value(Quat&) override;
  void Value(Color&) override;
  void Value(Curve&) override;
  void Value(Gradient&) override;
  void Value(LayerMask&) override;
  void Enumeration(std::int64_t& value, const std::string_view* names, int count, int lowest) override;
  void NamedNumber(std::int64_t& value, std::vector<std::string> (*names)()) override;
  void Reference(Ref<Object>& target, const Wanted& wanted) override;
  void AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*load)(std::string_view path),
                      const char* type) override;
  int BareNumbers(float (&into)[2]) override;
  bool BareColor(Color& into) override;

  // The object that a text means: templates alone, unless it stands in one. Null when there is none.
  virtual SceneObject* ObjectAt(const std::string& path);
  virtual std::vector<std::string> ObjectNames() const { return {}; }  // for messages

  void Problem(const std::string& problem);  // of the present field
  const JsonValue& Here() const { return *levels_.back().value; }
  bool hasLimits_ = true;     // of numbers
  bool takesEndless_ = true;  // "inf", "-inf" and "nan"

 private:
  struct Level {
    const JsonValue* value;
    std::string_view name;
    std::size_t index;
    std::size_t firstAsked, firstKnown;  // in asked_ and known_
    bool isRecord = false;               // fields were asked of it
  };
  std::string FieldPath() const;
  Component* ComponentAt(const std::string& path);  // "Lamp/Light"
  void NoteUnknown();                               // of the present record

  Tell tell_;
  std::vector<Level> levels_;
  std::vector<const JsonValue*> asked_;                       // fields that are there
  std::vector<std::string_view> known_;                       // all that were asked for
  std::vector<std::pair<std::string, std::string>> unknown_;  // record, problem
};

// All fields, in their order.
class JsonWriter final : public FieldVisitor {
 public:
  JsonWriter() : at_{&record_} {}
  JsonValue& Record() { return record_; }
  bool Sets() const override { return false; }

 protected:
  bool Enter(std::string_view name) override;
  bool EnterElement(std::size_t index) override;
  void Leave() override { at_.pop_back(); }
  std::size_t ListSize(std::size_t present) override;
  std::vector<std::string> MapKeys(const std::vector<std::string>& present) override;
  bool IsNull(bool present) override { return !present; }
  void Value(bool&) override;
  void Value(std::int64_t&) override;
  void Value(double&) override;
  void Value(float&) override;
  void Value(std::string&) override;
  void Value(Vec2&) override;
  void Value(Vec3&) override;
  void Value(Vec4&) override;
  void Value(Quat&) override;
  void Value(Color&) override;
  void Value(Curve&) override;
  void Value(Gradient&) override;
  void Value(LayerMask&) override;
  void Enumeration(std::int64_t& value, const std::string_view* names, int count, int lowest) override;
  void Reference(Ref<Object>& target, const Wanted& wanted) override;  // by name
  void AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*load)(std::string_view path),
                      const char* type) override;

 private:
  JsonValue record_ = JsonValue::object();
  std::vector<JsonValue*> at_;
};

}  // namespace Engine
