// Where its eyes look, and how its head swells.
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/face/Face.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/face/reactions/HeadSwell.h"

namespace Doduva {

// Goes down a list of priorities and lets the first that applies move the eyes. Needs face, which
// OnLateFrame checks before calling.
void RagdollFaceExpression::MoveEyes() {
  if (animator_.IsPlaying()) {
    animator_.Tick();
    reactionFinished_ = !animator_.IsPlaying();
    return;
  }
  // Stands before the trackingCut_ test, because the bind usually cuts tracking and the gaze after
  // the reaction has to work all the same.
  if (reactionFinished_ && gazeAfterReaction_ != GazeAfterReaction::KeepCurrent) return GazeAfterReactionAt();
  if (trackingCut_) return;
  // An emotion's gaze point goes before the camera and applies even with enableEyeTracking off.
  if (emotionGazePoint_) return face->LookAt(*emotionGazePoint_, maxEyeTrackAngle);
  if (const Camera* camera = Camera::Main(); camera && enableEyeTracking)
    face->LookAt(camera->Owner().Position(), maxEyeTrackAngle);
}

void RagdollFaceExpression::GazeAfterReactionAt() {
  if (gazeAfterReaction_ == GazeAfterReaction::RollUpWhites) return RollEyesUp();
  if (gazeAfterReaction_ == GazeAfterReaction::LookAtNearestEnemy) {
    // Chosen once and kept while it exists, so the eyes don't jump between people; a new reaction
    // clears it.
    if (!gazeTarget_) gazeTarget_ = NearestFace();
    if (gazeTarget_) face->LookAt(gazeTarget_->Position(), maxEyeTrackAngle);
  } else if (const Camera* camera = Camera::Main()) {
    face->LookAt(camera->Owner().Position(), maxEyeTrackAngle);
  }
}

void RagdollFaceExpression::RollEyesUp() {
  rolledUp_ += Time::RealDelta();
  // Eases out like the head: with 0.12 s, after 0.06 s left is 0.5 and the ball has turned 0.75 of
  // the way, -52.5 of -70 degrees. A duration of 0 turns it at once.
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
    // Takes anybody else with a face, whoever they are; at equal distance the first found stays.
    // Null when there is nobody.
    if (!nearest || distance(theirs) < distance(*nearest)) nearest = &theirs;
  }
  return nearest;
}

// ---- The head ----------------------------------------------------------------------------------

SceneObject* RagdollFaceExpression::HeadScaleTarget() const {
  // The set target goes first, then the parent of the face's object, then that object itself; null
  // only without a face.
  if (headScaleTarget) return headScaleTarget.get();
  const Face* shown = face ? face.get() : Owner().InChildren<Face>(Search::IncludeInactive);
  if (!shown) return nullptr;
  SceneObject& place = shown->Owner();
  return place.Parent() ? place.Parent() : &place;
}

void RagdollFaceExpression::SwellHead() {
  // The flag prevents a second swell, which would multiply the already enlarged scale.
  if (headSwollen_ || !face || Approximately(hitFaceScale, 1)) return;
  const float wrapped = bindable_->GetBindTargetLevel(Bola::RagdollBindable::PartId::Head);
  if (wrapped > headWrappedThreshold)
    return Log::Info(
        fmt::format("[RagdollFaceExpression] {}: head scale skipped (head wrapped {:.2f})", Owner().Name(), wrapped));
  // Set after the wrap test, so a head skipped for being wrapped may still swell at a later bind.
  headSwollen_ = true;
  // In a cluster a hitFaceScale of 2 becomes 1 + (2 - 1) * 0.4 = 1.4.
  const float factor = bindable_->InCluster() ? Lerp(1, hitFaceScale, 0.4f) : hitFaceScale;  // there is little room
  SceneObject& head = *HeadScaleTarget();
  Log::Info(fmt::format("[RagdollFaceExpression] {}: head scale x{} (target={})", Owner().Name(), factor, head.Name()));
  Start(HeadSwell::To(head, factor, faceScaleDuration));
}

}  // namespace Doduva
