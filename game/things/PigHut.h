// One of three huts, each with its weakness: straw flies away in the wind and burns, wood burns, and a brick hut loses
// its iron door to a magnet. Whoever stands in it can't be bound before it is open, and stays there until then.
// With `knocks` any bola that strikes it opens it in the end.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementFieldListener.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class HingeJoint;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class GrassBurnable;
class RagdollBindable;

enum class PigHutKind : int { Straw = 0, Wood = 1, Brick = 2 };

class PigHut : public Component, public IElementFieldListener, public IBolaObstacleHitReceiver {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  PigHutKind kind = PigHutKind::Straw;
  Vec3 boxCenter{0, 1.05f, 0};                 // m, of the hut in its own space
  Vec3 boxSize{0.85f, 2.1f, 0.9f};             // m along the world's axes
  float strikeMargin = 0.5f, strikeUp = 0.8f;  // m beside and above it that fire reaches it from
  float windReach = 2.5f;                      // m beside it, for wind
  Ref<GrassBurnable> burnable;
  std::vector<Ref<Rigidbody>> parts;              // kinematic until the wind takes them
  float partUpSpeed = 3.5f, partOutSpeed = 1.2f;  // m/s
  float partSpin = 6;                             // rad/s
  float partSeconds = 0;  // until one that flies shrinks away, before it hides anybody; 0: never
  Ref<Rigidbody> door;    // of iron
  Ref<HingeJoint> doorHinge;
  float doorKick = 1;          // m/s toward the magnet, which then pulls by itself
  float reactCooldown = 0.5f;  // s
  int knocks = 0;              // throws or gusts until it opens, each before takes one of its parts; 0: never
  FIELDS(kind, boxCenter, boxSize, strikeMargin, strikeUp, windReach, burnable, parts, partUpSpeed, partOutSpeed,
         partSpin, partSeconds, door, doorHinge, doorKick, reactCooldown, knocks)

  BolaElementKind LastReactedKind() const { return lastReactedKind_; }
  bool PartsLaunched() const { return partsLaunched_; }
  bool DoorReleased() const { return doorReleased_; }

  static bool Responds(PigHutKind hut, BolaElementKind element);
  static Vec3 PartLaunchVelocity(Vec3 part, Vec3 hutCenter, float upSpeed, float outSpeed, int index);

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }

  void OnBolaObstacleHit(Vec3, Vec3) override { Knock(); }

  void OnStart() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  bool IsOpen() const;
  Bounds BoxBounds() const;
  bool Reaches(Vec3 point, BolaElementKind element) const;
  void React(Vec3 point, const Element& element);
  static void Free(Rigidbody& part);
  void Knock();
  void LaunchPart(int index);
  void LaunchParts();
  void ReleaseDoor(Vec3 toward);

  std::vector<Ref<RagdollBindable>> sheltered_;
  float nextReactTime_ = 0, nextKnockTime_ = 0;  // s
  int knocked_ = 0;
  BolaElementKind lastReactedKind_{};
  bool partsLaunched_ = false, doorReleased_ = false;
};

}  // namespace Doduva::Bola
