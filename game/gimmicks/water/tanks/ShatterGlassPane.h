// The glass of an aquarium, flat or round. The first bola cracks it, the second breaks it, as does somebody bound who
// is flung against it. Once frozen it breaks at a touch. A flat one faces people with its −z, a round one stands
// upright.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

enum class GlassShape : int { Plane, Cylinder };

class ShatterGlassPane : public Component, public Bola::IBolaObstacleHitReceiver, public Bola::IElementFieldListener {
 public:
  using Companions = With<Rigidbody, MeshRenderer>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  GlassShape shape = GlassShape::Plane;
  float breakSpeed = 0.8f;         // m/s of somebody bound who hits it
  float frozenBreakSpeed = 0.05f;  // m/s of anything

  // ---- To pieces
  int shardCount = 24;
  float shardMass = 0.4f;                            // kg
  float pushSpeed = 2.4f;                            // m/s through the glass,
  float spreadSpeed = 1.2f;                          // and away from where it was hit
  float falloffPerMeter = 1.2f;                      // 1/m: farther pieces are slower
  float jitterSpeed = 0.4f;                          // m/s
  float spinDeg = 300;                               // degrees/s
  float shardLifetime = 3.5f, shrinkSeconds = 0.5f;  // s; the second are the last ones of the first
  std::string debrisLayerName = "Debris";
  std::shared_ptr<Material> shardMaterial;  // the pane's own unless set, which may show the water behind it
  Ref<SceneObject> burst;                   // effect, must end by itself
  std::vector<std::shared_ptr<AudioClip>> crackSe, breakSe;

  // ---- Cracked, frozen
  Ref<SceneObject> crackDecal;    // a child that looks along −z, inactive at first
  float crackEdgeMargin = 0.35f;  // m that its middle stays away from the glass's edge
  std::shared_ptr<Material> frozenMaterial;
  Ref<SceneObject> freezeFx;                                        // must end by itself
  Vec3 strikeBoxCenter{0, 0, -0.8f}, strikeBoxSize{4, 3.2f, 2.6f};  // m, in front of it, where ice reaches it
  FIELDS(shape, breakSpeed, frozenBreakSpeed, shardCount, shardMass, pushSpeed, spreadSpeed, falloffPerMeter,
         jitterSpeed, spinDeg, shardLifetime, shrinkSeconds, debrisLayerName, shardMaterial, burst, crackSe, breakSe,
         crackDecal, crackEdgeMargin, frozenMaterial, freezeFx, strikeBoxCenter, strikeBoxSize)

  Event<ShatterGlassPane&, Vec3, Vec3> Broken;  // once: where, and along which way

  bool IsCracked() const { return isCracked_; }
  bool IsFrozen() const { return isFrozen_; }
  bool IsBroken() const { return isBroken_; }
  Bounds StrikeBounds() const { return {Owner().PointToWorld(strikeBoxCenter), strikeBoxSize / 2.0f}; }

  static bool ShouldBreak(bool frozen, bool isBoundBody, float speed, float breakSpeed, float frozenBreakSpeed);
  Vec3 ShardVelocity(Vec3 impact, Vec3 shard, Vec3 push) const;              // m/s
  static float ShrinkScale(float age, float lifetime, float shrinkSeconds);  // 1..0, for other things' pieces, too

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(const Strike& strike) override;
  bool DropsBolaAtFoot() const override { return true; }
  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override {
    Chill(bola, point, element);
  }
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override {
    Chill(bola, point, element);
  }

  void OnEnable() override;
  void OnStart() override;
  void OnContactBegin(const Contact& contact) override { Feel(contact); }
  void OnContactStay(const Contact& contact) override;
  void OnDisable() override;

 private:
  void ShowShardsIn(const std::shared_ptr<Material>& material) const;
  void Chill(Bola::BolaView& bola, Vec3 point, const Element& element);
  void Freeze(Vec3 point);
  void ShowCrack(Vec3 point);
  void Feel(const Contact& contact);
  void Break(Vec3 point, Vec3 direction);
  void ThrowShards(Vec3 point, Vec3 push);
  Routine FadeShards();

  Ref<SceneObject> shards_;
  Ref<Bola::BolaView> struckBy_;  // the last one, which may meet it again on its way down
  bool isCracked_ = false, isFrozen_ = false, isBroken_ = false;
};

}  // namespace Doduva
