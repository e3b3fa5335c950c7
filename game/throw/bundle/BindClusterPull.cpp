// Draws a bundle together, every physics step from the first coil until its last member has left.
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

struct BindCluster::Pull {
  Vec3 axis{};                  // along which the bodies now lie side by side
  Vec3 base{}, baseVelocity{};  // a point of it, and how that moves
  Vec3 spin{};                  // rad/s: the whole bundle turns so
  float strength = 0;           // 0..1
  float boost = 1;
  float rest = 0;              // m from the axis at which a member is left alone
  bool isUpright = true;       // people stand round it; else they lie along a beam
  bool gathers = false;        // toward the side of the pillar that was hit
  float moved = 0, speed = 0;  // m since they were caught, m/s: along the axis, of all together; 0 at a pillar
};

void BindCluster::OnPhysicsStep() {
  if (!AnyMemberAlive()) return Destroy(&Owner());
  if (jointsCreated_ && !HasPillar() && !anchorBody_) {  // what they were tied to has gone, and the rope with it
    ReleaseAllMembers();
    return;
  }
  if (rollDampingRestoreAt_ >= 0 && Time::Now() >= rollDampingRestoreAt_) {
    RestoreAnchorDamping();
    rollDampingRestoreAt_ = -1;
  }
  if (rigidCarry_) return;
  if (refitPending_) TryPerformSettleRefit();
  StepFollowSurface();
  if (boundConverging_) StepBoundConverge();
  if (jointsCreated_) StepTautness();
  StepPull();
  LeanHeadsApart();
}

void BindCluster::SetBoundShot(Vec3 flightVelocity, bool elementShot) {
  boundFlightVelocity_ = flightVelocity;
  boundElementShot_ = elementShot;
}

bool BindCluster::IsSettleConverged() {
  if (convergeBind_) return convergeCalmTime_ >= config_->clusterConvergeDwell;
  return maxRadialSpeed_ < config_->clusterSettleConvergeSpeed && AlignmentConverged();
}

// ---- The pull --------------------------------------------------------------------------------------

void BindCluster::StepPull() {
  const Curve& curve = config_->clusterPullCurve;
  const float wound = curve.IsSet() ? curve.At(progress01_) : progress01_;
  const float hold = HasPillar() ? config_->clusterPillarHoldGain : config_->clusterMembersOnlyHoldGain;
  const float strength = std::max(jointsCreated_ ? hold : wound, 0.0f);
  const bool drawsBoundLegs = IsBoundLegPullActive();
  if (strength <= 0 && !drawsBoundLegs) return;

  const Pull pull = PreparePull(strength);
  if (!HasPillar() && !jointsCreated_) ToppleTogether();
  maxRadialSpeed_ = maxRadialDistance_ = 0;
  pending_.clear();
  Vec3 push{};  // N, of the bundle on itself
  float mass = 0;
  for (std::size_t i = 0; i < members_.size(); ++i) {
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (!body) continue;
    IClusterBindMember& member = *members_[i];
    if (HasPillar() && pull.isUpright && !jointsCreated_) member.RealignAnimToBody();
    if (!pull.isUpright) AlignToBeam(member, *body, strength);

    const Vec3 acceleration = PullAcceleration(pull, body->Position(), body->Velocity());
    const Vec3 hold = HoldInRope(pull, *body, ties_[i].caughtAt);
    if (legCinch_ && !jointsCreated_)
      maxRadialSpeed_ = std::max(maxRadialSpeed_, ApplyLegCinchPull(member, pull));
    else if (drawsBoundLegs)
      push += ApplyBoundLegPull(member, pull.axis, wound);

    if (!HasPillar()) push += (jointsCreated_ ? acceleration + hold : hold) * member.ClusterTotalMass();
    mass += member.ClusterTotalMass();
    pending_.push_back({&member, acceleration + hold});
    if (!jointsCreated_) SupportWhilePulled(member, strength);
  }
  // A bound bundle draws itself together, but never moves or lifts itself; nor do those who hang on each other before.
  const Vec3 recoil = mass > 0 ? push / mass : Zero;
  for (const Pending& one : pending_) one.member->AddClusterAcceleration(one.acceleration - recoil);

  if (convergeBind_ && !jointsCreated_)
    convergeCalmTime_ =
        StepConvergeCalmTime(convergeCalmTime_, maxRadialSpeed_, maxRadialDistance_, config_->clusterConvergeSpeed,
                             config_->clusterConvergeHipsRadius, Time::Step());
}

BindCluster::Pull BindCluster::PreparePull(float strength) {
  Pull pull{.axis = axis_, .base = axisBase_, .strength = strength};
  if (HasPillar()) {
    const Sim::CylinderSurface pillar = pillar_->GetAnchorSurface();
    pull.base = pillar.basePoint;
    pull.rest = pillar.radius + config_->clusterPillarRestStandoff;
    pull.isUpright = IsVerticalAxis(axis_);
    pull.gathers = pull.isUpright && convergeDir_ != Zero && config_->clusterPillarConvergeKp > 0;
    if (!pull.isUpright && !std::exchange(alignFreeMotionStarted_, true))
      for (const Ref<IClusterBindMember>& member : members_)
        if (member) member->OnClusterRoll();
    return pull;
  }
  pull.boost = config_->clusterMembersOnlyPullBoost;
  pull.rest = config_->clusterMembersOnlyRestRadius;
  if (jointsCreated_) {
    pull.axis = RidingPose().rotation * axis_;
    pull.spin = sustainSpinAxis_ * sustainSpinOmega_;
  }
  float bodies = 0;
  for (std::size_t i = 0; i < members_.size(); ++i) {
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (!body) continue;
    ++bodies;
    pull.moved += (Dot(body->Position(), pull.axis) - Dot(ties_[i].caughtAt, axis_) - pull.moved) / bodies;
    pull.speed += (Dot(body->Velocity(), pull.axis) - pull.speed) / bodies;
  }
  if (rolling_ && anchorBody_) {
    pull.base = anchorBody_->Position();
    pull.baseVelocity = anchorBody_->Velocity();
  }
  return pull;
}

Vec3 BindCluster::PullAcceleration(const Pull& pull, Vec3 position, Vec3 velocity) {
  const Vec3 offset = position - pull.base, radial = ProjectOnPlane(offset, pull.axis);
  const float distance = Length(radial);
  const Vec3 out = distance > 1e-4f ? radial / distance : Zero;
  const Vec3 speed = ProjectOnPlane(velocity - pull.baseVelocity - Cross(pull.spin, offset), pull.axis);
  maxRadialDistance_ = std::max(maxRadialDistance_, distance);
  maxRadialSpeed_ = std::max(maxRadialSpeed_, Length(speed));

  const float kd = config_->clusterPullKd;
  Vec3 acceleration = out * (-config_->clusterPullKp * pull.boost * (distance - pull.rest)) - speed * kd;
  if (pull.gathers && distance > 1e-4f) {
    const Vec3 around = Cross(pull.axis, out);
    const float angle = SignedAngle(convergeDir_, out, pull.axis) * DegToRad;
    acceleration += around * (-config_->clusterPillarConvergeKp * angle - kd * Dot(speed, around));
  }
  acceleration = ClampLength(acceleration, config_->clusterPullMaxAccel * pull.boost) * pull.strength;
  // What turns with the bundle must be held on its circle.
  return acceleration - ProjectOnPlane(offset, pull.spin) * LengthSquared(pull.spin);
}

// Nobody slips out of the rope, up or down. Whoever is drawn off a ledge while it winds hangs in it; without a pillar
// all hang on each other, and nobody is left behind when a storm takes the others up.
Vec3 BindCluster::HoldInRope(const Pull& pull, const Rigidbody& body, Vec3 caughtAt) const {
  if (!pull.isUpright || (HasPillar() && jointsCreated_)) return {};
  const float slack = HasPillar() ? 0.5f : jointsCreated_ ? 0.1f : 0.3f;  // m; while it winds they cower
  const float moved = Dot(body.Position(), pull.axis) - Dot(caughtAt, axis_) - pull.moved;
  const float slipped = moved - Clamp(moved, -slack, slack);
  if (slipped == 0) return {};
  const float speed = Dot(body.Velocity(), pull.axis) - pull.speed, most = config_->clusterPullMaxAccel;
  return pull.axis * Clamp(-config_->clusterPullKp * slipped - config_->clusterPullKd * speed, -most, most);
}

// Turns the whole body about its centre of mass, head or feet first, whichever is nearer.
void BindCluster::AlignToBeam(IClusterBindMember& member, const Rigidbody& body, float strength) const {
  const auto lies = config_->clusterAnchorAlignKp > 0 ? member.TryGetClusterBodyAxis() : std::nullopt;
  if (!lies) return;
  const Vec3 goal = Dot(lies->axis, axis_) < 0 ? -axis_ : axis_;
  TurnToward(member, body, lies->axis, goal, strength);
}

// Until their joints hold them, nobody falls another way than the others: the rope couldn't lie round all of them.
void BindCluster::ToppleTogether() const {
  const auto upOf = [this](std::size_t i, const Rigidbody& body) { return body.Rotation() * ties_[i].unturn * axis_; };
  Vec3 sum{};
  for (std::size_t i = 0; i < members_.size(); ++i)
    if (const Rigidbody* body = TryGetAnchor(members_[i]))
      sum += upOf(i, *body) * members_[i]->ClusterTotalMass();  // a can that rolls about topples nobody
  const Vec3 together = DirectionOr(sum, axis_);
  for (std::size_t i = 0; i < members_.size(); ++i) {
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (!body) continue;
    const Vec3 up = upOf(i, *body);
    if (Angle(up, together) > config_->clusterMembersOnlyAngularSlackDeg)
      TurnToward(*members_[i], *body, up, together, 1);
  }
}

void BindCluster::TurnToward(IClusterBindMember& member, const Rigidbody& body, Vec3 from, Vec3 to,
                             float strength) const {
  const Vec3 turn =
      Cross(from, to) * config_->clusterAnchorAlignKp - body.AngularVelocity() * config_->clusterAnchorAlignKd;
  const Vec3 spin = ClampLength(turn, config_->clusterAnchorAlignMaxAccel) * (strength * Time::Step());
  member.ApplyClusterRigidField(Zero, spin, member.ClusterCenterOfMass());
}

void BindCluster::SupportWhilePulled(IClusterBindMember& member, float strength) const {
  const auto* target = dynamic_cast<const IBindable*>(&member);
  if (target && target->IsBound()) return;
  member.SetClusterPullBalance(
      ResolvePullBalanceTarget(progress01_ >= 1, convergeBind_, config_->clusterBalanceDuringPull,
                               config_->clusterBalanceDuringSettle, config_->clusterConvergeBalanceDuringSettle),
      strength);
}

// ---- Legs drawn together ----------------------------------------------------------------------------

Vec3 BindCluster::LegPullAccel(Vec3 radial, Vec3 radialVelocity) const {
  return ResolveLegPullAccel(radial, radialVelocity, config_->clusterLegCinchRestRadius, config_->clusterLegCinchPullKp,
                             config_->clusterLegCinchPullKd, config_->clusterLegCinchPullMaxAccel);
}

// Gives the speed of the faster leg across the axis, m/s.
float BindCluster::ApplyLegCinchPull(IClusterBindMember& member, const Pull& pull) const {
  const auto legs = member.TryGetClusterLegBodies();
  if (!legs) return 0;
  float fastest = 0;
  for (const Rigidbody* leg : {legs->left, legs->right}) {
    const Vec3 radial = ProjectOnPlane(leg->Position() - pull.base, pull.axis);
    const Vec3 speed = ProjectOnPlane(leg->Velocity() - pull.baseVelocity, pull.axis);
    fastest = std::max(fastest, Length(speed));
    if (config_->clusterLegCinchPullKp > 0)
      member.AddClusterLegAcceleration(leg == legs->left, LegPullAccel(radial, speed) * pull.strength);
  }
  return fastest;
}

bool BindCluster::IsBoundLegPullActive() const {
  return jointsCreated_ && anchorBody_ && !anchorBody_->IsKinematic() &&
         ResolveBoundLegPull(legCinch_, boundAtWrapEnd_, Time::Now() - jointsCreatedTime_,
                             config_->clusterBoundLegPullDuration);
}

// Gives the force with which it pushes the bundle, N.
Vec3 BindCluster::ApplyBoundLegPull(IClusterBindMember& member, Vec3 axis, float gain) const {
  const auto legs = config_->clusterLegCinchPullKp > 0 ? member.TryGetClusterLegBodies() : std::nullopt;
  if (!legs) return {};
  Vec3 push{};
  for (const Rigidbody* leg : {legs->left, legs->right}) {
    if (leg->IsKinematic()) continue;
    const bool isLeft = leg == legs->left;
    const Vec3 radial = ProjectOnPlane(leg->Position() - anchorBody_->Position(), axis);
    const Vec3 speed = ProjectOnPlane(leg->Velocity() - anchorBody_->VelocityAt(leg->Position()), axis);
    const Vec3 acceleration = LegPullAccel(radial, speed) * gain;
    member.AddClusterLegAcceleration(isLeft, acceleration);
    push += acceleration * member.ClusterLegChainMass(isLeft);
  }
  return push;
}

}  // namespace Doduva::Bola
