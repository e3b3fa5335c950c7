// A bola that is a magnet: a red and a blue pole, and current in the rope after the hit.
#pragma once

#include <string_view>

#include "game/elements/look/LookClock.h"
#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaMagnetLookProfile;
class MagnetCurrentView;
struct BolaLookRequest;

class MagnetBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<const BolaMagnetLookProfile>;
  static constexpr std::string_view ProfilePath = "BolaLooks/BolaMagnetLook_LT012";

  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  static Profile LoadProfile();                    // null with a warning, told once
  static Profile ProfileOf(const BolaView& bola);  // null unless it shows this look
  MagnetBolaLook(Element element, Profile profile);

  StrokeLine Line() const override;
  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  std::shared_ptr<Material> RopeMaterial(bool bound) const override;
  bool KeepsWeightColors() const override { return true; }
  void OnThrown(BolaView& bola) override;
  void OnDressed(BolaView& bola) override;
  void OnLateFrame(BolaView& bola) override;

 private:
  const Profile profile_;
  Ref<MagnetCurrentView> current_;
  LookClock sinceHit_;
  bool isCurrentOver_ = false;
};

}  // namespace Doduva::Bola
