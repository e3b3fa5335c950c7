#include "game/elements/BolaElementDefinition.h"

#include "engine/base/Random.h"
#include "engine/canvas/Canvas.h"
#include "engine/picture/Material.h"
#include "engine/sound/Sound.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/water/WaterPuddleSpreadProfile.h"
#include "game/elements/water/WaterRampageArmAProfile.h"
#include "game/elements/water/WaterRampageArmBProfile.h"
#include "game/elements/water/WaterRampageProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/view/style/VisualStyleDefinition.h"

namespace Doduva::Bola {

ASSET(BolaElementDefinition);

using Element = BolaElementDefinition;

Element::Clip Element::PickClip(const std::vector<Clip>& variants, const Clip& fallback, float roll01) {
  const auto count = static_cast<int>(
      std::count_if(variants.begin(), variants.end(), [](const Clip& clip) { return clip != nullptr; }));
  if (count == 0) return fallback;
  int left = Clamp(static_cast<int>(Clamp01(roll01) * static_cast<float>(count)), 0, count - 1);
  for (const Clip& clip : variants)
    if (clip && left-- == 0) return clip;
  return fallback;
}

Element::Clip Element::ResolveBindSe(const Element* element, float roll01) {
  return element ? PickClip(element->bindSeVariants, element->bindSe, roll01) : nullptr;
}

Element::Clip Element::ResolveBindSe(const Element* element) { return ResolveBindSe(element, Random::Value()); }

Element::Clip Element::ResolveConvulsionScream(const Element* element, float roll01) {
  return element ? PickClip(element->convulsionScreamSeVariants, element->convulsionScreamSe, roll01) : nullptr;
}

Element::Clip Element::ResolveBurnPanicScream(const Element* element, float roll01) {
  return element ? PickClip(element->burnPanicScreamSeVariants, element->burnPanicScreamSe, roll01) : nullptr;
}

Element::Clip Element::ResolveMagnetScream(const Element* element, float roll01) {
  return element ? PickClip(element->magnetScreamSeVariants, element->magnetScreamSe, roll01) : nullptr;
}

bool Element::ShouldSuppressBindStartScream(const Element* element) {
  return element && element->convulsionEnabled && element->convulsionScreamReplacesBindScream &&
         ResolveConvulsionScream(element, 0);
}

}  // namespace Doduva::Bola
