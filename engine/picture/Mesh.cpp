/*
 * Edits a mesh's vertex and triangle lists and hands out the ready-made shapes. The vertex lists
 * run parallel, so a list is either empty or as long as the positions, and Append pads to keep it
 * so. Clear and Append raise the version themselves; after the Recompute methods or direct writes
 * the caller has to call Changed. The ready-made shapes are finished in Shared and kept for the
 * whole run, so a change to one shows for everybody who holds it.
 */
#include "engine/picture/Mesh.h"

#include "engine/picture/MeshThin.h"
#include "engine/picture/Shapes.h"

namespace Engine {

ASSET(Mesh);

void Mesh::Clear() {
  positions.clear();
  normals.clear();
  uvs.clear();
  colors.clear();
  boneWeights.clear();
  triangles.clear();
  parts.clear();
  boneNames.clear();
  bindPoses.clear();
  blendShapes.clear();
  bounds = {};
  ++version;
}

void Mesh::Changed() { ++version; }

void Mesh::RecomputeBounds() {
  bounds = {};
  if (positions.empty()) return;
  // Starts from a real point, since starting from zero would pull the origin into the box.
  Vec3 low = positions[0], high = positions[0];
  for (const Vec3& position : positions) {
    low = glm::min(low, position);
    high = glm::max(high, position);
  }
  bounds = Bounds::FromMinMax(low, high);
}

// Sums the cross products of the triangles round each vertex. Vertices at one place with separate
// indices aren't joined, which keeps hard edges hard.
void Mesh::RecomputeNormals() {
  normals.assign(positions.size(), Vec3{});
  for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
    const std::uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
    const Vec3 across = Cross(positions[b] - positions[a], positions[c] - positions[a]);  // larger ones weigh more
    normals[a] += across;
    normals[b] += across;
    normals[c] += across;
  }
  for (Vec3& normal : normals) {
    const float length = Length(normal);
    // A vertex without triangles, or with only flat ones, has length 0 and gets Up instead of a
    // division by zero.
    normal = length > 0.0f ? normal / length : Up;
  }
}

// The other mesh must not be this one, as its lists are read while these grow. Bone weights and
// blend shapes aren't taken over.
void Mesh::Append(const Mesh& other, const Mat4& pose) {
  const std::size_t before = positions.size(), count = other.positions.size();
  const auto first = static_cast<std::uint32_t>(before);
  // Fills whichever side lacks the list: 4 vertices without uvs plus 3 with them give 4 fallbacks
  // and 3 real ones. When both lack it, it stays empty.
  const auto join = [&](auto& mine, const auto& others, auto fallback) {
    if (mine.empty() && others.empty()) return;
    mine.resize(before, fallback);
    mine.insert(mine.end(), others.begin(), others.end());
    mine.resize(before + count, fallback);
  };
  join(uvs, other.uvs, Vec2{});
  join(colors, other.colors, Color());
  join(normals, other.normals, Up);
  // The inverse transpose keeps normals upright on their surface under uneven scale, where the
  // pose itself would tilt them.
  const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(pose)));
  for (std::size_t i = before; i < normals.size(); ++i) normals[i] = Normalize(turn * normals[i]);
  Vec3 low(Infinity), high(-Infinity);
  for (const Vec3& position : other.positions) {
    const Vec3 placed(pose * Vec4(position, 1.0f));
    positions.push_back(placed);
    low = glm::min(low, placed);
    high = glm::max(high, placed);
  }
  if (count > 0) {  // not of all its points: some are made of thousands of small shapes
    // An empty mesh's box is replaced, not grown, or its default would be counted in.
    if (before == 0)
      bounds = Bounds::FromMinMax(low, high);
    else
      bounds.Include(Bounds::FromMinMax(low, high));
  }
  // Mirroring turns triangles inside out, so two corners are swapped back: with first = 8, (0, 1,
  // 2) becomes (9, 8, 10).
  const bool mirrored = glm::determinant(glm::mat3(pose)) < 0.0f;
  for (std::size_t i = 0; i + 2 < other.triangles.size(); i += 3) {
    const std::uint32_t* corners = &other.triangles[i];
    triangles.insert(triangles.end(),
                     {first + corners[mirrored ? 1 : 0], first + corners[mirrored ? 0 : 1], first + corners[2]});
  }
  // Stretches the last part to the end of the list: first 36 of 60 indices gives count 24.
  if (!parts.empty()) parts.back().count = static_cast<int>(triangles.size()) - parts.back().first;
  Changed();
}

int Mesh::BlendShapeIndex(std::string_view shape) const {
  for (std::size_t i = 0; i < blendShapes.size(); ++i)
    if (blendShapes[i].name == shape) return static_cast<int>(i);
  return -1;
}

namespace {
std::shared_ptr<Mesh> Shared(const char* name, Mesh mesh) {
  mesh.name = name;
  mesh.RecomputeBounds();
  auto shared = std::make_shared<Mesh>(std::move(mesh));
  MakePlainer(*shared);
  return shared;
}
}  // namespace

// Built at the first call; later calls return the same mesh. The other shapes below work alike.
std::shared_ptr<Mesh> Mesh::Sphere() {
  static const auto mesh = Shared("Sphere", Shapes::Ellipsoid(Vec3(0.5f), 22));
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Cube() {
  static const auto mesh = Shared("Cube", Shapes::Box(Vec3(1.0f), 0, 1));
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Cylinder() {
  static const auto mesh = Shared("Cylinder", Shapes::Cylinder(0.5f, 0.5f, 2, 0, 0, 28, 1));
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Capsule() {
  static const auto mesh = Shared("Capsule", Shapes::Capsule(0.5f, 2, 28));
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Quad() {
  static const auto mesh = [] {
    Mesh quad;
    quad.positions = {{-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}};
    quad.normals.assign(4, -Forward);
    quad.uvs = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    quad.triangles = {0, 2, 1, 1, 2, 3};
    return Shared("Quad", std::move(quad));
  }();
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Plane() {
  static const auto mesh = [] {
    Mesh plane;
    constexpr int parts = 10;  // fine enough to be bent
    for (int z = 0; z <= parts; ++z)
      for (int x = 0; x <= parts; ++x) {
        const Vec2 share{static_cast<float>(x) / parts, static_cast<float>(z) / parts};
        plane.positions.push_back({(share.x - 0.5f) * 10, 0, (share.y - 0.5f) * 10});
        plane.normals.push_back(Up);
        plane.uvs.push_back(share);
      }
    for (std::uint32_t z = 0; z < parts; ++z)
      for (std::uint32_t x = 0; x < parts; ++x) {
        // Rows are 11 vertices apart: z = 1, x = 2 gives a = 13 and b = 24, so the triangles (13,
        // 24, 14) and (14, 24, 25), both facing up.
        const std::uint32_t a = z * (parts + 1) + x, b = a + parts + 1;
        for (const std::uint32_t corner : {a, b, a + 1, a + 1, b, b + 1}) plane.triangles.push_back(corner);
      }
    return Shared("Plane", std::move(plane));
  }();
  return mesh;
}

}  // namespace Engine
