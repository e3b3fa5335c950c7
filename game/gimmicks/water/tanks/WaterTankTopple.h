// A tall water tank that falls over once it is bound. On its way its lid flies off, and its water floods the ground
// before it: `flood`, an inactive object there with a WaterBody, a WaterCurrent and a WaterZapVolume. An electric bola
// puts that under current; ice freezes the tank, and a block of it slides out instead.
//
// The BindableProp has clusterEligible off, or the tank falls on whoever is tied to it. Its body is kinematic at first.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/water/tanks/TankFlood.h"
#include "game/things/BindableProp.h"

namespace Engine {
class Material;
}

namespace Doduva {

class WaterTankTopple : public Component,
                        public FloodSettings,
                        public Bola::IElementBindReceiver,
                        public Bola::IElementFieldListener {
 public:
  using Companions = With<Bola::BindableProp>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  // ---- It falls
  Vec3 tipDirection{0, 0, -1};  // along x or z
  float tipPush = 9;            // m/s²
  float tipPushSeconds = 1.5f;
  float pushHeight = 3;               // m above its foot
  float spillTiltDeg = 35;            // from where on it spills,
  float spillFallbackSeconds = 2.5f;  // or after so long, if it is caught on something
  Ref<SceneObject> lid;
  Vec2 lidSpeed{3, 2.5f};  // m/s across its way, and up

  // ---- Its water
  Ref<SceneObject> flood;
  float backLength = 0.6f;                   // m behind where the gush lands that are wet, too
  Ref<SceneObject> splashFx, frontSplashFx;  // where it lands, and where it ends; must end by themselves
  float splashScale = 1.2f, splashTiltDeg = 55;
  float zapDelay = 0.2f;  // s from there to the shock

  // ---- Its ice
  std::shared_ptr<Material> frostMaterial;                         // of the frozen tank
  Ref<SceneObject> frozenLook;                                     // shows then, too; inactive at first
  Ref<SceneObject> iceBlock;                                       // as large as its inside; inactive, without a body
  float iceBlockSpeed = 2;                                         // m/s
  float iceSlideTiltDeg = 75;                                      // earlier it would jump up out of the mouth
  float iceSlideFallbackSeconds = 2.5f;                            // after the lid has come off
  Ref<SceneObject> freezeFx;                                       // must end by itself
  Vec3 strikeBoxCenter{0, 1.8f, 0}, strikeBoxSize{2.6f, 4, 2.6f};  // m, where elements reach the tank
  FIELDS_AFTER(FloodSettings, tipDirection, tipPush, tipPushSeconds, pushHeight, spillTiltDeg, spillFallbackSeconds,
               lid, lidSpeed, flood, backLength, splashFx, frontSplashFx, splashScale, splashTiltDeg, zapDelay,
               frostMaterial, frozenLook, iceBlock, iceBlockSpeed, iceSlideTiltDeg, iceSlideFallbackSeconds, freezeFx,
               strikeBoxCenter, strikeBoxSize)

  void Tip();  // only once
  bool IsTipping() const { return tippedAt_ >= 0; }
  bool HasSpilled() const { return spilledAt_ >= 0; }
  bool IsFrozen() const { return isFrozen_; }
  bool IsElectrified() const { return electric_ != nullptr; }
  float TiltDegrees() const;
  const TankFlood& Flood() const { return water_; }

  void OnElementBindReaction(const Element& element, Vec3 point) override;
  void OnElementBindReaction(Bola::BolaView&, Vec3 point, const Element& element) override { Reach(point, element); }
  void OnElementLanded(Bola::BolaView&, Vec3 point, const Element& element) override { Reach(point, element); }

  void OnEnable() override;
  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Area {                          // what it floods
    Vec3 start{};                        // middle of its edge beside the tank, on the water
    float length = 1, halfWidth = 0.5f;  // m
  };
  Area FloodArea() const;
  Vec3 Way() const { return DirectionOr(Flat(tipDirection), -Forward); }
  void Reach(Vec3 point, const Element& element);
  void Apply(const Element& element);
  void Freeze();
  void Spill();
  Rigidbody& ComeLoose(SceneObject& part, float mass, Vec3 velocity) const;
  void ReleaseIce();
  void BeginFlood();
  void EndFlood();
  void Splash(const SceneObject* effect, Vec3 at, float scale) const;

  TankFlood water_{*this, *this};
  Element electric_;
  float tippedAt_ = -1, spilledAt_ = -1;  // s of game time; below 0: not yet
  bool isFrozen_ = false, iceInside_ = false;
  bool frontArrived_ = false, zapped_ = false;
};

}  // namespace Doduva
