/*
 * Works out how much livelier a bundle's bind becomes where the level switches on either arm. It
 * keeps no state: arms, tuning and clock values come in as arguments and plain numbers go back.
 * ResolveRollLaunch gathers hop, spin and push into one launch; other functions give the push's
 * direction, the topple's axis, the pause and the shake.
 */
#include "game/throw/bundle/ClusterPunchFeature.h"

#include "engine/physics/Physics.h"
#include "game/levels/FeatureKeys.h"
#include "game/throw/bundle/ClusterPunchTuning.h"

namespace Doduva::Bola {

ASSET(ClusterPunchTuning);

ClusterPunchFeature::Arms ClusterPunchFeature::ResolveArms(const Component& owner) {
  return {FeatureKeys::IsOnFor(LevelFeatureKeys::ClusterPunchA, &owner),
          FeatureKeys::IsOnFor(LevelFeatureKeys::ClusterPunchB, &owner)};
}

std::shared_ptr<const ClusterPunchTuning> ClusterPunchFeature::LoadTuning() {
  return Assets::Load<ClusterPunchTuning>(TuningResourcePath);
}

// ---- The hop -------------------------------------------------------------------------------------

ClusterPunchFeature::RollLaunch ClusterPunchFeature::ResolveRollLaunch(Arms arms, const ClusterPunchTuning* tuning,
                                                                       float upOverride, float baseUp,
                                                                       float baseSpinDeg, int memberCount,
                                                                       bool elementShot) {
  RollLaunch launch{
      .upSpeed = upOverride > 0 ? upOverride : baseUp, .spinDeg = baseSpinDeg, .retreatDamping = upOverride > 0};
  if (!arms.Any() || !tuning || elementShot) return launch;
  if (arms.a) {
    const float floor = std::max(tuning->aUpFloor, arms.b ? tuning->bUpFloor : 0);
    // The base speed has no say here. With default tuning and no override, four members get 3.8 *
    // (1 + 0.15 * 2) = 4.94 m/s.
    launch.upSpeed =
        std::max(floor, upOverride) * MemberScale(memberCount, tuning->aPerExtraMember, tuning->aMaxMemberScale);
    launch.spinDeg = std::max(tuning->aSpinDeg, baseSpinDeg);
    launch.pushSpeed = std::max(tuning->aPushSpeed, 0.0f);
    launch.alignSpinToPush = launch.pushSpeed > 0;
  } else {
    launch.upSpeed = std::max(launch.upSpeed, tuning->bUpFloor);
  }
  launch.supportHoldSeconds = LaunchSupportHoldSeconds(launch.upSpeed);
  launch.retreatDamping = true;
  return launch;
}

float ClusterPunchFeature::MemberScale(int memberCount, float perExtra, float most) {
  // Five members reach the default cap, 1 + 0.15 * 3 = 1.45; a lone member still gets 1.
  return Clamp(1 + std::max(perExtra, 0.0f) * static_cast<float>(std::max(memberCount - 2, 0)), 1.0f,
               std::max(most, 1.0f));
}

float ClusterPunchFeature::FlightSeconds(float upSpeed) {
  // Rise and fall take equally long, hence the 2. The floor of 0.01 keeps zero gravity from
  // dividing by zero.
  return std::max(upSpeed, 0.0f) * 2 / std::max(std::abs(Physics::Gravity().y), 0.01f);
}

float ClusterPunchFeature::LaunchSupportHoldSeconds(float upSpeed) { return FlightSeconds(upSpeed) + 0.15f; }

Vec3 ClusterPunchFeature::PushDirection(Vec3 flightVelocity) {
  const Vec3 way = Flat(flightVelocity);
  // Level speed of 1 cm/s or less counts as no direction.
  return LengthSquared(way) > 1e-4f ? Normalize(way) : Zero;
}

Vec3 ClusterPunchFeature::PushSpinAxis(Vec3 pushDirection, float yawDeg) {
  // Turning about this axis carries the top toward the push; a zero push gives a zero axis.
  const Vec3 axis = Cross(Up, pushDirection);
  return LengthSquared(axis) < 1e-6f ? Zero : AngleAxis(yawDeg, Up) * Normalize(axis);
}

// ---- The moment ------------------------------------------------------------------------------------

bool ClusterPunchFeature::ShouldStop(float stopSeconds, float nowReal, float lastStopReal, float minInterval,
                                     float timeScale) {
  // Time that already runs off its normal pace refuses another stop.
  const bool isSlowAlready = std::abs(timeScale - 1) > 0.01f;
  return stopSeconds > 0 && !isSlowAlready && nowReal - lastStopReal >= std::max(minInterval, 0.0f);
}

float ClusterPunchFeature::ShakeStrength(int memberCount, const ClusterPunchTuning& tuning) {
  // By default two members give 1.2, four 1.9, and five 2.25, which is cut to 2.2.
  const float extra = std::max(tuning.bShakePerExtraMember, 0.0f) * static_cast<float>(std::max(memberCount - 2, 0));
  return Clamp(tuning.bShakeBase + extra, 0.0f, std::max(tuning.bShakeMax, 0.0f));
}

}  // namespace Doduva::Bola
