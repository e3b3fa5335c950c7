/*
 * Turns the two bones of an arm each late frame so that the hand reaches a target, in part if the
 * weight is below 1. The goal is first shifted to bring the palm there, then solved from the
 * bones' present places, and the turns are written last.
 */
#include "game/people/held/HeldItemHandIk.h"

#include "game/people/body/TwoBoneIkMath.h"
#include "game/people/held/HeldItem.h"

namespace Doduva::Bola {

COMPONENT(HeldItemHandIk);

Vec3 HeldItemHandIk::PalmCenter(const SceneObject& hand) {
  Vec3 sum{};
  int fingers = 0;
  for (const SceneObject* finger : hand.Children()) {
    if (finger->Get<HeldItem>()) continue;  // what lies in the hand would draw the hand after itself
    sum += finger->Position();
    ++fingers;
  }
  return fingers > 0 ? sum / static_cast<float>(fingers) : hand.Position();
}

void HeldItemHandIk::OnLateFrame() {
  if (weight <= 0 || !target || !upper || !lower || !hand || (item && !item->IsHeld())) return;
  const Vec3 pole = poleHint ? poleHint->Position() - lower->Position() : -Owner().Forward() - Up;
  Vec3 goal = target->Position();
  // The palm's offset is taken from the hand as it is turned now, so it only fits if that rotation
  // survives.
  if (alignPalmCenter && keepHandRotation) goal -= PalmCenter(*hand) - hand->Position();

  auto turns = ActiveRagdoll::TwoBoneIkMath::Solve(upper->Position(), lower->Position(), hand->Position(), goal, pole);
  // Read before the arm turns, since the bones above carry the hand along.
  const Quat handRotation = hand->Rotation();
  if (weight < 1) {
    turns.upperDelta = Slerp(Quat(), turns.upperDelta, weight);
    turns.lowerDelta = Slerp(Quat(), turns.lowerDelta, weight);
  }
  lower->SetRotation(turns.lowerDelta * lower->Rotation());
  upper->SetRotation(turns.upperDelta * upper->Rotation());
  if (keepHandRotation) hand->SetRotation(handRotation);
}

}  // namespace Doduva::Bola
