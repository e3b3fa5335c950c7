// Questions to the physical world. They leave triggers out, and the layer IgnoreQueries unless asked.
#pragma once

#include <optional>
#include <span>

#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

struct Hit {
  Collider* collider = nullptr;
  Rigidbody* body = nullptr;  // null for scenery
  Vec3 point{}, normal{};
  float distance = 0;
  explicit operator bool() const { return collider != nullptr; }
};

namespace Physics {

// A ray, also one for all hits, and a single shape cast ignore what they start in; a shape cast for all
// hits reports it, at distance 0. A direction needn't be a unit vector; lengths are metres.
std::optional<Hit> Ray(Vec3 from, Vec3 direction, float length, unsigned layers = Layers::Usual);
std::optional<Hit> SphereCast(Vec3 from, float radius, Vec3 direction, float length, unsigned layers = Layers::Usual);

// These fill the caller's array, return the part used and drop the rest. Hits come by distance, then by age,
// overlapping colliders by age.
std::span<Hit> RayAll(std::span<Hit> found, Vec3 from, Vec3 direction, float length, unsigned layers = Layers::Usual);
std::span<Hit> SphereCastAll(std::span<Hit> found, Vec3 from, float radius, Vec3 direction, float length,
                             unsigned layers = Layers::Usual);
std::span<Hit> BoxCastAll(std::span<Hit> found, Vec3 centre, Vec3 halfSize, Quat rotation, Vec3 direction, float length,
                          unsigned layers = Layers::Usual);
std::span<Collider*> OverlapSphere(std::span<Collider*> found, Vec3 centre, float radius,
                                   unsigned layers = Layers::Usual);
std::span<Collider*> OverlapBox(std::span<Collider*> found, Vec3 centre, Vec3 halfSize, Quat rotation,
                                unsigned layers = Layers::Usual);

// Stops contacts only; holds for disabled, inactive and later enabled colliders.
void IgnorePair(Collider& a, Collider& b, bool ignore = true);
void IgnoreAllOf(Collider& a, const Collider& b);  // that b ignores now
bool IsPairIgnored(const Collider& a, const Collider& b);
void SetLayersCollide(int a, int b, bool collide);
bool DoLayersCollide(int a, int b);

void SyncTransforms();  // queries and bounds see moved objects at once
Vec3 Gravity();         // m/s²
void SetGravity(Vec3 gravity);

}  // namespace Physics
}  // namespace Engine
