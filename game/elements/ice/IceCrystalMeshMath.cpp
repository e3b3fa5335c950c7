/*
 * Builds a crystal's mesh: a six-sided prism with shoulder and tip, and small five-sided ones
 * leaning out round its foot. BuildCrystal empties the mesh, then a builder appends the faces of
 * the main crystal and after them those of the small ones. One sequence of dice, begun by the
 * seed, serves form and shading alike, so a draw that is added, dropped or moved changes whatever
 * is made after it. Seeds and variants come from hashing a place in centimetres.
 */
#include "game/elements/ice/IceCrystalMeshMath.h"

#include <algorithm>

#include "engine/picture/Mesh.h"

namespace Doduva::Bola {

namespace {

constexpr std::size_t MainSides = 6, SmallSides = 5;
// Jitter leaves neighbouring corners at most 70 degrees apart, so at full width the flat side at
// the prism's top is still 0.615 * cos 35° = 0.504 from the axis.
constexpr float BaseRadius = 0.7f, PrismTopRadius = 0.615f;  // of the corners; the flat sides reach at least 0.5
constexpr float ShoulderY = 0.9f, ShoulderWidth = 0.45f;

class Dice {
 public:
  explicit Dice(std::uint32_t seed) : state_(IceCrystalMeshMath::Hash(seed ? seed : Golden)) {}
  float Next01() {
    state_ = IceCrystalMeshMath::Hash(state_ + Golden);
    // 24 bits fit a float exactly, so the result stays below 1: at most 16777215 / 16777216.
    return static_cast<float>(state_ & 0xFFFFFF) / 16777216;
  }
  float Range(float low, float high) { return low + (high - low) * Next01(); }

 private:
  static constexpr std::uint32_t Golden = 0x9E3779B9;
  std::uint32_t state_;
};

template <std::size_t Sides>
using Ring = std::array<Vec3, Sides>;

class CrystalBuilder {
 public:
  CrystalBuilder(std::uint32_t seed, Mesh& mesh) : dice_(seed), mesh_(mesh) {}

  void AddMain(std::span<const float> profile) {
    Ring<MainSides> corners;
    for (std::size_t i = 0; i < MainSides; ++i) {
      const float angle = ((static_cast<float>(i) + 0.5f) / MainSides * 360 + dice_.Range(-5, 5)) * DegToRad;
      corners[i] = Vec3(std::cos(angle), 0, std::sin(angle)) * (1 + 0.16f * dice_.Next01());
    }
    // A profile of fewer than two entries gives two rings of width 1, foot and top. With nine, the
    // rings stand 0.75 / 8 apart.
    const std::size_t rings = std::max<std::size_t>(profile.size(), 2);
    // Draws no dice, so asking for the same ring twice gives the same corners.
    const auto ringAt = [&](std::size_t j) {
      const float t = static_cast<float>(j) / static_cast<float>(rings - 1);
      const float width = profile.size() > 1 ? Clamp(profile[j], IceCrystalMeshMath::MinProfileRadius, 1.0f) : 1;
      return Scaled(corners, width * LerpUnclamped(BaseRadius, PrismTopRadius, t), IceCrystalMeshMath::PrismTopY * t);
    };
    const Ring<MainSides> foot = ringAt(0), top = ringAt(rings - 1), shoulder = Scaled(top, ShoulderWidth, ShoulderY);
    const float tipX = dice_.Range(-0.06f, 0.06f), tipZ = dice_.Range(-0.06f, 0.06f);
    for (std::size_t j = 0; j + 1 < rings; ++j) AddBridge(ringAt(j), ringAt(j + 1));
    AddBridge(top, shoulder);
    AddCap(shoulder, {tipX, 1, tipZ});
    AddFloor(foot);
  }

  void AddSmallOnes(float footWidth) {
    // The product stays below 2.999, so there are 3, 4 or 5.
    const int count = 3 + static_cast<int>(2.999f * dice_.Next01());
    const float first = 2 * Pi * dice_.Next01();
    for (int k = 0; k < count; ++k) {
      // Even five of them, 1.26 rad apart, keep at least 0.55 rad between neighbours after two
      // shifts of 0.35.
      const float azimuth =
          first + 2 * Pi * static_cast<float>(k) / static_cast<float>(count) + dice_.Range(-0.35f, 0.35f);
      const float distance = dice_.Range(0.55f, 0.85f) * footWidth;
      const float height = dice_.Range(0.3f, 0.55f), radius = dice_.Range(0.1f, 0.2f), tilt = dice_.Range(12, 32);
      AddSmall(Vec3(std::cos(azimuth), 0, std::sin(azimuth)), distance, height, radius, tilt);
    }
  }

 private:
  struct Corner {
    Vec3 position;
    Vec2 fromRidges;  // 0..1 of the way across its side, from either ridge: ice is bright there
  };
  static constexpr Vec2 AtFirst{0, 1}, AtSecond{1, 0}, Inside{1, 1};

  template <std::size_t Sides>
  static Ring<Sides> Scaled(Ring<Sides> ring, float width, float y) {
    for (Vec3& corner : ring) corner = {corner.x * width, y, corner.z * width};
    return ring;
  }

  // Its tip leans outward.
  void AddSmall(Vec3 out, float distance, float height, float radius, float tiltDeg) {
    const Quat lean = AngleAxis(tiltDeg, Cross(Up, out));
    Vec3 middle = out * distance;
    Ring<SmallSides> lower, upper;
    for (std::size_t i = 0; i < SmallSides; ++i) {
      const float angle = (static_cast<float>(i) + 0.5f) / SmallSides * 2 * Pi;
      const Vec3 corner = Vec3(std::cos(angle), 0, std::sin(angle)) * (radius * (1 + 0.2f * dice_.Next01()));
      lower[i] = lean * corner;
      upper[i] = lean * (corner * 0.8f + Up * (0.7f * height));
    }
    const float lowest = std::ranges::min_element(lower, {}, &Vec3::y)->y;
    // Tilting pushes one side of the foot down; the crystal is raised just enough to sink no
    // deeper than the limit. With its lowest corner at -0.127 it rises by 0.067; at -0.04 it stays
    // where it is.
    middle.y = std::max(0.0f, -IceCrystalMeshMath::MaxSmallCrystalSink - lowest);
    for (std::size_t i = 0; i < SmallSides; ++i) lower[i] += middle, upper[i] += middle;
    AddBridge(lower, upper);
    AddCap(upper, middle + lean * (Up * height));
    AddFloor(lower);
  }

  template <std::size_t Sides>
  void AddBridge(const Ring<Sides>& lower, const Ring<Sides>& upper) {
    for (std::size_t i = 0; i < Sides; ++i) {
      const std::size_t j = (i + 1) % Sides;
      const Color color = Shade((lower[i].y + upper[i].y) / 2);
      // This order of corners makes AddFace's normal point outward; swapping two would turn it
      // into the ice. Both triangles take one colour, so that the side looks like a single face.
      AddFace({{{lower[i], AtFirst}, {upper[i], AtFirst}, {upper[j], AtSecond}}}, color);
      AddFace({{{lower[i], AtFirst}, {upper[j], AtSecond}, {lower[j], AtSecond}}}, color);
    }
  }
  template <std::size_t Sides>
  void AddCap(const Ring<Sides>& ring, Vec3 tip) {
    for (std::size_t i = 0; i < Sides; ++i)
      AddFace({{{ring[(i + 1) % Sides], AtSecond}, {ring[i], AtFirst}, {tip, {0, 0}}}}, Shade((ring[i].y + tip.y) / 2));
  }
  template <std::size_t Sides>
  void AddFloor(const Ring<Sides>& ring) {
    const Color color = Shade(0);
    for (std::size_t i = 2; i < Sides; ++i)
      AddFace({{{ring[0], Inside}, {ring[i - 1], Inside}, {ring[i], Inside}}}, color);
  }

  Color Shade(float y) {  // darker at the foot, and each face its own
    const float grey = Lerp(0.72f, 1, y / 0.45f) * dice_.Range(0.88f, 1.08f);
    return {grey, grey, grey};
  }
  // Corners aren't shared between faces, so each face keeps its own normal and colour and the
  // edges stay sharp. One without area gets Up as its normal.
  void AddFace(const std::array<Corner, 3>& face, Color color) {
    const Vec3 a = face[0].position, normal = DirectionOr(Cross(face[1].position - a, face[2].position - a), Up);
    for (const Corner& corner : face) {
      mesh_.triangles.push_back(static_cast<std::uint32_t>(mesh_.positions.size()));
      mesh_.positions.push_back(corner.position);
      mesh_.uvs.push_back(corner.fromRidges);
      mesh_.normals.push_back(normal);
      mesh_.colors.push_back(color);
    }
  }

  Dice dice_;
  Mesh& mesh_;
};

}  // namespace

void IceCrystalMeshMath::BuildCrystal(std::uint32_t seed, std::span<const float> ringProfile, Mesh& into) {
  into.Clear();
  CrystalBuilder builder(seed, into);
  builder.AddMain(ringProfile);
  // Clamped as in AddMain, so that the small ones keep to the main crystal's foot: a first ring of
  // 0.2 counts as 0.34 in both.
  builder.AddSmallOnes(ringProfile.size() > 1 ? Clamp(ringProfile[0], MinProfileRadius, 1.0f) : 1);
  into.RecomputeBounds();
  into.Changed();
}

// Each step can be undone, so different inputs never give the same result; 0 stays 0.
std::uint32_t IceCrystalMeshMath::Hash(std::uint32_t x) {
  x ^= x >> 16;
  x *= 0x7FEB352D;
  x ^= x >> 15;
  x *= 0x846CA68B;
  return x ^ (x >> 16);
}

int IceCrystalMeshMath::VariantIndexFor(Vec3 basePos, int variantCount) {
  // Also keeps a count of 0 out of the remainder below.
  if (variantCount < 2) return 0;
  const auto cell = [](float metres) { return static_cast<std::uint32_t>(RoundToInt(metres * 100)); };
  const std::uint32_t mixed =
      (cell(basePos.x) * 73856093u) ^ (cell(basePos.y) * 19349663u) ^ (cell(basePos.z) * 83492791u);
  return static_cast<int>(Hash(mixed) % static_cast<std::uint32_t>(variantCount));
}

std::uint32_t IceCrystalMeshMath::SeedFor(Vec3 basePos) {
  constexpr std::array<std::uint32_t, 4> seeds{101, 202, 303, 404};
  return seeds[static_cast<std::size_t>(VariantIndexFor(basePos, seeds.size()))];
}

}  // namespace Doduva::Bola
