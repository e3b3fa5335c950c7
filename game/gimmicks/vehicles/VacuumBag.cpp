/*
 * Takes small loose bodies near the vacuum's nozzle out of physics and draws them in until they
 * vanish. Scan first swallows what is at the mouth through Suck, then chooses a target with
 * Nearest; both searches filter their hits through IsSuckable. Suck freezes the item and files a
 * job, and Show has to keep running to move, shrink and at last switch off the item. What is being
 * drawn in is kinematic, which IsSuckable refuses, so it isn't taken twice.
 */
#include "game/gimmicks/vehicles/VacuumBag.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

using Room = std::array<Collider*, 512>;

static unsigned DebrisMask() {
  static const unsigned mask = Layers::Usual & ~Layers::Mask({"Ragdoll", "RagdollB", "RagdollC"});
  return mask;
}

std::optional<Bounds> VacuumBag::ItemBounds(const SceneObject& item) {
  std::optional<Bounds> all;
  for (const MeshRenderer* renderer : item.AllInChildren<MeshRenderer>()) {
    if (!renderer->IsVisible()) continue;
    // The first visible renderer starts the box, so hidden parts don't count. With nothing visible
    // the result is empty, and IsSuckable refuses the item.
    if (!all) all = renderer->WorldBounds();
    all->Include(renderer->WorldBounds());
  }
  return all;
}

bool VacuumBag::IsSuckable(const Rigidbody& item) const {
  constexpr float below = 0.3f;  // m
  const SceneObject& object = item.Owner();
  if (item.IsKinematic() || item.Mass() > vacuum_.debrisMaxMass || item.HasJoint()) return false;
  if (object.InParents<Bola::RagdollBindable>() || object.InParents<Bola::BolaView>() ||
      object.InParents<Bola::IBindable>() || object.Get<Bola::ILevelCompleteGate>() || object.InParents<RobotVacuum>())
    return false;
  const auto bounds = ItemBounds(object);
  if (!bounds) return false;
  const Vec3 size = bounds->Size();
  // Measured from the item's lowest point: by default a bottom 0.1 m above the floor passes, one
  // at 0.2 m fails, and up to 0.3 m below it is tolerated.
  const float gap = bounds->Min().y - vacuum_.FloorY();
  return std::max({size.x, size.y, size.z}) <= vacuum_.debrisMaxSize && gap >= -below &&
         gap <= vacuum_.debrisFloorHeight;
}

std::vector<Rigidbody*> VacuumBag::Suckable(std::span<Collider* const> found) const {
  std::vector<Rigidbody*> items;
  for (const Collider* collider : found) {
    Rigidbody* item = collider->Body();
    if (item && std::ranges::find(items, item) == items.end() && IsSuckable(*item)) items.push_back(item);
  }
  return items;
}

void VacuumBag::Scan(bool seeks) {
  if (!vacuum_.nozzle) return;
  Room room;
  const Vec3 mouth = vacuum_.Mouth();
  // The sphere is wider than suckRadius, by default 0.32 + 0.45 = 0.77 m; what decides is the flat
  // distance from the mouth to the centre of mass.
  for (Rigidbody* item :
       Suckable(Physics::OverlapSphere(room, mouth, vacuum_.suckRadius + vacuum_.debrisMaxSize, DebrisMask())))
    if (FlatDistance(item->WorldCenterOfMass(), mouth) <= vacuum_.suckRadius) Suck(*item);

  Rigidbody* pick = seeks ? Nearest(mouth) : nullptr;
  // The clock restarts whenever the choice changes, so debrisGiveUpSeconds runs on one unbroken
  // pursuit. Nearest skips what was given up, but the loop above still swallows it if it gets to
  // the nozzle.
  if (target_ != pick) since_ = Time::Now();
  target_ = pick;
  if (!pick || Time::Now() - since_ <= vacuum_.debrisGiveUpSeconds) return;
  givenUp_.insert(pick);
  target_ = nullptr;
}

Rigidbody* VacuumBag::Nearest(Vec3 mouth) const {
  Room room;
  const Vec3 center = vacuum_.ArenaCenter();
  const Vec2 half = vacuum_.arenaHalfExtents + Vec2(std::max(vacuum_.debrisReach, 0.0f));
  auto items = Suckable(Physics::OverlapBox(room, center + Up * 0.5f, {half.x, 0.6f, half.y}, Quat(), DebrisMask()));
  std::erase_if(items, [&](Rigidbody* item) {
    return givenUp_.contains(item) || Length(item->Velocity()) > vacuum_.debrisSettleSpeed ||
           !RobotVacuum::IsInsideArena(item->WorldCenterOfMass(), center, half);
  });
  const auto away = [&](const Rigidbody* item) { return FlatDistance(item->WorldCenterOfMass(), mouth); };
  const auto nearest = std::ranges::min_element(items, {}, away);
  return nearest == items.end() ? nullptr : *nearest;
}

void VacuumBag::Suck(Rigidbody& item) {
  if (item.IsKinematic()) return;
  if (target_ == &item) target_ = nullptr;
  // From here on Show alone places the item; without collisions it can't shove anything on its way
  // in.
  item.SetKinematic(true);
  item.SetDetectCollisions(false);
  item.SetInterpolate(false);
  sucking_.push_back({&item.Owner(), item.Owner().Position(), item.Owner().LocalScale(), Time::Now()});
  ++suckedCount_;
  SeManager::Instance().PlayVaried(vacuum_.suckSe, 1, 0.92f, 1.12f);
}

void VacuumBag::Show() {
  constexpr float shrink = 0.9f, spin = 900;  // degrees/s
  std::erase_if(sucking_, [&](const Job& job) {
    if (!job.item) return true;
    const float elapsed = Time::Now() - job.start;
    // Squaring makes it start slowly: halfway through the time it has gone a quarter of the way
    // and has 0.775 of its size. A duration of zero finishes at once instead of dividing by it.
    const float share = vacuum_.suckSeconds <= 0 ? 1 : Clamp01(elapsed / vacuum_.suckSeconds), drawn = share * share;
    job.item->SetPosition(Lerp(job.from, vacuum_.Mouth(), drawn));
    job.item->SetLocalScale(job.size * (1 - shrink * drawn));
    job.item->SetRotation(AngleAxis(spin * Time::Delta(), Up) * job.item->Rotation());
    if (share < 1) return false;
    job.item->SetActive(false);
    LevelFx::Spawn(vacuum_.suckFx.get(), vacuum_.Mouth() + Up * 0.05f, vacuum_.suckFxScale, 1.5f);
    return true;
  });
}

}  // namespace Doduva
