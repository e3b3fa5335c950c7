/*
 * Replaces the ball's motion on each accepted hit by a set speed and roll, so hits don't add up,
 * with a level direction from HitDirection and the main camera deciding the side for a straight
 * hit.
 */
#include "game/gimmicks/launchers/RubberBallBounce.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(RubberBallBounce);

Vec3 RubberBallBounce::HitDirection(Vec3 struckToCenter, Vec3 flight, float steer, float minSideDeg, float side) {
  const Vec3 along = DirectionOr(Flat(flight), Zero), away = DirectionOr(Flat(struckToCenter), Zero);
  const Vec3 way = DirectionOr(Lerp(along, away, steer), along == Zero ? away : along);
  if (along == Zero) return way;
  const float turned = SignedAngle(along, way, Up);
  if (std::abs(turned) >= minSideDeg) return way;
  // A turn too small to have a dependable sign takes the given side. With 30 degrees at least, a
  // turn of −12 becomes −30, and a dead straight hit with side 1 becomes 30.
  return AngleAxis(minSideDeg * Sign(std::abs(turned) > 0.01f ? turned : side), Up) * along;
}

void RubberBallBounce::OnBolaObstacleHit(Vec3 point, Vec3 direction) {
  auto& body = *Owner().Get<Rigidbody>();
  if (body.IsKinematic() || Time::Now() < nextHitTime_) return;
  nextHitTime_ = Time::Now() + hitCooldown;
  ++bounceCount_;
  const Vec3 center = body.WorldCenterOfMass();
  const Camera* camera = Camera::Main();
  const float toMiddle = camera && Dot(center - camera->Owner().Position(), camera->Owner().Right()) > 0 ? -1.0f : 1.0f;
  const Vec3 way = HitDirection(center - point, direction, contactSteer, minSideDeg, toMiddle);
  const Vec3 roll = KnockDown::RunOverSpinAxis(way) * (rollDeg * DegToRad);
  // The body's own limit would cut the roll short: 720 degrees/s are about 12.6 rad/s. It is only
  // ever raised.
  body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), Length(roll)));
  body.Wake();
  body.SetVelocity(way * hitSpeed + Up * hitUpSpeed);
  body.SetAngularVelocity(roll);
}

}  // namespace Doduva
