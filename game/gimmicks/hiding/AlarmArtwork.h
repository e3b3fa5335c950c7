// Something valuable, a picture or a vase, that sets off the level's alarm as soon as a bola touches it, a special bola
// binds or lands near it, a magnet pulls at it or a tornado takes it along. A picture may fall off its wall.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementPropCatchReceiver.h"
#include "game/gimmicks/hiding/AlarmCageTrap.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class AlarmArtwork : public Component,
                     public Bola::IBolaObstacleHitReceiver,
                     public Bola::IElementFieldListener,
                     public Bola::IElementPropCatchReceiver {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Companions = With<Rigidbody>;  // kinematic while it hangs; bolas fly through what has none
  static constexpr bool Single = true;

  Ref<AlarmCageTrap> trap;           // the level's unless set
  AlarmCageTrap::People targetedBy;  // who is after it: caged where the alarm doesn't cage everybody
  float elementReach = 0.6f;         // m beside it,
  bool reachToFloor = true;          // and down to the floor
  bool dropOnHit = false;            // falls off the wall
  float dropOutSpeed = 0.6f;         // m/s away from it
  float dropTipDegPerSec = 90;       // its upper edge first
  FIELDS(trap, targetedBy, elementReach, reachToFloor, dropOnHit, dropOutSpeed, dropTipDegPerSec)

  bool RaisedAlarm() const { return raisedAlarm_; }
  bool Dropped() const { return dropped_; }
  bool Raise();  // false without an alarm

  static Bounds StrikeBounds(const Bounds& visual, float reach, bool toFloor, float floorY);
  static Vec3 WallOutward(Vec3 hitDirection, Vec3 fallback);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;
  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementCaught(const Element&) override { Raise(); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  Bounds CurrentStrikeBounds() const;
  void DropFromWall(Vec3 hitDirection);

  bool raisedAlarm_ = false, dropped_ = false;
};

}  // namespace Doduva
