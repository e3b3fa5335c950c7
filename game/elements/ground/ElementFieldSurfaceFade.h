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

 private:
  std::vector<std::shared_ptr<Material>> materials_;
  std::optional<float> applied_;
};

}  // namespace Doduva::Bola
