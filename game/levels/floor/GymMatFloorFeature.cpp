/*
 * Reacts to an opened gate, but only if at least one of the bodies it woke is a mat. The level's
 * arm then decides: A adds one static box whose top is level with the ground's, B turns the mats
 * kinematic and switches their colliders off. Any other arm changes nothing.
 */
#include "game/levels/floor/GymMatFloorFeature.h"

#include "engine/physics/Physics.h"
#include "game/levels/Level.h"

namespace Doduva {

namespace {
// Keeps the division in EnsureSlab finite: a scale near 0 counts as 1, a mirrored one by its size.
float SafeScale(float scale) { return std::abs(scale) < 1e-4f ? 1 : std::abs(scale); }
}  // namespace

void GymMatFloorFeature::OnGateOpened(Level& level, const Bodies& wokenBodies) {
  if (std::any_of(wokenBodies.begin(), wokenBodies.end(), [](const auto& body) { return body && IsMat(*body); }))
    Apply(ResolveArm(&level), level, wokenBodies);
}

void GymMatFloorFeature::Apply(FeatureArm arm, Level& level, const Bodies& wokenBodies) {
  if (arm == FeatureArm::A) EnsureSlab(level);
  if (arm == FeatureArm::B) KeepMatsAsleep(wokenBodies);
}

bool GymMatFloorFeature::IsMat(const Rigidbody& body) { return body.Owner().Name() == MatNodeName; }

void GymMatFloorFeature::KeepMatsAsleep(const Bodies& bodies) {
  for (const Ref<Rigidbody>& body : bodies) {
    if (!body || !IsMat(*body)) continue;
    body->SetKinematic(true);
    for (Collider* collider : body->Owner().GetAll<Collider>()) collider->SetEnabled(false);
  }
}

BoxCollider* GymMatFloorFeature::EnsureSlab(Level& level) {
  SceneObject& root = level.Owner();
  // Later gates find the slab by its name, so a level gets no second one.
  if (const SceneObject* slab = root.Child(SlabNodeName)) return slab->Get<BoxCollider>();
  const SceneObject* ground = root.Child(GroundNodeName);
  const Collider* surface = ground ? ground->Get<Collider>() : nullptr;
  if (!surface) return nullptr;
  // World bounds are read next and must reflect where the transforms are now.
  Physics::SyncTransforms();
  const Bounds bounds = SlabBounds(surface->WorldBounds(), SlabThickness);

  auto& slab = *new SceneObject(std::string(SlabNodeName), &root);
  slab.SetLayer(ground->Layer());
  slab.SetPose(bounds.center, Quat());
  auto& box = slab.Add<BoxCollider>();
  const Vec3 scale = slab.Scale();
  // The box's size is local: 20 m of ground under a scale of 2 needs 10.
  box.SetSize(bounds.Size() / Vec3(SafeScale(scale.x), SafeScale(scale.y), SafeScale(scale.z)));
  box.SetMaterial(surface->Material());
  return &box;
}

Bounds GymMatFloorFeature::SlabBounds(const Bounds& ground, float thickness) {
  const float half = std::max(thickness, 0.01f) / 2;
  // Ground with its top at y = 0 and a thickness of 1 gives a centre at −0.5, so the slab spans −1
  // to 0.
  return {{ground.center.x, ground.Max().y - half, ground.center.z}, {ground.extents.x, half, ground.extents.z}};
}

}  // namespace Doduva
