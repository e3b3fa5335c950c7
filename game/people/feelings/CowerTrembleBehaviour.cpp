/*
 * Plays a cowering fit: Enter takes the pose, each tick renews the gaze, LateApply lays the
 * trembling over the animated bones, and Exit clears the gaze and starts the wait before the next
 * fit. The gaze prefers an approaching bola, then a fresh threat, then the camera. Time and
 * arousal both end the fit, and the trembling fades with either.
 */
#include "game/people/feelings/CowerTrembleBehaviour.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Emotion {

COMPONENT(CowerTrembleBehaviour);

bool CowerTrembleBehaviour::CanEnter(const EmotionSnapshot& snapshot) const {
  return Time::Now() >= rearmAt_ && (snapshot.kind == EmotionKind::Scared || snapshot.kind == EmotionKind::Panic);
}

void CowerTrembleBehaviour::Enter(EnemyEmotionController& owner) {
  owner_ = &owner;
  body_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  enterTime_ = Time::Now();
  pose_.Take(owner, cowerPoseIndex);
}

bool CowerTrembleBehaviour::IsDone() const {
  return !owner_ || Time::Now() - enterTime_ >= maxCowerSeconds || owner_->CurrentVA().y < calmArousal;
}

void CowerTrembleBehaviour::Exit(End end) {
  // The pose is given back first. Forgetting bola and threat lets the next fit look at them anew,
  // and the refractory time counts from here, not from Enter.
  pose_.Release(end);
  trackingBola_ = droppedTrackBola_ = nullptr;
  gazeBeatFrom_ = -Infinity;
  gazeAtThreat_ = false;
  rearmAt_ = Time::Now() + std::max(cowerRefractorySeconds, 0.0f);
}

// ---- Where it looks ----------------------------------------------------------------------------

void CowerTrembleBehaviour::UpdateGaze() {
  if (!owner_) return;
  // Each request lasts only lookRefreshSeconds, so a gaze that isn't renewed soon runs out by
  // itself.
  if (TrackBola()) return owner_->RequestAttentionGaze(lookRefreshSeconds, bolaTrackMaxAngleDeg);
  if (LooksAtThreat()) return owner_->RequestGlance(gazeThreatPoint_, lookRefreshSeconds, 0);
  if (const Camera* camera = Camera::Main())
    owner_->RequestGlance(camera->Owner().Position(), lookRefreshSeconds, facePlayerMaxAngleDeg);
}

bool CowerTrembleBehaviour::TrackBola() {
  const Ref<Bola::BolaView>& bola = owner_->AttentionBola();
  const auto center = bola && bola != droppedTrackBola_ ? owner_->TryGetApproachingAttentionBola() : std::nullopt;
  const bool tracks = center && owner_->CanHeadLookAt(*center);
  if (tracks || trackingBola_) {
    gazeAtThreat_ = false;
    // Threats up to now count as looked at, so that the gaze doesn't jump back to an old one when
    // the bola is gone.
    gazeBeatFrom_ = std::max(gazeBeatFrom_, owner_->LastThreatTime());
  }
  if (!tracks && trackingBola_) droppedTrackBola_ = trackingBola_;
  trackingBola_ = tracks ? bola : nullptr;
  return tracks;
}

bool CowerTrembleBehaviour::LooksAtThreat() {
  // Only a newer threat opens the glance again. Once it has timed out or the head can't follow, it
  // stays closed until then.
  if (owner_->LastThreatTime() > gazeBeatFrom_) {
    gazeBeatFrom_ = owner_->LastThreatTime();
    gazeThreatPoint_ = owner_->LastThreatLookPoint();
    gazeAtThreat_ = owner_->HasRecentThreat();
  }
  gazeAtThreat_ =
      gazeAtThreat_ && Time::Now() - gazeBeatFrom_ < threatGlanceSeconds && owner_->CanHeadLookAt(gazeThreatPoint_);
  return gazeAtThreat_;
}

// ---- Trembling ---------------------------------------------------------------------------------

float CowerTrembleBehaviour::TrembleStrength() const {
  const auto ramp = [&](float seconds) { return trembleFadeInSec > 0 ? Clamp01(seconds / trembleFadeInSec) : 1; };
  const float elapsed = Time::Now() - enterTime_;
  const float excited = InverseLerp(calmArousal, calmArousal + std::max(trembleFadeOutArousalBand, 0.01f),
                                    owner_ ? owner_->CurrentVA().y : 1);
  // With the defaults, 0.1 s after entering at an arousal of 0.375, the fade-in gives 0.5 and the
  // excitement 0.075 / 0.15 = 0.5, so the strength is 0.25.
  return ramp(elapsed) * std::min(excited, ramp(maxCowerSeconds - elapsed));
}

// Everybody in its own time, so that no two tremble as one.
void CowerTrembleBehaviour::LateApply() {
  const float strength = TrembleStrength();
  if (!body_ || !body_->IsAnimDrivenPreBind() || strength <= 0) return;
  const auto boneOf = [&](ActiveRagdoll::RagdollPartId id) {
    const auto* part = body_->Part(id);
    return part ? part->physBone.get() : nullptr;
  };
  SceneObject *head = boneOf(ActiveRagdoll::RagdollPartId::Head), *torso = boneOf(ActiveRagdoll::RagdollPartId::Torso);
  if (!head) return;
  const auto own = static_cast<std::uint32_t>(Id());
  // Two 16-bit halves of the id become shares from 0 to 1: the upper one picks a frequency from
  // 6.8 to 9.2 Hz at the default 8, the lower one the phase.
  const auto share = [&](int shift) { return static_cast<float>((own >> shift) & 0xFFFF) / 65535; };
  const float frequency = trembleFrequencyHz * Lerp(0.85f, 1.15f, share(16));
  const auto angles =
      EmotionMath::TrembleAngles(Time::Now(), frequency, strength * trembleHeadAmplitudeDeg, 2 * Pi * share(0));
  const auto turn = [&](float share) { return Euler(share * angles.pitchDeg, 0, share * angles.rollDeg); };
  // Worked out before the torso turns and set afterwards in world space, so that the torso's
  // trembling doesn't add to the head's.
  const Quat turned = head->Rotation() * turn(1);
  if (torso) torso->SetLocalRotation(torso->LocalRotation() * turn(torsoAmplitudeRatio));
  head->SetRotation(turned);
}

}  // namespace Doduva::Emotion
