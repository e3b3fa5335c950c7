// Somebody on fire: a flame on the chest, darker skin, hops or panic, until the time is up or water comes.
#pragma once

#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva {
class WaterBody;
}

namespace Doduva::Bola {

class RagdollBurnReaction : public ElementReaction {
 public:
  void SetExternalIgnition(bool external) { externalIgnition_ = external; }   // lit by something else than a bola
  // Burnt out, they are out of play. A deadly fire stays deadly until it is out.
  void SetLethalOnExtinguish(bool lethal) { lethalOnExtinguish_ = lethal || (burning_ && lethalOnExtinguish_); }
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;

  bool IsBurning() const { return burning_; }
  bool PanicSpeedActive() const { return panicSpeedActive_; }
  void Extinguish(bool spawnSmoke, bool allowLethal);
  void ExtinguishByWater(WaterBody* water, Vec3 point);  // with its splash, if there is any water
  void ExtinguishByWater(Vec3 point) { ExtinguishByWater(nullptr, point); }

 private:
  bool burning_ = false, externalIgnition_ = false, lethalOnExtinguish_ = false, panicSpeedActive_ = false;
};

}  // namespace Doduva::Bola
