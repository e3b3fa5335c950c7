/*
 * Turns a stage number into light: above 0 the cores show and the halo takes its size and rate
 * from the lists, at 0 all goes dark at once.
 */
#include "game/gimmicks/power/StageGlow.h"

#include "game/gimmicks/power/GeneratorDevice.h"

namespace Doduva {

COMPONENT(StageGlow);

void StageGlow::SetStage(int stage) {
  stage_ = std::max(stage, 0);
  for (const auto& core : cores)
    if (core) core->SetEnabled(stage_ > 0);
  if (!halo) return;
  if (stage_ == 0) {
    halo->StopEmitting();
    return halo->Clear();
  }
  const float size = GeneratorDevice::ValueForStage(stageHaloSize, stage_, 0.4f);
  // A size of 0.5 with flickerMin 0.7 gives particles of 0.35 to 0.5 m.
  halo->main.startSize = {size * flickerMin, size};
  halo->emission.rate = GeneratorDevice::ValueForStage(stageHaloRate, stage_, 30);
  if (!halo->IsPlaying()) halo->Play();
}

}  // namespace Doduva
