// A floor or table top of metal that carries what strikes it to everybody on it: fire makes it glow and sets them
// alight, ice has them slip, a magnet drags them and all loose metal to one spot. Where MetalConduction is on.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/magnet/MagnetPullSession.h"
#include "game/gimmicks/SlipSchedule.h"
#include "game/gimmicks/metal/MetalSpread.h"

namespace Engine {
class Material;
class Renderer;
}  // namespace Engine
namespace Doduva::Emotion {
class EmotionHazardSource;
}

namespace Doduva {

class MetalConductionSettings : public Asset {  // of all metal in the game
 public:
  float spreadSpeed = 1.6f;  // m/s of heat and frost
  float holdSeconds = 3;     // from when all of it is hot or frozen
  float coolSeconds = 2.5f;
  float magnetSeconds = 3;
  float pullRadius = 3.5f;  // m, also beside the metal
  FIELDS(spreadSpeed, holdSeconds, coolSeconds, magnetSeconds, pullRadius)

  MetalSpread::Pace Pace() const { return {spreadSpeed, holdSeconds, coolSeconds}; }
};

class MetalConduction : public Component, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  Vec3 boxCenter{};                 // m from its object, along the world's axes however that is turned
  Vec3 boxSize{4.4f, 0.12f, 4.4f};  // m
  float boxYawDegrees = 0;          // of the box alone
  std::shared_ptr<MetalConductionSettings> settings;
  std::shared_ptr<Material> overlayMaterial;  // of the shader Doduva/MetalConductionOverlay; none: nothing shows
  FIELDS(boxCenter, boxSize, boxYawDegrees, settings, overlayMaterial)

  bool FeatureOn() const;
  float HeatRadius() const;     // m
  float HeatIntensity() const;  // 0..1
  float FrostRadius() const;
  float FrostIntensity() const;
  const Bola::MagnetPullSession& Magnet() const { return magnet_; }
  void EndMagnet() { magnet_.End(); }
  int BurnedCount() const { return burnedCount_; }
  int TrippedCount() const { return trippedCount_; }

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override {
    React(bola, point, element);
  }
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override {
    React(bola, point, element);
  }

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnPhysicsStep() override { magnet_.Step(); }
  void OnDisable() override;

 private:
  using Person = Bola::RagdollBindable;
  using People = SlipSchedule::People;

  Pose Frame() const;  // of the box, from its middle
  void React(Bola::BolaView& bola, Vec3 point, const Element& element);
  void StartHeat(Vec3 source, float reach, const Element& fire);
  void StartFrost(Vec3 source, float reach, const Element& ice);
  void StartMagnet(Vec3 source, const Element& magnet);

  void Scan();
  void Burn(const People& people);
  void Slip(const People& people);
  bool Reaches(const MetalSpread& spread, Vec3 foot) const;
  void CoolDown();

  void ShowOverlay();
  void UpdateOverlay();
  void HideOverlay();

  MetalSpread heat_, frost_;
  MetalSpread heatBefore_, frostBefore_;  // of the strike before, which still shows while the new one spreads
  Element heatElement_, frostElement_;
  int heatEventId_ = 0;
  std::set<Ref<Person>> burned_;  // by this heat
  Ref<Emotion::EmotionHazardSource> hazard_;
  SlipSchedule slips_;
  Bola::MagnetPullSession magnet_;
  Vec3 magnetCenter_{};
  int handledShotId_ = 0;  // a throw that binds and lands is a magnet once
  float nextScanTime_ = 0;
  int burnedCount_ = 0, trippedCount_ = 0;
  Ref<Renderer> overlay_;
};

}  // namespace Doduva
