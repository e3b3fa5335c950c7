// Who sits on a ride, each with a RagdollMountRider, and how the ride throws them off. That counts as bound; and
// whoever is bound up there hops off, or he would be left in his cup.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/animals/riding/RagdollMountRider.h"

namespace Doduva {

class RideRiders : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<RagdollMountRider>> mounts;
  Vec3 centerLocal{};              // m from its object: a point of the platform's axis
  float tangentScale = 1.3f;       // of the speed at which the ride takes them round,
  float outSpeed = 3.5f;           // m/s away from its middle
  float upSpeed = 5;               // m/s
  float tumbleDegPerSecond = 420;  // head over heels
  FIELDS(mounts, centerLocal, tangentScale, outSpeed, upSpeed, tumbleDegPerSecond)

  int Count() const { return static_cast<int>(mounts.size()); }
  Vec3 Center() const { return Owner().PointToWorld(centerLocal); }
  bool IsRiding(int index) const;
  bool Eject(int index, Vec3 velocity);  // m/s; false when nobody rides there any more
  int FlingAll(float degPerSecond);      // gives how many

  // m/s of whatever leaves a platform that turns so fast.
  static Vec3 FlingVelocity(Vec3 at, Vec3 center, float degPerSecond, float tangentScale, float outSpeed,
                            float upSpeed);

  void OnStart() override;

 private:
  bool IsAboard(const RagdollMountRider& rider) const;
  Vec3 HopOff(Vec3 from) const;
};

}  // namespace Doduva
