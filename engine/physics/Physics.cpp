/*
 * Answers rays, sweeps and overlaps against the colliders, and changes ignored pairs, layers and
 * gravity. A query refreshes the simulation, lets the world name the colliders near a box or along
 * its way, and tests layer and exact form for each. Hits are sorted by distance and overlaps by
 * age, then copied into the caller's span as far as it reaches. The lists behind this are static
 * and used again by later queries, so results must be copied out and queries must not run at the
 * same time.
 */
#include "engine/physics/Physics.h"

#include <algorithm>

#include "engine/physics/Simulation.h"

namespace Engine {

namespace {
constexpr float Farthest = 1e4f;  // m; longer ways are cut

Hit HitOf(const Collider::Inside& collider, const Pose& at, const Form::Meeting& met) {
  // Meetings are in the collider's own space and are brought into the world's here. A collider
  // without a body gives a null one.
  return {&collider.its, collider.body ? &collider.body->its : nullptr, at.ToWorld(met.point), at.rotation * met.normal,
          met.distance};
}

// The shift binds before the mask: layers = 5 lets colliders on layers 0 and 2 through.
bool IsWanted(const Collider::Inside& collider, unsigned layers) { return layers >> collider.Layer() & 1u; }

// Everything on the way of a box, by distance, then by age. Meet gives the hit or nothing.
template <class Meet>
const std::vector<Hit>& Collect(const Bounds& box, Vec3 direction, float length, unsigned layers, Meet&& meet) {
  static std::vector<Hit> hits;
  hits.clear();
  Simulation& simulation = Simulation::Its();
  simulation.Refresh();
  const auto take = [&](const Collider::Inside& collider) {
    if (!IsWanted(collider, layers)) return;
    const Pose at = collider.Present();
    if (const auto met = meet(collider.form, at)) hits.push_back(HitOf(collider, at, *met));
  };
  if (length > 0)
    simulation.world->Along(box, direction * length, take);
  else
    simulation.world->Near(box, take);
  std::sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) {
    // Serials settle equal distances, so the order does not depend on how the world lists its
    // colliders.
    return a.distance != b.distance ? a.distance < b.distance
                                    : a.collider->Internals().serial < b.collider->Internals().serial;
  });
  return hits;
}

template <class T>
std::span<T> Fill(std::span<T> found, const std::vector<T>& all) {
  // What doesn't fit is dropped from the end: the farthest hits, or the youngest colliders of an
  // overlap.
  const std::size_t count = std::min(found.size(), all.size());
  std::copy_n(all.begin(), count, found.begin());
  return found.first(count);
}

const std::vector<Hit>& Rays(Vec3 from, Vec3 direction, float length, unsigned layers) {
  // Also turns an infinite length into a finite way for the box to travel.
  length = std::min(length, Farthest);
  direction = Normalize(direction);
  // A zero direction gives no way to go, and a ray of no length finds nothing, even inside a
  // collider.
  if (direction == Zero) length = 0;
  return Collect({from, Zero}, direction, length, layers,
                 [&](const Form& form, const Pose& at) -> std::optional<Form::Meeting> {
                   if (length <= 0) return std::nullopt;
                   // Ray and direction are turned into the form's space; the direction keeps its
                   // unit length, so distances remain metres.
                   return form.Ray(at.ToLocal(from), Inverse(at.rotation) * direction, length);
                 });
}

enum class Starts { Ignored, Reported };

const std::vector<Hit>& Spheres(Vec3 from, float radius, Vec3 direction, float length, unsigned layers, Starts starts) {
  length = std::min(length, Farthest);
  direction = Normalize(direction);
  // Unlike a ray, a sphere without a way is still tested for what it touches at its start.
  if (direction == Zero) length = 0;
  return Collect({from, Vec3(radius)}, direction, length, layers,
                 [&](const Form& form, const Pose& at) -> std::optional<Form::Meeting> {
                   const Vec3 start = at.ToLocal(from), way = Inverse(at.rotation) * direction;
                   if (form.TouchesSphere(start, radius)) {
                     if (starts == Starts::Ignored) return std::nullopt;
                     // There is no surface point to name when it starts in contact, so the hit has
                     // distance 0, the sphere's centre as its point and a normal against the way.
                     return Form::Meeting{0, start, -way};
                   }
                   return form.SphereCast(start, radius, way, length);
                 });
}

// What touches a shape, by age.
template <class Touches>
std::span<Collider*> Overlap(std::span<Collider*> found, const Bounds& box, unsigned layers, Touches&& touches) {
  static std::vector<Collider*> all;
  all.clear();
  Simulation& simulation = Simulation::Its();
  simulation.Refresh();
  // Near goes by the box alone; the exact test decides, so a collider at a corner of a sphere's
  // box is not reported for that.
  simulation.world->Near(box, [&](const Collider::Inside& collider) {
    if (IsWanted(collider, layers) && touches(collider.form, collider.Present())) all.push_back(&collider.its);
  });
  std::sort(all.begin(), all.end(),
            [](const Collider* a, const Collider* b) { return a->Internals().serial < b->Internals().serial; });
  return Fill(found, all);
}
}  // namespace

std::optional<Hit> Physics::Ray(Vec3 from, Vec3 direction, float length, unsigned layers) {
  const auto& hits = Rays(from, direction, length, layers);
  // The list is sorted, so its front is the nearest hit, and the optional takes a copy of it
  // before the list is used again.
  return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::span<Hit> Physics::RayAll(std::span<Hit> found, Vec3 from, Vec3 direction, float length, unsigned layers) {
  return Fill(found, Rays(from, direction, length, layers));
}

std::optional<Hit> Physics::SphereCast(Vec3 from, float radius, Vec3 direction, float length, unsigned layers) {
  // Forms touched at the start are passed over altogether, so a sphere resting on a floor reports
  // what lies ahead and not the floor.
  const auto& hits = Spheres(from, radius, direction, length, layers, Starts::Ignored);
  return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::span<Hit> Physics::SphereCastAll(std::span<Hit> found, Vec3 from, float radius, Vec3 direction, float length,
                                      unsigned layers) {
  return Fill(found, Spheres(from, radius, direction, length, layers, Starts::Reported));
}

std::span<Hit> Physics::BoxCastAll(std::span<Hit> found, Vec3 centre, Vec3 halfSize, Quat rotation, Vec3 direction,
                                   float length, unsigned layers) {
  const Form box = Form::Box(halfSize);
  const Pose from{centre, rotation};
  length = std::min(length, Farthest);
  direction = Normalize(direction);
  if (direction == Zero) length = 0;
  return Fill(
      found, Collect(box.BoundsAt(from), direction, length, layers,
                     [&](const Form& form, const Pose& at) -> std::optional<Form::Meeting> {
                       auto met = Form::Sweep(box, from, direction, length, form, at);
                       // Sweep works with both poses and answers in the world's space. HitOf
                       // expects the collider's, so the point and normal are turned back first.
                       if (met)
                         met = Form::Meeting{met->distance, at.ToLocal(met->point), Inverse(at.rotation) * met->normal};
                       return met;
                     }));
}

std::span<Collider*> Physics::OverlapSphere(std::span<Collider*> found, Vec3 centre, float radius, unsigned layers) {
  return Overlap(found, {centre, Vec3(radius)}, layers,
                 [&](const Form& form, const Pose& at) { return form.TouchesSphere(at.ToLocal(centre), radius); });
}

std::span<Collider*> Physics::OverlapBox(std::span<Collider*> found, Vec3 centre, Vec3 halfSize, Quat rotation,
                                         unsigned layers) {
  const Form box = Form::Box(halfSize);
  const Pose place{centre, rotation};
  return Overlap(found, box.BoundsAt(place), layers,
                 [&](const Form& form, const Pose& at) { return Form::Touch(box, place, form, at); });
}

void Physics::IgnorePair(Collider& a, Collider& b, bool ignore) {
  Collider::Inside &one = a.Internals(), &other = b.Internals();
  // A pair already in the wanted state is left alone, which keeps repeated calls from entering it
  // twice.
  if (&one == &other || one.Ignores(other) == ignore) return;
  if (ignore) {
    // Each side lists the other, so both entries have to be made and removed together.
    one.ignored.push_back(&other);
    other.ignored.push_back(&one);
  } else {
    std::erase(one.ignored, &other);
    std::erase(other.ignored, &one);
  }
  // Bodies asleep in contact would otherwise not notice that the pair has begun or ceased to
  // collide.
  if (one.touching > 0 && other.touching > 0)
    for (const Collider::Inside* collider : {&one, &other})
      if (collider->body) collider->body->Wake();
}

void Physics::IgnoreAllOf(Collider& a, const Collider& b) {
  // Adds to what a ignores already. If a is itself on b's list, IgnorePair skips it, as a collider
  // is not paired with itself.
  for (Collider::Inside* other : std::vector(b.Internals().ignored)) IgnorePair(a, other->its);
}

bool Physics::IsPairIgnored(const Collider& a, const Collider& b) { return a.Internals().Ignores(b.Internals()); }
void Physics::SetLayersCollide(int a, int b, bool collide) { Simulation::Its().SetLayersCollide(a, b, collide); }
bool Physics::DoLayersCollide(int a, int b) {
  // Numbers outside 0 to 31 are answered with false before the simulation is asked.
  return a >= 0 && a < 32 && b >= 0 && b < 32 && Simulation::Its().LayersCollide(a, b);
}

void Physics::SyncTransforms() { Simulation::Its().Sync(); }

Vec3 Physics::Gravity() { return Simulation::Its().gravity; }
void Physics::SetGravity(Vec3 gravity) {
  Simulation::Its().gravity = gravity;
  // Bodies at rest are asleep and would stay where they are under the new gravity until something
  // else woke them.
  for (Rigidbody::Inside* body : Simulation::Its().bodies) body->Wake();
}

}  // namespace Engine
