// The patch that an element leaves on the ground: a puddle, a pool of fire, a charged floor, a small tornado. It grows,
// follows a bola that still rolls, acts on whoever stands in it, and shrinks away. At most a few live at once.
#pragma once

#include <memory>
#include <optional>
#include <set>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/levels/floor/NotFloorSurface.h"

namespace Engine {
class BoxCollider;
}
namespace Doduva::Emotion {
class EmotionHazardSource;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;
class RagdollBindable;

class ElementGroundField : public Component {
 public:
  static constexpr bool Single = true;
  using Companions = With<NotFloorSurface>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr int MaxLive = 6;             // a further one ends the oldest
  static constexpr float ShrinkSeconds = 0.5f;  // at its end

  static PerRun<Event<ElementGroundField&>> Placed;

  struct Spot {
    Vec3 at{};
    float radiusX = 1, radiusZ = 1;  // m, as far as the floor reaches
  };
  static bool ShouldPlace(const BolaElementDefinition* element);
  static std::optional<Spot> TryResolveSpot(const BolaElementDefinition& element, Vec3 origin);  // on the floor below
  static ElementGroundField* TryPlace(const Element& element, Vec3 origin, bool deferCarrierAttach = false);
  static ElementGroundField* PlaceAt(const Element& element, const Spot& spot, bool attachToCarrier);
  static bool HasLiveNear(Vec3 center, float radius);  // whatever their heights
  static int LiveCount();

  struct Fit {
    float center, radius;  // m
  };
  // Along one axis: a patch wider than what it lies on is moved and made smaller; none when that is too narrow.
  static std::optional<Fit> TryFitAxis(float radius, float supportMin, float supportMax, float patchCenter);
  static bool IsFootOnPatch(Vec3 center, float radiusX, float radiusZ, float tolerance, Vec3 foot);
  static bool ShouldRandomizeYaw(float radiusX, float radiusZ);  // as good as round

  void BeginTracking(BolaView& bola);
  void AttachRope(BolaView& bola);  // it blinks for as long as the patch lives
  bool BeginRevealInPlace();        // of full size at once, its look spreads by itself; false while it follows a bola
  void EndWithin(float seconds);    // sooner than its element says
  void Fold();                      // ends it

  int AffectedCount() const { return static_cast<int>(touched_.size()); }  // people so far
  float RadiusX() const { return radiusX_; }
  float RadiusZ() const { return radiusZ_; }
  float Radius() const { return std::max(radiusX_, radiusZ_); }
  float Lifetime() const { return lifetime_; }
  float Remaining() const { return remaining_; }
  bool Tracking() const { return tracking_; }
  bool HasTracked() const { return !tracking_ && trackElapsed_ > 0; }  // a bola that has come to rest

  void OnFrame() override;
  void OnDestroy() override;

 protected:
  // What the patches differ in.
  virtual bool TracksBola() const { return true; }
  virtual bool PerceivedAsHazard() const { return false; }  // people are afraid of it
  virtual bool HidesMeshesOnFold() const { return true; }
  virtual void OnSetup(const Element& /*element*/) {}
  virtual void OnTick(float /*dt*/) {}
  virtual void OnFold() {}
  virtual void OnDisposed() {}
  virtual bool ApplyFadeOut(float /*visible01*/) { return false; }  // false: it shrinks instead
  virtual float StepReveal(float /*sinceSetup*/) { return 1; }      // share of its size that shows
  virtual void OnRevealCancelled() {}
  virtual void ApplyVisualScale(float radiusX, float radiusZ);
  virtual bool Affect(RagdollBindable& person, Vec3 point, int eventId) = 0;  // false: it did nothing to them

 private:
  static std::optional<Spot> TryFitBox(float radius, const Engine::BoxCollider& box, Vec3 at);
  void Setup(const Element& element, const Spot& spot);
  void StartHazard();
  void Leave();
  void Follow();
  void EndTracking();
  void ReturnToLevel();
  float Grow();
  void SetFraction(float fraction);
  void ApplyCurrentScale(float shrink);
  bool HasLostFloor() const;
  void Scan();

  Element source_;
  Ref<SceneObject> spawnParent_;
  Ref<BolaView> ropeBola_, trackBola_;  // whose rope blinks; whom it follows
  Ref<Emotion::EmotionHazardSource> hazard_;
  std::set<Ref<RagdollBindable>> touched_;
  int eventId_ = 0;

  float radiusX_ = 1, radiusZ_ = 1, fullX_ = 1, fullZ_ = 1;  // m, now and when it has grown
  std::optional<Vec2> applied_;                              // the radii that its look has
  float lifetime_ = 1, remaining_ = 0;                       // s
  float startFraction_ = 1, releaseFraction_ = 1;  // of its full size: at first, and when the bola had settled
  float trackElapsed_ = 0, sinceRelease_ = 0, nextScan_ = 0;  // s
  bool tracking_ = false, revealInPlace_ = false, folded_ = false;
};

}  // namespace Doduva::Bola
