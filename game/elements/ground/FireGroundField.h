// A pool of fire. It lights whoever walks into it, and what stands where it has come to rest with its bola.
#pragma once

#include "game/elements/ground/ElementFieldVisualFitter.h"
#include "game/elements/ground/ElementGroundField.h"

namespace Doduva::Bola {

class FireGroundField : public ElementGroundField {
 public:
  bool HoldsLoopSe() const { return holdsLoopSe_; }  // it has a share in the crackling

  // Whether the fire is as good as out.
  static bool ShouldReleaseLoopSe(bool tracking, float remaining, float shrinkSeconds) {
    return !tracking && remaining <= shrinkSeconds;
  }

 protected:
  bool PerceivedAsHazard() const override { return true; }
  void OnSetup(const Element& element) override;
  void OnTick(float dt) override;
  void OnFold() override { ReleaseLoopSe(); }
  void OnDisposed() override { ReleaseLoopSe(); }
  void ApplyVisualScale(float radiusX, float radiusZ) override { fitter_->Fit(radiusX, radiusZ); }
  bool Affect(RagdollBindable& person, Vec3 point, int eventId) override;

 private:
  float VisualDensity() const;
  void LightThings() const;
  void ReleaseLoopSe();

  Element element_;
  std::optional<ElementFieldVisualFitter> fitter_;
  bool holdsLoopSe_ = false;
  float nextLight_ = 0;  // s of game time
};

}  // namespace Doduva::Bola
