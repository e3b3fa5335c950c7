/*
 * Lets the free people in enemies panic in a staggered wave once something in the level is bound.
 * OnStart hooks Panic to what can be bound, and Panic gives those still free a start, an end and a
 * phase. OnLateFrame then reads these times to drive face, swelling, tremble and scream. It runs
 * after the costumes have been posed, so that the tremble lands on the finished pose. The size
 * given to a head is remembered in its Victim, and OnDestroy takes it back.
 */
#include "game/gimmicks/shows/PanicHeadBloatOnAllyBound.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/sound/SeManager.h"
#include "game/things/MascotSuit.h"

namespace Doduva {

COMPONENT(PanicHeadBloatOnAllyBound);

// ---- A balloon -----------------------------------------------------------------------------------

float PanicHeadBloatOnAllyBound::AdvanceInflation01(float current, bool inflating, float growSeconds,
                                                    float deflateSeconds, float dt) {
  const float seconds = inflating ? growSeconds : deflateSeconds, target = inflating ? 1.0f : 0.0f;
  // The step is the share of the whole way that dt covers: 0.09 s of 0.45 s to grow adds 0.2. With
  // no duration it jumps straight to the target, which also avoids dividing by 0.
  return seconds > 0 ? MoveTowards(Clamp01(current), target, std::max(dt, 0.0f) / seconds) : target;
}

float PanicHeadBloatOnAllyBound::InflationToScale(float inflation, bool inflating, float minScale, float maxScale,
                                                  float overshoot) {
  constexpr float least = 0.01f;  // nothing grows back from 0
  // The sine is 0 at both ends, so the bounce alters only the way there. Halfway, with 0.25 of
  // overshoot, the growth is 0.5 + 0.25 = 0.75, which between 1 and 2.3 gives a scale of 1.975.
  const float bounce = inflating ? std::max(overshoot, 0.0f) * std::sin(Pi * Clamp01(inflation)) : 0;
  return std::max(LerpUnclamped(minScale, maxScale, SmoothStep01(inflation) + bounce), least);
}

float PanicHeadBloatOnAllyBound::EvaluateTrembleEnvelope01(float elapsed, float duration, float fadeSeconds) {
  // Rises from the start and falls toward the end alike: of 2 s with a fade of 0.2 s, it is 0.5
  // after 0.1 s, and 1 from 0.2 s to 1.8 s.
  return Clamp01(std::min(elapsed, duration - elapsed) / std::max(fadeSeconds, 1e-4f));
}

SceneObject* PanicHeadBloatOnAllyBound::ResolveVisualHead(const Person& person) {
  if (const auto* mascot = person.Owner().Get<Bola::MascotSuit>(); mascot && mascot->head) return mascot->head.get();
  const auto* costume = ActiveRagdoll::SuitVisualRetarget::FindBodyRetarget(&person);
  const auto* head = person.controller ? person.controller->Part(Person::PartId::Head) : nullptr;
  return costume && head ? costume->FindSuitBoneFor(head->physBone.get()) : nullptr;
}

// ---- Panic ---------------------------------------------------------------------------------------

void PanicHeadBloatOnAllyBound::OnStart() {
  for (const auto& target : InLevel::All<Bola::IBindable>(*this, Search::Active))
    target->BoundEvent().Add(this, &PanicHeadBloatOnAllyBound::Panic);
}

void PanicHeadBloatOnAllyBound::Panic() {
  // A further binding during a wave starts no new one.
  if (Time::Now() < waveUntil_) return;
  if (victims_.empty())
    for (const auto& person : enemies)
      if (person) victims_.push_back({person, ResolveVisualHead(*person)});
  int order = 0;
  for (Victim& victim : victims_) {
    if (!victim.person || victim.person->IsBound()) continue;
    victim.phase = phaseStepRad * static_cast<float>(order);
    // The order counts only those still free, so the bound leave no gap: the third free one starts
    // 0.24 s after the first.
    victim.nextScream = victim.from = Time::Now() + screamStaggerSeconds * static_cast<float>(order++);
    victim.until = victim.from + Random::Range(trembleSecondsMin, trembleSecondsMax);
    // The lengths are random, so the last to start needn't be the last to end.
    waveUntil_ = std::max(waveUntil_, victim.until);
  }
}

void PanicHeadBloatOnAllyBound::OnLateFrame() {
  for (Victim& victim : victims_) {
    // Whoever is bound or gone fails both tests and loses the face at once, though his head still
    // lets off its air below.
    if (!IsAfraid(victim) && !IsSwollen(victim))
      victim.face.End();
    else if (setTerrifiedFace)
      victim.face.Show(victim.person->Owner(), ExpressionType::Terrified, victim.until - Time::Now(), true);
    // Without a head there is no scream either, since Swell calls it.
    if (victim.head) Swell(victim);
  }
}

bool PanicHeadBloatOnAllyBound::IsAfraid(const Victim& victim) {
  return victim.person && !victim.person->IsBound() && Time::Now() >= victim.from && Time::Now() < victim.until;
}

bool PanicHeadBloatOnAllyBound::IsSwollen(const Victim& victim) {
  constexpr float little = 0.3f;
  return victim.person && !victim.person->IsBound() && victim.inflation > little;
}

void PanicHeadBloatOnAllyBound::Swell(Victim& victim) const {
  // If nobody has posed the head since the last tremble, that tremble comes off first; otherwise
  // they would add up frame by frame.
  if (victim.head->LocalRotation() == victim.trembled) victim.head->SetLocalRotation(victim.still);
  const bool inflating = IsAfraid(victim);
  victim.inflation = AdvanceInflation01(victim.inflation, inflating, growSeconds, deflateSeconds, Time::Delta());
  const float scale = InflationToScale(victim.inflation, inflating, headScaleMin, headScaleMax, overshoot);
  // Multiplies by the change alone, so that a scale from elsewhere survives: from 1.5 to 1.8 is a
  // factor of 1.2. The least scale keeps the divisor above 0.
  victim.head->SetLocalScale(victim.head->LocalScale() * (scale / std::exchange(victim.scale, scale)));
  if (!inflating) return;
  Tremble(victim);
  Scream(victim);
}

void PanicHeadBloatOnAllyBound::Tremble(Victim& victim) const {
  const float now = Time::Now();
  const float strength = EvaluateTrembleEnvelope01(now - victim.from, victim.until - victim.from, trembleFadeSeconds);
  const auto angles =
      Emotion::EmotionMath::TrembleAngles(now, trembleFrequencyHz, strength * trembleAmplitudeDeg, victim.phase);
  SceneObject& head = *victim.head;
  victim.still = head.LocalRotation();
  head.SetRotation(AngleAxis(angles.pitchDeg, head.Right()) * AngleAxis(angles.rollDeg, head.Forward()) *
                   head.Rotation());
  victim.trembled = head.LocalRotation();
}

void PanicHeadBloatOnAllyBound::Scream(Victim& victim) const {
  if (!screamClip || Time::Now() < victim.nextScream) return;
  SeManager::Instance().PlayVaried(screamClip, screamVolume, 1 - screamPitchJitter, 1 + screamPitchJitter);
  // Infinity silences him until Panic sets a new time.
  victim.nextScream = screamRepeatSeconds > 0 ? Time::Now() + screamRepeatSeconds : Infinity;
}

void PanicHeadBloatOnAllyBound::OnDestroy() {
  for (const Victim& victim : victims_)
    if (victim.head) victim.head->SetLocalScale(victim.head->LocalScale() / victim.scale);
}

}  // namespace Doduva
