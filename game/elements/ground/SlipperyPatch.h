// A puddle, or frost. Whoever steps on it slips.
#pragma once

#include "game/elements/ground/ElementFieldSurfaceFade.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/water/puddles/WaterPuddleReveal.h"

namespace Doduva::Bola {

class SlipperyPatch : public ElementGroundField {
 public:
  // Null also when the element leaves something else.
  static SlipperyPatch* TryPlace(const Element& element, Vec3 origin);
  static SlipperyPatch* PlaceAt(const Element& element, const Spot& spot);

  int TrippedCount() const { return AffectedCount(); }
  // Whether what the element leaves after a miss stays where the rope first touches the floor, and spreads there.
  static bool SpreadsInPlace(const Component* context, const BolaElementDefinition* element);

 protected:
  void OnSetup(const Element& element) override;
  bool ApplyFadeOut(float visible01) override;
  float StepReveal(float sinceSetup) override { return reveal_ ? reveal_->Step(sinceSetup) : 1; }
  void OnRevealCancelled() override;
  bool Affect(RagdollBindable& person, Vec3 point, int eventId) override;

 private:
  void SetupPuddleSpread();
  float DiscWorldPerRadius() const;

  Element element_;
  std::optional<ElementFieldSurfaceFade> fade_;
  std::optional<WaterPuddleReveal> reveal_;
};

}  // namespace Doduva::Bola
