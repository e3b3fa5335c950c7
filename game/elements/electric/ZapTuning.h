// What an electric bola, and every current of a level, does to people.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

struct ZapTuning {
  using Clip = std::shared_ptr<AudioClip>;

  // ---- Bound people convulse for a while
  bool convulsionEnabled = false;
  float convulsionDuration = 0.8f;  // s
  float convulsionFrequencyHz = 18;
  float convulsionTorque = 12;           // rad/s², whatever the body weighs
  float convulsionVibrationDeg = 2;      // that the drawn bones tremble to each side; 0: they don't
  float convulsionVibrationHz = 26;      // below 30, or it can't be seen at 60 frames a second
  float convulsionArmRollDeg = 15;       // most that the forearms are twisted, each person another way
  float convulsionHipsJitterM = 0.015f;  // m
  float zapCollapseDownSeconds = 1.2f;   // that people shocked by the level lie, unless what shocks them says otherwise
  Clip convulsionScreamSe;               // unless there are variants, of which one is heard
  std::vector<Clip> convulsionScreamSeVariants;
  float convulsionScreamVolume = 1;
  float convulsionScreamInterval = 0;               // s; 0: one scream after the other
  float convulsionScreamIntervalJitter = 0.08f;     // s, more or less
  float convulsionScreamPitchJitter = 0.12f;        // more or less, one pitch for each person
  bool convulsionScreamReplacesBindScream = false;  // they scream then, not at the hit

  // ---- Whoever is bound alone shoots up, hangs in the air under shock, falls and smokes
  bool launchSequenceEnabled = false;  // instead of the hop
  float launchUpSpeed = 6;             // m/s
  float freezeRiseHeight = 1.6f;       // m; lower where the flight ends sooner
  float shockDuration = 1.2f;          // s in the air
  float freezeVibrationDeg = 1.2f;     // 0: no trembling there
  float freezeVibrationHz = 30;
  float fallConvulsionDuration = 2.5f;  // s after the landing
  FIELDS(convulsionEnabled, convulsionDuration, convulsionFrequencyHz, convulsionTorque, convulsionVibrationDeg,
         convulsionVibrationHz, convulsionArmRollDeg, convulsionHipsJitterM, zapCollapseDownSeconds, convulsionScreamSe,
         convulsionScreamSeVariants, convulsionScreamVolume, convulsionScreamInterval, convulsionScreamIntervalJitter,
         convulsionScreamPitchJitter, convulsionScreamReplacesBindScream, launchSequenceEnabled, launchUpSpeed,
         freezeRiseHeight, shockDuration, freezeVibrationDeg, freezeVibrationHz, fallConvulsionDuration)
};

}  // namespace Doduva::Bola
