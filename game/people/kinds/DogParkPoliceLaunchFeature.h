// The policeman in the dog park takes being bound harder than others: he leaps high on the spot, or is blown away with
// the bola.
#pragma once

#include "engine/core/Assets.h"
#include "game/levels/FeatureKeys.h"
#include "game/people/kinds/NamedPeople.h"

namespace Doduva::Bola {

class RagdollBindable;

class DogParkPoliceLaunchTuning : public Asset {
 public:
  bool armB = false;  // blown away; else he leaps
  // Leaps: m/s, and degrees/s of the hips.
  float popUpSpeed = 4;
  float popHorizSpeed = 0.3f;  // at most, anywhere
  float popTumbleDeg = 900;
  float popSupportHoldSeconds = 0.3f;  // in which he can't stand; at least the whole flight
  // Blown away: further than this he is small in the picture.
  float blowAwaySpeed = 2.5f, blowAwayUpSpeed = 5;
  float blowAwayTumbleSpeed = 1200, blowAwayTumbleRandomDeg = 240;
  float blowAwayDirRandomDeg = 15;  // ±
  FIELDS(armB, popUpSpeed, popHorizSpeed, popTumbleDeg, popSupportHoldSeconds, blowAwaySpeed, blowAwayUpSpeed,
         blowAwayTumbleSpeed, blowAwayTumbleRandomDeg, blowAwayDirRandomDeg)
};

class DogParkPoliceLaunchFeature : public Feature<LevelFeatureKeys::DogParkPoliceLaunch> {
 public:
  static constexpr NamedPeople Who{"Level_003_DogPark", "Enemy_Observer"};

  static void ApplyIfOn(RagdollBindable& person);
};

}  // namespace Doduva::Bola
