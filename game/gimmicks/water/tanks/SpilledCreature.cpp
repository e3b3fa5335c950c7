/*
 * Hands an object over to physics when it is released, then animates it from its first touch of
 * the ground on. Release fills body_, and Feel, fed by the contact callbacks, sets landedAt_ once,
 * so these two fields mark how far it has got. After landing, OnPhysicsStep drives the hops of
 * Kind::Flop and OnFrame the flattening of Kind::Splat. Both stop for good when isSettled_ is set,
 * though the body stays under physics.
 */
#include "game/gimmicks/water/tanks/SpilledCreature.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/InLevel.h"

namespace Doduva {

COMPONENT(SpilledCreature);

void SpilledCreature::Release(Vec3 velocity) {
  constexpr float spin = 3;  // rad/s
  if (IsReleased()) return;
  Owner().SetParent(&InLevel::RootOf(*this));
  // Read after the change of parent, because a local scale is relative to the parent and OnFrame
  // later writes multiples of this one.
  baseScale_ = Owner().LocalScale();
  if (const int layer = Layers::Named(layerName); layer >= 0) Owner().SetLayerInChildren(layer);
  if (!Owner().Get<Collider>()) FitCollider();
  body_ = &Owner().GetOrAdd<Rigidbody>();
  body_->SetMass(mass);
  body_->SetKinematic(false);
  body_->SetVelocity(velocity);
  body_->SetAngularVelocity(Random::InUnitSphere() * spin);
  animator_ = Owner().InChildren<Animator>();
  if (animator_ && kind == Kind::Flop) animator_->speed = flopAnimSpeed;
}

// Flat, whatever it looks like: a fish that lands on its belly tips over.
void SpilledCreature::FitCollider() {
  auto& box = Owner().Add<BoxCollider>();
  const auto* look = Owner().InChildren<MeshRenderer>();
  if (!look) return;
  const Bounds seen = look->WorldBounds();
  // The box size is local while the bounds are in the world, hence the division by scale below.
  // The absolute value copes with mirrored objects, and the lower limit keeps a zero scale from
  // dividing by zero.
  const Vec3 size = seen.Size(), scale = glm::max(glm::abs(Owner().Scale()), Vec3(0.001f));
  const float thin = std::min({size.x, size.y, size.z});
  // The mean of the two larger sides: 0.1, 0.3 and 0.5 m give a box 0.1 m thin and 0.4 m wide both
  // ways. The thin side goes on local y, whichever axis it was measured on.
  const float flat = (size.x + size.y + size.z - thin) / 2;
  box.SetCenter(Owner().PointToLocal(seen.center));
  box.SetSize(Vec3(flat, thin, flat) / scale);
}

// ---- Landing -----------------------------------------------------------------------------------------

bool SpilledCreature::IsGround(const Contact& contact) {
  constexpr float still = 0.5f;  // m/s
  const Rigidbody* other = contact.otherBody;
  // Kinematic bodies count as ground at any speed, and so does a contact without a body; a loose
  // body counts while it is slower than 0.5 m/s.
  if (other && !other->IsKinematic() && Length(other->Velocity()) >= still) return false;
  return std::ranges::any_of(contact.points, [](const Contact::Point& point) { return point.normal.y > 0.5f; });
}

void SpilledCreature::Feel(const Contact& contact) {
  // Runs for lasting contacts too, so a touch turned down at first can still count as landing once
  // the other body has slowed down.
  if (!IsReleased() || HasLanded() || !IsGround(contact)) return;
  landedAt_ = Time::Now();
  nextFlop_ = landedAt_ + NextPause();
}

// ---- Fish --------------------------------------------------------------------------------------------

float SpilledCreature::NextPause() const { return Random::Range(flopInterval.x, flopInterval.y); }

float SpilledCreature::FlopStrength(float since, float seconds) {
  // Falls in a straight line: with 5 seconds it is 0.6 two seconds after landing. A duration of 0
  // gives 0, so the creature settles at its first step on the ground.
  return seconds > 0 ? Clamp01(1 - since / seconds) : 0;
}

void SpilledCreature::OnPhysicsStep() {
  constexpr float tired = 0.35f;  // from here on its pauses grow no longer
  if (!HasLanded() || isSettled_ || kind != Kind::Flop) return;
  const float strength = FlopStrength(Time::Now() - landedAt_, flopSeconds);
  if (strength <= 0) {
    isSettled_ = true;
    if (animator_) animator_->speed = 1;
  } else if (Time::Now() >= nextFlop_) {
    // At strength 0.5 a pause lasts twice as long; below 0.35 the factor stays at about 2.9. The
    // next time is set before the hop is tried, so one that is skipped in mid-air waits a whole
    // pause as well.
    nextFlop_ = Time::Now() + NextPause() / std::max(strength, tired);
    Flop(strength);
  }
}

void SpilledCreature::Flop(float strength) {
  constexpr float above = 0.05f, reach = 0.35f;      // m
  constexpr float drift = 0.6f, turn = 2, roll = 9;  // m/s, rad/s
  std::array<Hit, 4> room;
  // Starts 5 cm above the centre of mass, so it looks 30 cm below it. The ray can meet the
  // creature's own collider, which is why several hits are gathered and its own are discounted.
  const auto below = Physics::RayAll(room, body_->WorldCenterOfMass() + Up * above, -Up, reach);
  if (std::ranges::all_of(below, [&](const Hit& hit) { return hit.body == body_.get(); })) return;  // in mid-air
  const Vec3 way = Random::InUnitSphere() * drift;
  // Replaces the velocity instead of adding to it, so hops don't build up speed. At strength 0.6
  // it rises with 0.8 of flopUpSpeed, 1.76 m/s by default.
  body_->SetVelocity({way.x, (0.5f + 0.5f * strength) * flopUpSpeed, way.z});
  const float spin = Random::Range(-roll, roll);
  body_->SetAngularVelocity(strength * (Random::InUnitSphere() * turn + Owner().Forward() * spin));
}

// ---- Jellyfish ---------------------------------------------------------------------------------------

Vec3 SpilledCreature::SplatScale(float progress, float width, float height) {
  // Quick at first, then slower: at half the time flat is already 0.75, so a height of 0.3 stands
  // at 0.475.
  const float left = 1 - Clamp01(progress), flat = 1 - left * left;
  return {Lerp(1, width, flat), Lerp(1, height, flat), Lerp(1, width, flat)};
}

void SpilledCreature::OnFrame() {
  constexpr float damping = 3, angularDamping = 8;  // 1/s
  if (!HasLanded() || isSettled_ || kind != Kind::Splat) return;
  const float elapsed = Time::Now() - landedAt_, progress = elapsed / std::max(splatSeconds, 0.01f);
  Owner().SetLocalScale(baseScale_ * SplatScale(progress, splatWidth, splatHeight));
  if (animator_) animator_->speed = Lerp(1, 0.15f, progress);
  // The scale is last written in the frame that passes this line, so a settleSeconds shorter than
  // splatSeconds would leave the shape half flattened.
  if (elapsed < settleSeconds) return;
  isSettled_ = true;
  body_->SetDamping(damping);
  body_->SetAngularDamping(angularDamping);
}

}  // namespace Doduva
