/*
 * Turns a level key and a number into a motion and small differences, without any stored state.
 * Both are hashed into one seed, from which each trait draws its own value by a salt. The same
 * input therefore gives the same person, whatever the order of the requests.
 */
#include "game/people/moves/MotionRoleResolver.h"

#include "engine/canvas/Glyphs.h"
#include "game/people/moves/EnemyRole.h"
#include "game/people/moves/MotionLeaf.h"

namespace Doduva::ActiveRagdoll {

namespace {
constexpr std::uint32_t GoldenRatio = 0x9E3779B9;
}

std::optional<MotionRoleResolver::Assignment> MotionRoleResolver::TryResolve(const EnemyRole* role, Gait gait,
                                                                             std::string_view levelKey, int index) {
  const int fitting = role ? role->CountLeavesFor(gait) : 0;
  if (fitting == 0) return std::nullopt;
  const std::uint32_t seed = Seed(levelKey, index);
  // With 3 fitting leaves, a mixed value of 7 leaves 1: the second of them.
  auto left = Mix(seed ^ SaltLeaf) % static_cast<std::uint32_t>(fitting);
  // The count goes down only at leaves that fit, as && stops before it at the others.
  for (const std::shared_ptr<MotionLeaf>& leaf : role->leaves)
    if (EnemyRole::LeafFitsGait(leaf.get(), gait) && left-- == 0)
      return Assignment{leaf, MakeJitter(MotionJitterProfile::Resolve(role->jitter.get()), leaf->HasMirror(), seed)};
  return std::nullopt;
}

std::string MotionRoleResolver::LevelKey(std::string_view objectName) {
  const auto trim = [](std::string_view text) {
    const std::size_t first = text.find_first_not_of(" \t\r\n");
    // Blank text has no first letter and becomes empty.
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
  };
  // Repeated suffixes go as well: "Guard (Clone) (Clone)" becomes "Guard".
  std::string_view key = trim(objectName);
  while (key.ends_with(CloneSuffix)) key = trim(key.substr(0, key.size() - CloneSuffix.size()));
  return std::string(key);
}

std::uint32_t MotionRoleResolver::Seed(std::string_view levelKey, int index) {
  std::uint32_t hash = 0x811C9DC5;
  // Only the lower 16 bits of each letter count, low byte first; the unsigned products may wrap.
  for (const char32_t letter : Letters(levelKey)) {
    hash = (hash ^ (letter & 0xFF)) * 16777619;
    hash = (hash ^ (letter >> 8 & 0xFF)) * 16777619;
  }
  // A negative index wraps to a defined value.
  return Mix(hash ^ static_cast<std::uint32_t>(index) * GoldenRatio);
}

std::uint32_t MotionRoleResolver::Mix(std::uint32_t x) {
  x = (x ^ x >> 16) * 0x85EBCA6B;
  x = (x ^ x >> 13) * 0xC2B2AE35;
  return x ^ x >> 16;
}

float MotionRoleResolver::Unit(std::uint32_t seed, std::uint32_t salt) {
  // Keeps 24 bits, which a float holds exactly, so the largest result is 16777215 / 16777216 and
  // never 1.
  return static_cast<float>(Mix(seed ^ Mix(salt + GoldenRatio)) >> 8) / 16777216.0f;
}

float MotionRoleResolver::Signed(std::uint32_t seed, std::uint32_t salt) { return 2 * Unit(seed, salt) - 1; }

MotionJitter MotionRoleResolver::MakeJitter(const MotionJitterProfile::Widths& widths, bool leafHasMirror,
                                            std::uint32_t seed) {
  MotionJitter jitter;
  // A range of 0.08 gives 0.92 up to just under 1.08.
  jitter.speedFactor = 1 + Signed(seed, SaltSpeed) * widths.speedRange;
  jitter.phase01 = Unit(seed, SaltPhase) * widths.phaseRange;
  jitter.mirrored = leafHasMirror && Unit(seed, SaltMirror) < widths.mirrorChance;
  jitter.spineLeanDeg = Signed(seed, SaltLean) * widths.spineLeanDeg;
  jitter.spineSideDeg = Signed(seed, SaltSide) * widths.spineSideDeg;
  jitter.headYawDeg = Signed(seed, SaltYaw) * widths.headYawDeg;
  return jitter;
}

}  // namespace Doduva::ActiveRagdoll
