// The shapes of a tornado: its funnel, the dust round its foot, what flies in it, and how the air in it swirls. Each is
// built once and shared.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Mesh;
class Texture;
}  // namespace Engine

namespace Doduva::Bola {

class WindTornadoMeshes {
 public:
  using Shape = std::shared_ptr<Mesh>;
  static constexpr int FunnelRadial = 18, FunnelRings = 15;
  static constexpr int SkirtRadial = 18, SkirtRings = 5;
  static constexpr int DebrisVariantCount = 3;
  static constexpr int CurlFlowSize = 64;  // texels

  // With the last shape asked for again comes the very same mesh.
  static Shape SharedFunnel(float height, float bottomRadius, float topRadius, float flare);
  static Shape SharedSkirt(float innerRadius, float outerRadius, float dome);
  static const std::array<Shape, DebrisVariantCount>& SharedDebrisSet();  // a stone, a clod, a splinter
  static const std::shared_ptr<Texture>& SharedCurlFlow();                // red and green: where the air flows

  static Shape BuildFunnel(float height, float bottomRadius, float topRadius, float flare, int radial, int rings);
  static Shape BuildSkirt(float innerRadius, float outerRadius, float dome, int radial, int rings);
  static Shape BuildDebris(int variant);
  static float FunnelProfile(float h, float flare);  // 0..1 from the bottom radius to the top one
  static std::vector<std::uint32_t> GridTriangles(int radial, int rings);
  static Vec2 CurlFlowAt(float x, float y);  // repeats every 1
};

}  // namespace Doduva::Bola
