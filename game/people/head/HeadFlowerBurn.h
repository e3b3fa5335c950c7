// While a person burns, the flower on its head catches fire, too: it wilts and chars for good.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/burning/IBurnStateListener.h"
#include "game/people/head/RagdollHeadFlower.h"

namespace Engine {
class Material;
}
namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::ActiveRagdoll {

class HeadFlowerBurn : public Component, public Bola::IBurnStateListener {
 public:
  using Companions = With<RagdollHeadFlower>;
  using Element = Bola::BolaElementDefinition;
  static constexpr bool Single = true;

  std::shared_ptr<Material> charredMaterial;  // it only wilts without
  float flameScale = 0.35f;                   // of the body's flames
  float charAt01 = 0.15f;                     // shares of the time that the person burns:
  float wiltBy01 = 0.6f;                      // fully wilted by then
  float wiltScaleXZ = 0.8f, wiltScaleY = 0.55f;
  FIELDS(charredMaterial, flameScale, charAt01, wiltBy01, wiltScaleXZ, wiltScaleY)

  bool IsBurning() const { return burning_; }
  bool Charred() const { return charred_; }
  bool Chars(const SceneObject& part) const;            // whether that belongs to a flower which turns black
  float WiltProgress() const { return wiltProgress_; }  // 0..1

  static float WiltProgressOf(float burn01, float wiltBy01) { return Clamp01(burn01 / std::max(wiltBy01, 0.01f)); }
  static Vec3 WiltScale(Vec3 baseScale, float t01, float xz, float y) {
    return baseScale * Lerp(One, {xz, y, xz}, t01);
  }
  static bool ShouldChar(float t01, float charAt01, bool already) { return t01 >= charAt01 && !already; }
  static bool ShouldReact(const Element* element, bool featureOn, const SceneObject* flower);
  static bool ResolveFeatureOn(const Level* level, const LevelTable* table);

  void OnBurnStarted(const std::shared_ptr<Element>& element) override;
  void OnBurnEnded() override;
  void OnFrame() override;
  void OnDestroy() override { StopFlame(); }

 private:
  void LightFlame();
  void StopFlame();
  void Wilt(float burn01);
  void Char();

  std::shared_ptr<Element> element_;
  Ref<SceneObject> flower_, flame_;
  Vec3 baseScale_{1, 1, 1};  // of the fresh flower
  float elapsed_ = 0, wiltProgress_ = 0;
  bool burning_ = false, charred_ = false;
};

}  // namespace Doduva::ActiveRagdoll
