// The bind of a bundle: its members are tied to each other, or to their pillar.
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

void BindCluster::CreateJoints() {
  if (jointsCreated_) return;
  wrapFrame_ = PresentFrame();
  jointsCreated_ = true;
  jointsCreatedTime_ = Time::Now();
  if (!HasPillar()) FreeAnchorBody();

  float bodyRadii = 0;
  int bodies = 0;
  for (const Ref<IClusterBindMember>& member : members_) {
    if (!TryGetAnchor(member)) continue;
    bodyRadii += member->ClusterBodyRadius();
    ++bodies;
  }
  boundConverging_ = boundAtWrapEnd_ && !HasPillar();
  const float goal = BoundConvergeGoalRadius(bodyRadii / static_cast<float>(std::max(bodies, 1)), bodies,
                                             config_->clusterBoundConvergeMargin);

  for (std::size_t i = 0; i < members_.size(); ++i) {
    const Ref<IClusterBindMember>& member = members_[i];
    Tie& tie = ties_[i];
    Rigidbody* body = TryGetAnchor(member);
    if (!body) continue;
    if (HasPillar() && IsVerticalAxis(axis_)) member->RealignAnimToBody();
    auto* target = dynamic_cast<IBindable*>(member.get());
    BindCluster* earlier = BindClusterRegistry::TryGetBoundCluster(target);
    if (earlier && earlier != this) earlier->ReleaseMember(*member, &Owner());
    tie.joint = &AddJoint(*body);
    tie.convergeFrom = tie.joint->ConnectedAnchor();
    tie.convergeTo = BoundConvergeTarget(tie.convergeFrom, Owner().DirectionToLocal(axis_), goal);
    BindClusterRegistry::Release(target);
    BindClusterRegistry::RegisterBoundMember(target, this);
  }
  RememberTurns();

  punchArms_ = ClusterPunchFeature::ResolveArms(*this);
  if (!HasPillar()) {
    refitPending_ = BolaLauncher::ResolveWrapFxV2(config_.get());
    refitDeadline_ = Time::Now() + std::max(config_->wrapFxRefitTimeout, 0.1f);
    if (config_->clusterMembersOnlyRollEnabled) ApplyRollLaunch();
  }
  if (punchArms_.b) PlayPunchImpact();
}

// From now on it moves with the members, from amid their hips.
void BindCluster::FreeAnchorBody() {
  if (!anchorBody_) AddAnchorBody();  // their pillar has gone while they were wrapped
  Vec3 middle{};
  int bodies = 0;
  for (const Ref<IClusterBindMember>& member : members_) {
    const Rigidbody* body = TryGetAnchor(member);
    if (!body) continue;
    middle += body->Position();
    ++bodies;
  }
  if (bodies > 0) MoveKeepingChildrenWorld(axisBase_ + Project(middle / static_cast<float>(bodies) - axisBase_, axis_));

  anchorBody_->SetMass(config_->clusterMembersOnlyAnchorMass);
  RestoreAnchorDamping();
  anchorBody_->SetSolverIterations(10);
  anchorBody_->SetInertia(Vec3(std::max(config_->clusterMembersOnlyAnchorInertia, 0.01f)));
  anchorBody_->SetKinematic(false);
}

// Ropes that hang below it stay where they are.
void BindCluster::MoveKeepingChildrenWorld(Vec3 position) {
  const Vec3 moved = position - Owner().Position();
  anchorBody_->SetPosition(position);
  for (SceneObject* child : Owner().Children()) child->SetPosition(child->Position() - moved);
}

ConfigurableJoint& BindCluster::AddJoint(Rigidbody& body) const {
  const bool isBeam = UsesBeamAnchor();
  const float slack = !HasPillar() ? config_->clusterMembersOnlyJointSlack
                      : isBeam     ? config_->clusterAnchorJointSlack
                                   : config_->clusterJointSlack;
  const float turn = HasPillar() ? config_->clusterPillarAngularSlackDeg : config_->clusterMembersOnlyAngularSlackDeg;
  const LimitSpring spring{config_->clusterMembersOnlyLimitSpring, config_->clusterMembersOnlyLimitDamper};

  auto& joint = body.Owner().Add<ConfigurableJoint>();
  joint.collide = true;
  joint.Slacken(slack, turn, spring);
  joint.SetConnected(anchorBody_.get());
  joint.SetConnectedAnchor(HasPillar() ? WorldJointPoint(body.Position()) : Owner().PointToLocal(body.Position()));
  return joint;
}

// Where the body is, or nearer to the pillar.
Vec3 BindCluster::WorldJointPoint(Vec3 position) const {
  const Sim::CylinderSurface pillar = pillar_->GetAnchorSurface();
  const float slack = UsesBeamAnchor() ? config_->clusterAnchorJointSlack : config_->clusterJointSlack;
  const Vec3 foot = pillar.AxisPointAt(pillar.AxialCoord(position));
  return foot + ClampLength(position - foot, pillar.radius + config_->clusterPillarRestStandoff + slack);
}

// The rope gives way a little and then no further: nobody hangs far below it, and what whirls or drags a bundle off
// takes along whoever is caught on something.
void BindCluster::StepTautness() {
  constexpr float give = 0.25f, firm = 0.1f;  // m that it stretches with ease; m beyond that until it is twice as stiff
  if (config_->clusterMembersOnlyLimitSpring <= 0) return;
  for (std::size_t i = 0; i < ties_.size(); ++i) {
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (!ties_[i].joint || !body) continue;
    ConfigurableJoint& joint = *ties_[i].joint;
    const Vec3 tied = joint.ConnectedAnchor();  // in the world, at a pillar
    const float stretch = Distance(body->Position(), HasPillar() ? tied : Owner().PointToWorld(tied));
    const float beyond = std::max(stretch - give, 0.0f) / firm, stiffness = 1 + beyond * beyond;
    const float spring = config_->clusterMembersOnlyLimitSpring * stiffness;
    if (joint.linearSpring.spring != spring)
      joint.SetLinearSpring({spring, config_->clusterMembersOnlyLimitDamper * stiffness});
  }
}

// ---- Gathering after the bind ---------------------------------------------------------------------------

void BindCluster::StepBoundConverge() {
  const float share = BoundConvergeProgress(Time::Now() - jointsCreatedTime_, config_->clusterBoundConvergeDuration);
  for (std::size_t i = 0; i < ties_.size(); ++i) {
    const Tie& tie = ties_[i];
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (tie.joint && body && !body->IsKinematic())  // who can't be moved would draw the others away
      tie.joint->SetConnectedAnchor(Lerp(tie.convergeFrom, tie.convergeTo, share));
  }
  boundConverging_ = share < 1;
}

}  // namespace Doduva::Bola
