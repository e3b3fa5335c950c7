/*
 * Each frame asks the controller found at creation for an approaching bola, and renews the gaze
 * request while the head can look there; without a controller nothing happens.
 */
#include "game/gimmicks/hiding/CamoBolaGaze.h"

#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva {

COMPONENT(CamoBolaGaze);

void CamoBolaGaze::OnCreate() {
  feelings_ = Owner().InChildren<Emotion::EnemyEmotionController>(Search::IncludeInactive);
}

void CamoBolaGaze::OnFrame() {
  if (!feelings_) return;
  const std::optional<Vec3> bola = feelings_->TryGetApproachingAttentionBola();
  if (bola && feelings_->CanHeadLookAt(*bola)) feelings_->RequestAttentionGaze(lookRefreshSeconds, maxAngleDeg);
}

}  // namespace Doduva
