// A patch of dry grass, a flower bed or a bag of rubbish that catches fire. While it burns it lights whoever stands in
// it and, after a while, the patches next to it; then it is gone. Water puts it out. An IBurnBladeSource beside it says
// which meshes burn away.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/fire/ground/IBurnBladeSource.h"

namespace Doduva::Emotion {
class EmotionHazardSource;
}

namespace Doduva::Bola {

class GrassBundleRegion;

class GrassBurnable : public Component, public IElementBindReceiver, public IElementFieldListener {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  enum class State { Unlit, PendingIgnite, Burning, BurntOut };

  float burnSeconds = 4;
  float spreadDelaySeconds = 1.2f;        // until its neighbours catch fire
  float spreadRadius = 3.5f;              // m from centre to centre; 0: it doesn't spread
  float victimScanInterval = 0.25f;       // s of real time between two looks at who stands in it,
  float victimMargin = 0.6f;              // or so many m beside it
  bool lethalToEnemies = true;            // they are out of play once they have burnt
  float landingMargin = 0.6f;             // m beside it that a burning bola may land
  float idleThreat = 0;                   // how much people fear it,
  float burningThreat = 1;                // and while it burns
  float fireScaleReferenceRadius = 1.6f;  // m at which the flames keep their size,
  Vec2 fireScaleRange{1.4f, 3};           // and how small and large they get
  float bladeShrinkSeconds = 0.6f;
  float propRadius = 1;      // m, unless it is a GrassBundleRegion, too
  std::vector<Vec3> flames;  // m from it, where its fires burn; one on the ground in its middle unless set
  FIELDS(burnSeconds, spreadDelaySeconds, spreadRadius, victimScanInterval, victimMargin, lethalToEnemies,
         landingMargin, idleThreat, burningThreat, fireScaleReferenceRadius, fireScaleRange, bladeShrinkSeconds,
         propRadius, flames)

  static PerRun<Event<GrassBurnable&>> Ignited;

  void RequestIgnite(const Element& element);
  void ExtinguishByWater();

  bool IsPendingIgnite() const {
    return state_ == State::PendingIgnite;
  }  // lit, but its blades are still being gathered
  bool IsBurning() const { return state_ == State::Burning; }
  bool IsBurntOut() const { return state_ == State::BurntOut; }
  bool HasBurntAway() const {
    return IsBurntOut() && burnElapsed_ >= burnSeconds && shrinking_.empty();
  }  // no water has saved anything of it
  Vec3 PatchCenter() const;
  float PatchRadius() const;

  // Whatever their heights.
  static bool AnyBurningWithin(Vec3 center, float radius);                        // the patch overlaps the circle
  static std::optional<Vec3> TryFindBurningWithin(Vec3 point, float radius);      // the nearest centre
  static void LightAllWithin(Vec3 center, float radius, const Element& element);  // the patch overlaps the circle
  static int DouseAllWithin(Vec3 origin, Vec3 dir, float range,
                            float cosHalfAngle);  // how many a cone of water has put out

  void OnElementBindReaction(const Element& element, Vec3 point) override;
  void OnElementBindReaction(BolaView& bola, Vec3 point, const Element& element) override {
    OnElementLanded(bola, point, element);  // on somebody who stands in it
  }
  void OnElementLanded(BolaView& bola, Vec3 point, const Element& element) override;
  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Blade {
    Ref<MeshRenderer> renderer;
    Vec3 scale{};  // when the fire went out
  };

  float FireScale() const;
  void Ignite();
  void SpawnFire();
  void Burn(float dt);
  void LightPeople();
  void SpreadToNeighbours();
  void BurnOut();
  void GoOut();
  void StopFire();
  void ShrinkBlades(float dt);

  bool IsBeingGathered() const;

  Ref<GrassBundleRegion> region_;  // where a rope can gather its blades, until it burns
  Ref<IBurnBladeSource> bladeSource_;
  State state_ = State::Unlit;
  Element element_;
  int fieldEventId_ = 0;
  float burnElapsed_ = 0, shrinkElapsed_ = 0;  // s
  float nextScan_ = 0;                         // real time, s
  bool spreadDone_ = false;
  std::vector<Ref<SceneObject>> fires_;
  Ref<Emotion::EmotionHazardSource> hazard_;
  std::vector<Blade> shrinking_;
};

}  // namespace Doduva::Bola
