// One element: everything that its bolas look like and do. All level tables share one asset, so what only newer ones
// show stands in fields of its own, named …V2 or gathered in a look profile, behind a feature key. Whatever is unset
// stays as it is for plain bolas.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/HudTuning.h"
#include "game/elements/LookTuning.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/ground/FieldTuning.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/wind/WindTuning.h"

namespace Doduva::Bola {

class BolaElementDefinition : public Asset,
                              public HudTuning,
                              public LookTuning,
                              public FieldTuning,
                              public ZapTuning,
                              public BurnTuning,
                              public MagnetTuning,
                              public WaterTuning,
                              public WindTuning,
                              public IceTuning {
 public:
  using Clip = std::shared_ptr<AudioClip>;

  BolaElementKind kind = BolaElementKind::None;

  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    visitor.Field("kind", kind);
    HudTuning::VisitFields(visitor);
    LookTuning::VisitFields(visitor);
    FieldTuning::VisitFields(visitor);
    ZapTuning::VisitFields(visitor);
    BurnTuning::VisitFields(visitor);
    MagnetTuning::VisitFields(visitor);
    WaterTuning::VisitFields(visitor);
    WindTuning::VisitFields(visitor);
    IceTuning::VisitFields(visitor);
  }

  // One of the variants by chance, 0..1; without any the fallback.
  static Clip PickClip(const std::vector<Clip>& variants, const Clip& fallback, float roll01);

  // The sound of one occasion; null when there is none, or no element.
  static Clip ResolveBindSe(const BolaElementDefinition* element, float roll01);
  static Clip ResolveBindSe(const BolaElementDefinition* element);
  static Clip ResolveConvulsionScream(const BolaElementDefinition* element, float roll01);
  static Clip ResolveBurnPanicScream(const BolaElementDefinition* element, float roll01);
  static Clip ResolveMagnetScream(const BolaElementDefinition* element, float roll01);
  static bool ShouldSuppressBindStartScream(const BolaElementDefinition* element);  // they scream under shock instead
};

}  // namespace Doduva::Bola
