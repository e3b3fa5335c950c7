// A bola like a bath toy: clear weights full of water, with something colourful in them that looks along the rope.
#pragma once

#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaWaterLookProfile;
struct BolaLookRequest;

class WaterBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<const BolaWaterLookProfile>;
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  WaterBolaLook(Element element, Profile profile);

  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  float RopeWidthScale() const override;
  bool KeepsWeightColors() const override { return true; }
  Effect BindEffect() const override;
  void OnThrown(BolaView& bola) override;

 private:
  const Profile profile_;
};

}  // namespace Doduva::Bola
