/*
 * Lets a rope between two towers go when either starts to topple. HandleTopple first deals with
 * the people: those on the standing tower's deck are stopped, those on the rope thrown off toward
 * the camera. Then the rope gets its weight, and after a delay its end at the toppling tower comes
 * off.
 */
#include "game/gimmicks/towers/TightropeSnap.h"

#include "engine/picture/Camera.h"
#include "game/gimmicks/towers/CollapseKit.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(TightropeSnap);

void TightropeSnap::OnEnable() {
  for (const auto& tower : {towerA, towerB})
    if (tower) tower->ToppleStarted.Add(this, &TightropeSnap::HandleTopple);
}

void TightropeSnap::OnDisable() {
  for (const auto& tower : {towerA, towerB})
    if (tower) tower->ToppleStarted.Remove(this);
}

void TightropeSnap::HandleTopple(ToppleTower& tower) {
  const bool isA = towerA == &tower;
  // Has to come before the end is detached, since DropRiders does nothing without both pins.
  DropRiders((isA ? towerB : towerA).get());
  Owner().Get<PhysicsRope>()->gravityScale = 1;
  After(detachDelay, [this, isA] { Owner().Get<PhysicsRope>()->DetachEnd(isA ? RopeEndId::A : RopeEndId::B); });
}

bool TightropeSnap::IsOnRope(Vec3 foot, Vec3 a, Vec3 b, float radius) {
  constexpr float below = 0.6f, above = 1.2f;  // m
  const Vec3 way = Flat(b - a);
  // Pins right above each other leave no level distance to divide by.
  if (LengthSquared(way) < 1e-8f) return false;
  // The place along the rope, seen from above: between x = 0 and 10, a foot at 4 gives 0.4. Its
  // height is then compared with the straight line there.
  const float share = Dot(Flat(foot - a), way) / LengthSquared(way);
  if (share < 0 || share > 1) return false;
  const Vec3 off = foot - LerpUnclamped(a, b, share);
  return Length(Flat(off)) <= radius && off.y >= -below && off.y <= above;
}

Vec3 TightropeSnap::SideTowardCamera(Vec3 rope, Vec3 toCamera) {
  const Vec3 side = Cross(Up, DirectionOr(Flat(rope), Zero));
  return Dot(side, toCamera) < 0 ? -side : side;
}

void TightropeSnap::DropRiders(const ToppleTower* other) {
  const auto& rope = *Owner().Get<PhysicsRope>();
  if (!rope.EndA().HasPin() || !rope.EndB().HasPin()) return;  // it hangs down already
  const Vec3 a = rope.EndA().PinWorld(), b = rope.EndB().PinWorld();
  const Camera* camera = Camera::Main();
  // Without a camera, the zero vector leaves the side as the cross product gives it.
  const Vec3 side = SideTowardCamera(b - a, camera ? camera->Owner().Position() - (a + b) * 0.5f : Zero);
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    const auto wasThrown = [&](const Ref<ToppleTower>& tower) {
      return tower && tower->IsToppling() && tower->IsOnDeck(*person);
    };
    if (wasThrown(towerA) || wasThrown(towerB)) continue;
    // Tested before the rope, so that someone at its end, within strandMargin of the standing
    // deck, is stopped and not thrown.
    if (other && other->IsStanding() && other->IsOnDeck(*person, strandMargin)) {
      if (auto* walker = person->Owner().Get<ActiveRagdoll::RagdollWalker>()) {
        walker->Stop();
        ++strandedRiders_;
      }
    } else if (IsOnRope(CollapseKit::FootOf(*person), a, b, riderRadius)) {
      if (CollapseKit::ThrowOff(*person, side * riderLaunch.x + Up * riderLaunch.y, riderTumbleDeg)) ++droppedRiders_;
    }
  }
}

}  // namespace Doduva
