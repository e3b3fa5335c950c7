/*
 * Takes a scaffold down at its first hit. Collapse throws the riders, switches off what holds the
 * root, times the dust, then sets the parts loose with a push and a spin. The throws and the spin
 * go through RemoveToward, which takes out what points toward avoidDirection. Collapsed is raised
 * last, when the riders are counted and pieces_ is filled.
 */
#include "game/gimmicks/towers/ScaffoldCollapse.h"

#include "engine/sound/Sound.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ScaffoldCollapse);

Vec3 ScaffoldCollapse::RemoveToward(Vec3 direction, Vec3 avoid) {
  const Vec3 way = DirectionOr(Flat(direction), Zero), away = DirectionOr(Flat(avoid), Zero);
  // Takes out only a share toward avoid: (0.6, 0, -0.8) with (0, 0, -1) gives (1, 0, 0). Straight
  // toward it nothing is left, so callers bring a fallback.
  return DirectionOr(way - away * std::max(Dot(way, away), 0.0f), Zero);
}

bool ScaffoldCollapse::Collapse(Vec3 hitPoint, Vec3 shotDirection) {
  if (std::exchange(collapsed_, true)) return false;
  const Vec3 shot = DirectionOr(Flat(shotDirection), Zero);
  // Riders and dust go by the decks' bounds, so both are dealt with before the parts come loose.
  DropRiders(shot);
  LetGoOfRoot();
  RaiseDust();
  FallApart(hitPoint, shot);
  SeManager::Instance().PlayVaried(collapseSe, seVolume, 0.94f, 1.06f);
  Collapsed(*this);
  return true;
}

void ScaffoldCollapse::DropRiders(Vec3 shot) {
  const Vec3 middle = Middle();
  for (const auto& deck : decks) {
    if (!deck) continue;
    for (const auto& rider : CollapseKit::PeopleOn(*this, deck->WorldBounds(), riderMargin)) {
      const Vec3 outward = DirectionOr(Flat(rider->Owner().Position() - middle), Zero);
      const Vec3 way = DirectionOr(RemoveToward(shot + outward * 0.5f, avoidDirection), Forward);
      if (CollapseKit::ThrowOff(*rider, way * riderLaunch.x + Up * riderLaunch.y, riderTumbleDeg)) ++droppedRiders_;
    }
  }
}

void ScaffoldCollapse::LetGoOfRoot() {
  for (Collider* betweenPosts : Owner().GetAll<Collider>()) betweenPosts->SetEnabled(false);
  Owner().Get<Rigidbody>()->SetKinematic(true);
  if (auto* metal = Owner().Get<Bola::MagneticMetal>()) metal->SetEnabled(false);  // nothing is left to be pulled
}

void ScaffoldCollapse::FallApart(Vec3 hitPoint, Vec3 shot) {
  const Vec3 middle = Middle();
  pieces_ = CollapseKit::ComeApart(parts, Owner(), {partMass, partLinearDamping, partAngularDamping, debrisLayerName});
  for (const auto& piece : pieces_) {
    const Vec3 center = piece->WorldCenterOfMass();
    // With a falloff of 3 m and a far share of 0.35, a part 1.5 m from the hit gets 0.675 of
    // pushSpeed.
    piece->SetVelocity(shot * (pushSpeed * PushScale(Distance(center, hitPoint), pushFalloffDistance, farPushScale)));
    const Vec3 along = DirectionOr(RemoveToward(shot, avoidDirection), Forward);
    // A part in the very middle, or straight toward the avoided side, has no way outward and tips
    // along the shot.
    const Vec3 tip = DirectionOr(RemoveToward(center - middle, avoidDirection), along);
    piece->SetAngularVelocity(KnockDown::RunOverSpinAxis(tip) * tipSpin);
  }
}

void ScaffoldCollapse::RaiseDust() {
  constexpr float gravity = 9.81f, lifetime = 3;  // m/s², s
  for (const auto& deck : decks) {
    if (!deck) continue;
    const Vec3 middle = deck->WorldBounds().center;
    // Free fall from the deck's height: 4.9 m take 1 s. A deck below groundY gets 0.
    const float fallSeconds = std::sqrt(2 * std::max(middle.y - groundY, 0.0f) / gravity);
    After(fallSeconds, [this, at = Vec3(middle.x, groundY, middle.z)] {
      LevelFx::Spawn(crashFx.get(), at, crashFxScale, lifetime);
    });
  }
}

}  // namespace Doduva
