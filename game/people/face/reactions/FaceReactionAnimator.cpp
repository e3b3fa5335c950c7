/*
 * Plays a cartoon effect on both eyes for a set time. Play stores the settings and the irises'
 * scales, Tick lays the effect over the expression's eyes in each late frame, and Stop restores
 * both when the time is up or somebody asks. Without Tick nothing moves and nothing ends.
 */
#include "game/people/face/reactions/FaceReactionAnimator.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/people/face/Face.h"
#include "game/people/face/FaceExpression.h"

namespace Doduva {

void FaceReactionAnimator::Play(Face& face, const FaceReactionAnimation& animation, float seconds) {
  if (animation.kind == FaceReactionKind::None) return;
  face_ = &face;
  animation_ = animation;
  playing_ = true;
  elapsed_ = 0;
  duration_ = std::max(seconds, 0.01f);
  leftSpinSign_ = animation.spinRandomizeDirection && Random::Value() < 0.5f ? -1 : 1;
  for (const int side : {0, 1})
    if (const SceneObject* iris = face.Iris(side)) irisScales_[static_cast<std::size_t>(side)] = iris->LocalScale();
}

void FaceReactionAnimator::Tick() {
  if (!playing_ || !face_) return;
  elapsed_ += animation_.useUnscaledTime ? Time::RealDelta() : Time::Delta();
  if (elapsed_ >= duration_) return Stop();
  // The effects multiply onto the eyes' present rotation and scale, so each tick has to start from
  // the expression again; otherwise they would pile up.
  face_->ShowEyes();
  for (const int side : {0, 1})
    if (animation_.kind == FaceReactionKind::SpinEyes)
      Spin(side);
    else
      BulgeAndBlink(side);
}

void FaceReactionAnimator::Stop() {
  if (!std::exchange(playing_, false) || !face_) return;
  face_->ShowEyes();
  // The irises are put back separately, from the scales that Play kept.
  for (const int side : {0, 1})
    if (SceneObject* iris = face_->Iris(side)) iris->SetLocalScale(irisScales_[static_cast<std::size_t>(side)]);
}

// The gaze runs round the rim of the eye.
void FaceReactionAnimator::Spin(int side) const {
  SceneObject* ball = face_->PartOf(Face::Part::EyeBall, side);
  if (!ball) return;
  // At 4.5 turns a second, 0.1 s makes 162 degrees, with opposite signs for the two eyes.
  const float turned =
      animation_.spinRevolutionsPerSecond * 360 * elapsed_ * (side == 0 ? leftSpinSign_ : -leftSpinSign_);
  // The tilt applies first and the turn carries it round, so the gaze draws a cone; the other
  // order would spin the eye about its tilted axis.
  ball->SetLocalRotation(ball->LocalRotation() * AngleAxis(turned, Forward) *
                         AngleAxis(animation_.spinConeAngleDeg, Up));
}

void FaceReactionAnimator::BulgeAndBlink(int side) const {
  const float rise = animation_.eyeScaleRiseSeconds > 0 ? Clamp01(elapsed_ / animation_.eyeScaleRiseSeconds) : 1;
  if (SceneObject* eye = face_->PartOf(Face::Part::Eye, side))
    eye->SetLocalScale(eye->LocalScale() * Lerp(1, animation_.eyeScaleMultiplier, rise));
  const float blink = elapsed_ * animation_.blinkHz;
  // At 9 Hz and a ratio of 0.38, a blink takes 0.111 s and the lids are closed for its first 0.042
  // s, so the effect begins with closed eyes.
  const bool isClosed = blink - std::floor(blink) < animation_.blinkCloseRatio;
  const float pulse = isClosed ? 0 : 0.5f + 0.5f * std::sin(2 * Pi * animation_.irisPulseHz * elapsed_);
  if (SceneObject* iris = face_->Iris(side))  // a large one would come through the closed lids
    iris->SetLocalScale(irisScales_[static_cast<std::size_t>(side)] *
                        Lerp(animation_.irisScaleMin, animation_.irisScaleMax, pulse));

  if (!isClosed) return;
  const FaceExpression::Side open = face_->CurrentExpression().SideOf(side);
  const auto close = [&](Face::Part lid, Vec3 rotation, float degrees) {
    if (SceneObject* part = face_->PartOf(lid, side)) part->SetLocalRotation(Euler(degrees, rotation.y, rotation.z));
  };
  // Just the angle about x is replaced; y and z stay as the expression has them.
  close(Face::Part::UpperLid, open.upperLidRot, animation_.blinkClosedUpperRotX);
  close(Face::Part::LowerLid, open.lowerLidRot, animation_.blinkClosedLowerRotX);
}

}  // namespace Doduva
