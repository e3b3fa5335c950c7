// Gives a person one of several body colours, eyelids included.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Engine {
class Material;
}

namespace Doduva::ActiveRagdoll {

class RagdollBodyColorSet;

class RagdollBodyColor : public Component {
 public:
  using Companions = With<ActiveRagdollController>;
  static constexpr bool Single = true;

  enum class SelectMode : int { Keep = 0, Random = 1, Index = 2 };

  std::shared_ptr<RagdollBodyColorSet> colorSet;
  SelectMode selectMode = SelectMode::Random;
  int colorIndex = 0;  // counts round from both ends
  bool tintEyelids = true;
  float eyelidTintScale = 0.8f;  // of the body's colour, 0.2..1.5: lids come out brighter than the body
  std::vector<std::string> eyelidMaterialNames{"Eye_Lid", "Eye_Behind"};
  FIELDS(colorSet, selectMode, colorIndex, tintEyelids, eyelidTintScale, eyelidMaterialNames)

  void Apply();
  void SelectColor(int index);
  int AppliedIndex() const { return appliedIndex_; }  // −1 in its own colour
  const std::shared_ptr<Material>& AppliedMaterial() const { return appliedMaterial_; }

  void OnCreate() override { Apply(); }

 private:
  bool Paint(const SceneObject& body,
             const std::shared_ptr<Material>& material) const;  // false: there is nothing to paint
  void TintEyelids(const Material& material) const;
  void Warn(std::string_view text) const;

  int appliedIndex_ = -1;
  std::shared_ptr<Material> appliedMaterial_;
};

}  // namespace Doduva::ActiveRagdoll
