// A tall thing on a foot that stays: struck by a bola it throws its people off and falls over like a rod, onto whoever
// stands there, and breaks to pieces on the ground.
//
// Bolas fly through between its posts unless a collider on its own object spans them; that goes as the tower falls.
#pragma once

#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class ToppleTower : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Companions = With<Rigidbody>;

  std::vector<Ref<SceneObject>> parts;  // what falls: posts, deck, ladder
  Ref<SceneObject> pivot;               // at the foot of the posts; its own object unless set
  Ref<SceneObject> fallToward;          // the bola alone decides unless set
  float shotBlend = 0.3f;               // 0..1: how much it still does then
  float kickAngularSpeed = 0.8f;        // rad/s at first
  float rodLength = 2.84f;              // m from pivot to tip: long ones fall slowly
  float groundY = 0;
  float maxAngleDeg = 88;        // breaks there at the latest
  Ref<Collider> riderDeck;       // breaks the tower when it touches the ground
  float riderMargin = 0.3f;      // m beyond the deck's edge where people still stand on it
  Vec2 riderLaunch{1.2f, 0.6f};  // m/s: the way it falls, and up
  float riderTumbleDeg = 160;    // degrees/s
  float partMass = 6;            // kg
  float partLinearDamping = 0.2f, partAngularDamping = 0.8f;
  float partSpinKeep = 0.6f;               // share of the fall's spin that the pieces keep
  std::string debrisLayerName = "Debris";  // of the pieces: bolas fly through them; empty: they keep theirs
  Ref<SceneObject> crashFx;
  float crashFxScale = 1;
  std::vector<std::shared_ptr<AudioClip>> toppleSe, crashSe;  // one of each
  float seVolume = 1;
  FIELDS(parts, pivot, fallToward, shotBlend, kickAngularSpeed, rodLength, groundY, maxAngleDeg, riderDeck, riderMargin,
         riderLaunch, riderTumbleDeg, partMass, partLinearDamping, partAngularDamping, partSpinKeep, debrisLayerName,
         crashFx, crashFxScale, toppleSe, crashSe, seVolume)

  Event<ToppleTower&> ToppleStarted;
  Event<ToppleTower&> Broken;

  bool Topple(Vec3 shotDirection);  // false unless it stands
  bool IsStanding() const { return state_ == State::Standing; }
  bool IsToppling() const { return state_ == State::Toppling; }
  bool IsBroken() const { return state_ == State::Broken; }
  Vec3 FallDirection() const { return fallDirection_; }
  int DroppedRiderCount() const { return droppedRiders_; }
  const std::vector<Ref<Rigidbody>>& PartBodies() const { return pieces_; }  // none before it breaks

  bool IsOnDeck(Bola::RagdollBindable& person) const { return IsOnDeck(person, riderMargin); }
  bool IsOnDeck(Bola::RagdollBindable& person, float margin) const;

  static Vec3 ResolveFallDirection(Vec3 towardTarget, Vec3 shotDirection, float blend);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3, Vec3 direction) override { Topple(direction); }
  void OnCreate() override { Owner().Get<Rigidbody>()->SetKinematic(true); }
  void OnPhysicsStep() override;

 private:
  enum class State { Standing, Toppling, Broken };
  Vec3 FallSpin() const;  // rad/s
  void HangOnHinge();
  void DropRiders();
  void StrikeBystanders();
  bool TouchesGround() const;
  void Break();

  State state_ = State::Standing;
  Ref<Rigidbody> hinge_;  // carries the parts while it falls
  Vec3 fallDirection_{0, 0, 1};
  float angle_ = 0, angularSpeed_ = 0;  // rad, rad/s
  std::unordered_set<Ref<Bola::RagdollBindable>> struck_;
  std::vector<Ref<Rigidbody>> pieces_;
  int droppedRiders_ = 0;
};

}  // namespace Doduva
