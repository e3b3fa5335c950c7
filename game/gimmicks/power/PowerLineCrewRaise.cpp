/*
 * Adds the same raise to the heights of wires, wind zones and pole tops, so that they still fit
 * together afterwards.
 */
#include "game/gimmicks/power/PowerLineCrewRaise.h"

#include "engine/physics/Collider.h"
#include "game/gimmicks/power/PerchWindToppler.h"
#include "game/gimmicks/power/PowerLineConductor.h"
#include "game/gimmicks/power/PowerPoleSurge.h"
#include "game/levels/InLevel.h"

namespace Doduva {

COMPONENT(PowerLineCrewRaise);

void PowerLineCrewRaise::OnEnable() {
  // The raise is added to the present values, so a second run would lift everything again.
  if (std::exchange(applied_, true)) return;
  for (const auto& wire : InLevel::All<PowerLineConductor>(*this)) wire->spanCenter.y += raise;
  for (const auto& zone : InLevel::All<PerchWindToppler>(*this)) zone->zoneCenter.y += raise;
  for (const auto& pole : InLevel::All<PowerPoleSurge>(*this)) {
    pole->RaiseTop(raise);
    auto* body = pole->Owner().Get<CapsuleCollider>();
    if (!body) continue;
    // A capsule grows both ways from its centre. At 2.6 m the centre goes up 1.3, so the foot
    // stays and the top rises the full 2.6.
    body->SetCenter(body->center + Up * (raise / 2));
    body->SetHeight(body->height + raise);
  }
}

}  // namespace Doduva
