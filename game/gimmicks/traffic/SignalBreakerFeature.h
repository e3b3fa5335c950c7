// The police street, where SignalBreakerA and PoliceStreetV2 are on: a fuse box beside the road powers the traffic
// lights by a wire, and a policeman follows a thief across the street until a car takes him along.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/power/BreakerPanel.h"
#include "game/gimmicks/traffic/TrafficSignal.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

class TrafficCar;

class SignalBreakerFeature : public Component {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  Ref<SceneObject> breakerRoot;  // inactive without the feature
  Ref<BreakerPanel> breaker;
  Ref<TrafficSignal> signal;
  Ref<LineRenderer> wire;  // from the fuse box to the lights
  Ref<SceneObject> sparkFx;
  std::shared_ptr<Bola::BolaElementDefinition> electricDef;
  std::vector<Ref<SceneObject>> removeOnOn;  // what stands in its place otherwise
  Ref<ActiveRagdoll::RagdollWalker> police;
  Ref<Person> policeBody;
  Ref<SceneObject> chaseTarget;                       // the thief's hips
  float chaseStopDistance = 1;                        // m
  ActiveRagdoll::PoseIndex chasePoseIndex = "Guard";  // in front of him
  float hitBackSpeed = 7, hitUpSpeed = 6;             // m/s of the policeman, into the picture
  float hitSpinRadPerSec = 9;
  float hitForfeitDelay = 1.2f;  // s until he is out
  float wireSpeed = 8;           // m/s
  float sparkSpacing = 0.5f;     // m
  float sparkScale = 0.45f;
  float sparkLifetime = 1.2f;  // s
  FIELDS(breakerRoot, breaker, signal, wire, sparkFx, electricDef, removeOnOn, police, policeBody, chaseTarget,
         chaseStopDistance, chasePoseIndex, hitBackSpeed, hitUpSpeed, hitSpinRadPerSec, hitForfeitDelay, wireSpeed,
         sparkSpacing, sparkScale, sparkLifetime)

  bool PoliceLaunched() const { return policeLaunched_; }

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void SendPower();
  void LetPass(const TrafficCar& car) const;
  void LaunchPolice(Person& person);

  bool active_ = false, policeLaunched_ = false;
  SparkTrain sparks_;
};

}  // namespace Doduva
