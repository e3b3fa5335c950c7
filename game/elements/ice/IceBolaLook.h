// A frozen bola: gems tumble on a thick rope, and frost creeps along it once it is bound.
#pragma once

#include "game/elements/look/LookClock.h"
#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaIceLookProfile;
struct BolaLookRequest;

class IceBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<const BolaIceLookProfile>;
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  IceBolaLook(Element element, Profile profile);

  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  std::shared_ptr<Material> WeightMaterial(bool bound) const override;
  float RopeWidthScale() const override;
  bool KeepsWeightColors() const override;
  Effect WeightEffect() const override;
  void OnThrown(BolaView& bola) override;
  void OnBound(BolaView& bola) override;
  void OnLateFrame(BolaView& bola) override;

 private:
  void Tumble(BolaView& bola);
  void TickFrost(BolaView& bola);

  // Shared with the base look and the drag preview; only read here.
  const Profile profile_;
  // One angle for both weights, wrapped at 360.
  float tumbleDegrees_ = 0;
  // Made by the first TickFrost that needs it, then reused until the frost ends.
  Ref<FireRibbonRenderer> frost_;
  // The frost runs only while its seconds are 0 or more; OnBound sets them to 0.
  LookClock sinceBound_;
  // Never cleared, so binding again brings no second frost.
  bool isFrostOver_ = false;
};

}  // namespace Doduva::Bola
