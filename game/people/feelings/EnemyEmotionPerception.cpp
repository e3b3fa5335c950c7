// What it notices, and how much it minds.
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/people/feelings/EmotionReactionSet.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/feelings/PersonalityProfile.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Emotion {

namespace {
// Holds for HasRecentThreat as well as for how late a miss still counts as a relief.
constexpr float ThreatMemorySeconds = 3;
constexpr float AllyAlertDistance = 8;  // m, as the next ones: times how far it notices things
constexpr float NoticeDistance = 12;
constexpr float GrazeBaseRadius = 1.5f;

// A level that is set aside for the practice range stands in the same place, and nobody there minds it.
template <class T>
bool IsHere(const Ref<T>& one) {
  return one && !one.IsAside();
}
}  // namespace

float EnemyEmotionController::PerceptionScale() const {
  return resolvedProfile_ ? EmotionMath::PerceptionRadiusScale(Sensitivity()) : 1;
}

// The length takes pleasure and excitement together, so two small pushes may pass where either
// alone would not.
bool EnemyEmotionController::IsBelowDeadzone(Vec2 delta) const {
  return Length(delta) < EmotionMath::EffectiveDeadzone(Bravery(), Sensitivity());
}

// Turns something noticed into a push on the mood. Without a reaction set, a rule for this kind or
// a profile nothing happens, so callers needn't check for them.
void EnemyEmotionController::ApplyStimulus(EmotionStimulusKind kind, float distance) {
  const auto* rule = resolvedSet_ ? resolvedSet_->GetRule(kind) : nullptr;
  if (!IsEnabled() || !rule || !resolvedProfile_) return;
  float& cooldownUntil = stimulusCooldownUntil_[static_cast<std::size_t>(kind)];
  if (Time::Now() < cooldownUntil) return;
  // The wait begins before distance and deadzone are looked at, so a stimulus that is then dropped
  // uses it up too.
  cooldownUntil = Time::Now() + rule->cooldown;
  const float radius = rule->radius * PerceptionScale();
  // A radius of 0 means no limit. Otherwise it grows with perception: 6 m at a scale of 1.5
  // reaches 9 m.
  if (radius > 0 && distance > radius) return;
  Vec2 delta = EmotionMath::Appraise(rule->braveDeltaVA, rule->timidDeltaVA, Bravery(), Sensitivity(),
                                     EmotionMath::DistanceFalloff01(distance, radius));
  // The character's gain acts on excitement alone, and before the deadzone, so it also decides
  // whether the push is felt at all.
  delta.y *= resolvedProfile_->arousalGainMul;
  if (IsBelowDeadzone(delta)) return;
  va_ = EmotionMath::ClampVA(va_ + delta);
  // The kind follows the mood at once, without waiting for the next tick.
  RefreshKind();
}

// ---- Alarm -------------------------------------------------------------------------------------

void EnemyEmotionController::ForceAlert(std::string_view reason) {
  // The shock of noticing comes with the change to alert. Further alarms leave it at that, and
  // callers apply their own stimulus afterwards.
  if (alert_) return;
  alert_ = true;
  LogEmotion(reason);
  ApplyStimulus(EmotionStimulusKind::NoticedThreat, 0);
}

// The two points differ for a graze: the threat is where the bola has got to, the look goes to
// where it passed closest.
void EnemyEmotionController::RememberThreat(Vec3 point, Vec3 lookPoint) {
  lastThreatPoint_ = point;
  lastThreatLookPoint_ = lookPoint;
  lastThreatTime_ = Time::Now();
}

void EnemyEmotionController::RememberThreatenedBy(Bola::BolaView& bola) {
  threatenedBy_ = &bola;
  threatenedAtTime_ = Time::Now();
}

// Before the first threat the time is minus infinity, so this is false.
bool EnemyEmotionController::HasRecentThreat() const { return Time::Now() - lastThreatTime_ < ThreatMemorySeconds; }

// ---- Bolas -------------------------------------------------------------------------------------

void EnemyEmotionController::OnBolaSweep(Bola::BolaView& bola, Vec3 from, Vec3 to) {
  constexpr float glanceSeconds = 0.5f, rearmFactor = 1.5f, aimDot = 0.95f, leastAimDistance = 0.5f;
  // Measured against the whole stretch flown, not its end. A bola that goes from 2 m on one side
  // to 2 m on the other would otherwise seem never to have come close.
  const Vec3 nearest = EmotionMath::ClosestPointOnSegment(BodyCenter(), from, to);
  const float distance = Distance(BodyCenter(), nearest);
  if (!alert_) TryNoticeBolaInView(to, distance);
  if (LatchOf(bola).Update(distance, GrazeBaseRadius * PerceptionScale(), rearmFactor)) {
    // Point and end are overwritten, not extended as in RequestGlance: for the next half second
    // the graze is what counts.
    glancePoint_ = nearest;
    glancePointUntil_ = Time::Now() + glanceSeconds;
    RememberThreat(to, nearest);
    RememberThreatenedBy(bola);
    ForceAlert(fmt::format("graze d={0:.2f}", distance));
    // Distance 0 keeps the rule's radius from dropping it, since the latch has already judged how
    // close it was.
    ApplyStimulus(EmotionStimulusKind::BolaNearMiss, 0);
  }
  // Whoever is not alarmed yet neither minds being aimed at nor picks a bola to watch.
  if (!alert_) return;

  const Vec3 toBody = BodyCenter() - from;
  // A cosine of 0.95 allows about 18 degrees beside the body's middle. Within half a metre that
  // direction says too little.
  if (Length(toBody) > leastAimDistance && Dot(Normalize(to - from), Normalize(toBody)) > aimDot) {
    RememberThreat(from, from);
    RememberThreatenedBy(bola);
    ApplyStimulus(EmotionStimulusKind::BolaAimedAtMe, Length(toBody));
  }
  // The watched bola renews its distance with each sweep, even when that grows. Another takes its
  // place by passing closer: with 3 m remembered, one at 2 m does and one at 4 m doesn't.
  if (!attentionBola_ || attentionBola_ == &bola || distance < attentionDistance_) {
    attentionBola_ = &bola;
    attentionDistance_ = distance;
  }
}

// The one of this bola, else one whose bola is gone, else the first.
GrazeLatch& EnemyEmotionController::LatchOf(Bola::BolaView& bola) {
  auto found = std::find_if(grazes_.begin(), grazes_.end(), [&](const Graze& graze) { return graze.bola == &bola; });
  if (found != grazes_.end()) return found->latch;
  found = std::find_if(grazes_.begin(), grazes_.end(), [](const Graze& graze) { return !graze.bola; });
  Graze& taken = found == grazes_.end() ? grazes_.front() : *found;
  // The latch starts afresh, or the new bola would inherit what the former one had done. With four
  // others still there, the first of them loses its latch.
  taken = {&bola, {}};
  return taken.latch;
}

void EnemyEmotionController::TryNoticeBolaInView(Vec3 bolaPosition, float distance) {
  // To either side, so it sees 140 degrees in all.
  constexpr float halfViewDeg = 70;
  if (distance > NoticeDistance * PerceptionScale()) return;
  const SceneObject& root = body_ && body_->TargetRoot() ? *body_->TargetRoot() : Owner();
  const Vec3 facing = Flat(root.Forward()), way = Flat(bolaPosition - BodyCenter());
  // Height is left out of both directions. A bola straight overhead has none left, and isn't
  // noticed this way.
  if (LengthSquared(facing) < 1e-6f || LengthSquared(way) < 1e-6f || Angle(facing, way) > halfViewDeg) return;
  RememberThreat(bolaPosition, bolaPosition);
  ForceAlert(fmt::format("bola-in-view d={0:.1f}", distance));
}

void EnemyEmotionController::OnBolaMissed(Bola::BolaView& bola, Vec3 /*position*/) {
  constexpr float cockySeconds = 4;
  // Only the bola that threatened it last can bring relief, and only within the memory of that
  // threat.
  if (threatenedBy_ != &bola || Time::Now() - threatenedAtTime_ > ThreatMemorySeconds) return;
  // Forgotten at once, so that one threat gives one relief.
  threatenedBy_ = nullptr;
  justSurvivedUntil_ = Time::Now() + cockySeconds;
  ApplyStimulus(EmotionStimulusKind::ThreatPassed, 0);
}

// ---- Others, and hazards -----------------------------------------------------------------------

void EnemyEmotionController::OnAllyBound(Bola::IBindable& target, Vec3 position) {
  // Its own binding is no ally's.
  if (bindable_ == &target) return;
  const float distance = Distance(BodyCenter(), position);
  if (!alert_ && distance <= AllyAlertDistance * PerceptionScale()) {
    RememberThreat(position, position);
    ForceAlert(fmt::format("ally-bound d={0:.1f}", distance));
  }
  // The alarm needs nearness, the stimulus doesn't: for somebody already alert the rule's own
  // radius decides.
  if (alert_) ApplyStimulus(EmotionStimulusKind::AllyBound, distance);
}

void EnemyEmotionController::OnAllyHarmed(Bola::IBindable& victim, Vec3 position) {
  if (bindable_ == &victim) return;
  const float distance = Distance(BodyCenter(), position);
  // Unlike a binding, harm renews the remembered threat even for somebody who is already alert.
  if (distance <= AllyAlertDistance * PerceptionScale()) {
    RememberThreat(position, position);
    ForceAlert(fmt::format("ally-harmed d={0:.1f}", distance));
  }
  if (alert_) ApplyStimulus(EmotionStimulusKind::AllyHarmed, distance);
}

void EnemyEmotionController::OnHazardBurst(Vec3 position) {
  const float distance = Distance(BodyCenter(), position);
  RememberThreat(position, position);
  // A burst alarms at any distance; how much it moves the mood is still up to the rule.
  ForceAlert(fmt::format("explosion d={0:.1f}", distance));
  ApplyStimulus(EmotionStimulusKind::HazardExploded, distance);
}

void EnemyEmotionController::OnSelfHarmed(Vec3 position) {
  // ApplyStimulus checks this too, but by then the threat would be remembered and the alert set.
  if (!IsEnabled()) return;
  RememberThreat(position, position);
  ForceAlert("self-harmed");
  ApplyStimulus(EmotionStimulusKind::SelfHarmed, 0);
}

void EnemyEmotionController::TickHazards() {
  for (const auto& hazard : EmotionPerceptionHub::Hazards()) {
    if (!IsHere(hazard) || hazard->ThreatLevel() <= 0) continue;
    // Fused and idle hazards are separate kinds, so the cooldown of one doesn't silence the other.
    // Neither raises the alarm here.
    ApplyStimulus(hazard->IsFused() ? EmotionStimulusKind::HazardFused : EmotionStimulusKind::HazardIdle,
                  Distance(BodyCenter(), hazard->Position()));
  }
}

// The fear of others spreads, their good mood doesn't.
void EnemyEmotionController::TickContagion() {
  constexpr float ratePerSecond = 0.15f, usualRadius = 4;
  if (!resolvedSet_ || !resolvedProfile_) return;
  const auto* rule = resolvedSet_->GetRule(EmotionStimulusKind::Contagion);
  const float radius = rule && rule->radius > 0 ? rule->radius : usualRadius;
  // A share for one tick, so that the pace per second doesn't depend on how often it ticks.
  const float rate = ratePerSecond * TickInterval * resolvedProfile_->contagionSusceptibility *
                     EmotionMath::EffectiveStimulusGain(Bravery(), Sensitivity());
  const float deadzone = EmotionMath::EffectiveDeadzone(Bravery(), Sensitivity());
  const Vec3 here = Hips();
  for (const Fear& fear : Fears()) {
    const float distance = Distance(here, fear.place);
    if (distance >= radius || fear.of == this) continue;
    // Fades evenly to nothing at the radius: with 4 m, a neighbour 1 m away passes on three
    // quarters.
    const Vec2 delta = fear.va * (1 - distance / radius) * rate;
    // Each fear must pass the deadzone by itself; several faint ones don't add up to one that is
    // felt.
    if (Length(delta) >= deadzone) va_ = EmotionMath::ClampVA(va_ + delta);
  }
}

// One list for all who tick, so that nobody has to look at everybody. Moods change no faster.
const std::vector<EnemyEmotionController::Fear>& EnemyEmotionController::Fears() {
  constexpr float leastArousal = 0.3f;
  static PerRun<std::vector<Fear>> fears;
  static PerRun<float> listAgainAt;  // s of game time
  if (Time::Now() < *listAgainAt) return *fears;
  *listAgainAt = Time::Now() + TickInterval;
  fears->clear();
  // The list outlives this moment, so the pointer in it serves for telling people apart and must
  // not be followed.
  for (const auto& one : EmotionPerceptionHub::Listeners())
    if (IsHere(one) && one->alert_ && one->va_.x < 0 && one->va_.y > leastArousal)
      fears->push_back({one.get(), one->Hips(), one->va_});
  return *fears;
}

// They tell how far apart two people are as well as the middles of their bodies, and are there without measuring.
Vec3 EnemyEmotionController::Hips() const {
  const auto* hips = body_ ? body_->Part(ActiveRagdoll::RagdollPartId::Hips) : nullptr;
  return hips && hips->physBone ? hips->physBone->Position() : BodyCenter();
}

void EnemyEmotionController::TickNoticePanicNeighbors() {
  constexpr float noticeDistance = 4;
  for (const auto& other : EmotionPerceptionHub::Listeners()) {
    // The distance comes last because BodyCenter may have to be measured first.
    if (!IsHere(other) || other == this || other->kind_ != EmotionKind::Panic ||
        Distance(BodyCenter(), other->BodyCenter()) > noticeDistance)
      continue;
    // One is enough. No threat is remembered, since it has seen the panic and not its cause.
    return ForceAlert("panic next to it");
  }
}

}  // namespace Doduva::Emotion
