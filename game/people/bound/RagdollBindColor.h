// Blushes: as the rope winds, skin and eyelids turn to the colour of the bound. Materials stay shared; a person wears
// its blush as overrides of its own.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RendererTint.h"

namespace Engine {
class Texture;
}

namespace Doduva::Bola {

class RagdollBindColor : public Component {
 public:
  using Companions = With<RagdollBindable>;

  Color skinBoundColor{0.85f, 0.22f, 0.05f};
  bool eyelidUseSkinColor = true;
  Color eyelidBoundColor{0.7f, 0.18f, 0.04f};  // unless they take the skin's
  bool includeMouth = false;
  Color mouthBoundColor{0.7f, 0.15f, 0.1f};
  bool neutralizeSkinRamp = false;              // for people of many colours: all blush alike
  std::shared_ptr<Texture> neutralRampTexture;  // then lies over their own; white unless set
  Curve tintByProgress = Curve::Linear(0, 0, 1, 1);
  bool skipWhenEnemyReskinned = true;  // no blush where the level's style dresses people itself
  // Whatever is shown in one of these is skin, and in any material that is called so, as "Tan skin".
  std::vector<std::string> skinMaterialNames{"gradient7_URP", "SuitManFaceSkin"};
  std::vector<RendererTint> skinTargets;  // and so is this
  std::vector<std::string> eyelidMaterialNames{"Eye_Lid", "Eye_Behind"};
  std::vector<Ref<Renderer>> eyelidRenderers;  // instead of those by name
  FIELDS(skinBoundColor, eyelidUseSkinColor, eyelidBoundColor, includeMouth, mouthBoundColor, neutralizeSkinRamp,
         neutralRampTexture, tintByProgress, skipWhenEnemyReskinned, skinMaterialNames, skinTargets,
         eyelidMaterialNames, eyelidRenderers)

  void ShowBoundTint();  // all at once, for good: somebody has fainted
  bool BoundTintShown() const { return boundTintShown_; }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  struct Target {
    Ref<Renderer> renderer;
    int slot = -1;  // −1: all of it
    Color to;
    bool neutralize = false;
    bool captured = false;  // what it looked like before its first blush
    Color from, fromEmission;
  };

  void BuildTargets();
  void AddSkinByName();
  bool IsSkin(std::string_view material) const;
  void AddEyelids();
  void AddTargetUnique(Renderer* renderer, int slot, Color to, bool neutralize);
  bool IsAllowed();
  void HandleBindProgress(float progress01);
  void HandleBound();
  void ApplyTint(float amount);
  void Tint(Target& target, float amount) const;

  Ref<RagdollBindable> bindable_;
  std::vector<Target> targets_;
  bool gateEvaluated_ = false, suppressed_ = false;
  bool boundTintShown_ = false;
};

}  // namespace Doduva::Bola
