/*
 * Turns the deck a little each frame and carries the riders through the same step.
 */
#include "game/gimmicks/shows/DanceFloorTurntable.h"

#include "engine/core/Time.h"
#include "game/gimmicks/Passenger.h"

namespace Doduva {

COMPONENT(DanceFloorTurntable);

void DanceFloorTurntable::OnFrame() {
  const Vec3 center = Owner().PointToWorld(centerLocal);
  // Both poses share the centre, so a deck placed off the axis swings around it.
  const Pose before{center}, now{center, AngleAxis(CurrentDegPerSecond() * Time::Delta(), Up)};
  if (deck) deck->SetPose(now.ToWorld(before.ToLocal(deck->Position())), now.rotation * deck->Rotation());
  for (const auto& rider : riders)
    if (rider) Passenger::Carry(*rider, before, now);
}

}  // namespace Doduva
