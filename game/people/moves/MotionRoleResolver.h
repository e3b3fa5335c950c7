// Picks each person's motion and how it differs from its neighbours', always the same for the same level and number.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "game/people/moves/Gait.h"
#include "game/people/moves/MotionJitter.h"
#include "game/people/moves/MotionJitterProfile.h"

namespace Doduva::ActiveRagdoll {

class EnemyRole;
class MotionLeaf;

// Results hang on the salts, the mixing and the order of a role's leaves: changing one of them
// gives people other motions or traits.
class MotionRoleResolver {
 public:
  static constexpr std::string_view CloneSuffix = "(Clone)";
  // One salt for each trait, so that values drawn from the same seed don't move together.
  static constexpr std::uint32_t SaltLeaf = 0x1A2B3C4D, SaltSpeed = 0x2B3C4D5E, SaltPhase = 0x3C4D5E6F,
                                 SaltMirror = 0x4D5E6F70, SaltLean = 0x5E6F7081, SaltSide = 0x6F708192,
                                 SaltYaw = 0x708192A3;

  struct Assignment {
    std::shared_ptr<MotionLeaf> leaf;
    MotionJitter jitter;
  };
  // None without a role, or when no leaf fits the gait.
  static std::optional<Assignment> TryResolve(const EnemyRole* role, Gait gait, std::string_view levelKey, int index);

  static std::string LevelKey(std::string_view objectName);  // without "(Clone)" and the blanks around it
  static std::uint32_t Seed(std::string_view levelKey, int index);
  static std::uint32_t Mix(std::uint32_t x);
  static float Unit(std::uint32_t seed, std::uint32_t salt);    // [0, 1)
  static float Signed(std::uint32_t seed, std::uint32_t salt);  // [−1, 1)
  // Each trait is drawn by its salt, not in sequence, so a new one leaves the others as they are.
  static MotionJitter MakeJitter(const MotionJitterProfile::Widths& widths, bool leafHasMirror, std::uint32_t seed);

  struct Locomotion {
    float moveSpeed, playbackSpeed;
  };
  // One factor for both keeps the feet in time with the ground: 0.8 m/s and 1 become 0.88 and 1.1
  // at 1.1.
  static Locomotion ScaleLocomotion(float moveSpeed, float playbackSpeed, float factor) {
    return {moveSpeed * factor, playbackSpeed * factor};
  }
};

}  // namespace Doduva::ActiveRagdoll
