#include "game/gimmicks/water/PlungeSplash.h"

#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickRagdoll.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(PlungeSplash);

void PlungeSplash::OnPhysicsStep() {
  auto& water = *Owner().Get<WaterBody>();
  const Bounds box = water.WorldBounds();
  FindAll(people_);
  for (Bola::RagdollBindable* person : people_) {
    const Rigidbody* hips = GimmickRagdoll::HipsOf(person);
    if (!hips) continue;
    if (hips->Position().y > water.SurfaceY()) {
      above_.emplace(person);
      continue;
    }
    if (!above_.erase(person) || !box.Contains(hips->Position()) || hips->Velocity().y > -leastSpeed) continue;
    water.SpawnSplash(hips->Position());
    SeManager::Instance().PlayVaried(sounds, volume, 0.9f, 1.1f);
  }
}

}  // namespace Doduva
