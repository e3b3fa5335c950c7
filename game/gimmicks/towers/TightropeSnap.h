// The rope between the decks of two towers. As one of them falls its end lets go, and whoever balances there is thrown
// off toward the player. Who is left on the other deck stays there, for there is no way on.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/towers/ToppleTower.h"

namespace Doduva {

class TightropeSnap : public Component {
 public:
  // Each end on its tower's deck, which takes it along; taut with an initialSlack of 1 and a gravityScale of 0.
  using Companions = With<PhysicsRope>;

  Ref<ToppleTower> towerA, towerB;
  float detachDelay = 0.12f;     // s until the end lets go
  float riderRadius = 0.45f;     // m from the rope, on the ground, where people still balance on it
  Vec2 riderLaunch{0.7f, 0.3f};  // m/s: toward the player's side, and up
  float riderTumbleDeg = 120;    // degrees/s
  float strandMargin = 0.1f;     // m beyond the other deck's edge; further out they would stand on air
  FIELDS(towerA, towerB, detachDelay, riderRadius, riderLaunch, riderTumbleDeg, strandMargin)

  int DroppedRiderCount() const { return droppedRiders_; }
  int StrandedRiderCount() const { return strandedRiders_; }

  static bool IsOnRope(Vec3 foot, Vec3 a, Vec3 b, float radius);
  static Vec3 SideTowardCamera(Vec3 rope, Vec3 toCamera);  // across the rope

  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleTopple(ToppleTower& tower);
  void DropRiders(const ToppleTower* other);

  int droppedRiders_ = 0, strandedRiders_ = 0;
};

}  // namespace Doduva
