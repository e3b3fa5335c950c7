// What can move somebody.
#pragma once

namespace Doduva::Emotion {

enum class EmotionStimulusKind : int {
  BolaNearMiss = 0,   // a bola grazes it
  BolaAimedAtMe = 1,  // one comes straight at it
  AllyBound = 2,
  HazardIdle = 3,   // a barrel stands near, all the time
  HazardFused = 4,  // and its fuse burns
  HazardExploded = 5,
  Contagion = 6,      // others are afraid: its rule says from how near that spreads
  NoticedThreat = 7,  // the moment in which it begins to mind
  ThreatPassed = 8,   // a bola that came at it has missed
  SelfHarmed = 9,     // struck by lightning, or burnt
  AllyHarmed = 10
};
inline constexpr int EmotionStimulusKinds = 11;

}  // namespace Doduva::Emotion
