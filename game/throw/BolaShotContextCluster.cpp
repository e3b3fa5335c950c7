// Who is bound together by one throw, and where.
#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/RagdollPartId.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IBindExplosive.h"
#include "game/throw/targets/IPersonTarget.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

using Sim::ClusterWrapFrame;
using Sim::CylinderSurface;

namespace {

// Starts inside out, so the first value put in by min and max replaces both ends. Until then
// Length() is far below zero, not zero.
struct Span {
  float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
  float Length() const { return high - low; }
};

// The explosive is a component beside the member on the same object, so the way leads over the
// owner. Whoever is no component, or has no such neighbour, counts as not exploding.
bool WillExplode(IClusterBindMember& member) {
  const auto* component = dynamic_cast<Component*>(&member);
  const auto* explosive = component ? component->Owner().Get<IBindExplosive>() : nullptr;
  return explosive && explosive->WillExplodeOnBind();
}

}  // namespace

// ---- Axes and distances ------------------------------------------------------------------------------------

bool BolaShotContext::IsVerticalAxis(Vec3 axis) const { return BindCluster::IsVerticalAxis(axis, *config_); }

// Upright and lying axes have tolerances of their own. PlanCluster uses this both for the one who
// was hit and for each who might join.
float BolaShotContext::MemberAxisTolerance(Vec3 axis) const {
  return IsVerticalAxis(axis) ? config_->clusterMemberAxisToleranceDeg : config_->clusterAnchorMemberAxisToleranceDeg;
}

// Only a throw that winds along a beam ties anybody to it.
bool BolaShotContext::AnchorAxisMatchesShot(Vec3 desiredAxis, Vec3 anchorAxis) const {
  // An upright anchor, bounces switched off or a throw without a direction leave nothing to
  // compare, so the anchor is accepted.
  if (IsVerticalAxis(anchorAxis) || !config_->bounceEnabled || LengthSquared(desiredAxis) < 1e-8f) return true;
  // A beam has no front or back, so the smaller of both angles counts: 170 degrees to its axis are
  // 10 to the opposite one, and 10 is compared with the limit.
  return std::min(Angle(desiredAxis, anchorAxis), Angle(desiredAxis, -anchorAxis)) < config_->bounceTiltDeg;
}

// Leans the base axis towards the desired one by at most maxTiltDeg. The desired one is first
// turned to the base's own half of space, so a throw pointing straight down along an upright axis
// gives no lean at all instead of starting to turn it over.
Vec3 BolaShotContext::ResolveWrapAxis(Vec3 baseAxis, Vec3 desired, float maxTiltDeg) {
  if (maxTiltDeg <= 0 || LengthSquared(desired) < 1e-8f) return baseAxis;
  const Vec3 way = Normalize(desired);
  return Normalize(RotateTowards(baseAxis, Dot(way, baseAxis) < 0 ? -way : way, maxTiltDeg * DegToRad, 0));
}

std::optional<Vec3> BolaShotContext::TryGetAnchorPosition(const IClusterBindMember& member) {
  const Rigidbody* body = member.ClusterAnchorBody();
  return body ? std::optional(body->Position()) : std::nullopt;
}

// Only what lies across the axis counts. With an upright axis, (0, 0, 0) and (3, 5, 4) are 5
// apart, as the height of 5 drops out and leaves (3, 0, 4).
float BolaShotContext::PerpDistance(Vec3 a, Vec3 b, Vec3 axis) { return Length(ProjectOnPlane(b - a, axis)); }

// The clamp ends the axis at the cylinder's caps: a point above a pillar is measured to its top,
// not to an endless line.
Vec3 BolaShotContext::ClosestPointOnAxisSegment(Vec3 point, const CylinderSurface& surface) {
  return surface.AxisPointAt(Clamp(surface.AxialCoord(point), 0.0f, surface.height));
}

// Widens the given range and never resets it, so several surfaces can be gathered in turn; the
// caller has to start with an inside-out Span. Both ends are tried because a surface's axis may
// run against the given one. The radius is left out.
void BolaShotContext::AccumulateAxialSpan(const CylinderSurface& surface, Vec3 origin, Vec3 axis, float& zMin,
                                          float& zMax) {
  for (const float end : {0.0f, surface.height}) {
    const float z = Dot(surface.AxisPointAt(end) - origin, axis);
    zMin = std::min(zMin, z);
    zMax = std::max(zMax, z);
  }
}

// ---- Who joins -----------------------------------------------------------------------------------------------

float BolaShotContext::Reach() const { return cordLength_ * 0.5f * config_->clusterRadiusFactor; }

// Whoever is just being thrown up or falls would leave the rope behind up there.
bool BolaShotContext::CanBeTiedTo(const CylinderSurface& anchor, const IClusterBindMember& member) const {
  constexpr float Falls = 0.7f;  // m/s
  const Rigidbody* body = member.ClusterAnchorBody();
  const auto* person = dynamic_cast<const IPersonTarget*>(&member);
  // The speed counts upwards and downwards alike, but only for a person whose standing support is
  // suppressed. Without a body there is no place to measure from, so such a member is refused.
  // Callers rely on that and use the body afterwards without asking again.
  if (!body || (person && person->StandingSupportSuppressed() && std::abs(body->Velocity().y) > Falls)) return false;
  // Around a beam people have to be closer. The distance is taken from the axis, hence the radius
  // is added to the grab distance; Reach() stays the upper limit.
  const float reach =
      IsVerticalAxis(anchor.axis) ? Reach() : std::min(Reach(), anchor.radius + config_->clusterAnchorGrabRadius);
  return PerpDistance(anchor.basePoint, body->Position(), anchor.axis) <= reach;
}

// The rope keeps whom or what it has hit: only what that can be tied to counts. A pillar or beam leaves it to others.
IStaticBindAnchor* BolaShotContext::NearestStaticAnchor(IBindable& hit, Vec3 point, Vec3 desiredAxis) const {
  const auto* member = dynamic_cast<const IClusterBindMember*>(&hit);
  const auto* own = dynamic_cast<const IStaticBindAnchor*>(&hit);
  if (!member && !(own && own->IsStaticAnchor())) return nullptr;
  IStaticBindAnchor* nearest = nullptr;
  // Starts at the reach of the cord and shrinks with every find, so one comparison serves as both
  // limit and search for the nearest. The distance goes to the anchor's axis, not its surface. Of
  // two equally near, the later in targets_ wins.
  float least = Reach();
  for (const Ref<IBindable>& target : targets_) {
    auto* anchor = dynamic_cast<IStaticBindAnchor*>(target.get());
    if (!anchor || !anchor->IsStaticAnchor()) continue;
    const CylinderSurface surface = anchor->GetAnchorSurface();
    const float distance = Distance(point, ClosestPointOnAxisSegment(point, surface));
    if (distance > least || !AnchorAxisMatchesShot(desiredAxis, surface.axis)) continue;
    if (member && !CanBeTiedTo(surface, *member)) continue;
    least = distance;
    nearest = anchor;
  }
  return nearest;
}

namespace {
// Shocked, up in the air, or being eaten.
bool IsTakenAway(const IClusterBindMember& member) {
  // The body is used unchecked, so the caller must know that a person has one. PlanCluster sees to
  // it: it asks for the centre or the reach first.
  const auto* person = dynamic_cast<const IPersonTarget*>(&member);
  return person && (member.ClusterAnchorBody()->IsKinematic() || !person->MayDrift());
}
}  // namespace

// Settles pillar and axis first, since everything after is judged by them, then goes through
// targets_ for those who fit. It changes nothing in the shot; an empty result means that no
// cluster comes about. FormCluster carries out the plan.
std::optional<BolaShotContext::ClusterPlan> BolaShotContext::PlanCluster(IBindable& hit, Vec3 hitPoint,
                                                                         Vec3 desiredAxis) const {
  ClusterPlan plan;
  auto* own = dynamic_cast<IStaticBindAnchor*>(&hit);
  const bool isTied = own && own->IsStaticAnchor() && AnchorAxisMatchesShot(desiredAxis, own->GetAnchorSurface().axis);
  // An anchor that was hit itself goes before nearer ones, provided its axis suits the throw.
  plan.pillar = isTied ? own : NearestStaticAnchor(hit, hitPoint, desiredAxis);
  if (plan.pillar) plan.axis = plan.pillar->GetAnchorSurface().axis;

  auto* hitMember = dynamic_cast<IClusterBindMember*>(&hit);
  // Reads the plan by reference, so the second call below judges the new axis. A hit that is no
  // member suits any axis.
  const auto suitsHit = [&] {
    return !hitMember || hitMember->AcceptsClusterAxis(plan.axis, MemberAxisTolerance(plan.axis));
  };
  // The one who was hit matters more than the pillar: if he does not accept its axis, it is
  // dropped and an upright bundle is tried. If he refuses that as well, there is no plan.
  if (!suitsHit()) {
    plan.pillar = nullptr;
    plan.axis = Up;
    if (!suitsHit()) return std::nullopt;
  }
  // Without a pillar the distances are measured from the body that was hit, so one of the two must
  // exist. isInReach relies on this when it uses the centre unchecked.
  const std::optional<Vec3> center = hitMember ? TryGetAnchorPosition(*hitMember) : std::nullopt;
  if (!plan.pillar && !center) return std::nullopt;

  const auto isInReach = [&](const IClusterBindMember& member) {
    if (plan.pillar) return CanBeTiedTo(plan.pillar->GetAnchorSurface(), member);
    const std::optional<Vec3> anchor = TryGetAnchorPosition(member);
    return anchor && PerpDistance(*center, *anchor, plan.axis) <= Reach();
  };
  // Asks for the centre first, as only that proves the body IsTakenAway needs. If the hit is
  // already bound and being carried off, nobody else may join it.
  const bool hitLeaves = center && hit.IsBound() && IsTakenAway(*hitMember);
  const auto joins = [&](IBindable& target, IClusterBindMember& member) {
    // The reach comes last but must stay before the next lines: it refuses members without a body,
    // and their velocity is read right after.
    if (BindClusterRegistry::IsClaimed(&target) || !WrapTargetGate::Accepts(target) || !isInReach(member)) return false;
    // Vertical speed keeps out only those who are bound already. Somebody unbound who jumps at 2
    // m/s is not refused here.
    const bool isThrown = std::abs(member.ClusterAnchorBody()->Velocity().y) > 1.5f;  // m/s
    const bool leaves = target.IsBound() && (isThrown || IsTakenAway(member));
    if (&target != &hit && (leaves || hitLeaves)) return false;  // the rope would go along with only one of them
    const CylinderSurface body = member.ClusterBodySurface();
    // The hit must lie at the height of the body, give or take the margin: feet at 0, a height of
    // 1.8 and a margin of 0.2 accept hits from -0.2 to 2.0.
    const float above = hitPoint.y - body.basePoint.y, margin = config_->clusterHitHeightMargin;
    return above >= -margin && above <= body.height + margin &&
           member.AcceptsClusterAxis(plan.axis, MemberAxisTolerance(plan.axis));
  };
  // The hit gets no place for free: it becomes a member only if targets_ holds it and it passes
  // joins like the others.
  for (const Ref<IBindable>& target : targets_)
    if (auto* member = dynamic_cast<IClusterBindMember*>(target.get()); member && joins(*target, *member))
      plan.members.push_back(member);
  // Along a beam people lie at different places, so common height is asked only of upright
  // bundles. Afterwards one member is enough at a pillar, but without one it takes two.
  if (IsVerticalAxis(plan.axis)) KeepThoseAtOneHeight(plan.members, hitMember);
  return plan.members.size() >= (plan.pillar ? 1u : 2u) ? std::optional(plan) : std::nullopt;
}

// One who hangs above the others' heads would never be in the rope that lies round them. The one who was hit stays.
void BolaShotContext::KeepThoseAtOneHeight(Members& members, IClusterBindMember* hit) const {
  constexpr float Enough = 0.3f;  // m of height that all have in common; half of a small one does, too
  // Endless at first, so the first one sets it; each who joins then narrows it for those after
  // him. The order of the members therefore matters.
  Span common{-Infinity, Infinity};
  const auto joins = [&](IClusterBindMember* member) {
    const CylinderSurface body = member->ClusterBodySurface();
    // With Zero and Up the neck comes out as a height in the world, the same measure as
    // basePoint.y. For those without such a limit the body's own top remains.
    const Span own{body.basePoint.y, std::min(body.basePoint.y + body.height, TopForRope(*member, Zero, Up))};
    const Span shared{std::max(common.low, own.low), std::min(common.high, own.high)};
    // With 0 to 1.5 in common, one from 1.3 to 2.8 shares 0.2, less than 0.3, and is left out. One
    // from 1.1 shares 0.4 and stays; the next then needs only half of that 0.4.
    if (member != hit && shared.Length() < std::min(Enough, std::min(common.Length(), own.Length()) * 0.5f))
      return false;
    common = shared;
    return true;
  };
  // The hit goes first so that the others are measured against him, and his answer is ignored
  // because he stays anyway. The test for him below keeps him from being counted twice.
  if (std::find(members.begin(), members.end(), hit) != members.end()) joins(hit);
  std::erase_if(members, [&](IClusterBindMember* member) { return member != hit && !joins(member); });
}

// ---- Where they are bound ----------------------------------------------------------------------------------------

namespace {

struct Middle {
  Vec3 center{};
  Vec3 converge{};  // across the axis, to the side of the pillar that was hit; zero without a pillar
};

// The mean of the bodies, for bundles without a pillar; converge stays zero. Every member needs a
// body.
Middle MiddleOf(const BolaShotContext::Members& members) {
  Middle middle;
  for (const IClusterBindMember* member : members)
    middle.center += member->ClusterAnchorBody()->Position() / static_cast<float>(members.size());
  return middle;
}

// Before the side that was hit, so that the people stand between pillar and rope.
Middle MiddleAt(const CylinderSurface& pillar, bool isUpright, Vec3 hitPoint, const BolaShotContext::Members& members,
                const BolaConfig& config) {
  const Vec3 onPillar = BolaShotContext::ClosestPointOnAxisSegment(hitPoint, pillar);
  Vec3 side = ProjectOnPlane(hitPoint - onPillar, pillar.axis);
  // A hit on the axis itself shows no side, so the side where the people stand takes its place. If
  // they cancel each other out, a fixed direction follows, so that Normalize gets no vector near
  // zero.
  if (LengthSquared(side) < 1e-6f) {
    side = Zero;
    for (const IClusterBindMember* member : members)
      side += ProjectOnPlane(member->ClusterAnchorBody()->Position() - onPillar, pillar.axis);
  }
  side = Normalize(LengthSquared(side) < 1e-6f ? -Forward : side);

  constexpr float inside = 0.02f;  // m that the middle never comes nearer to the pillar's surface
  float offset = config.clusterAnchorCenterOffset;
  if (isUpright) {
    // Halfway between the pillar's far side and a point that lies the widest body plus the contact
    // offset before its near side; the pillar's radius cancels out. A radius of 0.25 and an offset
    // of 0.05 give 0.15.
    float widest = 0;
    for (const IClusterBindMember* member : members) widest = std::max(widest, member->ClusterBodyRadius());
    offset = (widest + config.clusterPillarHipsContactOffset) * 0.5f;
  }
  // A pillar of radius 0.1 allows at most 0.08. With one thinner than 0.02 the middle falls on its
  // axis.
  return {onPillar + side * Clamp(offset, 0.0f, std::max(pillar.radius - inside, 0.0f)), side};
}

}  // namespace

// How far up the rope may lie on it: coils round the head of somebody who stands would let him slip out as soon as he
// lies.
float BolaShotContext::TopForRope(IClusterBindMember& member, Vec3 origin, Vec3 axis) const {
  constexpr float Shoulders = 0.06f;  // m below the neck
  const auto* person = dynamic_cast<const IRopedPerson*>(&member);
  const auto head =
      person ? person->TryGetPartPose(static_cast<int>(ActiveRagdoll::RagdollPartId::Head)) : std::nullopt;
  const auto body = member.TryGetClusterBodyAxis();
  // Infinity means no limit, which suits callers that take the minimum: for things, for somebody
  // without a head pose or body axis, and for whoever does not stand.
  if (!head || !body || !IsStandingForClampWrap(body->axis, config_->clusterMemberAxisToleranceDeg)) return Infinity;
  return Dot(head->position - origin, axis) - Shoulders * person->BindScale();
}

// Finds the cylinder round which the rope winds: first the hit's place along the axis, then the
// stretch the members leave free for coils, then its least length, and last the side and the rows
// at which the outline is measured. minAxial and maxAxial are measured from center along
// physicsAxis.
ClusterWrapFrame BolaShotContext::BuildWrapFrame(Vec3 physicsAxis, Vec3 desiredAxis, Vec3 hitPoint, Vec3 center,
                                                 Vec3 convergeDirection, float minAxial, float maxAxial,
                                                 const Members& members) const {
  const bool isUpright = IsVerticalAxis(physicsAxis);
  // A beam gives a limit of 0 and so keeps its axis as it is; only upright bundles lean with the
  // throw.
  const Vec3 axis = ResolveWrapAxis(physicsAxis, desiredAxis, isUpright ? config_->clusterAxisMaxTiltDeg : 0);
  const float hitAxial = Clamp(Dot(hitPoint - center, physicsAxis), minAxial, maxAxial);
  const Vec3 origin = center + physicsAxis * hitAxial;

  // Measured anew along the leaning axis and from the hit's height, since the range handed in
  // belongs to the straight axis and to center.
  Span span;
  float highestFoot = -Infinity, lowestTop = Infinity;
  for (IClusterBindMember* member : members) {
    Span own;
    AccumulateAxialSpan(member->ClusterBodySurface(), origin, axis, own.low, own.high);
    span = {std::min(span.low, own.low), std::max(span.high, own.high)};
    highestFoot = std::max(highestFoot, own.low);
    lowestTop = std::min(lowestTop, TopForRope(*member, origin, axis));
  }
  // Only the origin moves here: -1 to 2 with the hit at 0.5 becomes -1.5 to 1.5.
  if (members.empty()) span = {minAxial - hitAxial, maxAxial - hitAxial};
  // Upright, the rope has to meet everybody, so it runs from the highest foot to the lowest neck.
  // Feet at 0 and 0.4 and a lowest neck at 1.5 leave 0.4 to 1.5. This may turn out short or even
  // inside out, which the widening below sets right.
  if (isUpright) span = {std::max(span.low, highestFoot), std::min(span.high, lowestTop)};
  // Along a beam the stretch must hold the longest body with its margin; upright, MinWrapSpan is
  // enough.
  float least = MinWrapSpan;
  if (!isUpright)
    for (IClusterBindMember* member : members)
      if (const auto body = member->TryGetClusterBodyAxis()) least = std::max(least, body->length + AlignedSpanMargin);
  // Grows alike at both ends, and puts an inverted span in order: 1.0 to 0.8 with a least of 0.3
  // lacks 0.5 and becomes 0.75 to 1.05.
  if (const float missing = least - span.Length(); missing > 0)
    span = {span.low - missing * 0.5f, span.high + missing * 0.5f};

  const Vec3 base = origin + axis * span.low;
  const float height = std::max(span.Length(), MinWrapSpan);
  Vec3 towardHit = ProjectOnPlane(hitPoint - origin, axis);
  // A hit on the axis gives no direction, so the pillar's side is taken, and Right where that is
  // zero too.
  if (Length(towardHit) < 1e-3f) towardHit = ProjectOnPlane(convergeDirection, axis);
  if (Length(towardHit) < 1e-3f) towardHit = ProjectOnPlane(Right, axis);

  // The outline is measured where the coils come to lie.
  constexpr float leastHalfBand = 0.1f, margin = 0.05f;  // m
  const float hitZ = Clamp(Dot(hitPoint - base, axis), 0.0f, height);
  // Five turns at 0.04 give 0.05 + 0.1 = 0.15 to each side of the hit. Near an end the band is cut
  // off, not moved: a hit at 0.05 leaves 0 to 0.2.
  const float halfBand =
      std::max(margin + config_->clusterWrapTurns * 0.5f * config_->clusterCoilSpacing, leastHalfBand);
  const float low = Clamp(hitZ - halfBand, 0.0f, height), high = Clamp(hitZ + halfBand, 0.0f, height);
  // At least three rows, which also keeps the division below from being by zero. Five rows from
  // 0.2 to 0.6 lie 0.1 apart, with both ends included.
  std::vector<float> rows(static_cast<std::size_t>(Clamp(config_->clusterHullZRows, 3, 12)));
  for (std::size_t i = 0; i < rows.size(); ++i)
    rows[i] = low + (high - low) * static_cast<float>(i) / static_cast<float>(rows.size() - 1);
  return {base, axis, height, towardHit, std::make_shared<const std::vector<float>>(std::move(rows))};
}

// ---- They are taken ------------------------------------------------------------------------------------------------

void BolaShotContext::FormCluster(IBindable& hit, const Sim::WrapSurfaceQuery& query, const ClusterPlan& plan) {
  // Expects a plan from PlanCluster, whose members all have bodies. The cluster is made first,
  // then the members are captured, then their screams are put in order.
  const Vec3 hitPoint = query.hitPoint;
  const Vec3 axis = plan.axis;
  const std::optional<CylinderSurface> pillar =
      plan.pillar ? std::optional(plan.pillar->GetAnchorSurface()) : std::nullopt;
  const Middle middle =
      pillar ? MiddleAt(*pillar, IsVerticalAxis(axis), hitPoint, plan.members, *config_) : MiddleOf(plan.members);

  // Holds bodies and pillar together, measured from the middle. Its lower end becomes the base of
  // the cluster's axis, and BuildWrapFrame gets both ends.
  Span span;
  for (IClusterBindMember* member : plan.members)
    AccumulateAxialSpan(member->ClusterBodySurface(), middle.center, axis, span.low, span.high);
  if (pillar) AccumulateAxialSpan(*pillar, middle.center, axis, span.low, span.high);

  // Must be set before Capture, which compares a member's earlier cluster with this one.
  cluster_ = &BindCluster::Create({.config = config_,
                                   .pillar = plan.pillar,
                                   .members = {plan.members.begin(), plan.members.end()},
                                   .axisBase = middle.center + axis * span.low,
                                   .axis = axis,
                                   .convergeDirection = middle.converge,
                                   .wrapFrame = BuildWrapFrame(axis, query.desiredAxis, hitPoint, middle.center,
                                                               middle.converge, span.low, span.high, plan.members),
                                   .wishes = wishes_});
  if (query.tiltBlendW > 0 && IsTiltBlendCluster())
    ExtendClusterRowsForTiltBlend(hit);  // before it takes over any ropes
  memberBindables_.clear();
  for (IClusterBindMember* member : plan.members) Capture(*member, hit);
  // A pillar that was hit itself goes to the front of the list, unless it is there as a member
  // already. One that was merely nearby is not added.
  if (auto* tied = dynamic_cast<IStaticBindAnchor*>(&hit); tied && tied == plan.pillar)
    if (std::find(memberBindables_.begin(), memberBindables_.end(), &hit) == memberBindables_.end())
      memberBindables_.insert(memberBindables_.begin(), &hit);

  // The turn is counted round the pillar from the side that was hit, or round the middle of the
  // group from the hit point.
  const Vec3 from = pillar ? pillar->basePoint : middle.center;
  OrderScreams(plan.members, from, pillar ? middle.converge : ProjectOnPlane(hitPoint - middle.center, axis), axis);
}

// Frees a member from its earlier cluster before claiming it for this one. OnClusterCaptured comes
// last and also reaches members that are no IBindable.
void BolaShotContext::Capture(IClusterBindMember& member, IBindable& hit) {
  if (auto* target = dynamic_cast<IBindable*>(&member)) {
    BindCluster* earlier = target->IsBound() ? BindClusterRegistry::TryGetBoundCluster(target) : nullptr;
    if (earlier && !earlier->SharesPillarWith(*cluster_))  // there the old knot holds until the new one is tied
      earlier->ReleaseMember(member, ResolveAttachRoot(&hit));
    memberBindables_.push_back(target);
    BindClusterRegistry::Claim(target);
  }
  member.OnClusterCaptured();
}

// From those who were hit round to the far side, and never two at once: they would sound like one.
void BolaShotContext::OrderScreams(const Members& members, Vec3 from, Vec3 hitSide, Vec3 axis) {
  // The angle has no sign, so left and right count alike. Whoever stands on the axis, or a throw
  // without a side, gives 0, and the stable sort then keeps the order of the members.
  const auto turn = [&](IClusterBindMember* member) {
    const Vec3 way = ProjectOnPlane(member->ClusterAnchorBody()->Position() - from, axis);
    return LengthSquared(hitSide) > 1e-6f && LengthSquared(way) > 1e-6f ? std::abs(SignedAngle(hitSide, way, axis)) : 0;
  };
  std::vector<IClusterBindMember*> inTurn(members.begin(), members.end());
  std::stable_sort(inTurn.begin(), inTurn.end(), [&](auto* a, auto* b) { return turn(a) < turn(b); });
  // One who will explode is enough for all of them to be told.
  const bool willExplode =
      std::any_of(members.begin(), members.end(), [](IClusterBindMember* member) { return WillExplode(*member); });
  for (std::size_t i = 0; i < inTurn.size(); ++i) {
    // Spread evenly from 0 to 1: angles of 120, 10 and 60 give 1, 0 and 0.5. A single one gets 0
    // without a division by zero.
    inTurn[i]->SetClusterScreamOrder(i > 0 ? static_cast<float>(i) / static_cast<float>(inTurn.size() - 1) : 0);
    inTurn[i]->SetPendingExplosionScream(willExplode);
  }
}

}  // namespace Doduva::Bola
