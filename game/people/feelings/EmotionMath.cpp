/*
 * Turns pushes on a mood into a feeling, and a fright into a way back. Appraise weakens or
 * strengthens a push by distance and character, Decay lets the mood drift home, and Classify gives
 * it a name. The retreat functions find a direction first, and then how far to go in it. Nothing
 * is kept here: the caller holds the mood, its baseline and the mood of the last classification.
 */
#include "game/people/feelings/EmotionMath.h"

namespace Doduva::Emotion {

namespace {
constexpr float MaxStimulusDeadzone = 0.08f;
constexpr float ComposureThreshold = 0.5f, ComposureBreakArousal = 0.95f;
constexpr float ComposureSpan = 0.55f;      // of bravery, and of dullness, from excitable to composed
constexpr float MinTraveledForPath = 0.5f;  // m; less says nothing about where it came from
constexpr float NoLengthSquared = 1e-6f;

float Unit(float trait) { return Clamp01((trait + 1) / 2); }
}  // namespace

// ---- How much it minds -------------------------------------------------------------------------

float EmotionMath::StimulusGain(float sensitivity) {
  const float s = Clamp(sensitivity, -1.0f, 1.0f);
  // The two slopes meet at 1: a sensitivity of −0.5 halves a push, while 0.5 makes it 1.25 times
  // as strong.
  return s >= 0 ? 1 + 0.5f * s : 1 + s;
}

float EmotionMath::StimulusDeadzone(float sensitivity) {
  return MaxStimulusDeadzone * std::max(0.0f, -Clamp(sensitivity, -1.0f, 1.0f));
}

float EmotionMath::Composure01(float bravery, float sensitivity) {
  // The smaller part counts, so it takes both: bravery 0.7 with sensitivity −0.7 gives 1, but
  // bravery 0.7 with sensitivity 0 gives 0.
  return std::min(Clamp01((bravery - BraveThreshold) / ComposureSpan),
                  Clamp01((-sensitivity - BraveThreshold) / ComposureSpan));
}

float EmotionMath::EffectiveStimulusGain(float bravery, float sensitivity) {
  // Composure lifts a dull person's gain back to 1, where a sensitivity of −0.7 alone would leave
  // 0.3. The mood then moves by the whole push, and Classify can call it Composed.
  return Lerp(StimulusGain(sensitivity), 1, Composure01(bravery, sensitivity));
}

float EmotionMath::EffectiveDeadzone(float bravery, float sensitivity) {
  return (1 - Composure01(bravery, sensitivity)) * StimulusDeadzone(sensitivity);
}

float EmotionMath::PerceptionRadiusScale(float sensitivity) { return 0.8f + 0.5f * Unit(sensitivity); }

float EmotionMath::DistanceFalloff01(float distance, float radius) {
  return radius > 0 ? 1 - Clamp01(distance / radius) : 1;
}

Vec2 EmotionMath::Appraise(Vec2 braveDeltaVA, Vec2 timidDeltaVA, float bravery, float sensitivity, float falloff01) {
  // Bravery 0 lies halfway between the two deltas. With a timid pleasure of −0.6, a brave one of
  // 0, a falloff of 0.5 and a gain of 1, pleasure drops by 0.6 · 0.5 · 0.5 = 0.15.
  return Lerp(timidDeltaVA, braveDeltaVA, Unit(bravery)) * Clamp01(falloff01) *
         EffectiveStimulusGain(bravery, sensitivity);
}

// ---- The mood ----------------------------------------------------------------------------------

Vec2 EmotionMath::Decay(Vec2 va, Vec2 baseline, float seconds, float tauSeconds) {
  constexpr float there = 0.005f;
  if (tauSeconds <= 1e-4f) return baseline;
  // After tauSeconds about 37% of the way to the baseline is left. As this never quite arrives,
  // the last 0.005 are skipped below.
  const Vec2 left = Lerp(va, baseline, 1 - std::exp(-std::max(seconds, 0.0f) / tauSeconds));
  return Distance(left, baseline) < there ? baseline : left;
}

EmotionKind EmotionMath::Classify(Vec2 va, float bravery, float sensitivity, bool hasAttention, bool justSurvived) {
  using enum EmotionKind;
  const float valence = va.x, arousal = va.y;
  if (justSurvived && valence >= 0.15f) return Smug;
  if (arousal < 0.15f) return valence > 0.25f ? Happy : valence < -0.35f ? Sad : Neutral;
  if (valence >= 0.15f) return arousal > 0.6f ? Excited : Happy;
  if (valence > -0.15f) return hasAttention ? Curious : Neutral;
  // Has to come before Panic: at an arousal of 0.9 a composed person stays Composed, and above
  // 0.95 it falls through to Panic like the others.
  if (Composure01(bravery, sensitivity) >= ComposureThreshold && arousal <= ComposureBreakArousal) return Composed;
  if (arousal > 0.8f) return Panic;
  // Here valence is at most −0.15 and arousal lies in 0.15..0.8. The brave get angry where others
  // are Anxious up to 0.45 and Scared above it.
  if (bravery >= BraveThreshold) return Angry;
  return arousal > 0.45f ? Scared : Anxious;
}

bool EmotionMath::ShouldReclassify(Vec2 va, Vec2 vaAtLastClassify, float deadband) {
  return LengthSquared(va - vaAtLastClassify) > deadband * deadband;
}

EmotionMath::Tremble EmotionMath::TrembleAngles(float time, float frequencyHz, float amplitudeDeg, float phaseRad) {
  const float x = 2 * Pi * frequencyHz * time + phaseRad;
  // The roll is smaller, 1.3 times as fast and shifted, so that the two angles don't swing in
  // step.
  return {amplitudeDeg * std::sin(x), amplitudeDeg * 0.6f * std::sin(1.1f + 1.3f * x)};
}

// ---- Ways --------------------------------------------------------------------------------------

Vec3 EmotionMath::ClosestPointOnSegment(Vec3 p, Vec3 a, Vec3 b) {
  const Vec3 ab = b - a;
  return LengthSquared(ab) < 1e-8f ? a : a + ab * Clamp01(Dot(p - a, ab) / LengthSquared(ab));
}

Vec3 EmotionMath::SolveRetreatDirection(Vec3 self, Vec3 spawn, Vec3 fallbackBackDir) {
  const Vec3 way = Flat(spawn - self);
  return Normalize(Length(way) > MinTraveledForPath ? way : Flat(fallbackBackDir));
}

float EmotionMath::PickInwardBiasedYaw(Vec3 dir, Vec3 inwardDir, float inwardMaxDeg, float outwardMaxDeg,
                                       float unit01) {
  // With 15 outward and 45 inward, 0 gives −15°, 0.25 gives 0° and 1 gives 45°. The sign is turned
  // round below when inwardDir lies on the negative side.
  const float yaw = Lerp(-std::max(outwardMaxDeg, 0.0f), std::max(inwardMaxDeg, 0.0f), unit01);
  const Vec3 from = Flat(dir), inward = Flat(inwardDir);
  if (LengthSquared(from) < NoLengthSquared || LengthSquared(inward) < NoLengthSquared) return yaw;
  return SignedAngle(from, inward, Up) >= 0 ? yaw : -yaw;
}

Vec3 EmotionMath::SolveRetreatGoal(Vec3 self, Vec3 spawn, Vec3 fallbackBackDir, float yawDeg, const Retreat& retreat) {
  const float traveled = FlatDistance(spawn, self);
  float distance = Clamp(std::max(retreat.returnRatio, 0.0f) * traveled, std::max(retreat.minDistance, 0.0f),
                         std::max(retreat.maxDistance, 0.0f));
  // Never past the place it came from: a minDistance of 3 m after a way of 2 m gives 2 m. Who has
  // hardly moved goes the fallback way, where this limit would make no sense.
  if (traveled > MinTraveledForPath) distance = std::min(distance, traveled);
  return self + AngleAxis(yawDeg, Up) * SolveRetreatDirection(self, spawn, fallbackBackDir) * distance;
}

}  // namespace Doduva::Emotion
