// A tornado as it is seen: three funnels one in another, dust round their foot, and what flies in them. It rises,
// stands and breaks up by itself; whatever flew in it drops to the ground.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/wind/WindTornadoLookMath.h"

namespace Engine {
class MeshRenderer;
class ParticleSystem;
}  // namespace Engine

namespace Doduva::Bola {

class WindTornadoWrithe;

class WindTornadoLook : public Component {
 public:
  static constexpr bool Single = true;

  // ---- Shape, in the effect's own measure
  float height = 8;
  float bottomRadius = 0.22f, topRadius = 2.6f;
  float profileFlare = 3;  // 0: a cone; larger: thin for long, then wide
  float skirtInnerRadius = 0.2f, skirtOuterRadius = 3.2f;
  float skirtDome = 1;                           // height of the dust
  std::vector<Ref<MeshRenderer>> funnelFilters;  // get their mesh here; their objects' scale makes them thinner
  Ref<MeshRenderer> skirtFilter;

  // ---- Life
  float quickAppearSeconds = 0;  // 0: as slowly as its element says
  float vanishSeconds = WindTornadoLookMath::DefaultVanishSeconds;
  std::shared_ptr<WindTornadoWrithe> writhe;
  Ref<ParticleSystem> debris;
  float debrisReleaseSpin = 6;                             // rad/s
  float debrisReleaseOutward = 1.5f, debrisReleaseUp = 1;  // 1/s, in its own measure
  float debrisReleaseGravity = 1;                          // times the world's

  // ---- What it makes of the people in it
  float liftHeightOverride = 2.8f;  // m that whoever is in the middle hovers; 0: as the element says
  float clusterSpinGain = 12;       // 1/s with which a bundle is kept at its spin; 0: it is only given it
  float clusterSpinScale = 1;       // of the element's spin
  FIELDS(height, bottomRadius, topRadius, profileFlare, skirtInnerRadius, skirtOuterRadius, skirtDome, funnelFilters,
         skirtFilter, quickAppearSeconds, vanishSeconds, writhe, debris, debrisReleaseSpin, debrisReleaseOutward,
         debrisReleaseUp, debrisReleaseGravity, liftHeightOverride, clusterSpinGain, clusterSpinScale)

  void BeginAppear(float seconds);
  void BeginVanish();
  const WindTornadoLookState& State() const { return state_; }
  bool IsAppearing() const { return phase_ == Phase::Appear; }
  bool IsVanishing() const { return phase_ == Phase::Vanish; }
  bool IsGone() const { return phase_ == Phase::Gone; }
  float LiftHeight(float fallback) const { return WindTornadoLookMath::LiftHeight(liftHeightOverride, fallback); }

  void OnCreate() override { Build(); }
  void OnLateFrame() override;

 private:
  enum class Phase : int { Full = 0, Appear = 1, Vanish = 2, Gone = 3 };

  void Build();
  void Step(float dt);
  void Apply();
  void ShowRenderers(bool shown);
  void ReleaseDebris();
  template <class Each>
  void EachRenderer(Each each) const;

  Phase phase_ = Phase::Full;
  float elapsed_ = 0, appearSeconds_ = 0;
  bool quickAppear_ = false;
  float phaseOffset_ = 0;  // 0..100: no two sway alike
  bool built_ = false;
  WindTornadoLookState state_;
};

}  // namespace Doduva::Bola
