// A bola in a whirl of its own, where WindWhirlVisual is on.
#pragma once

#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaWindLookProfile;
class WindWeightOrbView;
struct BolaLookRequest;

class WindBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<BolaWindLookProfile>;
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  WindBolaLook(Element element, Profile profile);  // the element may have whirling materials and no profile
  ~WindBolaLook() override;

  StrokeLine Line() const override;
  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  std::shared_ptr<Material> RopeMaterial(bool bound) const override;
  bool KeepsWeightColors() const override;
  Effect WeightEffect() const override;
  void OnThrown(BolaView& bola) override;
  void OnLateFrame(BolaView& bola) override;

 private:
  const Profile profile_;
  std::unique_ptr<WindWeightOrbView> orbs_;
};

}  // namespace Doduva::Bola
