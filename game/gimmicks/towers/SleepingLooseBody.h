// A loose thing that rests on a stand, as plates do on a rack: the stand carries it, and both don't touch, until
// something strikes it or the stand moves, a bola hits it or a magnet binds somebody. From then on it is free.
#pragma once

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class SleepingLooseBody : public Component, public Bola::IBolaObstacleHitReceiver, public Bola::IElementFieldListener {
 public:
  using Companions = With<Rigidbody>;  // kinematic until then, below the stand
  static constexpr bool Single = true;

  Ref<Rigidbody> holder;               // the stand
  float holderSpeedThreshold = 0.3f;   // m/s
  float holderSettleTime = 0.5f;       // s at first in which the stand may move
  float minImpactSpeed = 0.5f;         // m/s
  bool detachOnWake = true;            // leaves the stand for that one's parent
  bool inheritHolderVelocity = true;   // goes on as fast as the stand
  float maxDepenetrationVelocity = 1;  // m/s at which it leaves a stand that it sits in
  FIELDS(holder, holderSpeedThreshold, holderSettleTime, minImpactSpeed, detachOnWake, inheritHolderVelocity,
         maxDepenetrationVelocity)

  void Wake();
  bool IsWoken() const { return woken_; }

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3, Vec3) override { Wake(); }
  void OnElementBindReaction(Bola::BolaView&, Vec3, const std::shared_ptr<Bola::BolaElementDefinition>&) override;
  void OnElementLanded(Bola::BolaView&, Vec3, const std::shared_ptr<Bola::BolaElementDefinition>&) override {}

  void OnEnable() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;
  void OnDisable() override;

 private:
  void MeetHolder(bool meet) const;

  bool woken_ = false;
  float enabledAt_ = 0;  // s of game time
};

}  // namespace Doduva
