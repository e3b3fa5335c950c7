// A bound rope. It hangs below its target, and its coil bends along with the body, rides along stiffly, or keeps to the
// shape of a bundle; its loose ends go on swinging.
//
// The path's buffer holds what is drawn: loose end A, coil, loose end B.
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Doduva::Bola {

namespace {

// A body in the scene as the source of its own curve. It may go before the rope does.
class LivingBody : public ICoilFollowSource {
 public:
  explicit LivingBody(ICoilFollowSource* body) : body_(body) {}
  // When the body has gone, these answers fall back to neutral ones: following is off, curve and
  // rotation are default values, weight and time are zero.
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

// Null means that the coil cannot bend with this target: it is no follow source, or has following
// switched off at this moment. A source that a person supplies is preferred to the target itself.
std::shared_ptr<ICoilFollowSource> CoilSourceOf(IBindable& target, bool verticalLoop) {
  auto* body = dynamic_cast<ICoilFollowSource*>(&target);
  if (!body || !body->CoilFollowEnabled()) return nullptr;
  auto* person = dynamic_cast<IRopedPerson*>(&target);
  std::shared_ptr<ICoilFollowSource> other = person ? person->ResolveCoilFollowSource(verticalLoop) : nullptr;
  // The shared pointer owns only the wrapper; the target's lifetime stays its own.
  return other ? other : std::make_shared<LivingBody>(body);
}

// Fast at first, then slowing: 0.5 gives 0.75, while 0 and 1 stay as they are. Expects t between 0
// and 1.
float EaseOut(float t) { return 1 - (1 - t) * (1 - t); }

}  // namespace

// ---- The bind ------------------------------------------------------------------------------------------

void BolaView::BakeToTarget(IBindable* target) {
  RefreshRender();
  baked_ = true;
  // Read after RefreshRender, so that the counts belong to the layout now in the buffer.
  bakedCoilStart_ = pathBuilder_->tailACount;
  bakedCoilCount_ = pathBuilder_->coilCount;
  wrapFxV2_ = BolaLauncher::ResolveWrapFxV2(config_.get());
  const bool tail = TryBeginTail();
  weights_->EndTrails();
  if (look_) look_->EndFlight();

  SceneObject* parent = shotContext_ ? shotContext_->ResolveAttachRoot(target)
                        : target     ? target->AttachRoot()
                                     : nullptr;
  if (!parent) return Destroy(&Owner());
  // Move and new parent come before the points are stored below, because the stiff and the frozen
  // rope are kept in the owner's local space.
  Owner().SetPosition(RopeCenter());  // a long lever would make the smallest turn of the body visible
  Owner().SetParent(parent);
  PlaceWeights();

  // The ways of holding on are tried in turn: bending with the body, riding stiffly with swinging
  // ends, and the whole line frozen. Bending returns at once, so the tangle mark and the bundle's
  // registration below concern the other two.
  if (target && TryBeginCoilFollow(*target, tail)) return;
  if (sim_->TiltBlendCluster()) MarkClusterBlendTangle();
  tailSimActive_ = tail && TryBeginRigidFollow();
  if (!tailSimActive_) FreezeToAnchorLocal();
  if (wrapFxV2_) AttachClusterWrapFx(parent->InParents<BindCluster>());
}

bool BolaView::TryBeginTail() {
  if (!config_->boundTailSwayEnabled) return false;
  const std::optional<Sim::BolaSimulation::BoundTail> tail = sim_->TryBeginBoundTail();
  if (!tail) return false;
  // The counts are kept because later frames write the buffer by this same division.
  tailRenderCountA_ = pathBuilder_->tailACount;
  tailRenderCountB_ = pathBuilder_->tailBCount;
  coilRenderCount_ = pathBuilder_->coilCount;
  tailFreeCountB_ = tail->freeCountB;
  // The anchors are where the loose ends meet the coil, in world space. Whatever moves the coil
  // updates them, and the next physics step hangs the ends on them.
  lastAnchorA_ = sim_->Rope().cur[static_cast<std::size_t>(tail->anchorIndexA)];
  lastAnchorB_ = sim_->Rope().cur[static_cast<std::size_t>(tail->anchorIndexB)];
  return true;
}

// A bundle keeps its ropes on its own outline, or lays them anew once it has come to rest.
void BolaView::AttachClusterWrapFx(BindCluster* cluster) {
  // Following is asked for first, and a refit only if that is refused. Without a bundle nothing is
  // registered.
  if (cluster && !cluster->RegisterFollowCoil(*this)) cluster->RegisterRefitCoil(*this);
}

// ---- The loose ends --------------------------------------------------------------------------------------

void BolaView::StepBoundTailSim() {
  MeasureBoundTailFloor();
  std::optional<Sim::CylinderSurface> body;
  // When the target is gone the body stays empty, and the step gets null in place of a surface.
  if (IBindable* target = CurrentTarget()) body = target->GetHitSurface();
  sim_->StepBoundTail(Time::Step(), lastAnchorA_, lastAnchorB_, body ? &*body : nullptr, tailFloorY_,
                      config_->weightScale * 0.5f);
}

// The body may roll down a slope or off a roof, and its rope with it.
void BolaView::MeasureBoundTailFloor() {
  constexpr int interval = 10;                  // physics steps
  constexpr float above = 0.3f, distance = 30;  // m: nobody falls up onto the wall beside him
  // After a measurement ten calls keep the old height and the eleventh measures again.
  if (tailFloorAge_-- > 0) return;
  tailFloorAge_ = interval;
  const Vec3 middle = (lastAnchorA_ + lastAnchorB_) * 0.5f;
  // If no floor is found, minus infinity puts it below every point of the rope.
  tailFloorY_ = FloorProbe::TryMeasureFloorY(middle + Up * above, distance).value_or(-Infinity);
}

// ---- What is drawn -----------------------------------------------------------------------------------------

void BolaView::ComposeToBuffer(std::span<const Vec3> coil) {
  const std::vector<Vec3>& rope = sim_->Rope().cur;
  std::vector<Vec3>& buffer = pathBuilder_->buffer;
  // With 5, 20 and 5 drawn points, end A fills places 0 to 4, the coil 5 to 24 and end B 25 to 29.
  std::copy_n(rope.begin(), tailRenderCountA_, buffer.begin());
  // An empty coil means that the middle of the buffer is already right and is to be left alone.
  if (!coil.empty()) std::copy_n(coil.begin(), coilRenderCount_, buffer.begin() + tailRenderCountA_);
  // Reading starts tailFreeCountB_ points before the rope's end, so tailRenderCountB_ must not be
  // larger than that.
  std::copy_n(rope.end() - tailFreeCountB_, tailRenderCountB_, buffer.begin() + tailRenderCountA_ + coilRenderCount_);
}

void BolaView::ComposeAndRender(std::span<const Vec3> coil) {
  ComposeToBuffer(coil);
  // The line keeps its number of points and only their places change; the buffer must hold at
  // least as many.
  std::copy_n(pathBuilder_->buffer.begin(), ropeRenderer_->points.size(), ropeRenderer_->points.begin());
  PlaceWeights();
}

// From now on it rides along without any further work.
void BolaView::FreezeToAnchorLocal() {
  ropeRenderer_->worldSpace = false;
  // The points come from the buffer, not from the line, so the buffer has to hold the latest shape
  // before this is called.
  for (std::size_t i = 0; i < ropeRenderer_->points.size(); ++i)
    ropeRenderer_->points[i] = Owner().PointToLocal(pathBuilder_->buffer[i]);
}

// ---- Bending with a body -------------------------------------------------------------------------------------

bool BolaView::TryBeginCoilFollow(IBindable& target, bool tail) {
  const Sim::WrapPath* wrap = sim_->Wrap();
  if (!wrap || (shotContext_ && !shotContext_->AllowCoilFollow())) return false;
  std::shared_ptr<ICoilFollowSource> source = CoilSourceOf(target, wrap->IsLoop());
  if (!source) return false;

  // Without swinging ends the whole rope lies as it is, weights included.
  const int start = tail ? tailRenderCountA_ : 0;
  const std::size_t count = tail ? static_cast<std::size_t>(coilRenderCount_) : ropeRenderer_->points.size();
  if (count == 0) return false;
  const std::span<const Vec3> coil(pathBuilder_->buffer.data() + start, count);
  const std::vector<Vec3>& rope = sim_->Rope().cur;
  // These are the points carried along with the coil: the anchors when the ends swing, otherwise
  // the two outer ends of the rope.
  const CoilFollower::Ends ends =
      tail ? CoilFollower::Ends{lastAnchorA_, lastAnchorB_} : CoilFollower::Ends{rope.front(), rope.back()};
  // Held locally until the checks have passed: a false return drops it, and BakeToTarget goes on
  // to the stiff ways.
  auto follower = std::make_unique<CoilFollower>();
  auto* person = dynamic_cast<IRopedPerson*>(&target);
  if (!follower->TryBake(source, wrap->surface, coil, ends)) {  // somebody curled up, who will stretch again
    if (!person) return false;
    AttachVerticalLoopSkin(*follower, *person, start);
    // Where the bake failed, the skin alone has to carry the coil, so it must cover each point; 18
    // of 20 is not enough.
    if (follower->SkinnedCount() < follower->Count()) return false;
  } else if (person) {
    // After a successful bake a person's loop gets the skin, and also the catch if its ends don't
    // swing. A wrap with a blend frame gets the tangle, and other wraps follow the curve alone.
    if (wrap->IsLoop()) {
      if (!tail) AttachVerticalLoopCatch(*follower, *person, *wrap->Loop());
      AttachVerticalLoopSkin(*follower, *person, start);
    } else if (wrap->BlendFrame()) {
      AttachTiltBlendTangle(*follower, *person, start);
    }
  }
  coilFollower_ = std::move(follower);
  coilFollowSource_ = std::move(source);
  coilFollowActive_ = true;
  // The attaching, the recentring and the cinch are all timed from here.
  coilFollowStartTime_ = Time::Now();
  tailSimActive_ = tail;
  return true;
}

void BolaView::UpdateCoilFollowRender() {
  const float elapsed = Time::Now() - coilFollowStartTime_;
  coilFollower_->attachBlend = SmoothStep01(elapsed / VerticalLoopCatchBlendTime);
  float recenter = coilFollowSource_->CoilRecenterWeight();
  // A weight of 0.8 counts as 0.4 halfway through the blend. With no blend time it applies in full
  // from the start, which also avoids dividing by zero.
  if (const float blendTime = coilFollowSource_->CoilRecenterBlendTime(); blendTime > 0)
    recenter *= SmoothStep01(elapsed / blendTime);

  std::optional<CoilFollower::Ends> ends = coilFollower_->TryUpdate(recenter, ResolveCoilCinch());
  if (!ends) {  // the body has gone
    // Must run before the flags are cleared, since it reads them to decide what to write;
    // otherwise the coil's last positions would not reach the buffer that is frozen next.
    ComposeLastShape();
    coilFollowActive_ = tailSimActive_ = false;
    return FreezeToAnchorLocal();
  }
  std::vector<Vec3>& coil = coilFollower_->Positions();
  const Vec3 endA = coil.front(), endB = coil.back();
  DrawTaut(coil, coilFollower_->attachBlend);
  // DrawTaut may shift the coil's ends, so the anchors are moved by the same amount: if the first
  // point goes 0.02 m to the side, anchor A does too and the loose end stays joined to it.
  ends->a += coil.front() - endA;
  ends->b += coil.back() - endB;
  if (tailSimActive_) {
    lastAnchorA_ = ends->a;
    lastAnchorB_ = ends->b;
    return ComposeAndRender(coil);
  }
  // Without swinging ends the follower was given the whole line, so its positions fill the points
  // one for one.
  std::copy(coil.begin(), coil.end(), ropeRenderer_->points.begin());
  PlaceWeights();
}

float BolaView::ResolveCoilCinch() const {
  const float distance = config_->wrapFxCoilCinchDistance, duration = config_->wrapFxCoilCinchDuration;
  if (!wrapFxV2_ || distance <= 0) return 0;
  // A distance of 0.04 over 0.5 s has reached 0.03 after 0.25 s, since EaseOut(0.5) is 0.75. A
  // duration of zero gives the full distance at once.
  return duration > 0 ? distance * EaseOut(Clamp01((Time::Now() - coilFollowStartTime_) / duration)) : distance;
}

// ---- Riding along ------------------------------------------------------------------------------------------------

bool BolaView::TryBeginRigidFollow() {
  // Without a coil there is nothing to carry, and BakeToTarget freezes the whole line instead.
  if (coilRenderCount_ < 1) return false;
  rigidCoilLocal_.resize(static_cast<std::size_t>(coilRenderCount_));
  for (std::size_t i = 0; i < rigidCoilLocal_.size(); ++i)
    rigidCoilLocal_[i] = Owner().PointToLocal(pathBuilder_->buffer[static_cast<std::size_t>(tailRenderCountA_) + i]);
  rigidAnchorALocal_ = Owner().PointToLocal(lastAnchorA_);
  rigidAnchorBLocal_ = Owner().PointToLocal(lastAnchorB_);
  return rigidFollowActive_ = true;
}

void BolaView::UpdateRigidFollowRender() {
  // The anchors are renewed along with the coil, so that the next physics step swings the ends
  // from where the body is now.
  lastAnchorA_ = Owner().PointToWorld(rigidAnchorALocal_);
  lastAnchorB_ = Owner().PointToWorld(rigidAnchorBLocal_);
  WriteRigidCoil();
  // The empty span tells ComposeToBuffer that WriteRigidCoil has filled the middle already.
  ComposeAndRender({});
}

void BolaView::WriteRigidCoil() {
  for (std::size_t i = 0; i < rigidCoilLocal_.size(); ++i)
    pathBuilder_->buffer[static_cast<std::size_t>(tailRenderCountA_) + i] = Owner().PointToWorld(rigidCoilLocal_[i]);
}

// ---- Taut --------------------------------------------------------------------------------------------------------

void BolaView::DrawTaut(std::span<Vec3> coil, float share, Vec3 axis) {
  bool areAllPeople = true;  // a prop's rope stays where it is
  // Emptied on each call, or the body shapes of earlier frames would pile up.
  tautCoil_.body.clear();
  const auto add = [&](const auto& members) {
    for (const auto& member : members) {
      const auto* person = dynamic_cast<const IRopedPerson*>(member.get());
      if (person) person->AddBodyShapes(tautCoil_.body);
      // A single living member that is no person stops the tautening for the whole rope; one that
      // has gone doesn't count.
      areAllPeople = areAllPeople && (person || !member);
    }
  };
  if (clusterFollowActive_) add(clusterFollowOwner_->Members());
  else add(BoundMembers());
  if (areAllPeople) tautCoil_.Draw(coil, share, axis);
}

// ---- Carried away ------------------------------------------------------------------------------------------------

void BolaView::ComposeLastShape() {
  const std::span<const Vec3> followed =
      coilFollowActive_ ? std::span(coilFollower_->Positions()) : std::span<const Vec3>();
  if (rigidFollowActive_) WriteRigidCoil();
  // With swinging ends the buffer is put together from three parts. Otherwise the followed
  // positions cover the whole line, and if nothing was followed the copy is empty and the buffer
  // stays as it is.
  if (tailSimActive_) ComposeToBuffer(followed);
  else std::copy(followed.begin(), followed.end(), pathBuilder_->buffer.begin());
}

bool BolaView::FreezeRopeForCarry() {
  if (!baked_ || !ropeRenderer_) return false;
  const bool isLaidOut = coilFollowActive_ || rigidFollowActive_ || tailSimActive_;
  // False when nothing moves the rope any more, which is also the answer to a second call, as the
  // first clears these flags.
  if (!isLaidOut && !clusterFollowActive_ && !clusterRefitActive_) return false;
  if (isLaidOut) {
    ComposeLastShape();
    FreezeToAnchorLocal();
  }
  // Cleared only after ComposeLastShape, which depends on them. A rope that only the bundle was
  // moving gets no new layout here and just loses its flags.
  clusterFollowActive_ = rigidFollowActive_ = tailSimActive_ = coilFollowActive_ = clusterRefitActive_ = false;
  return true;
}

}  // namespace Doduva::Bola
