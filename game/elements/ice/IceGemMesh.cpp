/*
 * Makes the gem's mesh in code: a core of 20 triangles and nine six-sided spires with pointed
 * tips, 182 triangles in all. Build adds the core and then each spire by its number, and AddFace
 * turns the triangles outward. Directions, sizes and shades come from hashes of the spire's or
 * triangle's number, so the gem is the same in each run.
 */
#include "game/elements/ice/IceGemMesh.h"

#include <array>

#include "engine/picture/Mesh.h"
#include "game/elements/ice/IceBolaLookFeature.h"

namespace Doduva::Bola {

namespace {

constexpr float CoreRadius = 0.22f;
constexpr int SpireCount = 9;
constexpr float SpireMinLength = 0.44f, SpireLengthJitter = 0.16f;  // from the middle to the tip
constexpr float SpireMinRadius = 0.10f, SpireRadiusJitter = 0.05f;
constexpr float ShoulderAt = 0.6f;  // share of its length where a spire begins to taper
constexpr float BaseSink = 0.06f;   // that it stands in the core
constexpr float DirectionJitter = 0.28f;
constexpr float GoldenAngle = 2.3999631f;

using Math = IceBolaLookFeature;

class GemBuilder {
 public:
  Mesh mesh;

  void AddCore() {
    constexpr float phi = 1.618034f;
    const std::array<Vec3, 12> corners{Vec3(-1, phi, 0), Vec3(1, phi, 0), Vec3(-1, -phi, 0), Vec3(1, -phi, 0),
                                       Vec3(0, -1, phi), Vec3(0, 1, phi), Vec3(0, -1, -phi), Vec3(0, 1, -phi),
                                       Vec3(phi, 0, -1), Vec3(phi, 0, 1), Vec3(-phi, 0, -1), Vec3(-phi, 0, 1)};
    constexpr std::uint8_t faces[20][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                           {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                           {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                           {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
    const auto corner = [&](int i) { return Normalize(corners[static_cast<std::size_t>(i)]) * CoreRadius; };
    for (const auto& face : faces) AddFace(corner(face[0]), corner(face[1]), corner(face[2]), {}, Shade(face_++));
  }

  void AddSpire(int j) {
    // Spreads the spires over a ball: equal steps in height, from 0.889 for the first through 0
    // for the fifth to −0.889 for the last, each a golden angle farther round. The jitter then
    // breaks the pattern.
    const float height = 1 - static_cast<float>(2 * j + 1) / SpireCount,
                ring = std::sqrt(std::max(1 - height * height, 0.0f));
    const float around = GoldenAngle * static_cast<float>(j);
    const auto jitter = [&](int salt) { return 2 * DirectionJitter * (Math::Hash01(j, salt) - 0.5f); };
    const Vec3 way =
        Normalize({ring * std::cos(around) + jitter(1), height + jitter(2), ring * std::sin(around) + jitter(3)});
    const float length = SpireMinLength + SpireLengthJitter * Math::Hash01(j, 4),
                radius = SpireMinRadius + SpireRadiusJitter * Math::Hash01(j, 5);

    // Two axes across the spire. One that points almost straight up or down is crossed with Right,
    // as its product with Up would nearly vanish.
    const Vec3 u = Normalize(Cross(way, std::abs(way.y) < 0.9f ? Up : Right)), w = Cross(way, u);
    std::array<Vec3, 6> base, shoulder;
    for (std::size_t i = 0; i < 6; ++i) {
      const float angle = static_cast<float>(i) * Pi / 3 + Pi * Math::Hash01(j, 6);
      const Vec3 out = (u * std::cos(angle) + w * std::sin(angle)) * radius;
      // Begins 0.16 from the middle, inside the core's radius of 0.22, so that the spire doesn't
      // float above the core.
      base[i] = way * (CoreRadius - BaseSink) + out * 0.8f;
      shoulder[i] = way * (ShoulderAt * length) + out;
    }
    // Both triangles of a side take one number and hence one shade, so that they look like a
    // single facet.
    for (std::size_t i = 0; i < 6; ++i, face_ += 2) {
      const std::size_t k = (i + 1) % 6;
      const Vec3 inside = way * Dot((base[i] + base[k] + shoulder[i] + shoulder[k]) * 0.25f, way);
      AddFace(base[i], base[k], shoulder[k], inside, Shade(face_));
      AddFace(base[i], shoulder[k], shoulder[i], inside, Shade(face_));
    }
    for (std::size_t i = 0; i < 6; ++i)
      AddFace(shoulder[i], shoulder[(i + 1) % 6], way * length, way * (ShoulderAt * length), Shade(face_++) * 1.04f);
  }

 private:
  static Color Shade(int face) {
    const float grey = 0.84f + 0.16f * Math::Hash01(face, 9);
    return {grey, grey, grey};
  }

  // Flat, and turned away from what lies inside.
  void AddFace(Vec3 a, Vec3 b, Vec3 c, Vec3 inside, Color color) {
    // Two corners are swapped along with the normal's sign, so that winding and lighting agree.
    Vec3 normal = Normalize(Cross(b - a, c - a));
    if (Dot((a + b + c) / 3.0f - inside, normal) < 0) {
      normal = -normal;
      std::swap(b, c);
    }
    // Corners aren't shared between triangles: each carries its own face's normal, which keeps the
    // edges hard.
    for (const Vec3 corner : {a, b, c}) {
      mesh.triangles.push_back(static_cast<std::uint32_t>(mesh.positions.size()));
      mesh.positions.push_back(corner);
      mesh.normals.push_back(normal);
      mesh.uvs.push_back(Vec2(1.0f / 3));
      mesh.colors.push_back({std::min(color.r, 1.0f), std::min(color.g, 1.0f), std::min(color.b, 1.0f)});
    }
  }

  int face_ = 0;
};

std::shared_ptr<Mesh> Build() {
  GemBuilder gem;
  gem.AddCore();
  for (int j = 0; j < SpireCount; ++j) gem.AddSpire(j);
  gem.mesh.name = "IceCrystalWeight";
  gem.mesh.RecomputeBounds();
  return std::make_shared<Mesh>(std::move(gem.mesh));
}

}  // namespace

// Built at the first call and then kept; all callers get the same mesh, so a change to it would
// show on each gem.
const std::shared_ptr<Mesh>& IceGemMesh::Shared() {
  static const std::shared_ptr<Mesh> shared = Build();
  return shared;
}

}  // namespace Doduva::Bola
