/*
 * Stateless formulas for gathering grass: the size and centre of the gathered area, the choice of
 * a core among bodies, targets for single blades, and the lift and coverage bands of the sheaf.
 * GrassBundleRegion chains the first ones in a fixed order: gather radius, centre, body test,
 * core, weighted centre, bundle radius. Many inputs that make no sense below zero are cut to zero
 * here, so that callers can pass raw settings.
 */
#include "game/things/grass/GrassGatherMath.h"

namespace Doduva::Bola {

namespace {

float Across(Vec3 a, Vec3 b) { return FlatDistance(a, b); }
float Positive(float value) { return std::max(0.0f, value); }

}  // namespace

// ---- The patch -------------------------------------------------------------------------------------

float GrassGatherMath::GatherRadius(float cordLength, float factor, float least, float most) {
  // If the limits cross, least wins, and Clamp gets them in order. With limits of 0.8 and 4 m a
  // cord of 1 m is raised from 0.5 to 0.8 m; one without length gets the full 4 m.
  most = std::max(least, most);
  return cordLength <= 0 ? most : Clamp(cordLength * 0.5f * factor, least, most);
}

bool GrassGatherMath::ShouldGatherWholeArea(float cordLength, float factor, float armedRadius) {
  // Compares the reach before clamping: a cord of 1 m reaches 0.5 m and doesn't take a 0.7 m patch
  // whole, even if its gather radius was raised to 0.8 m.
  return cordLength > 0 && armedRadius <= cordLength * 0.5f * factor;
}

Vec3 GrassGatherMath::GatherCenter(Vec3 hitPoint, Vec3 armedCenter, float gatherRadius, float insetFactor,
                                   float armedRadius, float bundleRadius) {
  Vec3 out = Flat(hitPoint - armedCenter);
  // Moves from the hit toward the patch centre, but not past it. A hit 2 m out with a gather
  // radius of 1.5 m and an inset of 0.5 moves in by 0.75 m and ends 1.25 m out; a hit 0.5 m out
  // ends on the centre.
  if (const float distance = Length(out); distance > 1e-5f)
    out = out * (1 - std::min(Positive(gatherRadius * insetFactor), distance) / distance);
  // The limit keeps the sheaf's thickness inside the armed circle: 1.3 m armed and 0.21 m thick
  // allow 1.09 m. The offset is flat, so the height stays that of armedCenter.
  return armedCenter + ClampLength(out, Positive(armedRadius - bundleRadius));
}

std::optional<GrassGatherMath::Area> GrassGatherMath::RemainingArea(std::span<const Vec3> roots, float patchRadius,
                                                                    float margin) {
  if (roots.empty()) return std::nullopt;
  Vec3 sum{};
  for (const Vec3 root : roots) sum += root;
  // The mean of the roots, so a dense clump pulls the centre to itself. Two roots 2 m apart and a
  // margin of 0.35 m give a radius of 1.35 m, unless patchRadius is smaller.
  const Vec3 center = sum / static_cast<float>(roots.size());
  float farthest = 0;
  for (const Vec3 root : roots) farthest = std::max(farthest, Across(root, center));
  return Area{center, std::min(Positive(margin) + farthest, std::max(0.01f, patchRadius))};
}

// ---- Bodies that stand in it -------------------------------------------------------------------------

bool GrassGatherMath::IsBodyGathered(Vec3 bodyPos, float bodyRadius, Vec3 patchCenter, float patchRadius,
                                     Vec3 gatherCenter, float gatherRadius) {
  // For the patch it is enough that the body's edge touches it, but its middle has to lie within
  // the gather circle.
  return Across(bodyPos, patchCenter) <= Positive(bodyRadius) + Positive(patchRadius) &&
         Across(bodyPos, gatherCenter) <= gatherRadius;
}

int GrassGatherMath::SelectCoreIndex(std::span<const float> masses, float grassMass, float massRatio,
                                     float dominanceRatio) {
  int core = -1;
  float best = 0, runnerUp = 0;
  for (std::size_t i = 0; i < masses.size(); ++i) {
    if (masses[i] > best) {
      runnerUp = std::exchange(best, masses[i]);
      core = static_cast<int>(i);
    } else {
      runnerUp = std::max(runnerUp, masses[i]);
    }
  }
  // With 6 kg of grass and ratios of 1.5 and 2, masses of 70 and 30 kg give the first as core,
  // since 70 reaches both 9 and 60. With 70 and 40 kg there is none. Equal heaviest masses rule
  // each other out at any ratio above 1.
  const bool dominates = best >= grassMass * massRatio && (runnerUp <= 0 || best >= runnerUp * dominanceRatio);
  return dominates ? core : -1;
}

Vec3 GrassGatherMath::MassWeightedCenter(Vec3 grassCenter, float grassMass, std::span<const float> masses,
                                         std::span<const Vec3> positions, int core, float coreSnap01) {
  float total = Positive(grassMass);
  Vec3 sum{};  // from the grass centre
  for (std::size_t i = 0; i < masses.size(); ++i) {
    if (masses[i] <= 0) continue;
    total += masses[i];
    sum += Flat(positions[i] - grassCenter) * masses[i];
  }
  // The grass pulls with its mass at offset zero: 6 kg of it and a body of 18 kg standing 1 m away
  // move the centre by 0.75 m. Without any mass it stays put.
  Vec3 offset = total > 1e-4f ? sum / total : Vec3{};
  // At 1 the sheaf stands on the core and the others no longer count; at 0 the weighted mean
  // stays.
  if (core >= 0) offset = Lerp(offset, Flat(positions[static_cast<std::size_t>(core)] - grassCenter), coreSnap01);
  return grassCenter + offset;
}

float GrassGatherMath::BundleRadius(float baseRadius, Vec3 center, std::span<const Vec3> positions,
                                    std::span<const float> bodyRadii, float standoff, float most) {
  // Grows until each body fits in with its standoff: one of 0.2 m radius, 0.5 m off the centre,
  // needs 0.76 m at a standoff of 0.06 m. The cap comes last, so bodies farther out may stick out
  // of it.
  float radius = baseRadius;
  for (std::size_t i = 0; i < positions.size(); ++i)
    radius = std::max(radius, Across(positions[i], center) + Positive(bodyRadii[i]) + standoff);
  return std::min(radius, most);
}

float GrassGatherMath::CoreBundleRadius(float coreBodyRadius, float standoff, float most) {
  return std::min(std::max(0.05f, coreBodyRadius + Positive(standoff)), most);
}

// ---- Blades --------------------------------------------------------------------------------------------

bool GrassGatherMath::IsRootGathered(Vec3 root, Vec3 center, float radius) { return Across(root, center) <= radius; }

float GrassGatherMath::PackRadiusForCount(int count, float packRadius, float spacingPerBlade) {
  if (count <= 0) return Positive(packRadius);
  // The square root keeps the area per blade constant: 100 blades at 0.02 m need 0.2 m, and four
  // times as many need only twice that.
  return std::max(Positive(packRadius), std::sqrt(static_cast<float>(count)) * Positive(spacingPerBlade));
}

float GrassGatherMath::CoreHugRadius(float bodyRadius, float factor, float standoff) {
  return std::max(0.02f, Positive(standoff) + Positive(bodyRadius) * Clamp01(factor));
}

Vec3 GrassGatherMath::BladePackTarget(Vec3 center, Vec3 root, float gatherRadius, float packRadius) {
  const Vec3 out = Flat(root - center);
  const float distance = Length(out);
  if (packRadius <= 0 || distance < 1e-4f) return center;
  // Keeps each blade's relative place: halfway out in the gather circle becomes halfway out in the
  // pack, and roots beyond the circle end on the pack's rim.
  const float share = gatherRadius > 1e-4f ? Clamp01(distance / gatherRadius) : 1;
  return center + out * (packRadius * share / distance);
}

Vec3 GrassGatherMath::BladeHugTarget(Vec3 center, Vec3 root, float hugRadius) {
  // A root right on the centre has no direction and goes to the Right side.
  return center + DirectionOr(Flat(root - center), Right) * hugRadius;
}

bool GrassGatherMath::ShouldUproot(float travel, float worldHeight, float factor) {
  return std::max(0.01f, worldHeight) * Positive(factor) < travel;
}

float GrassGatherMath::Uproot01(float bend01, float start) {
  // Stretches what is left above start to 0..1: with a start of 0.6 a bend of 0.8 gives 0.5. A
  // start of 1 or more would divide by zero or turn the sign, so it gives 0.
  return start >= 1 ? 0 : Clamp01((bend01 - start) / (1 - start));
}

Vec3 GrassGatherMath::UprootedRoot(Vec3 orig, Vec3 target, float u, float lift) {
  u = Clamp01(u);
  // The sine is zero at both ends and highest halfway, so the hop adds no height at the start or
  // at the target.
  return Lerp(orig, target, SmoothStep01(u)) + Up * (Positive(lift) * std::sin(u * Pi));
}

// ---- Cinch and jump --------------------------------------------------------------------------------------

float GrassGatherMath::BundleLiftAmount(float zMin, float zMax, float height, float anchor01, float deadzone,
                                        float most) {
  // How far the middle of the band lies above the anchor height: a band from 0.8 to 1.2 m on a
  // height of 1.3 m with anchor 0.5 gives 1.0 - 0.65 = 0.35 m. A middle below the anchor gives no
  // lift.
  const float raw = (zMin + zMax) / 2 - std::max(0.01f, height) * Clamp01(anchor01);
  const float lift = Clamp(raw, 0.0f, Positive(most));
  return lift < Positive(deadzone) ? 0 : lift;
}

float GrassGatherMath::PullRestRadius(float coreBodyRadius, float memberBodyRadius, float fallback) {
  return coreBodyRadius <= 0 ? fallback : coreBodyRadius + Positive(memberBodyRadius);
}

float GrassGatherMath::LiftHopSpeed(float lift, float liftMax, float maxSpeed) {
  return liftMax > 1e-4f ? Positive(maxSpeed) * Clamp01(lift / liftMax) : 0;
}

std::optional<GrassGatherMath::Band> GrassGatherMath::TranslateCoverageBand(Band band, float sourceBaseY,
                                                                            float targetBaseY, float targetHeight,
                                                                            float leastWidth) {
  // The world height stays and only the base changes: from a base at 1.0 m to one at 0.8 m, a band
  // of 0.4..0.9 m becomes 0.6..1.1 m. What sticks out of the target is cut off before the width is
  // tested.
  const float shift = sourceBaseY - targetBaseY;
  const Band moved{Clamp(std::min(band.lo, band.hi) + shift, 0.0f, targetHeight),
                   Clamp(std::max(band.lo, band.hi) + shift, 0.0f, targetHeight)};
  if (moved.hi - moved.lo < leastWidth) return std::nullopt;
  return moved;
}

GrassGatherMath::Band GrassGatherMath::UnionWithTorsoBand(Band band, float height) {
  const Band torso = FallbackCoverageBand(height);
  // Only ever widens: at a height of 1.6 m the torso is 0.56..1.2 m, so a band of 0.2..0.8 m
  // becomes 0.2..1.2 m.
  return {std::min(band.lo, torso.lo), std::max(band.hi, torso.hi)};
}

}  // namespace Doduva::Bola
