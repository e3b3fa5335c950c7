// Where its eyes look, and how its head swells.
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/face/Face.h"
#include "game/people/face/RagdollFaceExpression.h"

namespace Doduva {

void RagdollFaceExpression::MoveEyes() {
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
    if (SceneObject* ball = face->PartOf(Face::Part::EyeBall, side))
      ball->SetLocalRotation(Slerp(Quat(), Euler(rollUpWhitesEuler), 1 - left * left));
}

SceneObject* RagdollFaceExpression::NearestFace() const {
  std::vector<RagdollFaceExpression*> others;
  FindAll(others);
  SceneObject* nearest = nullptr;
  for (const RagdollFaceExpression* other : others) {
    if (other == this || !other->face) continue;
    SceneObject& theirs = other->face->Owner();
    const auto distance = [this](const SceneObject& object) {
      return Distance(object.Position(), face->Owner().Position());
    };
    if (!nearest || distance(theirs) < distance(*nearest)) nearest = &theirs;
  }
  return nearest;
}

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
    return Log::Info(
        fmt::format("[RagdollFaceExpression] {}: head scale skipped (head wrapped {:.2f})", Owner().Name(), wrapped));
  headSwollen_ = true;
  SceneObject& head = *HeadScaleTarget();
  Log::Info(
      fmt::format("[RagdollFaceExpression] {}: head scale x{} (target={})", Owner().Name(), hitFaceScale, head.Name()));
  Start(Swell(head));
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

}  // namespace Doduva
