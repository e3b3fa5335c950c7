// A scaffold that falls to pieces at the first bola. They are pushed along with it, most of all those near by, and tip
// outward, but never toward the player, who would see nothing else.
//
// Bolas fly through between its posts unless a collider on its own object spans them; that goes at the collapse.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/gimmicks/towers/CollapseKit.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ScaffoldCollapse : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Companions = With<Rigidbody>;
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> parts;
  std::vector<Ref<Collider>> decks;  // where people stand, the lowest first
  float pushSpeed = 1.5f;            // m/s of parts beside the hit,
  float pushFalloffDistance = 3;     // and so many m from it
  float farPushScale = 0.35f;        // this share of it
  float tipSpin = 1.2f;              // rad/s, outward
  Vec3 avoidDirection{0, 0, -1};     // the player's side
  float riderMargin = 0.3f;          // m beyond a deck's edge where people still stand on it
  Vec2 riderLaunch{1, 0.8f};         // m/s: to the side, and up
  float riderTumbleDeg = 160;        // degrees/s
  float partMass = 8;                // kg
  float partLinearDamping = 0.2f, partAngularDamping = 0.8f;
  std::string debrisLayerName = "Debris";  // of the parts: bolas fly through them; empty: they keep theirs
  Ref<SceneObject> crashFx;                // dust where a deck lands
  float crashFxScale = 1.5f;
  float groundY = 0;
  std::vector<std::shared_ptr<AudioClip>> collapseSe;  // one of them
  float seVolume = 1;
  FIELDS(parts, decks, pushSpeed, pushFalloffDistance, farPushScale, tipSpin, avoidDirection, riderMargin, riderLaunch,
         riderTumbleDeg, partMass, partLinearDamping, partAngularDamping, debrisLayerName, crashFx, crashFxScale,
         groundY, collapseSe, seVolume)

  Event<ScaffoldCollapse&> Collapsed;

  bool Collapse(Vec3 hitPoint, Vec3 shotDirection);  // false when it has collapsed already
  bool IsCollapsed() const { return collapsed_; }
  int DroppedRiderCount() const { return droppedRiders_; }
  const std::vector<Ref<Rigidbody>>& PartBodies() const { return pieces_; }  // none before it collapses

  static float PushScale(float distance, float falloffDistance, float farScale) {
    return Lerp(1, Clamp01(farScale), distance / std::max(falloffDistance, 0.01f));
  }
  static Vec3 RemoveToward(Vec3 direction, Vec3 avoid);  // level and unit, or zero

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override { Collapse(point, direction); }
  bool OwnsObstacleImpulse() const override { return true; }

 private:
  Vec3 Middle() const { return CollapseKit::MiddleOf(parts, Owner().Position()); }
  void DropRiders(Vec3 shot);
  void LetGoOfRoot();
  void FallApart(Vec3 hitPoint, Vec3 shot);
  void RaiseDust();

  bool collapsed_ = false;
  int droppedRiders_ = 0;
  std::vector<Ref<Rigidbody>> pieces_;
};

}  // namespace Doduva
