#include "game/people/face/RagdollFaceExpression.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/face/BindReactionDefinition.h"
#include "game/people/face/Face.h"
#include "game/people/face/FaceExpression.h"
#include "game/people/face/FaceUsageContextRelay.h"

namespace Doduva {

COMPONENT(RagdollFaceExpression);

RagdollFaceExpression::RagdollFaceExpression() = default;
RagdollFaceExpression::~RagdollFaceExpression() = default;

void RagdollFaceExpression::OnCreate() {
  bindable_ = Owner().Get<Bola::RagdollBindable>();
  if (!face) face = Owner().InChildren<Face>();
}

void RagdollFaceExpression::OnEnable() {
  bindable_->BindStartedEvent.Add(this, &RagdollFaceExpression::HandleBindStarted);
  bindable_->BindProgressEvent.Add(this, &RagdollFaceExpression::HandleBindProgress);
  bindable_->BindReactionEvent.Add(this, &RagdollFaceExpression::HandleBound);
}

void RagdollFaceExpression::OnDisable() {
  if (!bindable_) return;
  bindable_->BindStartedEvent.Remove(this);
  bindable_->BindProgressEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
}

void RagdollFaceExpression::OnStart() {
  Show(approachExpression);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Normal);
}

void RagdollFaceExpression::Show(ExpressionType type) {
  if (face) face->SetExpression(type);
}

// ---- The bind ----------------------------------------------------------------------------------

void RagdollFaceExpression::HandleBindStarted() {
  startled_ = false;
  ClearEmotionGaze();
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.start");
}

void RagdollFaceExpression::HandleBindProgress(float progress01) {
  if (startled_ || bindable_->IsBound() || progress01 < hitExpressionProgress) return;
  startled_ = true;
  EndEyeTracking();
  Show(hitExpression);
  SwellHead();
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.hit");
}

void RagdollFaceExpression::HandleBound() {
  EndEyeTracking();
  Show(boundExpression);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Bound);
}

void RagdollFaceExpression::ApplyReaction(const BindReactionDefinition& reaction, std::span<const std::string_view> /*tags*/) {
  hitExpression = reaction.hitExpression;
  boundExpression = reaction.boundExpression;
  keepEyeTrackingOnBind = reaction.glareLookAt;
  gazeAfterReaction_ = reaction.gazeAfterReaction;
}

void RagdollFaceExpression::PlayReactionAnimation(const FaceReactionAnimation& animation, float seconds) {
  rolledUp_ = 0;
  gazeTarget_ = nullptr;
  if (face) animator_.Play(*face, animation, seconds);
  reactionFinished_ = !animator_.IsPlaying();
}

// ---- Faces that others put on it ---------------------------------------------------------------

int RagdollFaceExpression::BeginEffectExpression(std::string_view /*damageTag*/, ExpressionType type) {
  Show(type);
  return 0;
}

void RagdollFaceExpression::EndEffectExpression(int /*request*/) {}

void RagdollFaceExpression::SetBindEffectExpression(ExpressionType type) { Show(type); }

void RagdollFaceExpression::HoldPose(const FaceExpression& pose) { heldPose_ = std::make_unique<FaceExpression>(pose); }

void RagdollFaceExpression::ReleasePose() { heldPose_.reset(); }

FaceExpression RagdollFaceExpression::WidenLids(FaceExpression pose, float openDeg) {
  const auto open = [](float& lid, float degrees) { lid = Clamp(DeltaAngle(0, lid) + degrees, -90.0f, 90.0f); };
  const auto widen = [&](FaceExpression::Side& side) {
    open(side.upperLidRot.x, -openDeg);
    open(side.lowerLidRot.x, openDeg);
  };
  widen(pose.left);
  if (pose.right) widen(*pose.right);
  return pose;
}

bool RagdollFaceExpression::SetEmotionExpression(ExpressionType type) {
  if (!face || startled_ || bindable_->IsBound() || animator_.IsPlaying()) return false;
  Show(type);
  return true;
}

bool RagdollFaceExpression::SetEmotionExpression(Emotion::EmotionKind /*kind*/, ExpressionType legacyType) { return SetEmotionExpression(legacyType); }

// ---- The head ----------------------------------------------------------------------------------

SceneObject* RagdollFaceExpression::HeadScaleTarget() const {
  if (headScaleTarget) return headScaleTarget.get();
  const Face* shown = face ? face.get() : Owner().InChildren<Face>(Search::IncludeInactive);
  if (!shown) return nullptr;
  SceneObject& place = shown->Owner();
  return place.Parent() ? place.Parent() : &place;
}

void RagdollFaceExpression::SwellHead() {
  if (headSwollen_ || !face || Approximately(hitFaceScale, 1)) return;
  const float wrapped = bindable_->GetBindTargetLevel(Bola::RagdollBindable::PartId::Head);
  if (wrapped > headWrappedThreshold)
    return Log::Info(fmt::format("[RagdollFaceExpression] {}: head scale skipped (head wrapped {:.2f})", Owner().Name(), wrapped));
  headSwollen_ = true;
  SceneObject* head = HeadScaleTarget();
  Log::Info(fmt::format("[RagdollFaceExpression] {}: head scale x{} (target={})", Owner().Name(), hitFaceScale, head->Name()));
  Start(Swell(*head));
}

Routine RagdollFaceExpression::Swell(SceneObject& head) {
  const Vec3 from = head.LocalScale(), to = from * hitFaceScale;
  for (float passed = 0; passed < faceScaleDuration;) {
    passed += Time::Delta();
    const float left = 1 - Clamp01(passed / faceScaleDuration);
    head.SetLocalScale(Lerp(from, to, 1 - left * left));
    co_await NextFrame();
  }
  head.SetLocalScale(to);
}

// ---- The eyes ----------------------------------------------------------------------------------

void RagdollFaceExpression::OnLateFrame() {
  if (!face) return;
  if (animator_.IsPlaying()) {
    animator_.Tick();
    reactionFinished_ = !animator_.IsPlaying();
    return;
  }
  if (reactionFinished_ && gazeAfterReaction_ != GazeAfterReaction::KeepCurrent) return GazeAfterReactionAt();
  if (trackingCut_) return;
  if (emotionGazePoint_) return LookAt(*emotionGazePoint_);
  if (const Camera* camera = Camera::Main(); camera && enableEyeTracking) LookAt(camera->Owner().Position());
}

void RagdollFaceExpression::GazeAfterReactionAt() {
  if (gazeAfterReaction_ == GazeAfterReaction::RollUpWhites) return RollEyesUp();
  if (gazeAfterReaction_ == GazeAfterReaction::LookAtNearestEnemy) {
    if (!gazeTarget_) gazeTarget_ = NearestFace();
    if (gazeTarget_) LookAt(gazeTarget_->Position());
  } else if (const Camera* camera = Camera::Main()) {
    LookAt(camera->Owner().Position());
  }
}

void RagdollFaceExpression::LookAt(Vec3 point) {
  constexpr float GiveUpAngleDeg = 120;  // what is further behind isn't looked for
  for (const int side : {0, 1}) {
    SceneObject* ball = face->PartOf(Face::Part::EyeBall, side);
    if (!ball) continue;
    const Vec3 way = point - ball->Position();
    const Quat ahead = ball->Parent()->Rotation();
    if (LengthSquared(way) < 1e-6f || Angle(ahead * Forward, way) > GiveUpAngleDeg) continue;
    ball->SetRotation(RotateTowards(ahead, FromToRotation(ahead * Forward, way) * ahead, maxEyeTrackAngle));
  }
}

void RagdollFaceExpression::RollEyesUp() {
  rolledUp_ += Time::RealDelta();
  const float left = 1 - (rollUpWhitesDuration > 0 ? Clamp01(rolledUp_ / rollUpWhitesDuration) : 1);
  for (const int side : {0, 1})
    if (SceneObject* ball = face->PartOf(Face::Part::EyeBall, side)) ball->SetLocalRotation(Slerp(Quat(), Euler(rollUpWhitesEuler), 1 - left * left));
}

SceneObject* RagdollFaceExpression::NearestFace() const {
  std::vector<RagdollFaceExpression*> others;
  FindAll(others);
  SceneObject* nearest = nullptr;
  for (const RagdollFaceExpression* other : others) {
    if (other == this || !other->face) continue;
    SceneObject& theirs = other->face->Owner();
    const auto distance = [this](const SceneObject& object) { return Distance(object.Position(), face->Owner().Position()); };
    if (!nearest || distance(theirs) < distance(*nearest)) nearest = &theirs;
  }
  return nearest;
}

}  // namespace Doduva
