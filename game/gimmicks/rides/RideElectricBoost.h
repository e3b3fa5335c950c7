// A fairground ride that every electric bola has turn faster, or a generator that feeds it. After the last stage it
// throws its riders off, or bursts, and its cups fly away with whoever sits in them. A breaker can have it run away: it
// speeds up without end until it bursts.
#pragma once

#include <memory>
#include <vector>

#include "engine/physics/Rigidbody.h"
#include "game/elements/IElementFlightListener.h"
#include "game/gimmicks/power/CableSurge.h"
#include "game/gimmicks/power/ElementDevice.h"
#include "game/gimmicks/power/IPowerLoad.h"
#include "game/gimmicks/power/StageGlow.h"
#include "game/gimmicks/rides/RideRiders.h"
#include "game/gimmicks/rides/RideSpinner.h"
#include "game/gimmicks/shows/DanceFloorTurntable.h"
#include "game/gimmicks/towers/BlastLiftOff.h"
#include "game/gimmicks/water/WaterCurrent.h"

namespace Doduva {

class RideElectricBoost : public ElementDevice, public Bola::IElementFlightListener, public IPowerLoad {
 public:
  enum class Finale : int { FlingRiders, ExplodeCups };

  std::vector<Ref<RideSpinner>> spinners;                // the ride itself first, those behind it, too
  std::vector<float> stageSpeedMultipliers{2, 3.5f, 6};  // from the first stage on
  std::vector<Ref<DanceFloorTurntable>> turntables;
  bool strikeOnFlightEntry = false;  // bolas that fly into its box count, too: through water one can't land on it
  Ref<SceneObject> strikeFxPrefab;   // sparks all over the top of its box
  int strikeFxCount = 6;
  float strikeFxScale = 1;
  float strikeFxLifetime = 2;       // s
  bool acceptDirectStrikes = true;  // off: only a generator feeds it
  Ref<CableSurge> surge;            // from there
  int surgeCableIndex = 0;          // of its cables, the one that ends here
  std::vector<Ref<WaterCurrent>> vortices;
  std::vector<float> vortexStageStrength{0.6f, 1, 1.5f}, vortexStageSize{0.7f, 1, 1.35f};
  std::vector<Ref<StageGlow>> glows;

  Finale finale = Finale::FlingRiders;
  float finaleDelay = 0.8f;  // s from the last stage
  Ref<RideRiders> riders;
  std::vector<Ref<BlastLiftOff>> liftOffOnFinale;  // the roof; it spins on as the ride does
  std::vector<Ref<Rigidbody>> cups;                // kinematic, their colliders off; who sits below one flies with it
  Ref<SceneObject> explosionFxPrefab;              // for each cup
  float explosionFxScale = 1;
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 1;
  float cupTangentScale = 0.6f;           // of the speed at which the platform takes them round
  float cupUpSpeed = 9, cupOutSpeed = 4;  // m/s
  float cupSpinDegPerSecond = 540;
  float cupRiderUpSpeed = 2.5f;  // m/s more than the cup: out of it

  float runawayMaxMultiplier = 8;
  float runawaySeconds = 1.2f;      // up to it
  float runawayCurvePower = 1.5f;   // 1: evenly; more: late, and then sharply
  float runawayHoldSeconds = 1.5f;  // until it bursts
  FIELDS_AFTER(ElementDevice, spinners, stageSpeedMultipliers, turntables, strikeOnFlightEntry, strikeFxPrefab,
               strikeFxCount, strikeFxScale, strikeFxLifetime, acceptDirectStrikes, surge, surgeCableIndex, vortices,
               vortexStageStrength, vortexStageSize, glows, finale, finaleDelay, riders, liftOffOnFinale, cups,
               explosionFxPrefab, explosionFxScale, explosionSe, explosionSeVolume, cupTangentScale, cupUpSpeed,
               cupOutSpeed, cupSpinDegPerSecond, cupRiderUpSpeed, runawayMaxMultiplier, runawaySeconds,
               runawayCurvePower, runawayHoldSeconds)

  int Stage() const override { return ElementDevice::Stage(); }
  void OnPower(int stage) override;
  bool BeginRunaway();  // false when it has begun, or all is over
  bool RunawayBegun() const { return runawayAt_ >= 0; }
  float RunawayMultiplierNow() const;
  bool FinaleDone() const { return finaleDone_; }

  static float RunawayMultiplier(float share, float maxMultiplier, float curvePower);  // of its seconds, 0..1

  void OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 protected:
  bool AcceptsElement(Bola::BolaElementKind kind) const override {
    return acceptDirectStrikes && ElementDevice::AcceptsElement(kind);
  }
  void OnStageChanged(int stage, const Element& element, Vec3 point) override;
  void OnStageCapped(const Element& element, Vec3 point) override { StrewSparks(element, point); }

 private:
  float SendCurrent(int stage) const;  // s until it is here
  void RiseTo(int stage);
  void StrewSparks(const Element& element, Vec3 point) const;
  float MainSpeed() const;  // degrees/s
  void RunFinale();
  void BurstCups();
  void LeaveCup(int rider, Rigidbody& cup, Vec3 velocity);
  void TakeOff(Component& part);

  float runawayAt_ = -1;  // s of game time when the current is here; below 0: it doesn't
  bool finaleComes_ = false, finaleDone_ = false;
};

}  // namespace Doduva
