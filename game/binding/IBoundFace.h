// What the face of a person shows of its reaction to being bound.
#pragma once

#include <span>
#include <string_view>

#include "game/Names.h"
#include "game/faces/BindReactionDefinition.h"

namespace Doduva::Bola {

class IBoundFace {
 public:
  virtual ~IBoundFace() = default;

  // Kept for the bind. Tags describe the reaction to faces with a personality.
  virtual void ApplyReaction(const BindReactionDefinition& reaction, std::span<const std::string_view> tags) = 0;
  virtual void PlayReactionAnimation(const FaceReactionAnimation& animation, float seconds) = 0;

  // A face with a personality prefers some reactions.
  virtual bool HasPersonality() = 0;
  virtual float BoundTagWeight(std::span<const std::string_view> tags) = 0;
  virtual int PickWeightedIndex(std::span<const float> weights) = 0;  // 0 when none is positive
};

}  // namespace Doduva::Bola
