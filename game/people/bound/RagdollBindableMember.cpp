// A person in a bundle: thirteen bodies that are pulled, thrown and wrapped as one.
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/BolaLauncher.h"
#include "game/rope/coil/BodyCurveSurfaceMath.h"
#include "game/people/body/ActiveRagdollConfig.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;
using Sim::BodyCurveSurfaceMath;

// ---- Its bodies --------------------------------------------------------------------------------

template <class Each>
void RagdollBindable::EachLegBody(bool left, Each&& each) const {
  if (!HasParts()) return;
  for (const PartId part : ResolveLegChainParts(left))
    if (Rigidbody* body = PartOf(part).body.get()) each(*body);
}

float RagdollBindable::ClusterTotalMass() const {
  if (!HasParts()) return 0;
  if (clusterTotalMassCache_ < 0) {
    clusterTotalMassCache_ = 0;
    shape.EachBody([this](const Rigidbody& body) { clusterTotalMassCache_ += body.Mass(); });
  }
  return clusterTotalMassCache_;
}

void RagdollBindable::AddClusterAcceleration(Vec3 acceleration) {
  shape.EachBody([&](Rigidbody& body) { body.AddForce(acceleration, Push::Acceleration); });
}

void RagdollBindable::SetClusterPullBalance(float target, float gain) {
  if (!controller || !controller->Config()) return;
  controller->SetBalanceAssist(Clamp01(Lerp(controller->Config()->balanceAssist, target, gain)));
}

float RagdollBindable::ClusterRollUpSpeedOverride() const {
  return std::max(clusterRollUpSpeedOverride, 0.0f) * BindSpeedScale();
}

// ---- Its legs ----------------------------------------------------------------------------------

std::optional<IClusterBindMember::Legs> RagdollBindable::TryGetClusterLegBodies() const {
  if (!HasParts()) return std::nullopt;
  const Legs legs{PartOf(PartId::LeftLowerLeg).body.get(), PartOf(PartId::RightLowerLeg).body.get()};
  return legs.left && legs.right ? std::optional(legs) : std::nullopt;
}

void RagdollBindable::AddClusterLegAcceleration(bool left, Vec3 acceleration) {
  EachLegBody(left, [&](Rigidbody& body) { body.AddForce(acceleration, Push::Acceleration); });
}

float RagdollBindable::ClusterLegChainMass(bool left) const {
  float mass = 0;
  EachLegBody(left, [&](const Rigidbody& body) { mass += DynamicMass(&body); });
  return mass;
}

float RagdollBindable::DynamicMass(const Rigidbody* body) { return body && !body->IsKinematic() ? body->Mass() : 0; }

// ---- How it lies -------------------------------------------------------------------------------

bool RagdollBindable::AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const {
  if (toleranceDeg >= 90 || LengthSquared(axis) < 1e-8f) return true;
  const auto line = shape.TryEstimateBodyAxis();
  if (!line) {
    const WrapFxSettings& fx = BolaLauncher::WrapFx();
    return BodyCurveSurfaceMath::ResolveUnresolvedClusterAxisAcceptance(isBound_,
                                                                        fx.active && fx.wrapFxCurledBoundClusterReject);
  }
  return std::min(Angle(axis, line->axis), Angle(axis, -line->axis)) <= toleranceDeg;
}

std::optional<IClusterBindMember::BodyAxis> RagdollBindable::TryGetClusterBodyAxis() {
  const auto line = shape.TryEstimateBodyAxis();
  if (!line) return std::nullopt;
  return BodyAxis{line->axis, Distance(line->origin, PartPosition(PartId::Head))};
}

}  // namespace Doduva::Bola
