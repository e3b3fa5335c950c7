/*
 * Works out how one bola's strike spreads to the boxes near it: how far it reaches, and which way,
 * how fast and how late a box flies off. The functions keep no state, and directions are flattened
 * to the ground first.
 */
#include "game/gimmicks/hiding/CardboardMultiPopFeature.h"

#include "game/rope/BolaSimulation.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

namespace {
Vec3 Lateral(Vec3 way, Vec3 line) { return Flat(way) - line * Dot(Flat(way), line); }
}  // namespace

// Half the rope's length times the cluster factor; 0 while there is no rope to measure.
float CardboardMultiPopFeature::Reach(const Bola::BolaView* bola) {
  if (!bola || !bola->Sim() || !bola->Config() || bola->Sim()->Rope().arcCoord.empty()) return 0;
  return bola->Sim()->Rope().arcCoord.back() * 0.5f * bola->Config()->clusterRadiusFactor;
}

// With a half width of 0.4 m, a hit 0.1 m off centre turns the box by about 14 degrees.
Vec3 CardboardMultiPopFeature::HitAimDirection(Vec3 direction, Vec3 hitPoint, Vec3 boxCentre, float halfWidth) {
  const Vec3 line = DirectionOr(Flat(direction), Forward), aside = Lateral(boxCentre - hitPoint, line);
  if (halfWidth <= 0) return line;
  return Normalize(line + Normalize(aside) * Clamp01(Length(aside) / halfWidth));
}

CardboardMultiPopFeature::Push CardboardMultiPopFeature::PushOf(FeatureArm arm, Vec3 direction, Vec3 hitPoint,
                                                                Vec3 boxPosition, float reach) {
  constexpr float edgeSpeedScale = 0.6f, sweepSpeed = 12, maxSweepDelay = 0.25f, sweepSideSwing = 0.8f;  // m/s, s
  const Vec3 line = DirectionOr(Flat(direction), Forward), way = Flat(boxPosition - hitPoint);
  if (arm == FeatureArm::A)
    return {DirectionOr(way, line), reach > 0 ? Lerp(1, edgeSpeedScale, Length(way) / reach) : 1};
  // A box 1.2 m away waits 0.1 s; from 3 m on the delay stays at 0.25 s.
  return {Normalize(line + Normalize(Lateral(way, line)) * sweepSideSwing), 1,
          std::min(maxSweepDelay, Length(way) / sweepSpeed)};
}

}  // namespace Doduva
