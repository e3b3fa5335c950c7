// A beach ball, a swim ring or another thing full of air. A bola that strikes it sends it bouncing and rolling; fire
// and electricity pop it, and flat pieces of its skin are left for a while.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class InflatablePop : public Component,
                      public IBolaObstacleHitReceiver,
                      public IElementFieldListener,
                      public IExternallyIgnitable {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  float hitSpeed = 3.5f;      // m/s along the way of the bola
  float hitUpSpeed = 4;       // m/s
  float rollDeg = 540;        // degrees/s
  float hitCooldown = 0.15f;  // s: both weights and the rope may strike in one frame
  float nearRadius = 1.2f;    // m across the floor, from where a bola binds or lands; 0: only what touches it pops it
  float nearHeight = 2.5f;    // m: fire on another storey leaves it alone

  Ref<SceneObject> popFx;
  float popFxScale = 1;
  float popFxLifetime = 2;  // s
  std::shared_ptr<AudioClip> popSe;
  float popSeVolume = 0.9f;

  int pieceCount = 2;         // its skin, then scraps
  float pieceScale = 0.8f;    // of the skin, as a share of the whole
  float pieceSquash = 0.12f;  // how flat they are
  float pieceUpSpeed = 2.2f;  // m/s
  float pieceSpread = 1.2f;   // m/s sideways
  float pieceInherit = 0.3f;  // share of its own velocity
  float pieceLifetime = 6;    // s, the last ones included
  float pieceShrinkSeconds = 0.5f;
  bool piecesFloat = false;               // on water: they stay where it was
  std::string pieceLayerName = "Debris";  // no bola strikes them
  FIELDS(hitSpeed, hitUpSpeed, rollDeg, hitCooldown, nearRadius, nearHeight, popFx, popFxScale, popFxLifetime, popSe,
         popSeVolume, pieceCount, pieceScale, pieceSquash, pieceUpSpeed, pieceSpread, pieceInherit, pieceLifetime,
         pieceShrinkSeconds, piecesFloat, pieceLayerName)

  Event<InflatablePop&> Popped;  // once

  bool IsPopped() const { return isPopped_; }
  const std::string& PopReason() const { return popReason_; }
  int BounceCount() const { return bounceCount_; }
  Vec3 Center() const { return Owner().Position(); }

  static bool PopsOn(BolaElementKind kind) {
    return kind == BolaElementKind::Electric || kind == BolaElementKind::Fire;
  }
  static bool PopsNear(const BolaElementDefinition* element, Vec3 point, Vec3 center, float radius, float height);
  static Vec3 BounceVelocity(Vec3 direction, float speed, float upSpeed);
  static Vec3 RollAxis(Vec3 direction);  // what spins about it rolls that way; zero for straight up and down
  static Vec3 PieceScale(int index, float scale, float squash);

  bool OwnsObstacleImpulse() const override { return true; }
  void OnBolaObstacleHit(const Strike& strike) override;

  void OnElementBindReaction(BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(BolaView& bola, Vec3 point, const Element& element) override;

  bool CanIgnite() const override { return !isPopped_ && IsActiveAndEnabled(); }
  Vec3 IgnitePoint() const override { return Center(); }
  bool TryIgniteExternally(const Element& element) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Bounce(Vec3 direction);
  void Pop(const std::string& reason);
  void LeavePieces(Vec3 center, Vec3 velocity);
  Routine FadePieces(std::vector<Ref<SceneObject>> pieces);

  Ref<Rigidbody> body_;
  float lastHitTime_ = -INFINITY;  // s
  int bounceCount_ = 0;
  bool isPopped_ = false;
  std::string popReason_;
};

}  // namespace Doduva::Bola
