// Whoever is bound can't skip any more: the next time the rope comes round, it sweeps him off his feet and toward the
// viewer, and those who are bound with him.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PhysicsRope;

class JumpRopeImpactLauncher : public Component, public Bola::ILevelCompleteGate {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr int Order = 1200;  // the rope has moved
  static constexpr bool Single = true;

  Ref<PhysicsRope> rope;
  std::vector<Ref<Person>> targets;                                      // everybody in the level unless set
  float hitRadiusBonus = 0.03f;                                          // m that it strikes beside what one sees of it
  float minRopeSpeed = 2;                                                // m/s, or it only touches them
  float minLaunchSpeed = 11, maxLaunchSpeed = 16, launchUpSpeed = 4.5f;  // m/s
  float tumbleDegPerSec = 450;                                           // feet first
  bool launchInCluster = true;
  float clusterLaunchScale = 1, clusterTumbleScale = 0.5f;
  float clusterAnchorDragDuringFlight = 0.05f, clusterAnchorAngularDragDuringFlight = 0.05f;  // 1/s
  float settleDecel = 1.5f;                  // m/s²: they would slide for ever
  float restSpeed = 0.6f, restHold = 0.25f;  // m/s for so many s: has come to rest,
  float maxSettleSeconds = 1.6f;             // or nobody waits for it any longer
  bool blockLevelCompleteUntilSettled = false;
  float gateTimeoutSeconds = 5;
  FIELDS(rope, targets, hitRadiusBonus, minRopeSpeed, minLaunchSpeed, maxLaunchSpeed, launchUpSpeed, tumbleDegPerSec,
         launchInCluster, clusterLaunchScale, clusterTumbleScale, clusterAnchorDragDuringFlight,
         clusterAnchorAngularDragDuringFlight, settleDecel, restSpeed, restHold, maxSettleSeconds,
         blockLevelCompleteUntilSettled, gateTimeoutSeconds)

  bool HasLaunched(const Person& person) const;

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return blockLevelCompleteUntilSettled ? gateTimeoutSeconds : 0; }

  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  struct Flight {
    Ref<Person> person;
    float seconds = 0, restSeconds = 0;
    bool isOver = false;
  };
  void TryLaunch(Person& person);
  void Launch(Person& person, Vec3 velocity);
  void Settle(Flight& flight);

  std::vector<Flight> flights_;
};

}  // namespace Doduva
