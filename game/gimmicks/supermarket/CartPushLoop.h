// A shopping cart, and who pushes it round and round the shelves. He lets go of it when a rope hits him; a bola or
// somebody who flies against it knocks it out of his hands, its goods fly about, and he is upset. Then he goes on
// without it, or all behind him would have to wait.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/PassedPeople.h"
#include "game/gimmicks/Polyline.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}
namespace Doduva::Bola {
class HeldItemHandIk;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class CartPushLoop : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  enum class State : int {
    Pushing,
    Rolling,  // he has let go of it
    Dropped   // it was knocked out of his hands
  };
  struct Stadium {  // a way between two rows of shelves and back: half circles at both ends, m
    float halfWidth = 0, zNear = 0, zFar = 0;
    FIELDS(halfWidth, zNear, zFar)
  };
  static constexpr bool Single = true;
  static constexpr int Order = -20;  // leads the walker

  Ref<ActiveRagdoll::RagdollWalker> pusher;
  Ref<SceneObject> carrot;                         // what he walks after; made by itself unless set
  std::vector<Vec3> loopLocal;                     // his way, closed, in its parent's space;
  Stadium stadium;                                 // or as this tells
  float lookAhead = 1.4f;                          // m that the carrot is ahead of him
  float pushOffset = 0.95f;                        // m from his hips to the cart's middle
  float followSmoothing = 0.12f;                   // s; his hips sway
  float maxOffPath = 1;                            // m; further away, he has fled
  std::vector<Ref<Bola::HeldItemHandIk>> handIks;  // left and right; they find his arms by themselves
  std::vector<Ref<Rigidbody>> contents;            // kinematic, below it
  float releaseDamping = 0.8f;                     // 1/s, once it rolls by itself

  float hitPushSpeed = 2.2f, hitUpSpeed = 0.6f;     // m/s, struck by a bola
  float spillUpSpeed = 2.4f, spillOutSpeed = 1.3f;  // m/s of its goods
  float droppedStopDistance = 50;                   // m: he stands there while he is upset
  float upsetSeconds = 3;                           // that he raises his hands and trembles
  float upsetTrembleHz = 12, upsetTrembleDeg = 3, upsetTrembleHipsM = 0.008f;
  float impactSpeed = 2;              // m/s from which on something that flies against it tips it over
  float impactTipSpin = 4;            // rad/s
  float impactAngularDamping = 0.5f;  // 1/s
  float impactMinMass = 5;            // kg; people count whatever they weigh
  float spillTiltUpY = 0.75f;         // cosine at which its goods fall out
  FIELDS(pusher, carrot, loopLocal, stadium, lookAhead, pushOffset, followSmoothing, maxOffPath, handIks, contents,
         releaseDamping, hitPushSpeed, hitUpSpeed, spillUpSpeed, spillOutSpeed, droppedStopDistance, upsetSeconds,
         upsetTrembleHz, upsetTrembleDeg, upsetTrembleHipsM, impactSpeed, impactTipSpin, impactAngularDamping,
         impactMinMass, spillTiltUpY)

  State Current() const { return state_; }
  float TravelledDistance() const { return travelled_; }  // m along its way
  bool Spilled() const { return spilled_; }
  Person* Pusher() const { return person_.get(); }

  void LetGo();  // he does something else from now on
  void Release(State next, Vec3 velocity);
  void OverrideSpill(float spillUp, float spillOut, float hitUp);  // m/s
  static void LowerHands(const Person& person);                    // that he has raised because he is upset

  static std::vector<Vec3> StadiumLoop(const Stadium& stadium, int arcSegments);
  static float ForwardDelta(float from, float to, float length);  // the shorter way round
  static Vec3 PushAwayFrom(Vec3 direction, Vec3 cartPos, Vec3 pusherPos);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;
  bool OwnsObstacleImpulse() const override { return true; }

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  struct Stance {
    Vec3 hips{}, forward{};
  };
  std::optional<Stance> PusherStance() const;
  Vec3 ToLocal(Vec3 world) const;
  Vec3 ToWorld(Vec3 local) const;
  bool GoesOnWithoutIt() const;
  void TakeHandles();
  void LeadPusher(Vec3 hips);
  void WaitBehindOthers();
  void Follow(const Stance& stance);
  void Upset();
  void Spill(Vec3 direction);

  Ref<Rigidbody> body_;
  Ref<Person> person_;
  Polyline loop_;  // in its parent's space, closed
  State state_ = State::Pushing;
  PassedPeople passed_;  // whose hands are on it
  std::optional<Vec3> smoothedHips_;
  Vec3 velocity_{};             // m/s, as it is pushed
  std::optional<float> along_;  // m of its way
  float travelled_ = 0;
  bool spilled_ = false, upset_ = false;
  std::optional<float> goesOnAt_;     // s of game time, without it
  float usualStopDistance_ = 0;       // m
  float nextTip_ = 0, nextLook_ = 0;  // s of game time
};

}  // namespace Doduva
