/*
 * Swaps in camouflage copies of the materials when the strength first rises above 0, and puts the
 * originals back at 0; changes in between go through property blocks. paints_ records the swaps
 * and also tells whether he is dressed. Acquire and Release of IceRefraction stay paired through
 * it: neither is called when nothing was painted.
 */
#include "game/gimmicks/hiding/CamoSurfaceDriver.h"

#include "engine/picture/Renderer.h"
#include "game/elements/ice/IceRefraction.h"
#include "game/people/figure/RagdollColorEffectTargets.h"

namespace Doduva {

COMPONENT(CamoSurfaceDriver);

void CamoSurfaceDriver::OnStart() { SetCamoStrength(initialCamoStrength); }
void CamoSurfaceDriver::OnDisable() { SetCamoStrength(0); }

void CamoSurfaceDriver::SetCamoStrength(float value) {
  strength_ = Clamp01(value);
  if (strength_ <= 0) return Undress();
  if (paints_.empty()) Dress();
  for (const Paint& paint : paints_) {
    if (!paint.renderer) continue;
    PropertyBlock block = paint.renderer->Block();
    block.SetFloat("_CamoStrength", strength_);
    paint.renderer->SetBlock(std::move(block));
  }
}

void CamoSurfaceDriver::Dress() {
  using Targets = ActiveRagdoll::RagdollColorEffectTargets;
  for (const auto& target : Targets::CollectSlots(this, nullptr, Targets::InactivePolicy::Include)) {
    auto& materials = target.renderer->materials;
    for (int slot = 0; slot < static_cast<int>(materials.size()); ++slot) {
      auto& present = materials[static_cast<std::size_t>(slot)];
      // A negative target slot means all of the renderer's materials. One that already has the
      // camouflage shader is passed over, or it would be remembered as his own.
      if ((target.slot >= 0 && slot != target.slot) || !present || present->shader == CamoShaderName) continue;
      // The shader is changed on a copy, so whoever else uses the material keeps his look.
      const Paint& paint = paints_.emplace_back(Paint{target.renderer, slot, present, present->Copy()});
      paint.camo->shader = CamoShaderName;
      present = paint.camo;
    }
  }
  if (!paints_.empty()) Bola::IceRefraction::Acquire();
}

// Soot and the like that came meanwhile stay.
void CamoSurfaceDriver::Undress() {
  if (paints_.empty()) return;
  for (const Paint& paint : paints_) {
    if (!paint.renderer) continue;
    auto& present = paint.renderer->materials[static_cast<std::size_t>(paint.slot)];
    if (present == paint.camo) present = paint.own;
  }
  paints_.clear();
  Bola::IceRefraction::Release();
}

}  // namespace Doduva
