/*
 * Keeps the shape and place of colliders in step with their components and scene objects. A
 * collider is solid while it is enabled and no trigger; Settle compares this and the nearest body
 * with what is joined now, and goes through Part and Join if either differs. New sizes only raise
 * flags, and Refresh builds the form from them later. Follow takes over moves of the object and
 * leaves a new scale to Refresh. Queries refresh first, so they see the latest sizes.
 */
#include "engine/physics/Collider.h"

#include <algorithm>

#include "engine/physics/Simulation.h"
#include "engine/picture/Renderer.h"

namespace Engine {

ASSET(PhysicsMaterial);
COMPONENT(BoxCollider);
COMPONENT(SphereCollider);
COMPONENT(CapsuleCollider);
COMPONENT(MeshCollider);

Collider::Collider() : inside_(std::make_unique<Inside>(*this)) {}
Collider::~Collider() = default;

void Collider::OnEnable() {
  // Given once and kept through later disabling, because Contacts orders pairs by it. 0 means none
  // yet.
  if (inside_->serial == 0) inside_->serial = ++inside_->Home().serials;
  inside_->enabled = true;
  inside_->Settle();
}
void Collider::OnDisable() {
  inside_->enabled = false;
  inside_->Settle();
}
void Collider::OnHierarchyChange() {
  inside_->Settle();
  // Join notes the layer itself, so after joining anew there is no difference left to find here.
  if (std::exchange(inside_->seenLayer, Owner().Layer()) != Owner().Layer()) inside_->WakeTouching();
}

Rigidbody* Collider::Body() const { return inside_->Nearest(); }

void Collider::SetTrigger(bool trigger) {
  isTrigger = trigger;
  inside_->Settle();
}
void Collider::SetMaterial(std::shared_ptr<PhysicsMaterial> newMaterial) { material = std::move(newMaterial); }
void Collider::SetExcludedLayers(unsigned layers) {
  // A sleeping body that rests on this would otherwise not notice that the contact no longer
  // counts.
  if (layers != excludedLayers) inside_->WakeTouching();
  excludedLayers = {layers};
}

Bounds Collider::WorldBounds() const {
  inside_->Refresh();
  return inside_->form.BoundsAt(inside_->Present());
}
Vec3 Collider::ClosestPoint(Vec3 worldPoint) const {
  inside_->Refresh();
  const Pose at = inside_->Present();
  const Vec3 local = at.ToLocal(worldPoint), closest = inside_->form.ClosestPoint(local);
  // The way into local space and back would round a point that lies inside, so it is returned
  // untouched.
  return closest == local ? worldPoint : at.ToWorld(closest);
}
bool Collider::Overlaps(const Collider& other) const {
  inside_->Refresh();
  other.inside_->Refresh();
  return Form::Touch(inside_->form, inside_->Present(), other.inside_->form, other.inside_->Present());
}

// Only marks, so several setters in a row cost a single rebuild.
void Collider::ShapeChanged() { inside_->formChanged = inside_->Home().changed = true; }

// ---- Sizes -------------------------------------------------------------------------------------

namespace {
float Largest(Vec3 v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); }

const Mesh* MeshOf(const SceneObject& object) {
  const auto* renderer = object.Get<MeshRenderer>();
  return renderer ? renderer->mesh.get() : nullptr;
}
}  // namespace

void BoxCollider::OnCreate() {
  // A size set beforehand keeps its center too; only an unset one takes both from the mesh.
  if (size != Zero) return;
  const Mesh* mesh = MeshOf(Owner());
  if (mesh) center = mesh->bounds.center;
  size = mesh ? mesh->bounds.Size() : One;
}
void BoxCollider::SetCenter(Vec3 newCenter) {
  center = newCenter;
  ShapeChanged();
}
void BoxCollider::SetSize(Vec3 newSize) {
  size = newSize;
  ShapeChanged();
}

void SphereCollider::OnCreate() {
  if (radius != 0) return;
  const Mesh* mesh = MeshOf(Owner());
  if (mesh) center = mesh->bounds.center;
  // Extents are half sizes: a mesh of 2 × 1 × 1 gets radius 1, and its corners stick out.
  radius = mesh ? Largest(mesh->bounds.extents) : 0.5f;
}
float SphereCollider::WorldRadius() const { return radius * Largest(Owner().Scale()); }
void SphereCollider::SetCenter(Vec3 newCenter) {
  center = newCenter;
  ShapeChanged();
}
void SphereCollider::SetRadius(float newRadius) {
  radius = newRadius;
  ShapeChanged();
}

void CapsuleCollider::OnCreate() {
  // One that is set is enough to leave the mesh aside. With only a radius, the height stays 0 and
  // WorldHeight makes it a ball.
  if (radius != 0 || height != 0) {
    if (radius == 0) radius = 0.5f;
    return;
  }
  const Mesh* mesh = MeshOf(Owner());
  if (mesh) center = mesh->bounds.center;
  Vec3 across = mesh ? mesh->bounds.extents : Vec3(0.5f);
  height = mesh ? across[axis] * 2 : 2;
  // Leaves only the two axes across to choose from: extents (0.3, 0.9, 0.2) along y give height
  // 1.8 and radius 0.3.
  across[axis] = 0;
  radius = Largest(across);
}
float CapsuleCollider::WorldRadius() const {
  Vec3 across = Owner().Scale();
  across[axis] = 0;
  return radius * Largest(across);
}
float CapsuleCollider::WorldHeight() const {
  // Radius 0.5 and height 2 under scale (3, 1, 1) have a world radius of 1.5, so the height
  // becomes 3 rather than 2.
  return std::max(height * std::abs(Owner().Scale()[axis]), WorldRadius() * 2);
}
void CapsuleCollider::SetCenter(Vec3 newCenter) {
  center = newCenter;
  ShapeChanged();
}
void CapsuleCollider::SetRadius(float newRadius) {
  radius = newRadius;
  ShapeChanged();
}
void CapsuleCollider::SetHeight(float newHeight) {
  height = newHeight;
  ShapeChanged();
}
void CapsuleCollider::SetAxis(int newAxis) {
  // It is used as an index into vectors, so it must stay within them.
  axis = Clamp(newAxis, 0, 2);
  ShapeChanged();
}

void MeshCollider::OnCreate() {
  if (mesh) return;
  if (const auto* renderer = Owner().Get<MeshRenderer>()) mesh = renderer->mesh;
}
void MeshCollider::SetMesh(std::shared_ptr<Mesh> newMesh, bool makeConvex) {
  mesh = std::move(newMesh);
  convex = makeConvex;
  ShapeChanged();
}

// ---- The simulation's side ---------------------------------------------------------------------

namespace {
Form FormOf(const Collider& collider, Vec3 scale) {
  if (const auto* box = dynamic_cast<const BoxCollider*>(&collider))
    return Form::Box(glm::abs(box->size * scale) * 0.5f);
  if (const auto* sphere = dynamic_cast<const SphereCollider*>(&collider)) return Form::Sphere(sphere->WorldRadius());
  if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider))
    return Form::Capsule(capsule->WorldRadius(), capsule->WorldHeight(), capsule->axis);
  const auto* shape = dynamic_cast<const MeshCollider*>(&collider);
  // Without a mesh there is still a form, of no size.
  if (!shape || !shape->mesh) return Form::Sphere(0);
  // A copy, as the mesh is shared and the scale is worked into the vertices.
  std::vector<Vec3> vertices = shape->mesh->positions;
  for (Vec3& vertex : vertices) vertex *= scale;
  if (shape->convex) return Form::Hull(vertices);
  std::vector<std::uint32_t> triangles = shape->mesh->triangles;
  // An odd number of mirrored axes turns the winding round, and swapping two corners turns it
  // back. Scale (−1, 1, 1) gives −1 and swaps; (−1, −1, 1) gives 1, a mere half turn, and doesn't.
  if (scale.x * scale.y * scale.z < 0)  // a mirrored one still shows the same side
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
  return Form::Triangles(std::move(vertices), std::move(triangles));
}

Vec3 CentreOf(const Collider& collider) {
  if (const auto* box = dynamic_cast<const BoxCollider*>(&collider)) return box->center;
  if (const auto* sphere = dynamic_cast<const SphereCollider*>(&collider)) return sphere->center;
  if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider)) return capsule->center;
  return Zero;
}
}  // namespace

Collider::Inside::~Inside() {
  if (solid) Part();
  // The partners hold bare pointers to this one, which must not outlive it.
  for (Inside* other : ignored) std::erase(other->ignored, this);
  Simulation::Forget(*this);
}

Rigidbody* Collider::Inside::Nearest() const { return its.Owner().InParents<Rigidbody>(Search::IncludeInactive); }

// Ignoring is noted on both sides, so a look through the shorter list is enough.
bool Collider::Inside::Ignores(const Inside& other) const {
  const auto& shorter = ignored.size() <= other.ignored.size() ? ignored : other.ignored;
  const Inside* wanted = &shorter == &ignored ? &other : this;
  return std::find(shorter.begin(), shorter.end(), wanted) != shorter.end();
}

void Collider::Inside::Settle() {
  Rigidbody* nearest = enabled && !its.isTrigger ? Nearest() : nullptr;
  const bool wanted = enabled && !its.isTrigger;
  Rigidbody::Inside* newBody = nearest ? &nearest->Internals() : nullptr;
  if (wanted == solid && newBody == body) return;
  // Must come before body is replaced, since Part takes the collider out of the old body's list.
  if (solid) Part();
  body = newBody;
  if (wanted)
    Join();
  else
    home = nullptr;
}

void Collider::Inside::Join() {
  Simulation& simulation = *(home = &Home());
  solid = true;
  seenLayer = Layer();
  simulation.solids.push_back(this);
  simulation.changed = true;
  // Nothing enters the world yet: Refresh builds the form, finds the place and puts scenery in.
  formChanged = true;
  if (!body) return;
  body->parts.push_back(this);
  body->massChanged = true;
  body->Strip();
}

void Collider::Inside::Part() {
  Simulation& simulation = Home();
  solid = false;
  // What rested on it would otherwise sleep on in mid-air.
  simulation.contacts.WakeAround(*this);
  std::erase(simulation.solids, this);
  if (body) {
    std::erase(body->parts, this);
    body->massChanged = true;
    body->Strip();
  } else if (scenery) {
    // The world still refers to the collision object, so it is taken out before it is destroyed.
    simulation.world->Remove(*this);
    scenery.reset();
  }
}

// The pose of the form's middle, not of the object: center (0, 1, 0) under scale 2 lies 2 m up the
// object's own y axis. It uses the scale last taken over, so that must be up to date.
Pose Collider::Inside::Stands() const {
  const SceneObject& owner = its.Owner();
  const Quat rotation = owner.Rotation();
  return {owner.Position() + rotation * (CentreOf(its) * scale), rotation};
}

// For a part, place is relative to the body; for scenery it is in the world. One that isn't solid
// has no place kept up and is worked out from its object.
Pose Collider::Inside::Present() const {
  if (!solid) return Stands();
  return body ? Joined(body->Present(), place) : place;
}

void Collider::Inside::Refresh() {
  // It isn't in the world, so a new form is all it needs. Nobody follows its object either, so the
  // scale is compared here.
  if (!solid) {
    const Vec3 present = its.Owner().Scale();
    if (formChanged || present != scale) form = FormOf(its, present);
    scale = present;
    formChanged = false;
    return;
  }
  if (!formChanged) return;
  formChanged = false;
  WakeTouching();
  // Scenery points to the shape within form, so it leaves the world before form is replaced.
  // PutScenery brings it back.
  if (body)
    body->Strip();
  else if (scenery)
    Home().world->Remove(*this);
  const SceneObject& owner = its.Owner();
  scale = owner.Scale();
  form = FormOf(its, scale);
  seenVersion = owner.PoseVersion();
  if (!body) return PutScenery();
  form.Solid().setUserPointer(this);
  body->massChanged = true;
  // On the body's own object only the scaled center counts. Otherwise the body's pose is taken
  // off: a body at (5, 0, 0) and a collider at (5, 1, 0), both unturned, give (0, 1, 0).
  const Pose now =
      &owner == &body->its.Owner() ? Pose{CentreOf(its) * scale, Quat()} : Joined(Inverse(body->Stands()), Stands());
  // A broken pose leaves the last good one in use.
  if (IsFinite(now)) place = now;
}

void Collider::Inside::WakeTouching() const {
  Home().contacts.WakeAround(*this);
  if (body) body->Wake();
}

void Collider::Inside::PutScenery() {
  if (const Pose stands = Stands(); IsFinite(stands)) place = stands;
  if (!scenery) scenery = std::make_unique<btCollisionObject>();
  // The flag makes Bullet call its contact-added callback for points on triangle meshes.
  scenery->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT |
                             (form.IsConvex() ? 0 : btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK));
  scenery->setCollisionShape(&form.Solid());
  scenery->setWorldTransform(ToBullet(place));
  // Scenery doesn't count as active, so Contacts takes a sleeping body on it for a pair at rest.
  scenery->forceActivationState(ISLAND_SLEEPING);
  Home().world->Put(*this);
  WakeInside();
}

// Bodies that scenery newly reaches have no contact with it yet, so WakeAround wouldn't find them.
void Collider::Inside::WakeInside() const {
  Home().world->Near(form.BoundsAt(place), [](const Inside& other) {
    if (other.body) other.body->Wake();
  });
}

void Collider::Inside::Follow() {
  const SceneObject& owner = its.Owner();
  const std::uint32_t version = owner.PoseVersion();
  // With a rebuild pending the version isn't noted; Refresh does that along with the new place.
  if (version == seenVersion || formChanged) return;
  seenVersion = version;
  if (owner.Scale() != scale) {
    formChanged = Home().changed = true;
    return;
  }
  // Moving this object moves the body itself, and the collider's place within it stays.
  if (body && &owner == &body->its.Owner()) return;
  const Pose now = body ? Joined(Inverse(body->Stands()), Stands()) : Stands();
  // When a body carries its parts along, their versions change but their places relative to it
  // don't.
  if (SamePose(now, place) || !IsFinite(now)) return;
  // Wakes those at the old place; WakeInside below wakes those at the new one.
  Home().contacts.WakeAround(*this);
  place = now;
  if (!body) {
    scenery->setWorldTransform(ToBullet(place));
    Home().world->updateSingleAabb(scenery.get());
    WakeInside();
  } else {
    body->PartMoved(*this);
  }
}

}  // namespace Engine
