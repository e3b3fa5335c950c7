// What a template, an asset or a saved record can set. A record lists its fields once, in order:
//
//   class Gate : public Component {
//    public:
//     Ref<SceneObject> bar;   // what opens
//     float seconds = 0.5f;   // how long that takes
//     FIELDS(bar, seconds)
//
// The same list serves reading, writing, copying live objects and remapping the references inside the
// copy. Plain structs list theirs in the same way. A class whose base has fields of its own lists them
// with FIELDS_AFTER(Base, ...).
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/FieldList.h"
#include "engine/base/Maths.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Layers.h"
#include "engine/core/Object.h"

namespace Engine {

class Asset;
class Component;
class SceneObject;
class FieldVisitor;

template <class T>
concept HasFields = requires(T& record, FieldVisitor& visitor) {
  record.VisitFields(visitor);
};

// A whole number that texts may name, by the place in a list: class PoseIndex { static std::vector<std::string>
// Names(); }.
template <class T>
concept HasNames = std::is_convertible_v<T, int> && requires {
  T::Names();
};

class FieldVisitor {
 public:
  virtual ~FieldVisitor() = default;

  // Names are the macro's text, separated by commas.
  template <class... Fields>
  void List(std::string_view names, Fields&... fields) {
    (Field(NextName(names), fields), ...);
  }

  template <class T>
  void Field(std::string_view name, T& value) {
    if (Enter(name)) {
      Visit(value);
      Leave();
    }
  }

  // True when it writes into the fields, false when it only looks at them.
  virtual bool Sets() const = 0;

 protected:
  // A field by name, or an element by its index; false to pass it over.
  virtual bool Enter(std::string_view name) = 0;
  virtual bool EnterElement(std::size_t index) = 0;
  virtual void Leave() = 0;
  virtual std::size_t ListSize(std::size_t present) = 0;  // how long the list shall be
  virtual std::vector<std::string> MapKeys(const std::vector<std::string>& present) = 0;
  virtual bool IsNull(bool present) = 0;  // of an optional

  virtual void Value(bool&) = 0;
  virtual void Value(std::int64_t&) = 0;
  virtual void Whole(std::int64_t& value, std::int64_t /*low*/, std::int64_t /*high*/) {
    Value(value);
  }  // of a smaller type
  virtual void Value(double&) = 0;
  virtual void Value(float&) = 0;
  virtual void Value(std::string&) = 0;
  virtual void Value(Vec2&) = 0;
  virtual void Value(Vec3&) = 0;
  virtual void Value(Vec4&) = 0;
  virtual void Value(Quat&) = 0;  // written as Euler angles
  virtual void Value(Color&) = 0;
  virtual void Value(Curve&) = 0;
  virtual void Value(Gradient&) = 0;
  virtual void Value(LayerMask& layers) {
    std::int64_t bits = layers.bits;
    Value(bits);
    layers.bits = static_cast<unsigned>(bits);
  }
  // The value's name; names holds those that there are, from −1 on.
  virtual void Enumeration(std::int64_t& value, const std::string_view* names, int count, int lowest) = 0;

  virtual void NamedNumber(std::int64_t& value, std::vector<std::string> (*)()) { Value(value); }

  // A reference to an object, component or interface: cast says what of an object fits it.
  struct Wanted {
    const char* type;                    // for messages
    Object* (*pick)(SceneObject& from);  // the fitting part of a scene object, or null
    bool (*fits)(Object& part);
  };
  virtual void Reference(Ref<Object>& target, const Wanted& wanted) = 0;
  // A shared asset, named by its path. Load gives it; null when there is none.
  virtual void AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*load)(std::string_view path),
                              const char* type) = 0;
  // A record may be written as what it can be made of: a number, two numbers or a colour. How many numbers stand there.
  virtual int BareNumbers(float (&/*into*/)[2]) { return 0; }
  virtual bool BareColor(Color& /*into*/) { return false; }

 private:
  static std::string_view NextName(std::string_view& names);

  template <class T>
  void Visit(T& value) {
    if constexpr (std::is_enum_v<T>) {
      auto number = static_cast<std::int64_t>(value);
      Enumeration(number, EnumNames<T>.data(), EnumDetail::Values, EnumDetail::Lowest);
      value = static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
      using Limits = std::numeric_limits<T>;
      constexpr bool isLarge = sizeof(T) >= sizeof(std::int64_t);
      auto number = static_cast<std::int64_t>(value);
      Whole(number, isLarge ? INT64_MIN : static_cast<std::int64_t>(Limits::min()),
            isLarge ? INT64_MAX : static_cast<std::int64_t>(Limits::max()));
      value = static_cast<T>(number);
    } else if constexpr (HasNames<T>) {
      std::int64_t number = static_cast<int>(value);
      NamedNumber(number, &T::Names);
      value = T(static_cast<int>(number));
    } else if constexpr (HasFields<T>) {
      if (!IsBare(value)) value.VisitFields(*this);
    } else {
      Value(value);
    }
  }
  template <class T>
  bool IsBare(T& value) {
    if constexpr (std::is_convertible_v<float, T>) {
      float numbers[2] = {};
      const int count = BareNumbers(numbers);
      if (count == 1) return value = T(numbers[0]), true;
      if constexpr (std::is_constructible_v<T, float, float>)
        if (count == 2) return value = T(numbers[0], numbers[1]), true;
    }
    if constexpr (std::is_convertible_v<Color, T>)
      if (Color color; BareColor(color)) return value = T(color), true;
    return false;
  }
  template <class T>
  void Visit(std::vector<T>& list) {
    list.resize(ListSize(list.size()));
    for (std::size_t i = 0; i < list.size(); ++i) {
      if (!EnterElement(i)) continue;
      if constexpr (std::is_same_v<T, bool>) {
        bool value = list[i];
        Value(value);
        list[i] = value;
      } else {
        if (Sets()) list[i] = T();  // lists and maps are written anew, not over what they held
        Visit(list[i]);
      }
      Leave();
    }
  }
  template <class T, std::size_t N>
  void Visit(std::array<T, N>& list) {
    const std::size_t size = std::min(N, ListSize(N));
    for (std::size_t i = 0; i < size; ++i)
      if (EnterElement(i)) {
        Visit(list[i]);
        Leave();
      }
  }
  template <class T>
  void Visit(std::map<std::string, T>& map) {
    std::vector<std::string> present;
    for (const auto& [key, value] : map) present.push_back(key);
    const std::vector<std::string> keys = MapKeys(present);
    if (Sets())
      std::erase_if(map,
                    [&](const auto& entry) { return std::find(keys.begin(), keys.end(), entry.first) == keys.end(); });
    for (const auto& key : keys) {
      if (!Enter(key)) continue;
      if (Sets()) map[key] = T();
      Visit(map[key]);
      Leave();
    }
  }
  template <class T>
  void Visit(std::optional<T>& value) {
    if (IsNull(value.has_value())) {
      if (Sets()) value.reset();
      return;
    }
    if (!value) value.emplace();
    Visit(*value);
  }
  template <class T>
  void Visit(Ref<T>& reference);  // defined in Component.h
  template <class T>
  void Visit(std::shared_ptr<T>& asset);  // defined in Assets.h
};

}  // namespace Engine
