// Whoever burns in the rope hops, each time lower, and leaves a small fire wherever they come down. Once in a life.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ground/GroundFireSpots.h"

namespace Doduva::Bola {

class BurnBounceSequence : public Component {
 public:
  static constexpr bool Single = true;
  enum class Phase : int { Idle = 0, Airborne = 1, Done = 2 };

  const char* PhaseName() const;
  int BounceCount() const { return bounceIndex_; }  // since the first hop
  int GroundFireCount() const { return groundFires_.PlacedCount(); }
  std::optional<float> LastGroundFireY() const { return groundFires_.LastFloorY(); }
  float MaxRisen() const { return maxRisen_; }  // m

  void OnPhysicsStep() override;
  void OnDestroy() override { groundFires_.FoldAll(); }

 protected:
  using Element = std::shared_ptr<BolaElementDefinition>;
  bool Begin(const Element& element);  // with the next physics step; false when there is nothing to hop for
  bool IsAirborne() const { return phase_ == Phase::Airborne; }

  struct Motion {
    Vec3 center{}, velocity{};
  };
  virtual std::optional<Motion> Measure() const = 0;  // none: nothing is left that could hop
  virtual void Launch(float upSpeed, Vec3 push) = 0;  // m/s: up, whatever it was, and in addition
  virtual void StopRising() = 0;
  virtual void SlowDown(float keep) = 0;  // to this share of its speed across the floor
  virtual void OnDone() {}

 private:
  void Hop(const Motion& motion);
  static Vec3 PushInward(const Motion& motion);
  void Land(const Motion& motion);
  void Finish();

  Element element_;
  Phase phase_ = Phase::Idle;
  GroundFireSpots groundFires_{*this};
  bool launchPending_ = false;
  bool fell_ = false;  // this hop is on its way down
  int bounceIndex_ = 0;
  float bounceElapsed_ = 0, totalElapsed_ = 0;       // s in the air
  float startY_ = 0, apexLimit_ = 0, maxRisen_ = 0;  // m
};

}  // namespace Doduva::Bola
