// Lets the surface of a patch vanish from its edge inward. Its materials know "_FadeRadius", 0..1.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Material;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class ElementFieldSurfaceFade {
 public:
  explicit ElementFieldSurfaceFade(const SceneObject& root);  // each surface gets a material of its own

  bool Any() const { return !materials_.empty(); }
  void Apply(float radius01);

  // Whatever else these materials know.
  bool Has(std::string_view property) const;
  float Get(std::string_view property) const;  // 0 when none does
  template <class Value>
  void Set(std::string_view property, const Value& value) {
    for (const auto& material : materials_) SetOn(*material, property, value);
  }

 private:
  static void SetOn(Material& material, std::string_view property, float value);
  static void SetOn(Material& material, std::string_view property, Color value);

  std::vector<std::shared_ptr<Material>> materials_;
  std::optional<float> applied_;
};

}  // namespace Doduva::Bola
