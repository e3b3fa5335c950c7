/*
 * Cuts a glass mesh into pieces and makes each an object with its own mesh, collider and rigid
 * body. Cut works in the glass's own space; AddShard then moves each piece's vertices into the
 * space of its shard, which lies where the piece was. The root is inactive before the first shard
 * is added, so nothing falls until somebody activates it.
 */
#include "game/gimmicks/water/tanks/GlassShards.h"

#include "engine/base/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Doduva {

namespace {
using Piece = std::shared_ptr<Mesh>;

// Across its longer side, more or less askew.
Vec3 CutNormal(const Bounds& piece, Vec3 outward, RandomStream& random) {
  constexpr float askew = 40;  // degrees
  const Vec3 sideways = Cross(Up, outward);
  const float width = Length(Flat(piece.extents));
  // The normal is turned about the outward direction only, so the cut goes straight through the
  // thickness of the glass.
  return AngleAxis(random.Range(-askew, askew), outward) * (piece.extents.y > width ? Up : sideways);
}

// The largest is cut in two until there are enough. A round glass is halved from top to bottom first: what still is a
// ring can't be cut across.
std::vector<Piece> Cut(const Piece& glass, bool isRound, int count) {
  // A fixed seed: the same glass breaks into the same pieces each time.
  RandomStream random(7);
  std::vector<Piece> pieces{glass};
  while (std::ssize(pieces) < count) {
    Piece& largest =
        *std::ranges::max_element(pieces, {}, [](const Piece& piece) { return LengthSquared(piece->bounds.extents); });
    const Vec3 outward = isRound ? GlassShards::OutwardAt(largest->bounds.center) : Forward;
    const Vec3 normal = isRound && pieces.size() == 1 ? Right : CutNormal(largest->bounds, outward, random);
    const auto above = std::make_shared<Mesh>(), below = std::make_shared<Mesh>();
    largest->Cut(largest->bounds.center, normal, *above, *below);
    // A cut that leaves one side empty would repeat without end, so there may be fewer pieces than
    // asked for.
    if (above->triangles.empty() || below->triangles.empty()) break;
    // Written before push_back, which may move the vector's elements and leave this reference
    // dangling.
    largest = above;
    pieces.push_back(below);
  }
  return pieces;
}

void AddShard(SceneObject& parent, const MeshRenderer& glass, const Piece& piece, Quat front) {
  auto& shard = *new SceneObject("Shard", &parent);
  const Vec3 middle = piece->bounds.center;
  shard.SetLocalPose(middle, front);
  for (Vec3& position : piece->positions) position = Inverse(front) * (position - middle);
  for (Vec3& normal : piece->normals) normal = Inverse(front) * normal;
  piece->parts.clear();  // one material for all
  piece->RecomputeBounds();
  piece->Changed();
  auto& renderer = shard.Add<MeshRenderer>();
  renderer.mesh = piece;
  renderer.materials = glass.materials;
  renderer.castShadows = false;
  shard.Add<BoxCollider>();
  shard.Add<Rigidbody>();
}
}  // namespace

SceneObject& GlassShards::CutFrom(MeshRenderer& glass, bool isRound, int count) {
  auto& root = *new SceneObject("Shards", &glass.Owner());
  root.SetActive(false);
  // With a count of 1, or if the first cut fails, the only piece is the glass's own mesh. AddShard
  // would shift its vertices under the pane that still shows it.
  for (const Piece& piece : Cut(glass.mesh, isRound, count))
    if (piece != glass.mesh)
      AddShard(root, glass, piece, isRound ? LookRotation(OutwardAt(piece->bounds.center)) : Quat());
  return root;
}

}  // namespace Doduva
