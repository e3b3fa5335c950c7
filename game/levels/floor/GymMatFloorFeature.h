// Gym mats that an opened gate has woken would sink into the thin ground. Variant A lays a thick slab under them, B
// leaves them asleep.
#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Engine {
class BoxCollider;
class Rigidbody;
}  // namespace Engine

namespace Doduva {

class Level;

class GymMatFloorFeature : public ExclusiveKeys<LevelFeatureKeys::GymMatFloorA, LevelFeatureKeys::GymMatFloorB> {
 public:
  static constexpr std::string_view MatNodeName = "Mat", GroundNodeName = "Env_Ground",
                                    SlabNodeName = "Env_GroundSlab_GymMatFloorA";
  static constexpr float SlabThickness = 1;  // m
  using Bodies = std::vector<Ref<Rigidbody>>;

  static void OnGateOpened(Level& level, const Bodies& wokenBodies);
  static void Apply(FeatureArm arm, Level& level, const Bodies& wokenBodies);

  static bool IsMat(const Rigidbody& body);
  static void KeepMatsAsleep(const Bodies& bodies);
  static BoxCollider* EnsureSlab(Level& level);                     // null without a ground
  static Bounds SlabBounds(const Bounds& ground, float thickness);  // flush with its top
};

}  // namespace Doduva
