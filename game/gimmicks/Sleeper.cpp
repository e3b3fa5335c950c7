/*
 * Keeps a person asleep, with his face held and his feelings switched off, until he is bound or an
 * alarm wakes him. Either way OpenEyes ends the sleep, and asleep_ makes sure that this happens
 * once. Only the alarm leads on to cheering, and only if he is still asleep after the delay.
 */
#include "game/gimmicks/Sleeper.h"

#include "engine/particles/ParticleSystem.h"
#include "game/people/face/FaceExpression.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva {

COMPONENT(Sleeper);

void Sleeper::OnCreate() {
  person_ = Owner().Get<Bola::RagdollBindable>();
  if (auto* feelings = Owner().Get<Emotion::EnemyEmotionController>()) feelings->SetEnabled(false);
  if (auto* face = Owner().Get<RagdollFaceExpression>()) {
    FaceExpression asleep;
    asleep.left.upperLidRot = asleep.left.lowerLidRot = Zero;
    face->HoldPose(asleep);
  }
}

void Sleeper::OnEnable() {
  person_->BindStartedEvent.Add(this, &Sleeper::OpenEyes);
  person_->BoundEvent().Add(this, &Sleeper::OpenEyes);  // a storm or a magnet needs no rope
  if (alarm) alarm->BindReactionEvent.Add(this, [this](Bola::IBindable&) { HandleAlarm(); });
}

void Sleeper::OnDisable() {
  // He may be gone by now, whereas OnEnable relies on him being there.
  if (person_) {
    person_->BindStartedEvent.Remove(this);
    person_->BoundEvent().Remove(this);
  }
  if (alarm) alarm->BindReactionEvent.Remove(this);
}

void Sleeper::HandleAlarm() {
  After(wakeSeconds, [this] {
    // Asked again after the wait, since he may have been bound in the meantime.
    if (asleep_) Cheer();
  });
}

void Sleeper::Cheer() {
  constexpr float seconds = 4;
  // First, so that the held face is released before the smile is shown.
  OpenEyes();
  if (auto* feelings = Owner().Get<Emotion::EnemyEmotionController>()) {
    feelings->SetEnabled(true);
    feelings->Show(Emotion::EmotionKind::Excited, ExpressionType::Smile, seconds);
  }
  GimmickRagdoll::ApplyPose(person_.get(), ActiveRagdoll::PoseIndex("DanceCheer"));
  After(seconds, [this] { GimmickRagdoll::ClearPose(person_.get()); });
}

void Sleeper::OpenEyes() {
  constexpr float hurry = 6;  // the last letters don't stay behind when he is thrown about
  // Being bound can raise both events that OnEnable listens to; the second one finds him awake and
  // does nothing.
  if (!std::exchange(asleep_, false)) return;
  if (snore) {
    snore->StopEmitting();
    snore->main.speed = hurry;
  }
  if (auto* face = Owner().Get<RagdollFaceExpression>()) face->ReleasePose();
}

}  // namespace Doduva
