// The shape of ice crystals: how large one must be to hold a body, and its faces. Place and seed decide all chance in
// it, so that the same crystal always comes out alike.
//
// Fits (IceCrystalFits.cpp) measure the body; BuildCrystal (IceCrystalMeshMath.cpp) makes a mesh of unit size, which
// CrystalFit::ToLocalScale stretches over it.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "game/Names.h"
#include "game/elements/ice/CrystalFit.h"

namespace Engine {
class Mesh;
}

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
}

class IceCrystalMeshMath {
 public:
  static constexpr float PrismTopY = 0.75f;  // of a mesh 1 high; above it are shoulder and tip
  static constexpr int ProfileBands = 12, ProfileRings = 9;
  static constexpr float MinProfileRadius = 0.34f;      // share of the full width, of the narrowest ring
  static constexpr float MinHeightPerRadius = 2.2f;     // lower ones would look like stones
  static constexpr float DomeHeightPerRadius = 0.7f;    // over who lies: a crystal would hide half the level
  static constexpr float SeatedHeightPerRadius = 1.6f;  // of a body; the flatter one lies, the lower the ice
  static constexpr float MaxSmallCrystalSink = 0.06f;

  // ---- Fits
  static CrystalFit FitOverSurface(const Sim::CylinderSurface& surface);  // upright, with an even width
  static CrystalFit FitAlongAxis(std::span<const Vec3> bones, float bodyRadius, Vec3 up);
  static CrystalFit FitOverSilhouette(std::span<const Vec3> skin, Vec3 up);  // the only one with a profile
  // Leans away from the middle of a bundle, more the further out it stands.
  static Vec3 RadialUpAxis(Vec3 basePoint, Vec3 clusterCenter, float maxTiltDeg, float fullTiltDistance);

  struct Circle {
    Vec2 center{};
    float radius = 0;
  };
  static Circle MinEnclosingCircle(std::span<const Vec2> points);
  static void FillEmptyBands(std::span<float> bands);  // with the wider of their neighbours
  // One width a ring, of a prism that is taller than the body by the margin. Empty without bands.
  static std::vector<float> ResampleProfileForRings(std::span<const float> bands, float heightMargin, int ringCount);

  // ---- Mesh
  // Without a profile the prism is straight.
  static void BuildCrystal(std::uint32_t seed, std::span<const float> ringProfile, Mesh& into);
  static std::uint32_t Hash(std::uint32_t x);
  static int VariantIndexFor(Vec3 basePos, int variantCount);  // the same for every point of a centimetre
  static std::uint32_t SeedFor(Vec3 basePos);                  // of one of four shapes
};

}  // namespace Doduva::Bola
