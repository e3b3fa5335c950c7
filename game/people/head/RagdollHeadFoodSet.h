// Fruits, vegetables and other things that people wear in place of a head.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

enum class EatenReactionKind : int { None = 0, Spicy = 1, Explosive = 2 };  // of whoever swallows it

struct HeadFoodEntry {
  std::string name = "food";  // by which it is selected
  Ref<SceneObject> prefab;    // wherever its origin lies; it stands on its lowest point
  float heightScale = 1;      // over the person's targetHeight
  Vec3 extraOffset{};         // m: right, up, forward of the person
  float extraYawDeg = 0;
  float extraPitchDeg = 0;                          // ±90 stands up what was made lying along +z
  float faceForwardOffset = 0, faceHeightBias = 0;  // m
  float faceScale = 1;
  EatenReactionKind eatenReaction = EatenReactionKind::None;
  FIELDS(name, prefab, heightScale, extraOffset, extraYawDeg, extraPitchDeg, faceForwardOffset, faceHeightBias,
         faceScale, eatenReaction)
};

class RagdollHeadFoodSet : public Asset {
 public:
  std::vector<HeadFoodEntry> entries;
  FIELDS(entries)

  int Count() const { return static_cast<int>(entries.size()); }
  const HeadFoodEntry* Get(int index) const;  // counts round from both ends; null when it is empty
  int IndexOf(std::string_view name) const;   // −1 when there is none
};

}  // namespace Doduva::ActiveRagdoll
