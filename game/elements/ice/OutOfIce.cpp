/*
 * Frees a person whose hips, torso or head is inside ice crystals. About every 0.1 s the physics
 * step gathers the crystals that hold him and destroys the component once there are none.
 * Otherwise, unless he is to be left alone or the ice is just flying by, it measures 16 level
 * directions and launches him along the cheapest. The counts of throws and of tries for each
 * direction last from one throw to the next, so repeated throws go higher and turn to other ways.
 */
#include "game/elements/ice/OutOfIce.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/PassUntilApart.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/shape/PersonShape.h"

namespace Doduva::Bola {

COMPONENT(OutOfIce);

namespace {

constexpr float Inside = 0.001f;  // m from it

// Whoever has only his head in there can't get up either.
using Trunk = std::array<Vec3, 3>;
Trunk TrunkOf(const RagdollBindable& person) {
  using Part = ActiveRagdoll::RagdollPartId;
  const auto& shape = person.shape;
  return {shape.PartPosition(Part::Hips), shape.PartPosition(Part::Torso), shape.PartPosition(Part::Head)};
}

// The shift tests him as if he were elsewhere, so ways can be tried without moving him.
bool IsNear(const Collider& ice, const Trunk& trunk, float margin, Vec3 shift = {}) {  // m
  return std::ranges::any_of(
      trunk, [&](Vec3 part) { return Distance(ice.ClosestPoint(part + shift), part + shift) <= margin; });
}

// Crystals without a body collider are dropped here, so callers may dereference it.
std::vector<IceCrystalPresenter*> CrystalsAround(const Trunk& trunk, float margin) {  // m
  std::vector<IceCrystalPresenter*> crystals;
  FindAll(crystals);
  std::erase_if(crystals, [&](const IceCrystalPresenter* crystal) {
    return !crystal->BodyCollider() || !IsNear(*crystal->BodyCollider(), trunk, margin);
  });
  return crystals;
}

// Loose bodies don't count as walls: only static or kinematic ones do, and only if layers and
// ignored pairs let them collide with his hips.
bool StopsPeople(const Collider& wall, const Collider& hips) {
  const unsigned people = 1u << hips.Owner().Layer();
  return (!wall.Body() || wall.Body()->IsKinematic()) && !KnockDown::EnemyOf(&wall) &&
         !(wall.ExcludedLayers() & people) && Physics::DoLayersCollide(wall.Owner().Layer(), hips.Owner().Layer()) &&
         !Physics::IsPairIgnored(wall, hips);
}

}  // namespace

bool OutOfIce::IsIn(const RagdollBindable& person, const Collider& ice) { return IsNear(ice, TrunkOf(person), Inside); }

void OutOfIce::OnCreate() {
  person_ = Owner().Get<RagdollBindable>();
  since_ = Time::Now();
}

void OutOfIce::OnPhysicsStep() {
  constexpr float flying = 0.3f, looking = 0.1f;  // s; he has come down again by then
  if (Time::Now() < nextLook_) return;
  nextLook_ = Time::Now() + looking;
  const Crystals around = CrystalsAround(TrunkOf(*person_), Inside);
  // ThrowOut reads the first crystal, so it must not be reached with none.
  if (around.empty()) return Destroy(this);
  if (IsLeftAlone() || Passes(around)) return;
  ThrowOut(around);
  // Replaces the 0.1 s set above, or he could be thrown again in mid-air.
  nextLook_ = Time::Now() + flying;
}

// Whom an ice bola has caught will stand in a crystal of his own.
bool OutOfIce::IsLeftAlone() const {
  return person_->IsCaught() &&
         (person_->IsBeingWound() || !person_->MayDrift() || Owner().Get<RagdollIceFreezeReaction>());
}

// Holds only in the first 0.3 s, and only if each crystal moves at more than 2 m/s relative to his
// hips. Ice passing a standing person at 6 m/s is waited out, but one resting crystal among them
// gets him thrown.
bool OutOfIce::Passes(const Crystals& around) const {
  constexpr float slow = 2, soon = 0.3f;  // m/s, s
  const Vec3 velocity = GimmickRagdoll::HipsOf(person_.get())->Velocity();
  return Time::Now() < since_ + soon && std::ranges::all_of(around, [&](const IceCrystalPresenter* crystal) {
           return Distance(crystal->Body()->Velocity(), velocity) > slow;
         });
}

// Ever higher, if he is wedged in there. Loose ice gives way to whom something else holds, such as a cage.
void OutOfIce::ThrowOut(const Crystals& around) {
  constexpr float slowest = 1.5f, beyond = 0.5f, metersToSpeed = 2.5f;  // m/s, m, 1/s
  constexpr float hop = 1.5f, higher = 1.2f, highest = 4;               // m/s
  const Way way = NearestWay();
  ++tries_[static_cast<std::size_t>(way.index)];
  for (const IceCrystalPresenter* crystal : around) {
    if (crystal->Frozen()) PassUntilApart::Let(*crystal->Frozen(), Owner());
    // From the third throw on, or without a free way, launched ice has to move too.
    if (!way.isFree || throws_ > 1) GiveWay(*crystal);
  }
  // 0.6 m of ice gives (0.6 + 0.5) * 2.5 = 2.75 m/s; none gives 1.25, raised to 1.5. Upward,
  // successive throws give 1.5, 2.7, 3.9 and then 4 m/s.
  const Vec3 out = way.direction * std::max(slowest, (way.length + beyond) * metersToSpeed),
             up = Up * std::min(hop + higher * static_cast<float>(throws_), highest);
  GimmickRagdoll::Launch(person_.get(), Flat(around.front()->Body()->Velocity()) + out + up, 0, {.bound = false});
  ++throws_;
}

void OutOfIce::GiveWay(const IceCrystalPresenter& crystal) const {
  constexpr float speed = 2, hop = 1;  // m/s
  if (!crystal.Knockback()->Launched()) return;
  const Vec3 away = Flat(crystal.Body()->WorldCenterOfMass() - GimmickRagdoll::BodyPoint(person_.get()));
  crystal.Knockback()->Throw(DirectionOr(away, Forward) * speed + Up * hop, Zero);
}

// One that has been tried in vain counts as longer, and one toward the player as a little shorter.
OutOfIce::Way OutOfIce::NearestWay() const {
  constexpr float near = 5, again = 0.4f, blocked = 5, towardPlayer = 0.1f;  // m
  const Crystals crystals = CrystalsAround(TrunkOf(*person_), near);
  Way nearest;
  float least = Infinity;
  for (int i = 0; i < Ways; ++i) {
    const Way way = MeasureWay(i, crystals);
    // A free way of 0.6 m that was tried once costs 1 m, give or take 0.1 for its z. A blocked one
    // costs 5 m more, so it wins only when free ones are absent, long or often tried.
    const float cost = way.length + again * static_cast<float>(tries_[static_cast<std::size_t>(i)]) +
                       (way.isFree ? 0 : blocked) + towardPlayer * way.direction.z;
    if (cost < least) least = cost, nearest = way;
  }
  return nearest;
}

// Index 0 points along +z and 4 along +x. The length grows in steps of 0.15 m until all three
// trunk points are more than 0.2 m from each crystal, or until it reaches 5 m.
OutOfIce::Way OutOfIce::MeasureWay(int index, const Crystals& crystals) const {
  constexpr float step = 0.15f, farthest = 5, room = 0.2f;  // m
  const float angle = 2 * Pi * static_cast<float>(index) / Ways;
  const Trunk trunk = TrunkOf(*person_);
  Way way{.index = index, .direction = {std::sin(angle), 0, std::cos(angle)}};
  const auto isInIce = [&](Vec3 shift) {
    return std::ranges::any_of(crystals, [&](const IceCrystalPresenter* crystal) {
      return IsNear(*crystal->BodyCollider(), trunk, room, shift);
    });
  };
  while (way.length < farthest && isInIce(way.direction * way.length)) way.length += step;
  way.isFree = IsWayFree(way.direction, way.length);
  return way;
}

// For all of him: who lies between two things may have his hips free and no way for his legs.
bool OutOfIce::IsWayFree(Vec3 direction, float length) const {
  constexpr float room = 0.35f, drop = 2.5f;  // m
  const Rigidbody& hips = *GimmickRagdoll::HipsOf(person_.get());
  const auto* body = hips.Owner().Get<Collider>();
  std::array<Hit, 64> found;
  for (const ActiveRagdoll::RagdollPart& part : person_->controller->Parts()) {
    if (!part.body) continue;
    const auto hits = Physics::RayAll(found, part.body->Position(), direction, length + room, Layers::All);
    if (std::ranges::any_of(hits, [&](const Hit& hit) { return StopsPeople(*hit.collider, *body); })) return false;
  }
  // Without floor within 2.5 m below its end the way counts as blocked, so he isn't thrown over an
  // edge.
  return FloorProbe::TryMeasureFloorY(hips.Position() + direction * length, drop).has_value();
}

}  // namespace Doduva::Bola
