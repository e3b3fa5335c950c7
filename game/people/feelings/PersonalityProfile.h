// What somebody is like.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Emotion {

class PersonalityProfile : public Asset {
 public:
  float bravery = 0;         // 1: threats make it angry, and it stays; −1: it flees or cowers
  float sensitivity = 0;     // 1: notices early, is easily moved and eagerly follows the bola; −1: hardly minds
  Vec2 baselineVA{};         // the mood that it comes back to: pleasure and excitement, −1..1
  float arousalGainMul = 1;  // how much more than others everything excites it
  float contagionSusceptibility = 1;  // how readily it takes over the fear of others
  FIELDS(bravery, sensitivity, baselineVA, arousalGainMul, contagionSusceptibility)

  float GazeEagerness() const { return std::max(sensitivity, 0.0f); }  // with which it follows bolas
};

}  // namespace Doduva::Emotion
