// A cardboard box with somebody's feet. No rope can bind him in it: the box takes the bola, or the rope that flies
// through it, and pops off. Wind blows it further away, water softens it until it is flat, and fire burns it down over
// him, which he doesn't bear quietly.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class Renderer;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

enum class FeatureArm : int;

class CardboardHideBox : public Component, public Bola::IBolaObstacleHitReceiver, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Companions = With<Rigidbody>;  // kinematic until then
  static constexpr bool Single = true;
  enum class Reaction : int { Pop = 0, Burn = 1, Soak = 2, Blow = 3 };
  enum class HideState : int { Hidden = 0, Popped = 1, Burning = 2, Soaked = 3, Blown = 4 };

  Ref<Bola::RagdollBindable> hider;  // stands in the level beside it
  bool followHider = true;           // walks with him
  Ref<SceneObject> visual;           // what collapses, onto its origin; its first child unless set

  // ---- Struck: m/s, up, into the picture and up to so much to a side; degrees/s
  float popUpSpeed = 6, popAwaySpeed = 1, popSideSpeed = 0.5f, popSpinDeg = 220;
  float boxMass = 1.5f;  // kg

  // ---- Wind
  float blowSpeed = 7, blowUpSpeed = 7, blowSpinDeg = 480;
  Ref<SceneObject> blowFx;

  // ---- Fire
  float burnSeconds = 1.8f;        // until it is down
  Ref<SceneObject> burnFire;       // inactive until it burns
  float fireLingerSeconds = 1.2f;  // and so long afterwards
  Color charTint = GammaToLinear({0.16f, 0.12f, 0.1f});
  float hiderIgniteAt = 0.45f;  // 0..1 of that time at which he catches fire
  Ref<SceneObject> ashFx;
  float burntHeight = 0.08f;  // 0..1 that remains

  // ---- Water
  float soakSeconds = 1.1f;  // until it is flat
  Color wetTint = GammaToLinear({0.55f, 0.42f, 0.32f});
  float soggyHeight = 0.14f, soggySpread = 1.3f;  // times its size
  float soggyLeanDeg = 10;
  Ref<SceneObject> soakFx;

  float elementReach = 1.6f;               // m on the ground at which fire, water and wind that bind or land reach it
  std::string debrisLayerName = "Debris";  // once it is open: later bolas fly past it; empty: it keeps its own
  FIELDS(hider, followHider, visual, popUpSpeed, popAwaySpeed, popSideSpeed, popSpinDeg, boxMass, blowSpeed,
         blowUpSpeed, blowSpinDeg, blowFx, burnSeconds, burnFire, fireLingerSeconds, charTint, hiderIgniteAt, ashFx,
         burntHeight, soakSeconds, wetTint, soggyHeight, soggySpread, soggyLeanDeg, soakFx, elementReach,
         debrisLayerName)

  HideState State() const { return state_; }
  bool IsHiding() const { return state_ == HideState::Hidden; }

  // Once; then it is no hiding place any more.
  void React(Reaction reaction, Vec3 direction, const Element& element = nullptr) {
    ReactWith(reaction, direction, element, 1, popAwaySpeed);
  }
  void ReactWith(Reaction reaction, Vec3 direction, const Element& element, float speedScale, float awaySpeed);
  // Struck there: all that hide within reach, each in its turn. Gives how many.
  int PopAround(FeatureArm arm, Vec3 point, Vec3 direction, const Element& element, float reach);

  static Reaction ReactionFor(const Bola::BolaElementDefinition* element);
  // Never toward the player, whose view it would fill.
  static Vec3 AwayDirection(Vec3 direction, Vec3 cameraForward);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(const Strike& strike) override;
  bool OwnsObstacleImpulse() const override { return true; }
  bool DropsBolaAtFoot() const override { return true; }
  void OnElementReached(Vec3 point, const Element& element) override { Reach(point, element); }

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  struct Part {
    Ref<Renderer> renderer;
    Color color;
  };

  void Reach(Vec3 point, const Element& element);
  void FeelRope(Bola::BolaView& bola, Vec3 middle);
  void Reveal();
  void BecomeDebris();
  void Launch(Vec3 velocity, Vec3 away, float spinDeg);
  Routine Burn(Element element);
  Routine Soak(Vec3 away);
  void IgniteHider(const Element& element) const;
  void Tint(Color tint) const;
  void Collapse(float height, float spread, Vec3 leanAxis = {}, float leanDeg = 0);

  HideState state_ = HideState::Hidden;
  Vec3 followOffset_{};  // from his hips, on the ground
  Vec3 fullSize_{1, 1, 1};
  Quat upright_;  // of the visual, in the world
  std::vector<Part> parts_;
  bool isNext_ = false;  // another box has set it off
  int ropeInside_ = 0;   // the throw whose rope has flown into it
};

}  // namespace Doduva
