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
#include "game/elements/ground/FieldTuning.h"
#include "game/elements/look/LookTuning.h"

namespace Doduva::Bola {

struct BurnTuning;
struct IceTuning;
struct MagnetTuning;
struct WaterTuning;
struct WindTuning;
struct ZapTuning;

class BolaElementDefinition : public Asset, public HudTuning, public LookTuning, public FieldTuning {
  struct Inside;  // the records of single kinds
  const std::unique_ptr<Inside> inside_;

 public:
  using Clip = std::shared_ptr<AudioClip>;

  BolaElementKind kind = BolaElementKind::None;

  // What only bolas of one kind do. Whoever reads these includes their records.
  ZapTuning& zap;
  BurnTuning& burn;
  MagnetTuning& magnet;
  WaterTuning& water;
  WindTuning& wind;
  IceTuning& ice;

  BolaElementDefinition();
  ~BolaElementDefinition() override;
  void VisitFields(FieldVisitor& visitor);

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
