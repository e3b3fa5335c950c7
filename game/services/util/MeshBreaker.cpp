/*
 * Splits meshes by repeated plane cuts and sends the new pieces flying. Break first lifts doomed
 * targets out of one another, then gives each renderer a Shatter, whose recursion cuts every piece
 * until the count runs out. A half becomes a new scene object with renderer, collider and body,
 * unless a kept target takes it as its own mesh.
 */
#include "game/services/util/MeshBreaker.h"

#include <set>

#include "engine/base/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"

namespace Pelko {
namespace {

// Holds what stays the same for one target, so the recursion passes down only the piece and the
// count.
struct Shatter {
  std::shared_ptr<Material> material;
  MeshBreaker::Explosion explosion;
  bool keepTarget;

  // A count of 3 cuts the target, then both halves, then all four quarters.
  void CutAtRandom(MeshRenderer& target, int count) const {
    const Bounds bounds = target.WorldBounds();
    const Vec3 e = bounds.extents;
    const float x = Random::Range(-e.x, e.x), y = Random::Range(-e.y, e.y), z = Random::Range(-e.z, e.z);
    const Vec3 normal = target.Owner().Rotation() * DirectionOr({x, y, z}, Up);
    const std::vector<MeshRenderer*> pieces = Cut(target, bounds.center, normal);
    if (count < 2) return;
    for (MeshRenderer* piece : pieces) CutAtRandom(*piece, count - 1);
  }

 private:
  std::vector<MeshRenderer*> Cut(MeshRenderer& target, Vec3 anchor, Vec3 normal) const {
    const SceneObject& owner = target.Owner();
    // A plane's normal goes from world to local by the transposed matrix, which keeps it square to
    // the plane under uneven scale: with a scale of (2, 1, 1), (1, 1, 0) becomes (2, 1, 0) before
    // it is normalized.
    const Vec3 localNormal = Normalize(glm::transpose(glm::mat3(owner.LocalToWorld())) * normal);
    const auto above = std::make_shared<Mesh>(), below = std::make_shared<Mesh>();
    target.mesh->Cut(owner.PointToLocal(anchor), localNormal, *above, *below);
    // A plane that misses leaves the target whole but still in the list, so the next level of the
    // recursion tries it again with another plane.
    if (above->triangles.empty() || below->triangles.empty()) return {&target};  // the middle of its box lies beside it
    above->parts.clear();                                                        // one material for all
    below->parts.clear();

    if (!keepTarget) {
      // Both pieces must exist before the target goes, since AddPiece reads name, parent, layer
      // and pose from it.
      MeshRenderer &one = AddPiece(target, above), &other = AddPiece(target, below);
      target.Owner().SetActive(false);
      Destroy(&target.Owner());
      return {&one, &other};
    }
    MeshRenderer& piece = AddPiece(target, below);
    target.mesh = above;
    if (auto* collider = owner.Get<MeshCollider>()) collider->SetMesh(above, collider->convex);
    return {&target, &piece};
  }

  MeshRenderer& AddPiece(const MeshRenderer& target, const std::shared_ptr<Mesh>& mesh) const {
    const SceneObject& from = target.Owner();
    SceneObject& piece = *new SceneObject(from.Name(), from.Parent());
    piece.SetLayer(from.Layer());
    // The cut meshes are still in the target's local space, so the same parent, pose and scale put
    // each piece exactly where it was.
    piece.SetLocalPose(from.LocalPosition(), from.LocalRotation());
    piece.SetLocalScale(from.LocalScale());
    auto& renderer = piece.Add<MeshRenderer>();
    renderer.mesh = mesh;
    if (material) renderer.SetMaterials({material});
    piece.Add<MeshCollider>().SetMesh(mesh, true);
    piece.Add<Rigidbody>().AddExplosion(explosion.force, explosion.position, explosion.radius);
    return renderer;
  }
};

// What hangs on a thing that goes would go with it.
void TakeApart(const std::vector<MeshRenderer*>& things) {
  std::set<const SceneObject*> going;
  for (const MeshRenderer* thing : things) going.insert(&thing->Owner());
  // The walk goes on to the root, past parents that stay: if a crate and a knob go, and the knob
  // hangs on a lid that hangs on the crate, the knob still moves out to the crate's parent, as the
  // lid goes with the crate.
  for (MeshRenderer* thing : things)
    for (SceneObject* above = thing->Owner().Parent(); above; above = above->Parent())
      if (going.contains(above)) thing->Owner().SetParent(above->Parent());
}

}  // namespace

void MeshBreaker::Break(const std::vector<MeshRenderer*>& cutRenderers,
                        const std::shared_ptr<Material>& cutFaceMaterial, int cutCount, const Explosion& explosion,
                        bool keepTarget) {
  if (!keepTarget) TakeApart(cutRenderers);
  for (MeshRenderer* renderer : cutRenderers) {
    // Without a material for the cut faces each renderer's own first one serves; if that is null
    // too, the materials are left alone.
    const Shatter shatter{cutFaceMaterial ? cutFaceMaterial : renderer->FirstMaterial(), explosion, keepTarget};
    if (shatter.material) renderer->SetMaterials({shatter.material});
    shatter.CutAtRandom(*renderer, cutCount);
  }
}

}  // namespace Pelko
