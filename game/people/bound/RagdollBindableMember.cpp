// A person in a bundle: thirteen bodies that are pulled, thrown and wrapped as one.
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/RagdollBindableInside.h"
#include "game/rope/coil/BodyCurveSurfaceMath.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;
using Sim::BodyCurveSurfaceMath;

// ---- Its bodies --------------------------------------------------------------------------------

template <class Each>
void RagdollBindable::Inside::EachLegBody(bool left, Each&& each) const {
  // Calls each for the bodies of one leg's chain, skipping parts without one. Before the parts
  // exist it does nothing, so callers that add up get 0.
  if (!its.HasParts()) return;
  for (const PartId part : left ? PersonBones::LeftLegChain : PersonBones::RightLegChain)
    if (Rigidbody* body = PartOf(part).body.get()) each(*body);
}

bool RagdollBindable::InCluster() const { return inside_->inCluster; }
float RagdollBindable::ClusterScreamOrder01() const { return inside_->clusterScreamOrder01; }
// Clamped here, so that readers can rely on 0..1.
void RagdollBindable::SetClusterScreamOrder(float order01) { inside_->clusterScreamOrder01 = Clamp01(order01); }
bool RagdollBindable::ExplosionScreamPending() const { return inside_->explosionScreamPending; }
void RagdollBindable::SetPendingExplosionScream(bool pending) { inside_->explosionScreamPending = pending; }

Rigidbody* RagdollBindable::ClusterAnchorBody() const { return shape.Hips(); }
Vec3 RagdollBindable::ClusterCenterOfMass() const { return shape.CenterOfMass(); }
Vec3 RagdollBindable::AverageAngularVelocity() const { return shape.AverageAngularVelocity(); }

// Weighs the bodies once and keeps the sum, so a mass changed later isn't noticed. Before the
// parts exist it returns 0 without storing it, and the weighing still happens later.
float RagdollBindable::ClusterTotalMass() const {
  if (!HasParts()) return 0;
  if (inside_->clusterTotalMassCache < 0) {
    // Replaces the negative mark by 0 before adding up; otherwise the mark would become part of
    // the sum.
    inside_->clusterTotalMassCache = 0;
    shape.EachBody([this](const Rigidbody& body) { inside_->clusterTotalMassCache += body.Mass(); });
  }
  return inside_->clusterTotalMassCache;
}

void RagdollBindable::AddClusterAcceleration(Vec3 acceleration) {
  // Applied as an acceleration, so heavy and light bodies gain the same speed and the pull itself
  // doesn't stretch the person.
  shape.EachBody([&](Rigidbody& body) { body.AddForce(acceleration, Push::Acceleration); });
}

void RagdollBindable::ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) {
  shape.AddMotion(velocity, angularVelocity, center);
}

void RagdollBindable::SetClusterPullBalance(float target, float gain) {
  if (!controller || !controller->Config()) return;
  // Blends from the configured value, not the present one, so repeated calls don't add up. With
  // 0.8 configured, a target of 0.2 and a gain of 0.5, the assist becomes 0.5.
  controller->SetBalanceAssist(Clamp01(Lerp(controller->Config()->balanceAssist, target, gain)));
}

float RagdollBindable::ClusterRollUpSpeedOverride() const {
  // A negative setting counts as 0; the rest is scaled by the person's bind speed.
  return std::max(clusterRollUpSpeedOverride, 0.0f) * BindSpeedScale();
}

// ---- Its legs ----------------------------------------------------------------------------------

std::optional<IClusterBindMember::Legs> RagdollBindable::TryGetClusterLegBodies() const {
  if (!HasParts()) return std::nullopt;
  const Legs legs{shape.PartOf(PartId::LeftLowerLeg).body.get(), shape.PartOf(PartId::RightLowerLeg).body.get()};
  // Both shins or nothing: callers never have to deal with one leg alone.
  return legs.left && legs.right ? std::optional(legs) : std::nullopt;
}

void RagdollBindable::AddClusterLegAcceleration(bool left, Vec3 acceleration) {
  // Reaches the whole leg chain, not just the shin that TryGetClusterLegBodies hands out.
  inside_->EachLegBody(left, [&](Rigidbody& body) { body.AddForce(acceleration, Push::Acceleration); });
}

// Counts only what forces can move. Kinematic bodies add 0 here, whereas ClusterTotalMass includes
// every body.
float RagdollBindable::ClusterLegChainMass(bool left) const {
  float mass = 0;
  inside_->EachLegBody(left, [&](const Rigidbody& body) { mass += DynamicMass(&body); });
  return mass;
}

float RagdollBindable::DynamicMass(const Rigidbody* body) { return body && !body->IsKinematic() ? body->Mass() : 0; }

// ---- How it lies, and how thick it is ----------------------------------------------------------

float RagdollBindable::ClusterBodyRadius() const { return shape.Radius(); }
Sim::CylinderSurface RagdollBindable::ClusterBodySurface() { return shape.GetUprightHitSurface(); }

std::optional<IClusterBindMember::Circle> RagdollBindable::TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) {
  return shape.TryGetClusterRowCircle(rowPoint, rowAxis);
}

std::optional<std::array<IClusterBindMember::Circle, 2>> RagdollBindable::TryGetClusterLegRowCircles(
    Vec3 rowPoint, Vec3 rowAxis, float shinRadius, float thighRadius) {
  return shape.TryGetClusterLegRowCircles(rowPoint, rowAxis, shinRadius, thighRadius);
}

bool RagdollBindable::AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const {
  // The angle to the nearer end of a line is at most 90°, so such a tolerance accepts everything.
  // An axis of nearly no length has no direction to compare and is accepted too.
  if (toleranceDeg >= 90 || LengthSquared(axis) < 1e-8f) return true;
  const auto line = shape.TryEstimateBodyAxis();
  // Without a body axis there is no angle to measure. The answer then depends on whether the
  // person is bound and on the effect settings, which count only while they are active.
  if (!line) {
    const WrapFxSettings& fx = BolaLauncher::WrapFx();
    return BodyCurveSurfaceMath::ResolveUnresolvedClusterAxisAcceptance(inside_->isBound,
                                                                        fx.active && fx.wrapFxCurledBoundClusterReject);
  }
  // The body's axis has no preferred end here. At 170° from one end it is 10° from the other, so a
  // tolerance of 15 accepts it.
  return std::min(Angle(axis, line->axis), Angle(axis, -line->axis)) <= toleranceDeg;
}

std::optional<IClusterBindMember::BodyAxis> RagdollBindable::TryGetClusterBodyAxis() {
  const auto line = shape.TryEstimateBodyAxis();
  if (!line) return std::nullopt;
  // Pairs the direction with the distance from the line's origin to the head's bone.
  return BodyAxis{line->axis, Distance(line->origin, shape.PartPosition(PartId::Head))};
}

}  // namespace Doduva::Bola
