/*
 * Swaps a bale for a burst effect, a heap and a sound at its first hard enough contact after a
 * wind lift.
 */
#include "game/things/HayBurst.h"

#include "engine/sound/Sound.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

COMPONENT(HayBurst);

void HayBurst::OnContactBegin(const Contact& contact) {
  const auto* lift = Owner().Get<HayWindLift>();
  // However hard the contact, a bale that HayWindLift has not yet lifted stays whole.
  if (burst_ || !lift || lift->LiftCount() == 0 || contact.relativeVelocity.y < burstSpeed) return;
  burst_ = true;
  Owner().SetActive(false);  // or the heap would lie on it
  const Vec3 place = Owner().Position();
  LevelFx::Spawn(burstFx.get(), place);
  // Without a floor in range no heap is left, but the bale still goes.
  if (const auto floor = FloorProbe::TryMeasureFloorY(place, 20))
    LevelFx::SpawnOnGround(heap.get(), {place.x, *floor, place.z});
  SeManager::Instance().PlayVaried(burstSe, 0.8f, 0.9f, 1.1f);
  Destroy(&Owner());
}

}  // namespace Doduva::Bola
