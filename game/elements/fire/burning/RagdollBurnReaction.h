// Somebody on fire: a flame on the chest, darker skin, hops or panic, until the time is up or water comes.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva {
class WaterBody;
}
namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola {

class RagdollBindable;
class RagdollBurnPanic;
class RagdollBurnScorch;
class RagdollWaterJetReaction;

class RagdollBurnReaction : public ElementReaction {
 public:
  void SetExternalIgnition(bool external) { externalIgnition_ = external; }  // lit by something else than a bola
  // Burnt out, they are out of play. A deadly fire stays deadly until it is out.
  void SetLethalOnExtinguish(bool lethal) { lethalOnExtinguish_ = lethal || (burning_ && lethalOnExtinguish_); }
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;

  bool IsBurning() const { return burning_; }
  bool PanicSpeedActive() const { return panicSpeedActive_; }
  bool PanicStompActive() const;
  void KeepBurning();  // they still stand in the fire: theirs doesn't go out before they leave it
  void Extinguish(bool spawnSmoke, bool allowLethal);
  void ExtinguishByWater(WaterBody* water, Vec3 point);  // with its splash, if there is any water
  void ExtinguishByWater(Vec3 point) { ExtinguishByWater(nullptr, point); }

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override { Extinguish(false, false); }

 private:
  void StartBurning();
  void RunFaster();
  void Stomp();
  void SpawnFlame();
  void SpawnSmoke() const;
  void Hop();
  SceneObject& FlameAnchor() const;  // their chest

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  Ref<RagdollBurnScorch> scorch_;
  Ref<RagdollBurnPanic> panic_;
  std::shared_ptr<BolaElementDefinition> element_;
  bool burning_ = false, externalIgnition_ = false, lethalOnExtinguish_ = false, panicSpeedActive_ = false;
  float burnElapsed_ = 0, burnSeconds_ = 0;  // s so far, and in all
  Ref<SceneObject> burnFx_;
  Ref<RagdollWaterJetReaction> breath_;  // as long as they breathe fire, it doesn't go out
};

}  // namespace Doduva::Bola
