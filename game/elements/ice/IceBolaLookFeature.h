// How the looks of a frozen bola change with time. Lengths are metres along the drag line, from where it begins.
#pragma once

#include "game/Names.h"

namespace Doduva::Bola {

class BolaIceLookProfile;

class IceBolaLookFeature {
 public:
  static float FrostOpacity(const BolaIceLookProfile& look, float secondsSinceBound);  // 0..1
  static float FrostWidth(const BolaIceLookProfile& look, float secondsSinceBound);    // m

  // ---- Shards on the drag line, with so much left free at its ends
  static float ShardCenterDistance(const BolaIceLookProfile& look, int index, float startClear);
  static int ShardCount(const BolaIceLookProfile& look, float length, float startClear, float endClear, int max);
  static float AdvanceReveal(float revealed, float target, float speed, float seconds);  // it freezes no faster
  static float ShardAppearScale(float age, float appearSeconds);  // grows a little too large first
  static float ShardFlash(float age, float appearSeconds);        // 0..1

  // ---- A bright band that runs along it, and stars
  static float SparkleCenter(const BolaIceLookProfile& look, float length, float clock);  // −infinity: none
  static float SparkleBoost(float distance, float center, float band);                    // 0..1
  static float TwinkleAlpha(float clock, float period, float phase01);                    // 0..1
  static float Hash01(int i, int salt);  // always the same number for the same pair
};

}  // namespace Doduva::Bola
