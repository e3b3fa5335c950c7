#include "game/gimmicks/shows/DanceFloorTurntable.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IFrozenBodySource.h"
#include "game/levels/floor/MovingFloorCarrier.h"

namespace Doduva {

COMPONENT(DanceFloorTurntable);

namespace {
Pose Turned(const Pose& pose, Vec3 center, Quat turn) {
  return {center + turn * (pose.position - center), turn * pose.rotation};
}

void Turn(SceneObject& object, Vec3 center, Quat turn) {
  const Pose pose = Turned({object.Position(), object.Rotation()}, center, turn);
  object.SetPose(pose.position, pose.rotation);
}
}  // namespace

void DanceFloorTurntable::OnFrame() {
  const Quat turn = AngleAxis(CurrentDegPerSecond() * Time::Delta(), Up);
  if (deck) Turn(*deck, Center(), turn);
  for (const auto& rider : riders)
    if (rider && !rider->IsBound() && rider->controller && rider->controller->TargetRoot())
      Turn(*rider->controller->TargetRoot(), Center(), turn);
}

// The crystal turns with the deck; so does who is in it.
void DanceFloorTurntable::OnPhysicsStep() {
  const auto* carrier = deck ? deck->Get<MovingFloorCarrier>() : nullptr;
  if (!carrier || CurrentDegPerSecond() == 0) return;
  const Quat turn = AngleAxis(CurrentDegPerSecond() * Time::Delta(), Up);
  std::vector<Rigidbody*> frozen;
  for (const auto& rider : riders) {
    auto* ice = rider ? rider->Owner().Get<Bola::IFrozenBodySource>() : nullptr;
    if (!ice) continue;
    ice->CollectFrozenBodies(frozen);
    Vec3 middle{};
    for (const Rigidbody* body : frozen) middle += body->Position() / static_cast<float>(frozen.size());
    if (Length(Flat(middle - Center())) > carrier->radius + DeckEdgeMargin) continue;
    for (Rigidbody* body : frozen) {
      const Pose pose = Turned({body->Position(), body->Rotation()}, Center(), turn);
      if (body->IsKinematic()) body->MoveTo(pose.position, pose.rotation);
    }
  }
}

}  // namespace Doduva
