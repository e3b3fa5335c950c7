// Where a person goes and how it gets there, frame by frame.
#include "game/people/moves/RagdollWalker.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/RagdollLocomotionSet.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(RagdollWalker);

namespace {
constexpr float ResumeHysteresisM = 0.5f;    // further than its stop distance the target must be before it walks again
constexpr float SteerFullSpeedDot = 0.866f;  // the target lies within 30° of its facing
constexpr float SteerSpeedRampPerSec = 2.5f;
constexpr float StallThresholdSec = 1;
constexpr float MinPoseTravel = 0.5f;  // degrees and centimetres of the hips in that time
constexpr int MaxStallWarnings = 3;

// Degrees to add to the direction of the target, positive to the right. Left and Right ignore the
// sign of the angle, so -90 and 90 both turn left by 90 with Left; Custom keeps the sign.
float ArrivalTurnYaw(ArrivalTurn turn, float angle) {
  switch (turn) {
    case ArrivalTurn::Left:
      return -std::abs(angle);
    case ArrivalTurn::Right:
      return std::abs(angle);
    case ArrivalTurn::Around:
      return 180;
    case ArrivalTurn::Custom:
      return angle;
    case ArrivalTurn::None:
      break;
  }
  return 0;
}
}  // namespace

RagdollWalker::RagdollWalker() = default;
RagdollWalker::~RagdollWalker() = default;

void RagdollWalker::OnCreate() { ApplyLocomotion(); }

ActiveRagdollController* RagdollWalker::Controller() const {
  // Looked up on first use and kept; a failed search is tried again at the next call.
  if (!controller_) controller_ = Owner().Get<ActiveRagdollController>();
  return controller_.get();
}

SceneObject* RagdollWalker::Root() const {
  const ActiveRagdollController* controller = Controller();
  return controller ? controller->TargetRoot() : nullptr;
}

Animator* RagdollWalker::FindAnimator() {
  if (!animator_)
    if (const SceneObject* root = Root()) animator_ = root->InChildren<Animator>(Search::IncludeInactive);
  return animator_.get();
}

SceneObject* RagdollWalker::TargetOrCamera() const {
  if (target) return target.get();
  const Camera* camera = Camera::Main();
  return camera ? &camera->Owner() : nullptr;
}

std::optional<Vec3> RagdollWalker::OffsetTo(const SceneObject* place) const {
  const SceneObject* root = Root();
  // No offset is different from a zero offset: callers take none as having nowhere to go.
  if (!place || !root) return std::nullopt;
  return Flat(place->Position() - root->Position());
}

// ---- Every frame -------------------------------------------------------------------------------

// The first picture already shows him as he goes on.
void RagdollWalker::OnStart() {
  const ActiveRagdollController* controller = Controller();
  // Zero seconds make no step and no turn. The call is there to put the animator into its first
  // state.
  if (!stopped_ && controller && !controller->Parts().empty()) Advance(0);
}

void RagdollWalker::OnFrame() {
  // Stands before the check for stopped_, so a role can still be dropped from somebody who has
  // stopped.
  DropRoleAfterBind();
  // Only Approach sets it again, so each way of standing still reports 0 without further care.
  locomotionSpeed_ = 0;
  const ActiveRagdollController* controller = Controller();
  if (stopped_ || !controller || controller->Parts().empty()) return;

  const float seconds = Time::Delta();
  WatchForStall(seconds);
  if (rolePhasePending_) StepRolePhase();
  // Must come before the fade and the ramp: it may start a fade back to the base pose, and
  // RampSpeedMultiplier multiplies the speeds of all holds without asking whether their owners
  // still exist.
  LetGoForTheGone();
  FadePoses(seconds);
  RampSpeedMultiplier(seconds);
  TickEmotionTurnSpeedHold(seconds);
  if (advanceStopped_)
    WindDown(seconds);
  else
    Advance(seconds);
}

void RagdollWalker::Advance(float seconds) {
  const bool looksAtSomething = emotionFaceCamera_ || emotionFaceTarget_;
  const SceneObject* refuge = Refuge();
  // Remembered only once, at the first distraction, so a second one doesn't overwrite the facing
  // to return to.
  if ((looksAtSomething || refuge) && !facingBeforeEmotion_) facingBeforeEmotion_ = Root()->LocalRotation();
  if (looksAtSomething) FaceAttentionStep(seconds);
  // The idle gait stands still even with a refuge to run to. A lock also keeps it from turning
  // back to its old facing.
  if (IsMoveLocked() || gait == Gait::Idle) {
    if (!IsMoveLocked()) FaceBack(seconds);
    return ApplyAnimState(0, EmotionAlertStance());
  }

  const std::optional<Vec3> offset = OffsetTo(refuge ? refuge : TargetOrCamera());
  if (!offset) return;
  // The wider limit applies only once it has stopped. With a stop distance of 4 it halts at 4 m
  // and sets off again beyond 4.5 m, so a target that sways around 4 m doesn't make it stutter.
  inStopZone_ = Length(*offset) <= stopDistance + (inStopZone_ ? ResumeHysteresisM : 0);
  // A refuge has no stop zone: it is approached however near it is.
  if (inStopZone_ && !refuge)
    Arrive(*offset, seconds);
  else
    Approach(*offset, seconds);
}

// Turns towards a level direction, and by so many degrees more to the right.
void RagdollWalker::Face(Vec3 direction, float yawDeg, float seconds) {
  SceneObject& root = *Root();
  // The direction needn't have length 1, as its length is on both sides. The limit is about 0.08°.
  if (yawDeg == 0 && Dot(root.Forward(), direction) > 0.999999f * Length(direction)) return;  // it does already
  const Quat ahead = LookRotation(direction), wanted = yawDeg == 0 ? ahead : AngleAxis(yawDeg, Up) * ahead;
  // At 120°/s a frame of 1/60 s turns it by at most 2°.
  root.SetRotation(RotateTowards(root.Rotation(), wanted, EffectiveTurnSpeedDeg() * seconds));
}

void RagdollWalker::FaceAttentionStep(float seconds) {
  const Camera* camera = Camera::Main();
  // A target to look at goes before the camera; with neither it keeps its facing.
  const std::optional<Vec3> offset = OffsetTo(emotionFaceTarget_ ? emotionFaceTarget_.get()
                                              : camera           ? &camera->Owner()
                                                                 : nullptr);
  // Nearer than 1 cm the direction means nothing, so it doesn't turn.
  if (offset && LengthSquared(*offset) >= 1e-4f) Face(*offset, 0, seconds);
}

void RagdollWalker::Arrive(Vec3 offset, float seconds) {
  // The turn is measured from the line to the target, not from the present facing: Around ends
  // with its back to the target, however it came.
  if (arrivalTurn != ArrivalTurn::None && LengthSquared(offset) > 1e-4f)
    Face(offset, ArrivalTurnYaw(arrivalTurn, arrivalTurnAngleDeg), seconds);
  else
    FaceBack(seconds);
  ApplyAnimState(0, true);
}

// Whoever fled and is still near enough to its target has no step to take that would turn it round again.
void RagdollWalker::FaceBack(float seconds) {
  if (!facingBeforeEmotion_ || emotionFaceCamera_ || emotionFaceTarget_) return;
  SceneObject& root = *Root();
  // Works in the parent's space, so a parent that has turned meanwhile takes the old facing along.
  root.SetLocalRotation(RotateTowards(root.LocalRotation(), *facingBeforeEmotion_, EffectiveTurnSpeedDeg() * seconds));
  // Forgetting the facing ends the turn and lets the next distraction record a new one.
  if (Angle(root.LocalRotation(), *facingBeforeEmotion_) < 0.1f) facingBeforeEmotion_.reset();
}

void RagdollWalker::Approach(Vec3 offset, float seconds) {
  // Walking to its own target makes the old facing pointless. During a flight it is kept for the
  // way back to rest.
  if (!Refuge()) facingBeforeEmotion_.reset();
  const Vec3 from = Root()->Position();
  Vec3 direction = wayRound_.Find(*this, from, Normalize(offset));
  if (direction == Zero) return ApplyAnimState(0, false);  // hemmed in
  Face(direction, 0, seconds);
  if (steerAlongFacing) direction = Steer(direction, seconds);
  const float speed = moveSpeed_ * speedMultiplier_ * steerSpeedFactor_;
  // On an arc the step may not lead to the target at all, so the remaining distance is no limit
  // there.
  const float step =
      steerAlongFacing ? speed * seconds : std::min(speed * seconds, Length(offset));  // never past it and back
  // While the body is held back only the root waits. Speed is still reported and animated below,
  // so the legs go on treading.
  if (!IsBodyLeftBehind()) Root()->SetPosition(from + direction * step);
  locomotionSpeed_ = speed;
  ApplyAnimState(speed, false);
}

// The way it looks, and slower the further that leads astray.
Vec3 RagdollWalker::Steer(Vec3 direction, float seconds) {
  const Vec3 facing = Flat(Root()->Forward());
  // Looking almost straight up or down leaves no level facing to normalize, so the wanted
  // direction stands in.
  const Vec3 way = LengthSquared(facing) > 1e-6f ? Normalize(facing) : direction;
  const float factor = SteerSpeedFactor(Dot(direction, way), steerMinSpeedFactor);
  // Ramped, so a sudden change of direction doesn't jerk the pace: from 0.4 to 1 takes 0.24 s.
  steerSpeedFactor_ = MoveTowards(steerSpeedFactor_, factor, SteerSpeedRampPerSec * seconds);
  WriteLocoSpeedMul();
  return way;
}

float RagdollWalker::SteerSpeedFactor(float alignDot, float minFactor) {
  // With a least factor of 0.4, a dot of 0.433 is half of 0.866 and gives 0.7.
  return Lerp(Clamp01(minFactor), 1, alignDot / SteerFullSpeedDot);
}

bool RagdollWalker::IsBodyLeftBehind() const {
  if (Controller()->IsAnimDrivenPreBind()) return false;  // it stands where its animation does
  const RagdollPart& hips = Controller()->Parts().front();
  // Level distance only, so a body that sags straight down doesn't count as left behind.
  return hips.animBone && hips.body && FlatDistance(hips.animBone->Position(), hips.body->Position()) >= leashDistance;
}

void RagdollWalker::WindDown(float seconds) {
  // Returns before the timer moves, so the wind-down waits for as long as the lock lasts.
  if (keepStunPoseAfterBind_ && IsMoveLocked()) return ApplyAnimState(0, EmotionAlertStance());
  windDownTimer_ += seconds;
  // A duration of 0 or less counts as finished at once and avoids the division.
  const float share = bindLocoWindDownSec > 0 ? Clamp01(windDownTimer_ / bindLocoWindDownSec) : 1;
  if (boundInPose_) {  // a dance dies down, a cowering one goes on cowering
    // Slows the whole animator instead of "Speed". At the end WriteAnimatorSpeed holds it at 0.01
    // rather than 0.
    SetIdleAnimatorSpeed(1 - share);
    return ApplyAnimState(0, true);
  }
  // Stopped at 0.8 m/s with 0.6 s and no residue, "Speed" is 0.4 after 0.3 s. The root isn't
  // moved.
  ApplyAnimState(Lerp(stoppedAtSpeed_, bindLocoResidualSpeed, share), false);
}

void RagdollWalker::ApplyAnimState(float speed, bool fighting) {
  Animator* animator = FindAnimator();
  if (!animator) return;
  animator->SetFloat("Speed", speed);
  animator->SetBool("Fight", fighting);
  // Only the first call goes on to choose a state itself; later ones leave that to the animator's
  // parameters.
  if (std::exchange(hasBegun_, true)) return;
  const std::string_view state = fighting ? "FightIdle" : speed > 0 ? "Walk" : "Idle";
  // Passes on the present time, so a phase set earlier isn't lost by the jump.
  if (animator->StateName() != state) animator->Play(state, animator->NormalizedTime());
}

// ---- Stopping ----------------------------------------------------------------------------------

void RagdollWalker::Stop() {
  // From now on OnFrame returns early, so the state written below is the last one it gives.
  stopped_ = true;
  ApplyAnimState(0, false);
  RealignAnimToBody();
}

void RagdollWalker::StopAdvancing() {
  // A second call would restart the wind-down and take a new starting speed.
  if (advanceStopped_) return;
  advanceStopped_ = true;
  stoppedAtSpeed_ = locomotionSpeed_;
  windDownTimer_ = 0;
  RealignAnimToBody();
}

void RagdollWalker::MarkBound() {
  // Only the first call records the pose, because the wind-down may change "Fight" afterwards.
  if (std::exchange(bindConfirmed_, true)) return;
  const Animator* animator = FindAnimator();
  boundInPose_ = animator && animator->GetBool("Fight");
}

void RagdollWalker::RealignAnimToBody() {
  SceneObject* root = Root();
  if (!root || Controller()->Parts().empty()) return;
  const RagdollPart& hips = Controller()->Parts().front();
  // Moves the root by the level gap between the two hips. If the body is 0.5 m behind, the whole
  // twin goes back 0.5 m; its height stays.
  if (hips.animBone && hips.body)
    root->SetPosition(root->Position() + Flat(hips.body->Position() - hips.animBone->Position()));
}

std::optional<Vec3> RagdollWalker::TryPredictStopOffset() const {
  const std::optional<Vec3> offset = gait == Gait::Idle ? std::nullopt : OffsetTo(TargetOrCamera());
  const float distance = offset ? Length(*offset) : 0;
  if (distance < 1e-4f || distance <= stopDistance) return std::nullopt;
  // A target 10 m away with a stop distance of 4 gives a vector of 6 m towards it.
  return *offset / distance * (distance - stopDistance);
}

bool RagdollWalker::SnapToStopAndIdle() {
  SceneObject* root = Root();
  if (gait == Gait::Idle || !root || !TargetOrCamera()) return false;
  // Already within the stop distance there is nothing to predict and it stays put, but it still
  // turns to the target and goes idle.
  root->SetPosition(root->Position() + TryPredictStopOffset().value_or(Zero));
  const Vec3 left = *OffsetTo(TargetOrCamera());
  if (LengthSquared(left) > 1e-6f) root->SetRotation(LookRotation(left));
  SetLocomotion(nullptr, Gait::Idle);
  return true;
}

// ---- A twin that should move but doesn't ---------------------------------------------------------

void RagdollWalker::WatchForStall(float seconds) {
  // Uses the animator only if something else has found it already. Nearly frozen time would look
  // like a stall, so it isn't judged.
  if (!animator_ || stallWarnCount_ >= MaxStallWarnings || Time::Scale() < 0.01f) return;
  const SceneObject* hips = Controller()->Parts().front().animBone.get();
  if (!hips) return;
  const Pose pose{hips->LocalPosition(), hips->LocalRotation()};
  const bool moves = !std::isnan(CurrentStateNormalizedTime());
  // Counts time only while "Speed" asks for walking or the animator gives no time at all. The
  // first frame merely records a pose to compare with.
  if (poseTrackValid_ && (!moves || animator_->GetFloat("Speed") > 0.1f)) {
    stallTimer_ += seconds;
    // Metres times 100 put centimetres beside degrees: 0.2° and 3 mm add up to 0.5.
    poseTravel_ += Angle(pose.rotation, lastHips_.rotation) + Distance(pose.position, lastHips_.position) * 100;
    if (stallTimer_ >= StallThresholdSec) {
      if (poseTravel_ < MinPoseTravel || !moves) WarnOfStall();
      // Each window is judged on its own, so earlier movement can't hide a later stall.
      stallTimer_ = poseTravel_ = 0;
    }
  } else {
    stallTimer_ = poseTravel_ = 0;
  }
  lastHips_ = pose;
  poseTrackValid_ = true;
}

void RagdollWalker::WarnOfStall() {
  // Counted first, so the message reads 1/3 the first time and WatchForStall gives up after the
  // third.
  ++stallWarnCount_;
  const Animator& animator = *animator_;
  Log::Warning(
      fmt::format(
          "[RagdollWalker] アニメ停滞を検出 ({}/{}) ctrlNull={} init={} travel={:.3f} state={} nt={:.4f} speed={:.2f} "
          "fight={} ts={:.3f} fdt={:.4f} animId={} cull={} aocRefNull={} aocDestroyed={}",
          stallWarnCount_, MaxStallWarnings, ToText(!animator.Controller()),
          ToText(!std::isnan(CurrentStateNormalizedTime())), poseTravel_, animator.StateName(),
          animator.NormalizedTime(), animator.GetFloat("Speed"), ToText(animator.GetBool("Fight")), Time::Scale(),
          Time::Step(), animator.Id(), "AlwaysAnimate", ToText(!appliedController_), ToText(false)),
      this);
}

}  // namespace Doduva::ActiveRagdoll
