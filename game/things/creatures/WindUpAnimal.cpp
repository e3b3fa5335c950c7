/*
 * Answers the rope events of the curve regions on a toy with a face, a cry and an animation speed,
 * then lets the toy slow down. The handlers are attached while the component is enabled. A bind
 * round the neck starts sinceBound_, and from then on both handlers return at once. RunDown()
 * advances that clock in the late frame and lowers the animator speed with it until HasRunDown()
 * holds.
 */
#include "game/things/creatures/WindUpAnimal.h"

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/people/face/Face.h"
#include "game/sound/SeManager.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva::Bola {

COMPONENT(WindUpAnimal);

void WindUpAnimal::OnCreate() {
  for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
    regions_.emplace_back(region);
  animator_ = Owner().Get<Animator>();
  face_ = Owner().InChildren<Face>(Search::IncludeInactive);
}

void WindUpAnimal::OnEnable() {
  for (const auto& region : regions_) {
    region->RegionHitEvent.Add(this, &WindUpAnimal::HandleHit);
    region->RegionBoundEvent.Add(this, &WindUpAnimal::HandleBound);
  }
}

void WindUpAnimal::OnDisable() {
  for (const auto& region : regions_) {
    if (!region) continue;
    region->RegionHitEvent.Remove(this);
    region->RegionBoundEvent.Remove(this);
  }
}

void WindUpAnimal::Show(ExpressionType type, float speed, const std::shared_ptr<AudioClip>& cry) {
  if (animator_) animator_->speed = speed;
  if (face_) face_->SetExpressionBlended(type);
  SeManager::Instance().PlayVaried(cry, volume, 0.95f, 1.1f);
}

void WindUpAnimal::HandleHit() {
  if (!sinceBound_) Show(ExpressionType::Shocked, frightSpeed, hitSe);
}

void WindUpAnimal::HandleBound(BindableCurveRegion& region) {
  if (sinceBound_) return;
  // A bind elsewhere leaves sinceBound_ empty, so a later hit or a neck bind still gets its
  // answer.
  if (region.Kind() != BindRegionKind::Neck) return Show(ExpressionType::Smile, 1, tickledSe);
  sinceBound_ = 0;
  Show(ExpressionType::Sad, panicSpeed, boundSe);
}

void WindUpAnimal::RunDown() {
  if (!sinceBound_ || HasRunDown()) return;
  *sinceBound_ += Time::Delta();
  // With the defaults, 3 s after the bind left is 0.5 and the animator runs at 2.5 * 0.5 = 1.25.
  const float left = 1 - Clamp01(*sinceBound_ / std::max(runDownSeconds, 0.01f));
  if (animator_) animator_->speed = panicSpeed * left;
  // It was false at the top of this call, so the sound plays just in the frame that crosses the
  // limit.
  if (HasRunDown()) SeManager::Instance().PlayVaried(runDownSe, volume, 0.95f, 1.1f);
}

void WindUpAnimal::OnLateFrame() {
  constexpr float widest = 50;  // degrees that its eyes turn
  RunDown();
  if (const Camera* camera = face_ ? Camera::Main() : nullptr) face_->LookAt(camera->Owner().Position(), widest);
}

void WindUpAnimal::OnPropFrozen(const std::shared_ptr<BolaElementDefinition>&) { SetEnabled(false); }

}  // namespace Doduva::Bola
