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
void RagdollBindable::EachBody(Each&& each) const {
  if (!HasParts()) return;
  for (const RagdollPart& part : controller->Parts())
    if (Rigidbody* body = part.body.get()) each(*body);
}

template <class Each>
void RagdollBindable::EachLegBody(bool left, Each&& each) const {
  if (!HasParts()) return;
  for (const PartId part : ResolveLegChainParts(left))
    if (Rigidbody* body = PartOf(part).body.get()) each(*body);
}

Rigidbody* RagdollBindable::ClusterAnchorBody() const { return HasParts() ? PartOf(PartId::Hips).body.get() : nullptr; }

float RagdollBindable::ClusterTotalMass() const {
  if (!HasParts()) return 0;
  if (clusterTotalMassCache_ < 0) {
    clusterTotalMassCache_ = 0;
    EachBody([this](const Rigidbody& body) { clusterTotalMassCache_ += body.Mass(); });
  }
  return clusterTotalMassCache_;
}

Vec3 RagdollBindable::ClusterCenterOfMass() const {
  Vec3 sum{};
  float mass = 0;
  EachBody([&](const Rigidbody& body) {
    sum += body.WorldCenterOfMass() * body.Mass();
    mass += body.Mass();
  });
  return mass > 0 ? sum / mass : Owner().Position();
}

Vec3 RagdollBindable::AverageAngularVelocity() const {
  Vec3 sum{};
  float mass = 0;
  EachBody([&](const Rigidbody& body) {
    sum += body.AngularVelocity() * body.Mass();
    mass += body.Mass();
  });
  return mass > 0 ? sum / mass : Zero;
}

void RagdollBindable::AddClusterAcceleration(Vec3 acceleration) {
  EachBody([&](Rigidbody& body) { body.AddForce(acceleration, Push::Acceleration); });
}

void RagdollBindable::ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) {
  EachBody([&](Rigidbody& body) {
    body.AddForce(velocity + Cross(angularVelocity, body.WorldCenterOfMass() - center), Push::VelocityChange);
    body.AddTorque(angularVelocity, Push::VelocityChange);
  });
}

void RagdollBindable::SetClusterPullBalance(float target, float gain) {
  if (!controller || !controller->Config()) return;
  controller->SetBalanceAssist(Clamp01(Lerp(controller->Config()->balanceAssist, target, gain)));
}

float RagdollBindable::ClusterRollUpSpeedOverride() const { return std::max(clusterRollUpSpeedOverride, 0.0f) * BindSpeedScale(); }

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
  const auto line = TryEstimateBodyAxis();
  if (!line) {
    const WrapFxSettings& fx = BolaLauncher::WrapFx();
    return BodyCurveSurfaceMath::ResolveUnresolvedClusterAxisAcceptance(isBound_, fx.active && fx.curledBoundClusterReject);
  }
  return std::min(Angle(axis, line->axis), Angle(axis, -line->axis)) <= toleranceDeg;
}

std::optional<IClusterBindMember::BodyAxis> RagdollBindable::TryGetClusterBodyAxis() {
  const auto line = TryEstimateBodyAxis();
  if (!line) return std::nullopt;
  return BodyAxis{line->axis, Distance(line->origin, PartPosition(PartId::Head))};
}

// ---- Its cross-sections ------------------------------------------------------------------------

float RagdollBindable::ClusterBodyRadius() const { return WrapRadiusEff() * BindScale(); }

std::optional<RagdollBindable::Circle> RagdollBindable::TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) {
  const auto nodes = BodyNodes();
  if (!nodes) return std::nullopt;
  const Vec3 feet = nodes->front(), head = nodes->back();
  const float scale = BindScale(), margin = axialMargin * scale, length = Distance(feet, head);
  if (length < minBodyAxisLength * scale) return Circle{(*nodes)[2], ClusterBodyRadius()};  // curled up: a ball

  const Vec3 bodyAxis = Normalize(head - feet);
  const auto cut = BodyCurveSurfaceMath::ChainPlaneIntersect(*nodes, rowPoint, rowAxis, margin);
  const bool isPastHead = !cut || (cut->center == head && std::abs(Dot(head - rowPoint, rowAxis)) > 1e-4f);
  if (isPastHead)
    if (const auto ball = TryGetSphereHeadRowCircle(head, rowPoint, rowAxis, bodyAxis)) return ball;
  if (!cut) return std::nullopt;
  const float heightFrac = (margin + Dot(cut->center - feet, bodyAxis)) / (length + 2 * margin);
  return Circle{cut->center, RowRadius(*nodes, cut->segment, heightFrac, rowPoint, rowAxis, bodyAxis)};
}

std::optional<RagdollBindable::Circle> RagdollBindable::TryGetSphereHeadRowCircle(Vec3 head, Vec3 rowPoint, Vec3 rowAxis, Vec3 bodyAxis) const {
  const float scale = BindScale(), reach = SphereHeadAxialR() * scale;
  if (!SphereHeadActive() || reach <= 1e-5f) return std::nullopt;
  const Vec3 center = head + bodyAxis * (SphereHeadCenterOffsetEff() * scale);
  const float off = Dot(center - rowPoint, rowAxis), width = 1 - (off / reach) * (off / reach);
  if (width <= 1e-6f) return std::nullopt;
  return Circle{center - rowAxis * off, std::sqrt(width) * std::max(SphereHeadRadiusEff(), SphereHeadFrontR()) * scale};
}

// The wider of side and front, measured once in a person's life.
float RagdollBindable::SampleClusterRadiusProfile(float frac) {
  std::vector<float>& profile = clusterRadiusProfile_;
  if (profile.empty()) {
    const bool useFitted = UseFittedProfile(), useArms = ArmProfileAllowed();
    const Curve& side = SelectRadiusCurve(sideRadiusCurve, fittedSideRadiusCurve, armSideRadiusCurve, useFitted, useArms);
    const Curve& front = SelectRadiusCurve(frontRadiusCurve, fittedFrontRadiusCurve, armFrontRadiusCurve, useFitted, useArms);
    profile.resize(static_cast<std::size_t>(Clamp(profileSamples, 4, 32)));
    for (std::size_t i = 0; i < profile.size(); ++i) {
      const float t = static_cast<float>(i) / static_cast<float>(profile.size() - 1);
      const float across = side.keys.size() >= 2 ? side.At(t) : WrapRadiusEff();
      profile[i] = std::max({across, front.keys.size() >= 2 ? front.At(t) : 0, 0.01f});
    }
  }
  const float place = Clamp01(frac) * static_cast<float>(profile.size() - 1);
  const std::size_t below = std::min(static_cast<std::size_t>(place), profile.size() - 2);
  return Lerp(profile[below], profile[below + 1], place - static_cast<float>(below)) * BindScale();
}

std::optional<std::array<RagdollBindable::Circle, 2>> RagdollBindable::TryGetClusterLegRowCircles(Vec3 rowPoint, Vec3 rowAxis, float shinRadius,
                                                                                                 float thighRadius) {
  if (!HasParts()) return std::nullopt;
  const auto crossing = [&](PartId from, PartId to) -> std::optional<Vec3> {
    const Vec3 a = PartPosition(from), b = PartPosition(to);
    const float below = Dot(a - rowPoint, rowAxis), above = Dot(b - rowPoint, rowAxis);
    if (below * above > 0) return std::nullopt;
    return LerpUnclamped(a, b, std::abs(above - below) > 1e-6f ? -below / (above - below) : 0);
  };
  const auto circleOf = [&](const auto& leg) -> std::optional<Circle> {  // thigh, shin, foot
    if (const auto shin = crossing(leg[2], leg[1])) return Circle{*shin, shinRadius * BindScale()};
    if (const auto thigh = crossing(leg[1], leg[0])) return Circle{*thigh, thighRadius * BindScale()};
    return std::nullopt;
  };
  const auto left = circleOf(LeftLegChain), right = circleOf(RightLegChain);
  if (!left || !right) return std::nullopt;
  return std::array{*left, *right};
}

}  // namespace Doduva::Bola
