// What a person feels and what it is like, on the person's own object.
#pragma once

#include "game/Names.h"
#include "game/people/feelings/EmotionKind.h"
#include "game/people/face/FaceTagRule.h"

namespace Doduva {

struct IPersonMood {
  virtual ~IPersonMood() = default;
  virtual Emotion::EmotionKind Kind() const = 0;
  virtual FacePersonality Personality() const = 0;
};

}  // namespace Doduva
