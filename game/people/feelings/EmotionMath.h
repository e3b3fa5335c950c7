// How things move people, in plain numbers. A mood is a point between displeasure and pleasure (x), calm and excitement
// (y), each −1..1; bravery and sensitivity are −1..1, too.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionKind.h"

namespace Doduva::Emotion {

class EmotionMath {
 public:
  static constexpr float BraveThreshold = 0.15f;
  static constexpr float ClassifyDeadband = 0.08f;  // a mood that has moved less is the same feeling

  // ---- How much it minds
  static float StimulusGain(float sensitivity);                // 0 of the dullest, 1.5 of the most sensitive
  static float StimulusDeadzone(float sensitivity);            // smaller pushes leave dull ones cold
  static float Composure01(float bravery, float sensitivity);  // 1: brave and dull, nothing upsets it
  static float EffectiveStimulusGain(float bravery, float sensitivity);
  static float EffectiveDeadzone(float bravery, float sensitivity);
  static float PerceptionRadiusScale(float sensitivity);         // how far it notices things, 0.8..1.3
  static float DistanceFalloff01(float distance, float radius);  // 1 here, 0 at the radius; 1 everywhere without one
  static Vec2 Appraise(Vec2 braveDeltaVA, Vec2 timidDeltaVA, float bravery, float sensitivity, float falloff01);

  // ---- The mood
  static Vec2 ClampVA(Vec2 va) { return {Clamp(va.x, -1.0f, 1.0f), Clamp(va.y, -1.0f, 1.0f)}; }
  static Vec2 Decay(Vec2 va, Vec2 baseline, float seconds, float tauSeconds);
  static EmotionKind Classify(Vec2 va, float bravery, float sensitivity, bool hasAttention, bool justSurvived);
  static bool ShouldReclassify(Vec2 va, Vec2 vaAtLastClassify, float deadband);

  // ---- A trembling head
  struct Tremble {
    float pitchDeg, rollDeg;
  };
  static Tremble TrembleAngles(float time, float frequencyHz, float amplitudeDeg, float phaseRad);

  // ---- Ways
  static Vec3 ClosestPointOnSegment(Vec3 p, Vec3 a, Vec3 b);
  static float DistancePointToSegment(Vec3 p, Vec3 a, Vec3 b) { return Distance(p, ClosestPointOnSegment(p, a, b)); }

  // Back to where it came from; the other way is for who has hardly moved. Zero when both are none.
  static Vec3 SolveRetreatDirection(Vec3 self, Vec3 spawn, Vec3 fallbackBackDir);
  // Degrees about the vertical that turn a direction: 0..1 runs from outwardMaxDeg away from inwardDir to inwardMaxDeg
  // toward it.
  static float PickInwardBiasedYaw(Vec3 dir, Vec3 inwardDir, float inwardMaxDeg, float outwardMaxDeg, float unit01);
  struct Retreat {
    float returnRatio;               // of the way that it has come
    float minDistance, maxDistance;  // m
  };
  static Vec3 SolveRetreatGoal(Vec3 self, Vec3 spawn, Vec3 fallbackBackDir, float yawDeg, const Retreat& retreat);
};

}  // namespace Doduva::Emotion
