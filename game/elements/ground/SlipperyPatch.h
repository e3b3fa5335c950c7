// A puddle, or frost. Whoever steps on it slips.
#pragma once

#include "game/elements/ground/ElementFieldSurfaceFade.h"
#include "game/elements/ground/ElementGroundField.h"

namespace Doduva::Bola {

class SlipperyPatch : public ElementGroundField {
 public:
  // Null also when the element leaves something else.
  static SlipperyPatch* TryPlace(const Element& element, Vec3 origin);
  static SlipperyPatch* PlaceAt(const Element& element, const Spot& spot);

  int TrippedCount() const { return AffectedCount(); }

 protected:
  void OnSetup(const Element& element) override;
  bool ApplyFadeOut(float visible01) override;
  bool Affect(RagdollBindable& person, Vec3 point, int eventId) override;

 private:
  Element element_;
  std::optional<ElementFieldSurfaceFade> fade_;
};

}  // namespace Doduva::Bola
