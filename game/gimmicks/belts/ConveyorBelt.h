// A conveyor belt that runs along its own z. Cargo and the bound lie on it and ride along; whoever stands is carried to
// its end and falls off. Electric bolas make it race, ice stops it and has everybody slip.
//
// It stands on the node; "belt" is the surface below it, which never leaves its place.
#pragma once

#include <memory>
#include <set>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/belts/BeltFace.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {
class ElementGroundField;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class ConveyorBelt : public Component,
                     public BeltFace,
                     public Bola::IElementFieldListener,
                     public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  Ref<Rigidbody> belt;      // with a box; made kinematic
  float beltLength = 7.6f;  // m, half of it on each side
  float beltWidth = 1.5f;
  float topHeight = 1.12f;
  float speed = 0.9f;      // m/s
  float acceleration = 3;  // m/s²

  // ---- Who stands on it
  float riderHeightTolerance = 0.35f;                 // m that his feet may be above or below the top
  float dropMargin = 0.15f;                           // m before the end where he loses his footing
  float dropForwardSpeed = 0.6f, dropUpSpeed = 0.6f;  // m/s, beside that of the belt

  // ---- Cargo
  std::vector<Ref<SceneObject>>
      cargoTemplates;          // in turn; best no bind targets, for bolas know only those of the start
  float cargoInterval = 2.4f;  // s at the usual speed
  int maxCargo = 8;            // then the oldest goes
  int prewarmCargo = 3;        // that lies on it from the start on,
  float prewarmSpacing = 2;    // m apart
  float spawnInset = 0.5f;     // m from its beginning

  // ---- Electricity
  float reactRadius = 1.8f;  // m beside its middle line
  float boostMultiplier = 2.6f;
  float boostSeconds = 4;
  Ref<SceneObject> sparkFx;
  float sparkFxScale = 0.5f;

  // ---- Ice
  float iceRadius = 1.8f;      // m, likewise
  float stopDeceleration = 6;  // m/s²
  Color frostColor{0.8f, 0.92f, 1, 1};
  Ref<SceneObject> iceFx;
  float iceFxScale = 0.6f;
  float slipDownSeconds = 1.8f;
  float slipKickSpeed = 2.4f;  // m/s

  FIELDS_AFTER(BeltFace, belt, beltLength, beltWidth, topHeight, speed, acceleration, riderHeightTolerance, dropMargin,
               dropForwardSpeed, dropUpSpeed, cargoTemplates, cargoInterval, maxCargo, prewarmCargo, prewarmSpacing,
               spawnInset, reactRadius, boostMultiplier, boostSeconds, sparkFx, sparkFxScale, iceRadius,
               stopDeceleration, frostColor, iceFx, iceFxScale, slipDownSeconds, slipKickSpeed)

  float CurrentSpeed() const { return currentSpeed_; }
  float BeltLength() const { return beltLength; }
  bool Boosting() const;
  bool Frozen() const { return frozen_; }
  int CargoCount() const { return static_cast<int>(cargo_.size()); }
  int DroppedCount() const { return static_cast<int>(dropped_.size()); }
  std::span<const Ref<SceneObject>> Cargo() const { return cargo_; }  // the oldest first; some may be gone

  void Boost(const Bola::BolaElementDefinition* element);  // races for a while
  void Freeze();                                           // stops for good

  static float TargetSpeed(float baseSpeed, bool boosting, float multiplier, bool frozen);
  static bool IsRiding(Vec3 local, float half, float width, float top, float tolerance);
  static bool IsPastEnd(float localZ, float half, float margin) { return localZ >= half - std::max(margin, 0.0f); }
  static float SpawnLocalZ(float half, float inset) { return std::max(inset, 0.0f) - half; }
  static float PrewarmLocalZ(int index, float half, float inset, float spacing);

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnBolaObstacleHit(const Strike& strike) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  float Half() const { return beltLength * 0.5f; }
  void MoveBelt(float dt);
  void TakePatch(Bola::ElementGroundField& patch);
  void CarryPatches(float dt);
  std::vector<Person*> Riders() const;
  void CarryRiders(float dt);
  void TripRiders();
  void LayCargo(float dt);
  bool IsFree(float localZ) const;
  void SpawnCargo(float localZ);
  std::vector<Vec3> FxPoints() const;

  Pose home_;  // of the belt, in the node's space
  float currentSpeed_ = 0;
  float boostUntil_ = -1;  // s of game time
  bool frozen_ = false;
  int handledShotId_ = 0;
  float cargoTimer_ = 0;  // s
  std::size_t cargoCursor_ = 0;
  std::vector<Ref<SceneObject>> cargo_;
  std::vector<Ref<Bola::ElementGroundField>> patches_;
  std::set<Ref<Person>> dropped_;  // over its end: never carried again
};

}  // namespace Doduva
