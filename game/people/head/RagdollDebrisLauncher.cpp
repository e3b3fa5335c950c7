/*
 * Turns worn things into loose physics bodies, either as a copy of a renderer's mesh in a box or
 * by moving the objects themselves under a new ball. Both ways share the steps: find the parent,
 * add a collider and a body, set velocity and spin, exempt colliders, then choose layer and
 * lifetime. The level above the person, if there is one, decides whether debris is kept. A missing
 * level is no error: the person then serves as parent and the debris is temporary.
 */
#include "game/people/head/RagdollDebrisLauncher.h"
#include "game/gimmicks/PassUntilApart.h"

#include <array>

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::Bola {

using ActiveRagdoll::ActiveRagdollController;
using Params = RagdollDebrisLauncher::Params;

namespace {

// Unit, along the ground; zero when it points straight up or nowhere.
Vec3 Heading(Vec3 direction) {
  const Vec3 way = Flat(direction);
  return LengthSquared(way) > 1e-6f ? Normalize(way) : Zero;
}

// With 3 up, 1 sideways, 2 forward and a hint along +z, the upward speed is exactly 3 and the
// speed along z lies between 1 and 3. A vertical hint adds no forward part.
Vec3 PopVelocity(const Params& p, Vec3 forwardHint) {
  const Vec2 drift = Random::InUnitCircle() * p.popHorizSpeed;
  return Vec3(drift.x, p.popUpSpeed, drift.y) + Heading(forwardHint) * p.popForwardSpeed;
}

Rigidbody& AddBody(SceneObject& debris, const Params& p) {
  auto& body = debris.Add<Rigidbody>();
  // A mass of zero or less from the parameters is raised to a gram.
  body.SetMass(std::max(p.mass, 0.001f));
  return body;
}

// Raises the body's limit first, since a lower one could cut the spin short: 720 degrees/s are
// already 12.6 rad/s. A higher limit is left as it is.
void Spin(Rigidbody& body, Vec3 angularVelocity) {
  body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), Length(angularVelocity)));
  body.SetAngularVelocity(angularVelocity);
}

void AddRandomTorque(Rigidbody& body, float most) {
  const Vec3 axis = Random::OnUnitSphere();
  body.AddTorque(axis * (most * Random::Value()), Push::Impulse);
}

// An unknown layer name gives a warning and leaves the layers as they were; an empty name does so
// silently. Kept debris gets no timer.
void ChooseFate(SceneObject& debris, const SceneObject& enemyRoot, const Params& p, const Object* context) {
  const bool keep = RagdollDebrisLauncher::ResolveKeepDebris(enemyRoot);
  const std::string layerName = RagdollDebrisLauncher::ResolveDebrisLayerName(p.debrisLayerName, keep, p.bolaHittable);
  if (const int layer = Layers::Named(layerName); layer >= 0)
    RagdollDebrisLauncher::SetLayerRecursive(debris, layer);
  else if (!layerName.empty())
    Log::Warning(fmt::format("[RagdollDebrisLauncher] レイヤー '{}' が未定義", layerName), context);
  if (!keep) Destroy(&debris, p.lifetime);
}

}  // namespace

SceneObject* RagdollDebrisLauncher::Launch(SceneObject* enemyRoot, Renderer* source, Vec3 forwardHint,
                                           const Params& p) {
  if (!enemyRoot || !source) return nullptr;
  const Baked baked = BakeMesh(*source);
  if (!baked.mesh) {
    Log::Warning(fmt::format("[RagdollDebrisLauncher] {}: メッシュを取得できず射出できない", source->Owner().Name()),
                 source);
    return nullptr;
  }
  auto& debris = *new SceneObject(source->Owner().Name() + "_Debris");
  debris.SetLayer(source->Owner().Layer());
  debris.SetPose(source->Owner().Position(), source->Owner().Rotation());
  // This scale belongs to the baked mesh: a skinned mesh comes out for a scale of one, while a
  // plain one still needs that of its object.
  debris.SetLocalScale(baked.holderScale);
  debris.SetParent(ResolveDebrisParent(*enemyRoot, p.bolaHittable));

  auto& shown = debris.Add<MeshRenderer>();
  shown.mesh = baked.mesh;
  shown.materials = source->materials;
  shown.SetBlock(source->Block());  // it keeps its colour
  auto& box = debris.Add<BoxCollider>();
  // Centre and size are in the mesh's own space, like the vertices, so the holder's scale applies
  // to both alike.
  box.SetCenter(baked.mesh->bounds.center);
  box.SetSize(baked.mesh->bounds.Size());

  Rigidbody& body = AddBody(debris, p);
  body.SetVelocity(PopVelocity(p, forwardHint));
  Spin(body, Random::OnUnitSphere() * (p.spinDeg * DegToRad));
  // Comes after the spin, which sets the angular velocity outright and would overwrite what the
  // impulse added.
  AddRandomTorque(body, p.randomTorqueImpulse);
  IgnoreRagdollCollision(*enemyRoot, box);
  ChooseFate(debris, *enemyRoot, p, source);
  return &debris;
}

// A skinned renderer is baked into a new mesh, so the debris keeps its pose when the person moves
// on. A plain one shares its mesh. Other kinds of renderer yield none, which makes Launch give up.
RagdollDebrisLauncher::Baked RagdollDebrisLauncher::BakeMesh(Renderer& source) {
  if (auto* skinned = dynamic_cast<SkinnedMeshRenderer*>(&source)) {
    if (!skinned->mesh) return {};
    auto mesh = std::make_shared<Mesh>();
    skinned->Bake(*mesh, SkinnedMeshRenderer::BakeFor::ScaleOne);
    return {mesh};
  }
  const auto* plain = dynamic_cast<MeshRenderer*>(&source);
  return {plain ? plain->mesh : nullptr, source.Owner().Scale()};
}

// ---- Whole objects -----------------------------------------------------------------------------

SceneObject* RagdollDebrisLauncher::LaunchDetached(SceneObject* enemyRoot, std::span<const Ref<SceneObject>> nodes,
                                                   float sphereRadius, Vec3 forwardHint, const Params& p) {
  // The first node gives the debris its name and pose and must exist; later ones may be null and
  // are skipped.
  if (!enemyRoot || nodes.empty() || !nodes.front()) return nullptr;
  if (sphereRadius <= 0) {
    Log::Warning(fmt::format("[RagdollDebrisLauncher] 当たり球の半径が {} で射出できない", sphereRadius), enemyRoot);
    return nullptr;
  }
  auto& debris = *new SceneObject(nodes.front()->Name() + "_Detached");
  debris.SetPose(nodes.front()->Position(), nodes.front()->Rotation());
  debris.SetParent(ResolveDebrisParent(*enemyRoot, p.bolaHittable));
  for (const Ref<SceneObject>& node : nodes)
    if (node) node->SetParent(&debris);

  auto& ball = debris.Add<SphereCollider>();
  ball.SetRadius(sphereRadius);
  Rigidbody& body = AddBody(debris, p);
  if (p.linearDamping > 0) body.SetDamping(p.linearDamping);
  if (p.angularDamping > 0) body.SetAngularDamping(p.angularDamping);
  const Vec3 velocity = PopVelocity(p, forwardHint), heading = Heading(velocity);
  body.SetVelocity(velocity);
  const float wobble = Random::Range(-1.0f, 1.0f) * p.spinDeg * DegToRad;
  // The roll fits the speed along the ground, and the wobble turns it either way by at most
  // spinDeg about the heading. Without a heading it spins about the vertical instead.
  Spin(body, RollAngularVelocity(velocity, Up, sphereRadius) + (heading != Zero ? heading : Up) * wobble);
  if (p.randomTorqueImpulse != 0) AddRandomTorque(body, p.randomTorqueImpulse);

  IgnoreLevelRagdollCollisions(*enemyRoot, ball);
  // Needs the ball's radius and the pose from above, for it looks for what touches the ball at its
  // starting place.
  IgnoreOverlappingDynamics(ball, debris.Position(), sphereRadius);
  ChooseFate(debris, *enemyRoot, p, enemyRoot);
  return &debris;
}

// Drops the part of the velocity along up, then divides by the radius. At (3, 4, 0) with a radius
// of 0.5, 3 m/s remain along the ground, which gives 6 rad/s about −z.
Vec3 RagdollDebrisLauncher::RollAngularVelocity(Vec3 velocity, Vec3 up, float radius) {
  if (radius <= 0) return Zero;
  up = DirectionOr(up, Up);
  const Vec3 rolling = ProjectOnPlane(velocity, up);
  return Cross(up, Normalize(rolling)) * (Length(rolling) / radius);
}

// ---- Where it belongs --------------------------------------------------------------------------

std::string RagdollDebrisLauncher::ResolveDebrisLayerName(const std::string& requested, bool keep, bool bolaHittable) {
  if (!requested.empty()) return requested;
  return bolaHittable ? "Default" : keep ? "Debris" : "";
}

// Only hittable debris looks for the level; outside of one it stays with the person.
SceneObject* RagdollDebrisLauncher::ResolveDebrisParent(SceneObject& enemyRoot, bool bolaHittable) {
  const auto* level = bolaHittable ? enemyRoot.InParents<Level>(Search::IncludeInactive) : nullptr;
  return level ? &level->Owner() : &enemyRoot;
}

bool RagdollDebrisLauncher::ResolveKeepDebris(const SceneObject& enemyRoot) {
  const auto* level = enemyRoot.InParents<Level>(Search::IncludeInactive);
  return level && level->keepBindDebris;
}

void RagdollDebrisLauncher::SetLayerRecursive(SceneObject& object, int layer) { object.SetLayerInChildren(layer); }

// ---- What it passes through --------------------------------------------------------------------

void RagdollDebrisLauncher::IgnoreRagdollCollision(const SceneObject& person, Collider& debris) {
  const auto* controller = person.Get<ActiveRagdollController>();
  if (!controller) return;
  for (const auto& part : controller->Parts())
    if (Collider* collider = part.body ? part.body->Owner().Get<Collider>() : nullptr)
      Physics::IgnorePair(debris, *collider);
}

void RagdollDebrisLauncher::IgnoreLevelRagdollCollisions(const SceneObject& enemyRoot, Collider& debris) {
  const auto* level = enemyRoot.InParents<Level>(Search::IncludeInactive);
  if (!level) return IgnoreRagdollCollision(enemyRoot, debris);
  // Inactive people count, too, so that the debris also passes through those who are switched on
  // later.
  for (const auto* person : level->Owner().AllInChildren<ActiveRagdollController>(Search::IncludeInactive))
    IgnoreRagdollCollision(person->Owner(), debris);
}

void RagdollDebrisLauncher::IgnoreOverlappingDynamics(Collider& debris, Vec3 center, float radius) {
  std::array<Collider*, 64> found;
  // Just colliders with a body are let through, so walls and floors without one still stop the
  // debris. Colliders of the moved nodes lie below the debris and are left out. The array has room
  // for 64 hits.
  for (Collider* other : Physics::OverlapSphere(found, center, radius, Layers::All))
    if (other != &debris && other->Body() && !other->Owner().IsBelow(debris.Owner()))
      PassUntilApart::Let(debris, *other);
}

}  // namespace Doduva::Bola
