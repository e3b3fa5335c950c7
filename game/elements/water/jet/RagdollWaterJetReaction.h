// Somebody whom a bola has filled with water spouts it out again, like a garden hose that nobody holds. The jet pushes
// people, bundles and things, binds whoever stays in it, and puts out fires. Where FireBreath is on, those bound by
// fire breathe it for a while instead: their flame lights what it meets.
#pragma once

#include <map>
#include <set>

#include "game/Names.h"
#include "game/elements/ElementReaction.h"
#include "game/elements/water/jet/JetClearNoWait.h"
#include "game/elements/water/jet/JetMouth.h"
#include "game/elements/water/jet/JetRecoil.h"
#include "game/elements/water/jet/JetTargets.h"
#include "game/elements/water/jet/MouthJetFx.h"
#include "game/elements/water/jet/MouthJetProfile.h"
#include "game/elements/water/rampage/WaterRampage.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Doduva::Bola {

class RagdollWaterJetReaction : public ElementReaction, public ILevelCompleteGate {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr int Order = 2000;  // the head stands as it will be drawn

  void OnElementBindReaction(const Element& element, Vec3 hitPoint) override;

  bool IsJetting() const { return jetting_; }
  bool IsFolding() const { return folding_; }  // it runs dry
  bool IsBreathingFire() const { return jetting_ && profile_.IgnitesVictims(); }
  int SweptCaptureCount() const { return sweptCaptureCount_; }  // people whom its jets have bound

  bool IsGateOpen() const override { return JetClearNoWait::GateOpen(jetting_, clearArm_); }
  float GateTimeoutSeconds() const override;

  static bool ResolveFireBreathOn(const Component* context);
  static bool WillBreathe(const BolaElementDefinition* element, const Component* context);  // water or fire

  void OnFrame() override;
  void OnLateFrame() override;
  void OnPhysicsStep() override;
  void OnDestroy() override { EndJet(); }

 private:
  void BeginJet();
  void BeginFold();
  void EndJet();
  float LingerSeconds() const;

  void Douse();
  void DousePools();
  void WaterPlants() const;
  void SpawnSteam(Vec3 position) const;
  void Ignite();

  Vec3 JetDirection() const;
  float JetWeight(Vec3 target, float halfHeight = 0) const;
  void Drive(float dt, float secondsLeft);
  void Push(float dt);
  void TryCapture(RagdollBindable& person, float weight, float dt);
  void Splash(Vec3 position) const;

  Element element_;
  MouthJetProfile profile_;
  bool jetting_ = false, folding_ = false;
  float jetElapsed_ = 0, scanElapsed_ = 0, foldElapsed_ = 0;  // s
  FeatureArm clearArm_ = FeatureArm::None;

  JetMouth mouth_;
  MouthJetFx fx_;
  JetRecoil recoil_;
  std::unique_ptr<WaterRampage> rampage_;  // only where the level wants it
  DamageFace face_{"damage.water"};

  JetTargets targets_;                              // at the last look
  std::map<Ref<RagdollBindable>, float> exposure_;  // s in the jet, less farther away
  std::set<const Component*> ignited_;              // each thing once a jet
  int sweptCaptureCount_ = 0;
};

}  // namespace Doduva::Bola
