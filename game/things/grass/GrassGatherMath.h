// How a bola gathers grass: which blades and bodies it takes, where the sheaf stands, how thick it is and how it jumps.
// Distances are horizontal, lengths in metres.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class GrassGatherMath {
 public:
  struct Area {
    Vec3 center{};
    float radius = 0;
  };
  struct Band {  // axial coordinates up a surface
    float lo = 0, hi = 0;
  };

  // ---- The patch
  static float GatherRadius(float cordLength, float factor, float least, float most);
  static bool ShouldGatherWholeArea(float cordLength, float factor, float armedRadius);
  static Vec3 GatherCenter(Vec3 hitPoint, Vec3 armedCenter, float gatherRadius, float insetFactor, float armedRadius,
                           float bundleRadius);
  static std::optional<Area> RemainingArea(std::span<const Vec3> roots, float patchRadius, float margin);

  // ---- Bodies that stand in it
  static bool IsBodyGathered(Vec3 bodyPos, float bodyRadius, Vec3 patchCenter, float patchRadius, Vec3 gatherCenter,
                             float gatherRadius);
  // The one that outweighs all others and the grass; -1: none.
  static int SelectCoreIndex(std::span<const float> masses, float grassMass, float massRatio, float dominanceRatio);
  static Vec3 MassWeightedCenter(Vec3 grassCenter, float grassMass, std::span<const float> masses,
                                 std::span<const Vec3> positions, int core, float coreSnap01);
  static float BundleRadius(float baseRadius, Vec3 center, std::span<const Vec3> positions,
                            std::span<const float> bodyRadii, float standoff, float most);
  static float CoreBundleRadius(float coreBodyRadius, float standoff, float most);

  // ---- Blades
  static bool IsRootGathered(Vec3 root, Vec3 center, float radius);
  static float PackRadiusForCount(int count, float packRadius, float spacingPerBlade);
  static float CoreHugRadius(float bodyRadius, float factor, float standoff);
  static Vec3 BladePackTarget(Vec3 center, Vec3 root, float gatherRadius, float packRadius);
  static Vec3 BladeHugTarget(Vec3 center, Vec3 root, float hugRadius);
  static bool ShouldUproot(float travel, float worldHeight, float factor);
  static float Uproot01(float bend01, float start);
  static Vec3 UprootedRoot(Vec3 orig, Vec3 target, float u, float lift);

  // ---- Cinch and jump
  static float BundleLiftAmount(float zMin, float zMax, float height, float anchor01, float deadzone, float most);
  static float PullRestRadius(float coreBodyRadius, float memberBodyRadius, float fallback);
  static float LiftHopSpeed(float lift, float liftMax, float maxSpeed);
  // The coils' band on another upright surface; nothing when too little of it is left there.
  static std::optional<Band> TranslateCoverageBand(Band band, float sourceBaseY, float targetBaseY, float targetHeight,
                                                   float leastWidth);
  static Band FallbackCoverageBand(float height) { return {height * 0.35f, height * 0.75f}; }  // the torso
  static Band UnionWithTorsoBand(Band band, float height);
  static Vec3 CorePopSpinAxis(float azimuth) { return {std::cos(azimuth), 0, std::sin(azimuth)}; }
};

}  // namespace Doduva::Bola
