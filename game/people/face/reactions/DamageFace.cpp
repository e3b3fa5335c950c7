/*
 * Puts a damage expression on a person's face and takes it off again. With variants enabled, the
 * face gives a request number that has to be ended; otherwise one shared expression is set and
 * cleared. End undoes either, while Leave ends just a request.
 */
#include "game/people/face/reactions/DamageFace.h"

#include "engine/core/SceneObject.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"

namespace Doduva::Bola {

void DamageFace::Show(SceneObject& person, ExpressionType type, float seconds, bool isHeard) {
  if (std::exchange(shown_, true)) return;
  face_ = person.Get<RagdollFaceExpression>();
  Put(type);
  FaceUsageContextRelay::RaiseFrom(&person, FaceUsageContext::Damage, tag_, seconds, isHeard);
}

void DamageFace::Put(ExpressionType type) {
  if (face_ && face_->VariantsEnabled())
    request_ = face_->BeginEffectExpression(tag_, type);
  else if (face_)
    face_->SetBindEffectExpression(type);
}

void DamageFace::Change(ExpressionType type) {
  if (!shown_) return;
  // The old request ends first, since Put overwrites its number and it could no longer be ended.
  if (face_ && request_ > 0) face_->EndEffectExpression(request_);
  Put(type);
}

void DamageFace::Leave() {
  shown_ = false;
  if (const int request = std::exchange(request_, 0); face_ && request > 0) face_->EndEffectExpression(request);
}

void DamageFace::End() {
  if (!std::exchange(shown_, false) || !face_) return;
  if (const int request = std::exchange(request_, 0); request > 0) return face_->EndEffectExpression(request);
  face_->ClearBindEffectExpression();
}

}  // namespace Doduva::Bola
