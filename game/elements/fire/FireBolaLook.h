// A burning bola: flames on its rope until a while after the hit, and behind its weights trails or arcs of fire.
#pragma once

#include <vector>

#include "game/elements/look/LookClock.h"
#include "game/throw/bola/BolaLook.h"

namespace Doduva::Bola {

class BolaFireLookProfile;
struct BolaLookRequest;

class FireBolaLook : public BolaLook {
 public:
  using Profile = std::shared_ptr<const BolaFireLookProfile>;
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  FireBolaLook(Element element, Profile profile);

  std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const override;
  Color WeightGlow(Color usual) const override;
  Effect WeightEffect() const override;
  float WeightLightIntensity() const override;
  void OnThrown(BolaView& bola) override;
  void OnLateFrame(BolaView& bola) override;
  void OnFlightOver() override;

  // On somebody who burns. People whom something else than a bola has lit wear the element's own flame.
  static Effect BurnEffect(const BolaElementDefinition& element, const Component& person, bool externalIgnition);
  static float FlameIntensity(const BolaFireLookProfile& look, bool bound, float secondsSinceBound);  // 0..4

 private:
  bool HasSpinArcs() const;
  void TickFlame(BolaView& bola);
  void TickSpinArcs(BolaView& bola);

  const Profile profile_;
  Ref<FireRibbonRenderer> flame_;
  LookClock sinceHit_;
  bool isFlameOut_ = false;
  std::array<Ref<FireRibbonRenderer>, 2> spinArcs_;
  std::vector<Vec3> spinArcPoints_;
  bool areSpinArcsOver_ = false;
};

}  // namespace Doduva::Bola
