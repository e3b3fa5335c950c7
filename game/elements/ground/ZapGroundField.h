// A charged floor. Whoever steps on it is shocked and collapses.
#pragma once

#include "game/elements/ground/ElementFieldVisualFitter.h"
#include "game/elements/ground/ElementGroundField.h"

namespace Doduva::Bola {

class ZapGroundField : public ElementGroundField {
 protected:
  bool PerceivedAsHazard() const override { return true; }
  void OnSetup(const Element& element) override;
  void ApplyVisualScale(float radiusX, float radiusZ) override { fitter_->Fit(radiusX, radiusZ); }
  bool Affect(RagdollBindable& person, Vec3 point, int eventId) override;

 private:
  Element element_;
  std::optional<ElementFieldVisualFitter> fitter_;
};

}  // namespace Doduva::Bola
