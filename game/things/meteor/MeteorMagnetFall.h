// A huge rock that hangs in the sky until a magnet binds somebody: it falls beside them, and the blow throws everybody
// near it up and together. The level waits for it. Its own height is the ground's.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class MeteorMagnetFall : public Component, public IElementFieldListener, public ILevelCompleteGate {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  Ref<SceneObject> meteor;         // the rock, without a collider
  float startDelay = 0.2f;         // s from the bind, while the magnet pulls it loose
  float fallDuration = 1.6f;       // s
  Vec3 landingOffset{0, 0, 2.6f};  // m from the bind, in the world; level. Farther away it hides nobody
  float restHeight = 1.1f;         // m of its middle: half buried
  float tumbleDegPerSec = 200;     // degrees/s
  float blastRadius = 5.5f;        // m
  float blastUpSpeed = 4.5f;       // m/s
  float blastPushSpeed = 1.5f;     // m/s toward the anchor
  Vec3 blastAnchor{0, 0, 3};       // in its own space
  Ref<SceneObject> impactFxPrefab;
  float impactFxScale = 2.5f;
  float impactFxLifetime = 3;  // s; 0: until it ends by itself
  std::shared_ptr<AudioClip> fallSe, impactSe;
  float settleSeconds = 1.2f;  // from the blow until the level may end
  float gateTimeout = 4;       // s
  FIELDS(meteor, startDelay, fallDuration, landingOffset, restHeight, tumbleDegPerSec, blastRadius, blastUpSpeed,
         blastPushSpeed, blastAnchor, impactFxPrefab, impactFxScale, impactFxLifetime, fallSe, impactSe, settleSeconds,
         gateTimeout)

  bool Triggered() const { return triggerTime_ >= 0; }
  bool Landed() const { return landedTime_ >= 0; }
  Vec3 LandingPoint() const { return fallEnd_; }  // once it is triggered
  int LastBlastedCount() const { return lastBlastedCount_; }

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeout; }

  static Vec3 FallPosition(Vec3 start, Vec3 end, float t);  // 0..1, faster and faster
  static Vec3 BlastVelocity(Vec3 center, Vec3 anchor, Vec3 body, float radius, float pushSpeed, float upSpeed);

  void OnElementBindReaction(BolaView&, Vec3 point, const Element& element) override { Trigger(point, element); }
  void OnElementLanded(BolaView&, Vec3, const Element&) override {}

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Trigger(Vec3 bindPoint, const Element& element);  // the first magnet of a level
  void Land();
  int Blast(Vec3 at) const;  // how many it has thrown
  bool IsShattered() const { return !meteor || !meteor->IsActiveInScene(); }

  float triggerTime_ = -1, landedTime_ = -1;  // s; −1: not yet
  Vec3 fallStart_{}, fallEnd_{};
  Vec3 tumbleAxis_{1, 0, 0};
  int lastBlastedCount_ = 0;
};

}  // namespace Doduva::Bola
