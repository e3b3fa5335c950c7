/*
 * Keeps a bound rope drawn on its target after the bind. The constructor takes over the loose ends
 * if the simulation yields them, and HangOn then settles how the coil goes on: bending with a
 * body, riding stiffly on the owner, or frozen into the line's local points. Physics steps swing
 * the loose ends from the two anchors; late frames move coil and anchors, compose both in the
 * path's buffer and copy it to the line. A bundle can reshape a riding or frozen coil, but not a
 * bending one. HangOn must follow the constructor, whose anchors and loose ends it builds on.
 */
#include "game/throw/bola/BoundRope.h"

#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "engine/picture/Renderer.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/RopeRenderPathBuilder.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bola/CoilFollower.h"
#include "game/throw/bola/CoilOnLimbs.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Doduva::Bola {

namespace {

// A body in the scene as the source of its own curve. It may go before the rope does.
class LivingBody : public ICoilFollowSource {
 public:
  // Holds the body without owning it. Once the reference is empty the answers are neutral ones,
  // and a recentring weight of zero leaves the points alone.
  explicit LivingBody(ICoilFollowSource* body) : body_(body) {}
  bool CoilFollowEnabled() const override { return body_ && body_->CoilFollowEnabled(); }
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override {
    return body_ ? body_->GetBodyCurveNodes(nodes) : BodyCurve();
  }
  Quat CoilRollReference() const override { return body_ ? body_->CoilRollReference() : Quat(); }
  float CoilRecenterWeight() const override { return body_ ? body_->CoilRecenterWeight() : 0; }
  float CoilRecenterBlendTime() const override { return body_ ? body_->CoilRecenterBlendTime() : 0; }

 private:
  Ref<ICoilFollowSource> body_;
};

// Null when the target offers no curve or has it switched off. A person may name another source,
// depending on whether the rope is a vertical loop; otherwise the target itself serves, wrapped so
// that sharing the pointer doesn't keep it alive.
std::shared_ptr<ICoilFollowSource> CoilSourceOf(IBindable& target, bool verticalLoop) {
  auto* body = dynamic_cast<ICoilFollowSource*>(&target);
  if (!body || !body->CoilFollowEnabled()) return nullptr;
  auto* person = dynamic_cast<IRopedPerson*>(&target);
  std::shared_ptr<ICoilFollowSource> other = person ? person->ResolveCoilFollowSource(verticalLoop) : nullptr;
  return other ? other : std::make_shared<LivingBody>(body);
}

}  // namespace

// ---- The bind ------------------------------------------------------------------------------------------

BoundRope::BoundRope(BolaView& bola, Sim::BolaSimulation& rope, Sim::RopeRenderPathBuilder& path)
    : bola_(bola),
      rope_(rope),
      path_(path),
      wrapFxV2_(BolaLauncher::ResolveWrapFxV2(bola.Config().get())),
      bundle_(bola.Owner(), bola.Config()->ropeRadius) {
  // Without a tail hasLooseEnds_ stays false, and the later steps treat the whole rope as coil.
  const auto tail = bola.Config()->boundTailSwayEnabled ? rope.TryBeginBoundTail() : std::nullopt;
  if (!tail) return;
  hasLooseEnds_ = true;
  freeCountB_ = tail->freeCountB;
  // World positions, from which the first physics step and the bake in TryBend start.
  anchorA_ = rope.Rope().cur[static_cast<std::size_t>(tail->anchorIndexA)];
  anchorB_ = rope.Rope().cur[static_cast<std::size_t>(tail->anchorIndexB)];
}

// Defined here because the header merely declares CoilFollower, and unique_ptr needs the whole
// type to delete it.
BoundRope::~BoundRope() = default;

// Bending is tried first, and a rope that bends is never registered with a bundle.
void BoundRope::HangOn(IBindable* target, bool mayBend) {
  target_ = target;
  if (target && mayBend && TryBend(*target)) return;
  // Riding costs work in every frame and pays off just for swinging ends, whose anchors must move
  // along. Without them, or with an empty coil, the line is frozen onto the owner instead.
  if (!hasLooseEnds_ || !TryRide()) FreezeToAnchorLocal();
  // A bundle keeps its ropes on its own outline, or lays them anew once it has come to rest.
  auto* bundle = wrapFxV2_ ? bola_.Owner().InParents<BindCluster>() : nullptr;
  // Following is asked for first; the single refit is the fallback when the bundle turns that
  // down.
  if (bundle && !bundle->RegisterFollowCoil(bola_)) bundle->RegisterRefitCoil(bola_);
}

// The bundle comes before the ride: LayCoil changes the local coil, and Ride then turns that into
// world points in the same frame. For a frozen rope LayCoil writes straight into the line.
void BoundRope::OnLateFrame() {
  if (coil_ == Coil::Bends) return Bend();
  LayCoil(bundle_.Update());
  if (coil_ == Coil::Rides) Ride();
}

// ---- The loose ends --------------------------------------------------------------------------------------

void BoundRope::OnPhysicsStep() {
  // Freezing clears this flag, which also ends the simulation of the tail.
  if (!hasLooseEnds_) return;
  MeasureFloor();
  std::optional<Sim::CylinderSurface> body;
  // Asked anew in each step, since the target moves and may be gone by now; then the tail is
  // stepped without a body.
  if (target_) body = target_->GetHitSurface();
  rope_.StepBoundTail(Time::Step(), anchorA_, anchorB_, body ? &*body : nullptr, floorY_,
                      bola_.Config()->weightScale * 0.5f);
}

// The body may roll down a slope or off a roof, and its rope with it.
void BoundRope::MeasureFloor() {
  constexpr int interval = 10;  // physics steps
  // The age starts at zero, so the first step measures. After that it is 10: the next ten steps
  // return here and the one after them measures again.
  if (floorAge_-- > 0) return;
  floorAge_ = interval;
  floorY_ = FloorProbe::Below((anchorA_ + anchorB_) * 0.5f).y;
}

// ---- What is drawn -----------------------------------------------------------------------------------------

void BoundRope::ComposeToBuffer(std::span<const Vec3> coil) {
  // Loose end A is the first points of the simulated rope, loose end B is counted back from its
  // last freeCountB_ points. With 4, 20 and 5 points for the three parts, they fill 0 to 3, 4 to
  // 23 and 24 to 28 of the buffer.
  const std::vector<Vec3>& rope = rope_.Rope().cur;
  std::vector<Vec3>& buffer = path_.buffer;
  std::copy_n(rope.begin(), path_.tailACount, buffer.begin());
  if (!coil.empty()) std::copy_n(coil.begin(), path_.coilCount, buffer.begin() + path_.tailACount);
  std::copy_n(rope.end() - freeCountB_, path_.tailBCount, buffer.begin() + path_.tailACount + path_.coilCount);
}

// The buffer must hold at least as many points as the line. The weights come last, once the line
// has its new points.
void BoundRope::ComposeAndRender(std::span<const Vec3> coil) {
  ComposeToBuffer(coil);
  std::vector<Vec3>& drawn = bola_.Rope()->points;
  std::copy_n(path_.buffer.begin(), drawn.size(), drawn.begin());
  bola_.PlaceWeights();
}

// Brings the buffer up to date for FreezeToAnchorLocal, which reads it. It has to run before coil_
// and hasLooseEnds_ are reset there, as both decide what is written. A riding coil goes into the
// buffer first, and the empty span then leaves it standing.
void BoundRope::ComposeLastShape() {
  const std::span<const Vec3> bent = coil_ == Coil::Bends ? std::span(follower_->Positions()) : std::span<const Vec3>();
  if (coil_ == Coil::Rides) WriteRigidCoil();
  if (hasLooseEnds_)
    ComposeToBuffer(bent);
  else
    std::copy(bent.begin(), bent.end(), path_.buffer.begin());
}

// From now on it rides along without any further work.
void BoundRope::FreezeToAnchorLocal() {
  // Expects world points in the buffer. Once they are local and the line no longer uses world
  // space, the owner's own movement carries the rope.
  coil_ = Coil::Frozen;
  hasLooseEnds_ = false;
  LineRenderer& line = *bola_.Rope();
  line.worldSpace = false;
  for (std::size_t i = 0; i < line.points.size(); ++i) line.points[i] = bola_.Owner().PointToLocal(path_.buffer[i]);
}

bool BoundRope::Freeze() {
  // A frozen rope may still be moved by a bundle; stopping that counts as a change too.
  if (coil_ == Coil::Frozen && !bundle_.IsActive()) return false;
  // A rope that is frozen already keeps its points: a bundle may have moved them since, and the
  // buffer still has the older shape.
  if (coil_ != Coil::Frozen) {
    ComposeLastShape();
    FreezeToAnchorLocal();
  }
  bundle_.Stop();
  return true;
}

// ---- Bending with a body -------------------------------------------------------------------------------------

bool BoundRope::TryBend(IBindable& target) {
  // Changes no member until everything has succeeded, so that HangOn can go on to riding or
  // freezing after a refusal.
  const Sim::WrapPath* wrap = rope_.Wrap();
  std::shared_ptr<ICoilFollowSource> source = wrap ? CoilSourceOf(target, wrap->IsLoop()) : nullptr;
  if (!source) return false;

  // Without swinging ends the whole rope lies as it is, weights included.
  const int start = hasLooseEnds_ ? path_.tailACount : 0;
  const std::size_t count = hasLooseEnds_ ? static_cast<std::size_t>(path_.coilCount) : bola_.Rope()->points.size();
  // The follower reads the first and last point of the coil, so an empty one can't bend.
  if (count == 0) return false;
  const std::span<const Vec3> coil(path_.buffer.data() + start, count);
  const std::vector<Vec3>& rope = rope_.Rope().cur;
  // The bake also takes the two places where the coil ends, so that they move with the body and
  // the loose ends stay joined to it.
  const CoilFollower::Ends ends =
      hasLooseEnds_ ? CoilFollower::Ends{anchorA_, anchorB_} : CoilFollower::Ends{rope.front(), rope.back()};
  auto follower = std::make_unique<CoilFollower>();
  auto* person = dynamic_cast<IRopedPerson*>(&target);
  // Without a usable line along the body, bones have to carry the coil alone. One point without a
  // bone would stay behind in the world, hence all must be skinned.
  if (!follower->TryBake(source, wrap->surface, coil, ends)) {  // somebody curled up, who will stretch again
    if (!person) return false;
    CoilOnLimbs::Skin(*follower, *person, coil);
    if (follower->SkinnedCount() < follower->Count()) return false;
  } else if (person) {
    TieToLimbs(*follower, *person, coil, start);
  }
  follower_ = std::move(follower);
  source_ = std::move(source);
  boundAt_ = Time::Now();
  coil_ = Coil::Bends;
  return true;
}

// Loops and blended wraps are tied to the limbs; for other wraps the line along the body is
// enough. Catching is left out when the ends swing.
void BoundRope::TieToLimbs(CoilFollower& follower, IRopedPerson& person, std::span<const Vec3> coil, int start) const {
  const Sim::WrapPath& wrap = *rope_.Wrap();
  if (wrap.IsLoop()) {
    if (!hasLooseEnds_) CoilOnLimbs::Catch(follower, person, coil, *wrap.Loop());
    CoilOnLimbs::Skin(follower, person, coil);
  } else if (wrap.BlendFrame()) {
    std::vector<bool> isTangle(coil.size());
    // The coil counts from its own first point, IsTangle from that of the drawn rope. If loose end
    // A has 6 points, coil point 0 is drawn point 6.
    for (std::size_t i = 0; i < coil.size(); ++i) isTangle[i] = IsTangle(start + static_cast<int>(i));
    CoilOnLimbs::TieTangle(follower, person, coil, wrap, isTangle);
  }
}

// A negative side means no side at all and must not reach the wrap. The small margin keeps the
// last point of the regular coil from counting as tangle through rounding.
bool BoundRope::IsTangle(int drawnPoint) const {
  const Sim::WrapPath& wrap = *rope_.Wrap();
  const int side = path_.VertexSide(drawnPoint);
  return side >= 0 && wrap.BlendTangleOf(side) && path_.VertexS(drawnPoint) > wrap.HelixSMax(side) + 1e-4f;
}

void BoundRope::Bend() {
  constexpr float catchTime = 0.2f;  // s in which caught points slide onto their limb
  const float elapsed = Time::Now() - boundAt_;
  // Set before TryUpdate, which reads it. After 0.1 s the caught points are halfway.
  follower_->attachBlend = SmoothStep01(elapsed / catchTime);
  float recenter = source_->CoilRecenterWeight();
  // A blend time of zero applies the full weight at once.
  if (const float blendTime = source_->CoilRecenterBlendTime(); blendTime > 0)
    recenter *= SmoothStep01(elapsed / blendTime);

  std::optional<CoilFollower::Ends> ends = follower_->TryUpdate(recenter, ResolveCoilCinch());
  if (!ends) {  // the body has gone
    ComposeLastShape();
    return FreezeToAnchorLocal();
  }
  std::vector<Vec3>& coil = follower_->Positions();
  // Copies, not references, because DrawOnto moves the points in place. The difference then shifts
  // the ends as well: a first point drawn 2 cm inward takes anchor A 2 cm along, and no gap opens.
  const Vec3 endA = coil.front(), endB = coil.back();
  taut_.DrawOnto(bola_.BoundMembers(), coil, follower_->attachBlend);
  ends->a += coil.front() - endA;
  ends->b += coil.back() - endB;
  // The physics steps that follow swing the tail from these anchors.
  if (hasLooseEnds_) {
    anchorA_ = ends->a;
    anchorB_ = ends->b;
    return ComposeAndRender(coil);
  }
  // Without loose ends the coil was baked from the whole line, so both have the same number of
  // points.
  std::copy(coil.begin(), coil.end(), bola_.Rope()->points.begin());
  bola_.PlaceWeights();
}

// How far the coil is drawn in towards the body's line, growing from the bind on. With a distance
// of 0.02 and a duration of 0.4, it is 0.015 after 0.2 s, since the easing has done three quarters
// by half time.
float BoundRope::ResolveCoilCinch() const {
  const BolaConfig& config = *bola_.Config();
  const float distance = config.wrapFxCoilCinchDistance, duration = config.wrapFxCoilCinchDuration;
  if (!wrapFxV2_ || distance <= 0) return 0;
  return duration > 0 ? distance * Eased(Ease::OutQuad, Clamp01((Time::Now() - boundAt_) / duration)) : distance;
}

// ---- Riding along ------------------------------------------------------------------------------------------------

bool BoundRope::TryRide() {
  // Remembers coil and anchors in the owner's space as they lie in the buffer. Anchors must be
  // converted along with the coil, or the tail would start away from it after the owner's first
  // move.
  if (path_.coilCount < 1) return false;
  const auto coil = path_.buffer.begin() + path_.tailACount;
  rigidCoil_.assign(coil, coil + path_.coilCount);
  for (Vec3& point : rigidCoil_) point = bola_.Owner().PointToLocal(point);
  rigidAnchorA_ = bola_.Owner().PointToLocal(anchorA_);
  rigidAnchorB_ = bola_.Owner().PointToLocal(anchorB_);
  coil_ = Coil::Rides;
  return true;
}

// The empty span tells ComposeToBuffer to keep the coil that WriteRigidCoil has just put there.
void BoundRope::Ride() {
  anchorA_ = bola_.Owner().PointToWorld(rigidAnchorA_);
  anchorB_ = bola_.Owner().PointToWorld(rigidAnchorB_);
  WriteRigidCoil();
  ComposeAndRender({});
}

void BoundRope::WriteRigidCoil() {
  std::transform(rigidCoil_.begin(), rigidCoil_.end(), path_.buffer.begin() + path_.tailACount,
                 [this](Vec3 point) { return bola_.Owner().PointToWorld(point); });
}

// ---- On a bundle -------------------------------------------------------------------------------------------------

bool BoundRope::BeginClusterFollow(BindCluster& bundle, float maxBias, std::optional<float> retightenDuration) {
  // A bending rope hands over an empty coil here, which BeginFollow refuses.
  return bundle_.BeginFollow(CoilLocal(), bundle, maxBias, retightenDuration);
}

bool BoundRope::BeginClusterRefit(const Sim::CylinderSurface& surface, float blendDuration, float maxInward,
                                  float maxOutward) {
  if (!bundle_.BeginRefit(CoilLocal(), surface, blendDuration, maxInward, maxOutward)) return false;
  // With no blend time the new shape is laid at once instead of in the next late frame.
  if (blendDuration <= 0) LayCoil(bundle_.Update());
  return true;
}

// Empty for one that bends with a body.
std::span<Vec3> BoundRope::CoilLocal() {
  // The span views the live points, so writing through it changes the rope. The line's points are
  // local from FreezeToAnchorLocal on, which is why a frozen coil can be taken from there.
  if (coil_ == Coil::Bends) return {};
  if (coil_ == Coil::Rides) return rigidCoil_;
  return std::span(bola_.Rope()->points)
      .subspan(static_cast<std::size_t>(path_.tailACount), static_cast<std::size_t>(path_.coilCount));
}

// What the rope has beyond it goes along.
void BoundRope::LayCoil(std::span<const Vec3> local) {
  const std::span<Vec3> coil = CoilLocal();
  if (coil.empty() || local.empty()) return;
  // Measured before the copy overwrites the old ends.
  const Vec3 movedA = local.front() - coil.front(), movedB = local.back() - coil.back();
  std::copy(local.begin(), local.end(), coil.begin());
  rigidAnchorA_ += movedA;
  rigidAnchorB_ += movedB;
  // For a riding rope the local coil and anchors are enough: Ride draws from them right after
  // this.
  if (coil_ == Coil::Rides) return;
  std::vector<Vec3>& rope = bola_.Rope()->points;
  const auto start = rope.begin() + path_.tailACount, end = start + path_.coilCount;
  // Each frozen end is shifted as a whole by the movement of the coil point next to it, and so
  // keeps its shape and its joint.
  for (auto point = rope.begin(); point != start; ++point) *point += movedA;
  for (auto point = end; point != rope.end(); ++point) *point += movedB;
  bola_.PlaceWeights();
}

}  // namespace Doduva::Bola
