/*
 * Moves an animal by the point of its mouth: Put sets that point at once, Steer moves it a step at
 * a time, and both end in Pose, which fits the model to it. Take has to come first, because it
 * measures where the mouth sits in the model and Pose relies on that offset.
 */
#include "game/animals/hunters/OrcaSwimmer.h"

#include "engine/animation/Animator.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

void OrcaSwimmer::Take(SceneObject& level) {
  SceneObject& body = *settings_.leaper;
  // Without a marker the offset stays zero, so the model's own origin serves as the mouth.
  if (settings_.mouth) mouthLocal_ = body.PointToLocal(settings_.mouth->Position());
  body.SetParent(&level);
}

// Takes off on the right what Pose multiplies on there, so Pose(Facing()) changes nothing in the
// rotation.
Quat OrcaSwimmer::Facing() const { return settings_.leaper->Rotation() * Inverse(Euler(settings_.modelEulerOffset)); }

Vec3 OrcaSwimmer::MouthWorld() const { return settings_.leaper->PointToWorld(mouthLocal_); }

void OrcaSwimmer::Pose(Quat facing) {
  SceneObject& body = *settings_.leaper;
  body.SetRotation(facing * Euler(settings_.modelEulerOffset));
  // Has to follow SetRotation: MouthWorld then gives the turned mouth, and the body shifts by what
  // it is off.
  body.SetPosition(body.Position() + mouth - MouthWorld());
}

void OrcaSwimmer::Put(Vec3 point, float yawDeg, float levelSpeed) {
  mouth = point;
  yaw = yawDeg;
  speed = levelSpeed;
  verticalSpeed = 0;
  Pose(AngleAxis(yaw, Up));
}

Vec3 OrcaSwimmer::Look(Vec3 heading, float levelSpeed, float vertical) {
  const float steepest = std::tan(10 * DegToRad);
  float slope = 0;
  // At 2 m/s along and 1 m/s up the slope is 0.5, cut to tan 10° ≈ 0.18. Nearly at a standstill
  // the quotient would blow up, so only the sign of the climb counts.
  if (std::abs(levelSpeed) > 1e-4f)
    slope = vertical / std::abs(levelSpeed);
  else if (std::abs(vertical) > 1e-4f)
    slope = Sign(vertical) * steepest;
  return Normalize(DirectionOr(Flat(heading), Forward) + Up * Clamp(slope, -steepest, steepest));
}

// Slower as long as it has to turn.
void OrcaSwimmer::Steer(Vec3 target, float targetY, float toSpeed, float dt, float mostVertical) {
  constexpr float rotateDegPerSec = 240, acceleration = 4, verticalAcceleration = 20;  // m/s²
  constexpr float heightToSpeed = 3;                                                   // 1/s
  float align = 1;
  if (const Vec3 way = Flat(target - mouth); LengthSquared(way) > 1e-6f) {
    yaw = MoveTowardsAngle(yaw, YawOf(way), settings_.swimTurnSpeedDeg * dt);
    align = std::cos(DeltaAngle(yaw, YawOf(way)) * DegToRad);
  }
  const float vertical = Clamp(heightToSpeed * (targetY - mouth.y), -mostVertical, mostVertical);
  verticalSpeed = MoveTowards(verticalSpeed, vertical, verticalAcceleration * dt);
  // Looking 90° or more away from the target leaves 0.35 of toSpeed, looking straight at it all of
  // it.
  speed = MoveTowards(speed, toSpeed * (0.35f + 0.65f * Clamp01(align)), acceleration * dt);
  mouth += (Heading() * speed + Up * verticalSpeed) * dt;
  Pose(RotateTowards(Facing(), LookRotation(Look(Heading(), speed, verticalSpeed)), rotateDegPerSec * dt));
}

void OrcaSwimmer::Play(const std::string& state) const {
  auto* animator = state.empty() ? nullptr : settings_.leaper->InChildren<Animator>(Search::IncludeInactive);
  if (animator) animator->Play(state);
}

void OrcaSwimmer::Splash(Vec3 at) const {
  LevelFx::Spawn(settings_.splashFx.get(), {at.x, settings_.waterSurfaceY, at.z}, settings_.splashScale, 0);
}

}  // namespace Doduva
