// What happens to footballs that people wear for heads, in the level with the goal: their owners stand about until one
// loses his, and a later bola may kick it.
#pragma once

#include "game/levels/ExclusiveKeys.h"
#include "game/levels/FeatureKeys.h"
#include "game/people/kinds/NamedPeople.h"

namespace Doduva::Bola {

class RagdollBindable;

class SoccerHeadFeature : public Feature<LevelFeatureKeys::SoccerHeadIdle>,
                          public ExclusiveKeys<LevelFeatureKeys::SoccerHeadKickA, LevelFeatureKeys::SoccerHeadKickB> {
 public:
  static constexpr std::string_view LevelName = "Level_010_SoccerHead";
  static constexpr NamedPeople Who{LevelName, "Enemy_Soccer_*"};

  static void ApplyIdleIfOn(RagdollBindable& person);  // stops where he would, as soon as he is seen
  static FeatureArm ResolveKickArmFor(const Component& person);
  static void HoldShockedIfOn(const RagdollBindable& person);
  static void HoldShocked(const RagdollBindable& person);
};

}  // namespace Doduva::Bola
