// Sharks behind the glass of an aquarium, or off a beach. When the glass breaks, or the first one is bound ashore, they
// leap one after the other, each at somebody else and at those first who are still free. Whom one has bitten is out of
// play. The level waits until they have come down.
//
// Until a shark leaps it goes with its parent, which may carry it round.
#pragma once

#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/LeapingShark.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva {

class ShatterGlassPane;

class SharkLungeBite : public Component, public SharkLungeSettings, public Bola::ILevelCompleteGate, public IOwnSplash {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  Ref<ShatterGlassPane> glass;
  std::vector<LeapingShark::Model> sharks;
  std::vector<Ref<Person>> prey;             // everybody in the level when it is empty
  bool triggerOnBind = false;                // beach: the first bind lets them loose
  bool floatBoundInWater = false;            // whoever is bound floats where there is water
  Vec3 shoreNormal{0, 0, 1};                 // from land to sea
  float shoreDistance = -0.5f;               // m along it
  float firstDelay = 0.35f, stagger = 0.3f;  // s until the first leaps, and from one to the next
  float holdClearSeconds = 1.5f;             // that the level waits after the last bite
  float gateTimeoutSeconds = 6;
  FIELDS_AFTER(SharkLungeSettings, glass, sharks, prey, triggerOnBind, floatBoundInWater, shoreNormal, shoreDistance,
               firstDelay, stagger, holdClearSeconds, gateTimeoutSeconds)

  bool HasBroken() const { return broken_; }  // they are loose
  const std::vector<LeapingShark>& Sharks() const { return runs_; }

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  bool SplashesFor(const Rigidbody& body) const override;  // those in their mouths

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  std::vector<Ref<Person>> Prey() const;
  void WatchBound();
  void FloatInWater(Person& person);
  void Trigger();

  std::vector<LeapingShark> runs_;
  std::vector<Ref<Person>> watched_;
  std::unordered_set<Ref<Person>> floating_;
  bool broken_ = false;
};

}  // namespace Doduva
