/*
 * Gives the parts of a ragdoll an upward spring and a drag: over water towards a height near the
 * surface, ashore back up to the ground. Carry decides this for each part by itself, so one body
 * can be in both at once. It works only between Begin and Stop.
 */
#include "game/gimmicks/water/RagdollSurfaceFloat.h"

#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/water/SurfaceFloatMath.h"
#include "game/gimmicks/water/splash/WaterSplashMath.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva {

COMPONENT(RagdollSurfaceFloat);

void RagdollSurfaceFloat::Configure(float surfaceY, Vec3 normal, float distance) {
  waterSurfaceY = surfaceY;
  shoreNormal = WaterSplashMath::ShoreNormal(normal);
  shoreDistance = distance;
}

void RagdollSurfaceFloat::OnCreate() {
  controller_ = Owner().InChildren<ActiveRagdoll::ActiveRagdollController>(Search::IncludeInactive);
}

void RagdollSurfaceFloat::OnPhysicsStep() {
  if (!running_ || !controller_) return;
  for (const auto& part : controller_->Parts())
    if (part.body) Carry(*part.body);
}

void RagdollSurfaceFloat::Carry(Rigidbody& body) const {
  const Vec3 at = body.Position(), velocity = body.Velocity();
  const bool isAfloat = WaterSplashMath::IsOverWater(at, shoreNormal, shoreDistance);
  if (!isAfloat && at.y >= groundY - groundRescueSlack) return;
  const float target = isAfloat ? waterSurfaceY - targetDepth : groundY;
  // With the default values the target afloat is -0.12 + 0.04 = -0.08. A part at rest at -0.2 gets
  // 0.12 × 85 = 10.2 m/s², a little more than the earth's gravity.
  const float lift = SurfaceFloatMath::BuoyancyAccel(at.y, target, velocity.y, stiffness, damping, maxAccel);
  const float wet = isAfloat ? SurfaceFloatMath::SubmersionFactor(at.y, waterSurfaceY, dragFullDepth) : 1;
  body.AddForce(Up * lift - velocity * (wet * std::max(waterDrag, 0.0f)), Push::Acceleration);
}

}  // namespace Doduva
