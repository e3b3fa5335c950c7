/*
 * Builds the tornado's meshes and its flow texture in code. The shared getters keep results in
 * function statics: funnel and skirt are rebuilt when their measures change, the debris set and
 * the texture are made once. Funnel and skirt give BuildRings a rule for one vertex, and
 * GridTriangles joins the rows, so both must agree on radial + 1 vertices a row. Debris is listed
 * as corners and faces, which BuildDebris turns into flat-sided meshes.
 */
#include "game/elements/wind/WindTornadoMeshes.h"

#include <numeric>

#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"

namespace Doduva::Bola {

namespace {

constexpr float Straight = 0.001f;  // a flare below that makes a cone

// Holds one mesh, the last asked for. Callers that alternate between different measures rebuild it
// each time.
struct Cached {
  Vec4 key{};
  WindTornadoMeshes::Shape mesh;

  template <class Build>
  const WindTornadoMeshes::Shape& For(Vec4 wanted, Build build) {
    const Vec4 way = wanted - key;
    // The key starts at zero, so only the mesh tells whether something was built; measures within
    // 1e-5 of the key count as the same.
    if (!mesh || glm::dot(way, way) >= 1e-10f) {
      mesh = build();
      key = wanted;
    }
    return mesh;
  }
};

// Rows of vertices round the vertical; the first and the last of a row lie in one place, where the texture closes.
struct RingVertex {
  Vec3 position, normal;
};
template <class At>
WindTornadoMeshes::Shape BuildRings(const char* name, int radial, int rings, At at) {
  auto mesh = std::make_shared<Mesh>();
  mesh->name = name;
  for (int i = 0; i <= rings; ++i)
    for (int j = 0; j <= radial; ++j) {
      const float row = static_cast<float>(i) / static_cast<float>(rings);
      const float column = static_cast<float>(j) / static_cast<float>(radial);
      // The negative angle goes with the order in GridTriangles: on a funnel the cross product of
      // a triangle's edges then points outward.
      const float angle = -2 * Pi * column;
      const RingVertex vertex = at(row, Vec3(std::cos(angle), 0, std::sin(angle)));
      mesh->positions.push_back(vertex.position);
      mesh->normals.push_back(vertex.normal);
      mesh->uvs.emplace_back(column, row);
    }
  mesh->triangles = WindTornadoMeshes::GridTriangles(radial, rings);
  mesh->RecomputeBounds();
  return mesh;
}

// ---- What flies in it

struct Debris {
  const char* name;
  Color color;
  std::vector<Vec3> corners;
  std::vector<std::array<std::size_t, 3>> faces;
};

Debris Stone() {
  constexpr float angles[] = {0, 70, 148, 212, 290}, radii[] = {0.5f, 0.4f, 0.54f, 0.4f, 0.46f},
                  heights[] = {0.08f, -0.07f, 0.03f, 0.1f, -0.06f};
  Debris stone{"WindTornadoDebris_Stone", {0.42f, 0.41f, 0.39f}, {}, {}};
  // Five corners form a ring, with 5 above and 6 below; each step round it gives one face to
  // either, ten in all.
  for (std::size_t i = 0; i < 5; ++i) {
    const float angle = angles[i] * DegToRad;
    stone.corners.emplace_back(std::cos(angle) * radii[i], heights[i], std::sin(angle) * radii[i]);
    stone.faces.push_back({5, i, (i + 1) % 5});
    stone.faces.push_back({6, (i + 1) % 5, i});
  }
  stone.corners.emplace_back(0.06f, 0.4f, -0.04f);
  stone.corners.emplace_back(-0.05f, -0.36f, 0.05f);
  return stone;
}

Debris Clod() {
  Debris clod{"WindTornadoDebris_Clod",
              {0.3f, 0.21f, 0.14f},
              {{0.5f, 0.06f, 0.05f},
               {-0.44f, -0.04f, 0.1f},
               {0.08f, 0.3f, -0.06f},
               {-0.04f, -0.24f, 0.02f},
               {0.02f, 0.05f, 0.42f},
               {-0.06f, 0.02f, -0.48f}},
              {}};
  // The bits of i pick one corner from each of the pairs 0/1, 2/3 and 4/5, so opposite corners
  // never share a face: 5 gives {1, 2, 5}.
  for (std::size_t i = 0; i < 8; ++i) clod.faces.push_back({i % 2, 2 + i / 2 % 2, 4 + i / 4});
  return clod;
}

Debris Splinter() {
  // Corners 0 to 2 are one end and 3 to 5 the other: two end faces, then two triangles for each of
  // three sides.
  return {"WindTornadoDebris_Splinter",
          {0.48f, 0.34f, 0.2f},
          {{-0.56f, 0.09f, 0},
           {-0.48f, -0.07f, 0.11f},
           {-0.6f, -0.05f, -0.1f},
           {0.62f, 0.04f, 0.03f},
           {0.5f, -0.05f, 0.05f},
           {0.55f, -0.02f, -0.05f}},
          {{0, 1, 2}, {3, 5, 4}, {0, 1, 4}, {0, 4, 3}, {1, 2, 5}, {1, 5, 4}, {2, 0, 3}, {2, 3, 5}}};
}

}  // namespace

// ---- Shared --------------------------------------------------------------------------------------

WindTornadoMeshes::Shape WindTornadoMeshes::SharedFunnel(float height, float bottomRadius, float topRadius,
                                                         float flare) {
  static Cached shared;
  return shared.For({height, bottomRadius, topRadius, flare},
                    [&] { return BuildFunnel(height, bottomRadius, topRadius, flare, FunnelRadial, FunnelRings); });
}

WindTornadoMeshes::Shape WindTornadoMeshes::SharedSkirt(float innerRadius, float outerRadius, float dome) {
  static Cached shared;
  return shared.For({innerRadius, outerRadius, dome, 0},
                    [&] { return BuildSkirt(innerRadius, outerRadius, dome, SkirtRadial, SkirtRings); });
}

const std::array<WindTornadoMeshes::Shape, WindTornadoMeshes::DebrisVariantCount>&
WindTornadoMeshes::SharedDebrisSet() {
  static const std::array shared{BuildDebris(0), BuildDebris(1), BuildDebris(2)};
  return shared;
}

const std::shared_ptr<Texture>& WindTornadoMeshes::SharedCurlFlow() {
  static const auto shared = [] {
    std::vector<Vec2> flows;
    // Starts above zero so that the division below works even for a field without flow.
    float strongest = 1e-4f;
    for (int j = 0; j < CurlFlowSize; ++j)
      for (int i = 0; i < CurlFlowSize; ++i) {
        const Vec2 flow =
            flows.emplace_back(CurlFlowAt(static_cast<float>(i) / CurlFlowSize, static_cast<float>(j) / CurlFlowSize));
        strongest = std::max({strongest, std::abs(flow.x), std::abs(flow.y)});
      }
    auto texture = std::make_shared<Texture>(CurlFlowSize, CurlFlowSize);
    texture->name = "WindTornadoCurlFlow";
    texture->repeat = texture->linear = true;
    for (int i = 0; i < CurlFlowSize * CurlFlowSize; ++i) {
      const Vec2 flow = flows[static_cast<std::size_t>(i)] / strongest;
      // Maps -1..1 to 0..1: no flow becomes 0.5, and -0.5 of the strongest becomes 0.25.
      texture->Set(i % CurlFlowSize, i / CurlFlowSize, {0.5f + 0.5f * flow.x, 0.5f + 0.5f * flow.y, 128 / 255.0f});
    }
    texture->Changed();
    return texture;
  }();
  return shared;
}

// ---- Builders ------------------------------------------------------------------------------------

float WindTornadoMeshes::FunnelProfile(float h, float flare) {
  h = Clamp01(h);
  // Runs from 0 to 1. A flare of 3 gives 0.18 at half height, so radii 0.22 and 2.6 make 0.65
  // there, where a cone has 1.41. At flare 0 the quotient would be 0 / 0, hence the straight line.
  return flare < Straight ? h : std::expm1(h * flare) / std::expm1(flare);
}

std::vector<std::uint32_t> WindTornadoMeshes::GridTriangles(int radial, int rings) {
  std::vector<std::uint32_t> triangles;
  for (int i = 0; i < rings; ++i)
    for (int j = 0; j < radial; ++j) {
      // With radial 3 a row has 4 vertices, so the first square is 0, 1, 4 and 1, 5, 4.
      const auto here = static_cast<std::uint32_t>(i * (radial + 1) + j),
                 above = here + static_cast<std::uint32_t>(radial + 1);
      triangles.insert(triangles.end(), {here, here + 1, above, here + 1, above + 1, above});
    }
  return triangles;
}

WindTornadoMeshes::Shape WindTornadoMeshes::BuildFunnel(float height, float bottomRadius, float topRadius, float flare,
                                                        int radial, int rings) {
  const float wider = topRadius - bottomRadius;
  // How fast the radius grows with height, from the derivative of FunnelProfile; it tilts the
  // normal to stand at right angles to the wall.
  const auto slope = [&](float h) {
    return wider / height * (flare < Straight ? 1 : flare / std::expm1(flare) * std::exp(h * flare));
  };
  Shape funnel = BuildRings("WindTornadoFunnel", std::max(radial, 3), std::max(rings, 1), [&](float h, Vec3 out) {
    return RingVertex{out * (bottomRadius + wider * FunnelProfile(h, flare)) + Up * (h * height),
                      Normalize(out - Up * slope(h))};
  });
  // It sways far out of its shape at rest.
  const float reach = topRadius + 0.6f * std::max(bottomRadius, topRadius) + 0.3f * height;
  // Replaces the bounds from BuildRings. Height 8 and radii 0.22 and 2.6 give a reach of 2.6 +
  // 1.56 + 2.4 = 6.56.
  funnel->bounds = {Up * (height / 2), Vec3(reach, 0.7f * height, reach)};
  return funnel;
}

WindTornadoMeshes::Shape WindTornadoMeshes::BuildSkirt(float innerRadius, float outerRadius, float dome, int radial,
                                                       int rings) {
  // The cosine puts the dust at dome on the inner edge, half of it midway and 0 at the outer edge.
  return BuildRings("WindTornadoSkirt", std::max(radial, 3), std::max(rings, 1), [&](float b, Vec3 out) {
    return RingVertex{out * Lerp(innerRadius, outerRadius, b) + Up * ((0.5f + 0.5f * std::cos(Pi * b)) * dome), Up};
  });
}

WindTornadoMeshes::Shape WindTornadoMeshes::BuildDebris(int variant) {
  const Debris piece = variant == 0 ? Stone() : variant == 1 ? Clod() : Splinter();
  const Vec3 middle =
      std::accumulate(piece.corners.begin(), piece.corners.end(), Zero) / static_cast<float>(piece.corners.size());
  auto mesh = std::make_shared<Mesh>();
  mesh->name = piece.name;
  for (const auto& face : piece.faces) {
    std::array corners{piece.corners[face[0]], piece.corners[face[1]], piece.corners[face[2]]};
    Vec3 normal = Normalize(Cross(corners[1] - corners[0], corners[2] - corners[0]));
    // A normal toward the middle means the face was listed the other way round; corners and normal
    // turn together, so the lists above need keep no winding.
    if (Dot((corners[0] + corners[1] + corners[2]) / 3.0f - middle, normal) < 0) {
      std::swap(corners[1], corners[2]);
      normal = -normal;
    }
    // Faces share no vertices, so that each keeps its own flat normal: the stone gets 30.
    for (const Vec3 corner : corners) {
      mesh->triangles.push_back(static_cast<std::uint32_t>(mesh->positions.size()));
      mesh->positions.push_back(corner);
      mesh->normals.push_back(normal);
      mesh->colors.push_back(piece.color);
    }
  }
  mesh->RecomputeBounds();
  return mesh;
}

// Eight waves; the air runs along their crests, so that it gathers nowhere.
Vec2 WindTornadoMeshes::CurlFlowAt(float x, float y) {
  struct Wave {
    float u, v, phase, strength;
  };
  constexpr Wave waves[] = {{2, 1, 0.3f, 1},      {-3, 2, 1.7f, 0.85f}, {4, -1, 2.9f, 0.75f}, {1, 4, 4.1f, 0.65f},
                            {-2, -3, 5.3f, 0.6f}, {5, 2, 0.9f, 0.5f},   {3, -5, 2.2f, 0.45f}, {-4, 3, 3.6f, 0.4f}};
  Vec2 flow(0, 0);
  // u and v are whole numbers, so a step of 1 in x or y makes whole turns and the tile closes: the
  // first wave makes 2 in x. Dividing by the length of (u, v) leaves strength alone to set how
  // much a wave counts.
  for (const auto& [u, v, phase, strength] : waves)
    flow += Vec2(v, -u) * (strength / std::hypot(u, v) * 2 * Pi * std::cos(phase + 2 * Pi * (u * x + v * y)));
  return flow;
}

}  // namespace Doduva::Bola
