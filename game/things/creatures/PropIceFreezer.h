// Freezes a mechanical animal, or whatever else stands below its target, once a bola of ice binds or lands on it: it
// stops dead inside a crystal of its size, for the rest of the level.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Mesh.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/ice/CrystalFit.h"
#include "game/elements/ice/IFrozenBodySource.h"

namespace Engine {
class Renderer;
}

namespace Doduva::Bola {

class IceCrystalPresenter;

class PropIceFreezer : public Component, public IElementFieldListener, public IFrozenBodySource {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  Ref<SceneObject> target;
  // m round all that is seen of it, within which a bola hits it: little, or it freezes with whoever is bound beside it.
  float triggerHorizontalMargin = 0.6f;
  float triggerUpMargin = 0.5f;    // ropes lie above its back
  float triggerDownMargin = 0.5f;  // and land at its feet
  int maxSilhouettePoints = 6000;  // of each skin, by which the crystal is measured
  float sanityMaxRadius = 12;      // m; a skin that seems wider is measured by its box instead
  FIELDS(target, triggerHorizontalMargin, triggerUpMargin, triggerDownMargin, maxSilhouettePoints, sanityMaxRadius)

  Event<PropIceFreezer&> Frozen;  // once

  bool IsFrozen() const { return isFrozen_; }
  const Bounds& LastBodyBounds() const { return lastBodyBounds_; }  // when a bola last came
  const CrystalFit& LastFit() const { return lastFit_; }
  IceCrystalPresenter* Crystal() const { return crystal_.get(); }  // null without one
  int FrozenBodyCount() const { return static_cast<int>(frozenBodies_.size()); }

  bool TryFreeze(Vec3 point, const Element& element);  // whether it froze now
  void Freeze(const Element& element);                 // without an element no crystal grows
  void CollectFrozenBodies(std::vector<Rigidbody*>& into) override;

  static bool ShouldFreeze(const BolaElementDefinition* element, bool alreadyFrozen, const Bounds& trigger, Vec3 point);
  static Bounds TriggerBounds(const Bounds& body, float horizontal, float up, float down);
  static std::optional<Bounds> TryGetBodyBounds(std::span<Renderer* const> renderers);  // of those that are enabled
  static int SampleStride(int count, int max);
  static bool IsFitPlausible(const CrystalFit& fit, const Bounds& body, float maxRadius);
  static CrystalFit FitFromPoints(std::span<const Vec3> points);
  static CrystalFit FitFromBounds(const Bounds& body);

  void OnElementReached(Vec3 point, const Element& element) override { TryFreeze(point, element); }

  void OnEnable() override;
  void OnDisable() override;

 private:
  std::optional<Bounds> BodyBounds() const;
  void StopBody();
  CrystalFit Measure() const;
  std::vector<Vec3> Silhouette() const;  // in the world; empty without a skin
  void GrowCrystal(const Element& element);

  bool isFrozen_ = false;
  Bounds lastBodyBounds_;
  CrystalFit lastFit_;
  Ref<IceCrystalPresenter> crystal_;
  std::vector<Ref<Rigidbody>> frozenBodies_;
};

}  // namespace Doduva::Bola
