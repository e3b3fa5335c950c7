#include "game/people/feelings/EnemyEmotionController.h"

#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Emotion {

COMPONENT(EnemyEmotionController);

void EnemyEmotionController::SetGimmickPoseHold(bool hold) { gimmickPoseHold_ = hold; }
void EnemyEmotionController::ShutdownNow() {}
void EnemyEmotionController::RequestGlance(Vec3, float, float) {}
void EnemyEmotionController::RequestAttentionGaze(float, float) {}
bool EnemyEmotionController::CanHeadLookAt(Vec3) const { return false; }
std::optional<Vec3> EnemyEmotionController::TryGetApproachingAttentionBola() const { return std::nullopt; }

void EnemyEmotionController::OnBolaSweep(Bola::BolaView&, Vec3, Vec3) {}
void EnemyEmotionController::OnBolaMissed(Bola::BolaView&, Vec3) {}
void EnemyEmotionController::OnAllyBound(Bola::IBindable&, Vec3) {}
void EnemyEmotionController::OnAllyHarmed(Bola::IBindable&, Vec3) {}
void EnemyEmotionController::OnHazardBurst(Vec3) {}
void EnemyEmotionController::OnSelfHarmed(Vec3) {}

}  // namespace Doduva::Emotion
