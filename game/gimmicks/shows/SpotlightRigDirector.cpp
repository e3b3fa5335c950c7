/*
 * Tilts the rigs by two sines of the game time and shifts each pool to where its tilted beam meets
 * the floor.
 */
#include "game/gimmicks/shows/SpotlightRigDirector.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(SpotlightRigDirector);

Vec2 SpotlightRigDirector::EvaluateSway(float time, int index, float amplitudeDeg, float hz, float phaseStepRad) {
  const float turn = 2 * Pi * hz * time, phase = static_cast<float>(index) * phaseStepRad;
  // The second axis runs slower and with another phase, so the beam wanders instead of swinging
  // along one line.
  return amplitudeDeg * Vec2(std::sin(turn + phase), std::sin(0.83f * turn + 1.7f * phase));
}

void SpotlightRigDirector::OnFrame() {
  for (std::size_t i = 0; i < rigs.size(); ++i) {
    if (!rigs[i]) continue;
    const Vec2 sway = EvaluateSway(Time::Now(), static_cast<int>(i), swayAmplitudeDeg, swayHz, phaseStepRad);
    rigs[i]->SetLocalRotation(Euler(sway.x, 0, sway.y));
    if (i >= pools.size() || !pools[i]) continue;
    const Vec3 rig = rigs[i]->LocalPosition();
    // At 5.5 m, a tilt of 2.5 degrees shifts the pool by 0.24 m.
    pools[i]->SetLocalPosition({rig.x + lightHeight * std::tan(sway.y * DegToRad), pools[i]->LocalPosition().y,
                                rig.z - lightHeight * std::tan(sway.x * DegToRad)});
  }
}

}  // namespace Doduva
