/*
 * Holds the tuning of an element and chooses which sound it plays. The tunings for the single
 * elements come from one Inside object made by the constructor, and VisitFields runs one visitor
 * through all of them. The Resolve methods accept a null element and go through PickClip, so they
 * share its rule: a variant by the roll, else the single clip.
 */
#include "game/elements/BolaElementDefinition.h"

#include "engine/base/Random.h"
#include "engine/canvas/Canvas.h"
#include "engine/picture/Material.h"
#include "engine/sound/Sound.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/water/puddles/WaterPuddleSpreadProfile.h"
#include "game/elements/water/rampage/WaterRampageArmAProfile.h"
#include "game/elements/water/rampage/WaterRampageArmBProfile.h"
#include "game/elements/water/rampage/WaterRampageProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/wind/WindTuning.h"
#include "game/view/style/VisualStyleDefinition.h"

namespace Doduva::Bola {

ASSET(BolaElementDefinition);

using Element = BolaElementDefinition;

struct Element::Inside {
  ZapTuning zap;
  BurnTuning burn;
  MagnetTuning magnet;
  WaterTuning water;
  WindTuning wind;
  IceTuning ice;
};

// inside_ must be declared before the tunings in the class, since they are initialized from it.
Element::BolaElementDefinition()
    : inside_(std::make_unique<Inside>()),
      zap(inside_->zap),
      burn(inside_->burn),
      magnet(inside_->magnet),
      water(inside_->water),
      wind(inside_->wind),
      ice(inside_->ice) {}

// Defaulted here, where Inside is complete, because deleting it through a unique_ptr needs the
// full type.
Element::~BolaElementDefinition() = default;

// All groups are visited whatever the kind is.
void Element::VisitFields(FieldVisitor& visitor) {
  visitor.Field("kind", kind);
  HudTuning::VisitFields(visitor);
  LookTuning::VisitFields(visitor);
  FieldTuning::VisitFields(visitor);
  zap.VisitFields(visitor);
  burn.VisitFields(visitor);
  magnet.VisitFields(visitor);
  water.VisitFields(visitor);
  wind.VisitFields(visitor);
  ice.VisitFields(visitor);
}

Element::Clip Element::PickClip(const std::vector<Clip>& variants, const Clip& fallback, float roll01) {
  // Empty slots aren't counted, so they don't make any clip likelier than another.
  const auto count = static_cast<int>(
      std::count_if(variants.begin(), variants.end(), [](const Clip& clip) { return clip != nullptr; }));
  if (count == 0) return fallback;
  // A roll of 1 would give the count itself, hence the clamp: with 3 clips, 0.5 picks index 1 and
  // 1 picks index 2.
  int left = Clamp(static_cast<int>(Clamp01(roll01) * static_cast<float>(count)), 0, count - 1);
  // Only filled slots count down: in {a, empty, b} a roll of 0.7 gives int(0.7 * 2) = 1, which
  // passes a and returns b.
  for (const Clip& clip : variants)
    if (clip && left-- == 0) return clip;
  return fallback;
}

Element::Clip Element::ResolveBindSe(const Element* element, float roll01) {
  return element ? PickClip(element->bindSeVariants, element->bindSe, roll01) : nullptr;
}

Element::Clip Element::ResolveBindSe(const Element* element) { return ResolveBindSe(element, Random::Value()); }

Element::Clip Element::ResolveConvulsionScream(const Element* element, float roll01) {
  return element ? PickClip(element->zap.convulsionScreamSeVariants, element->zap.convulsionScreamSe, roll01) : nullptr;
}

Element::Clip Element::ResolveBurnPanicScream(const Element* element, float roll01) {
  return element ? PickClip(element->burn.burnPanicScreamSeVariants, element->burn.burnPanicScreamSe, roll01) : nullptr;
}

Element::Clip Element::ResolveMagnetScream(const Element* element, float roll01) {
  return element ? PickClip(element->magnet.magnetScreamSeVariants, element->magnet.magnetScreamSe, roll01) : nullptr;
}

// A roll of 0 finds a clip whenever one is set, so this asks whether there is a replacement at
// all. Without one it returns false, and the usual scream stays.
bool Element::ShouldSuppressBindStartScream(const Element* element) {
  return element && element->zap.convulsionEnabled && element->zap.convulsionScreamReplacesBindScream &&
         ResolveConvulsionScream(element, 0);
}

}  // namespace Doduva::Bola
