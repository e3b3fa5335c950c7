/*
 * Turns the dinosaur's phase into an expression, and its eyes to the prey or, without one, to the
 * main camera.
 */
#include "game/animals/hunters/DinoFace.h"

#include "engine/picture/Camera.h"
#include "game/animals/hunters/DinoRunner.h"
#include "game/people/face/Face.h"

namespace Doduva {

COMPONENT(DinoFace);

void DinoFace::OnCreate() {
  dino_ = Owner().Get<DinoRunner>();
  face_ = Owner().InChildren<Face>(Search::IncludeInactive);
}

ExpressionType DinoFace::Mood() const {
  switch (dino_->Phase()) {
    case DinoPhase::ApproachEat:
      return ExpressionType::Curious;
    case DinoPhase::Eating:
      return dino_->HasBitten() ? ExpressionType::Smile : ExpressionType::Curious;
    case DinoPhase::Victory:
      return ExpressionType::Angry;
    default:
      // Being incapacitated shows just in the phases not named above.
      return dino_->IsIncapacitated() ? ExpressionType::Shocked : ExpressionType::Normal;
  }
}

void DinoFace::OnLateFrame() {
  constexpr float widest = 22;  // degrees that its eyes turn
  // While frozen it is given no new expression or gaze.
  if (!dino_ || !face_ || dino_->IsFrozen()) return;
  // shown_ takes the mood either way, but a blend starts only on a change, not anew in every
  // frame.
  if (const ExpressionType mood = Mood(); std::exchange(shown_, mood) != mood) face_->SetExpressionBlended(mood);
  const SceneObject* prey = dino_->Prey();
  const Camera* camera = Camera::Main();
  if (prey)
    face_->LookAt(prey->Position(), widest);
  else if (camera)
    face_->LookAt(camera->Owner().Position(), widest);
}

}  // namespace Doduva
