/*
 * Decides who rules a prop's face: until a rope hits, feelings may set its expression and gaze,
 * and otherwise its eyes follow the camera. The first hit or the bind sets trackingCut_, which
 * nothing here takes back, and from then on only the bind may change the face.
 */
#include "game/things/faces/PropFacePresenter.h"

#include "engine/picture/Camera.h"
#include "game/people/face/Face.h"

namespace Doduva::Bola {

COMPONENT(PropFacePresenter);

void PropFacePresenter::OnCreate() {
  prop_ = Owner().Get<BindableProp>();
  if (!face) face = Owner().InChildren<Face>(Search::IncludeInactive);
}

void PropFacePresenter::OnStart() {
  // A rope may have hit before the start; its expression must stay.
  if (face && !trackingCut_) face->SetExpression(approachExpression);
}

void PropFacePresenter::OnEnable() {
  prop_->BindStartedEvent.Add(this, &PropFacePresenter::HandleHit);
  prop_->BindReactionEvent.Add(this, &PropFacePresenter::HandleHit);
  prop_->BoundEvent().Add(this, &PropFacePresenter::HandleBound);
}

void PropFacePresenter::OnDisable() {
  if (!prop_) return;
  prop_->BindStartedEvent.Remove(this);
  prop_->BindReactionEvent.Remove(this);
  prop_->BoundEvent().Remove(this);
}

void PropFacePresenter::HandleHit() {
  // A bind reaction that comes after the bound face would otherwise replace it with the shocked
  // one.
  if (!trackingCut_) ShowForGood(hitExpression);
}

void PropFacePresenter::HandleBound() { ShowForGood(boundExpression); }

void PropFacePresenter::ShowForGood(ExpressionType type) {
  trackingCut_ = true;
  emotionGazePoint_.reset();
  if (face) face->SetExpression(type);
}

bool PropFacePresenter::SetEmotionExpression(ExpressionType type) {
  if (!face || trackingCut_) return false;
  face->SetExpressionBlended(type);
  return true;
}

void PropFacePresenter::OnLateFrame() {
  if (!face || trackingCut_) return;
  const Camera* camera = enableEyeTracking ? Camera::Main() : nullptr;
  // A point that a feeling looks at goes before the camera, and holds even with eye tracking off.
  if (emotionGazePoint_)
    face->LookAt(*emotionGazePoint_, maxEyeTrackAngle);
  else if (camera)
    face->LookAt(camera->Owner().Position(), maxEyeTrackAngle);
}

}  // namespace Doduva::Bola
