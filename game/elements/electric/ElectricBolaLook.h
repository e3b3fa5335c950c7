// A bola that crackles: arcs jump along its rope in flight, and round the coil for a while after the hit.
#pragma once

#include "game/elements/look/LookClock.h"
#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaElectricLookProfile;
class ElectricArcRenderer;
struct BolaLookRequest;

class ElectricBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<const BolaElectricLookProfile>;
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  ElectricBolaLook(Element element, Profile profile);

  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  void OnLateFrame(BolaView& bola) override;

 private:
  void DrawArcs(const BolaView& bola, int count);

  const Profile profile_;
  Ref<ElectricArcRenderer> arcs_;
  LookClock sinceHit_;
  bool isDone_ = false;
};

}  // namespace Doduva::Bola
