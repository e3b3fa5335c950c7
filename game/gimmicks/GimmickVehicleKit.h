// What everything that runs people over, knocks them away or carries them off has in common.
//
// People are found by any collider of theirs. Whatever isn't there makes an operation do nothing and answer false, null
// or zero.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/gimmicks/GimmickRagdoll.h"

namespace Engine {
class AudioClip;
class Collider;
class Component;
class Rigidbody;
class SceneObject;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
enum class RagdollPartId : int;
}
namespace Doduva::Bola {
class BolaGameController;
class IBindable;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class GimmickVehicleKit {
 public:
  using Person = Bola::RagdollBindable;
  using PartId = ActiveRagdoll::RagdollPartId;
  using Clip = std::shared_ptr<AudioClip>;

  static Person* EnemyOf(const Collider* collider);
  static Rigidbody* PartBodyOf(const Person* person, PartId id);
  static Rigidbody* HipsOf(const Person* person);
  static Rigidbody* HeadOf(const Person* person);

  // ---- Knocking people over. Velocities are m/s.
  static bool ToppleStanding(Person* person, Vec3 velocity);  // limp through the air; false for somebody bound
  // The same with a spin, a thud, a scream and a terrified face; the person is out of play for that reason.
  static bool KnockOutStanding(Person* person, Vec3 velocity, float spinRadPerSec, const Clip& scream,
                               float screamVolume, const Component* context, std::string_view forfeitReason);
  static bool CalmBound(Person* person);  // ends the struggle; not of people in a bundle
  static GimmickRagdoll::Outcome ToppleBound(Person* person, Vec3 velocity);
  static bool SpinAsOneBody(Person* person, Vec3 omega);  // rad/s, stiff about the hips
  // Away from the middle of what struck him there; along its heading where that is the middle.
  static Vec3 RunOverVelocity(Vec3 center, Vec3 contact, Vec3 heading, float horizontalSpeed, float upSpeed);
  static Vec3 RunOverSpinAxis(Vec3 velocity);  // heels over head along its way
  // So fast, level, that nobody stays in what has fallen on them.
  static Vec3 SqueezeOut(Vec3 middle, float halfWidth, Vec3 body);
  static void MakeDynamic(Rigidbody* body, Vec3 velocity);
  static void PassThrough(const SceneObject& one, const SceneObject& other, bool pass = true);  // ice and all
  static void Terrify(Person* person, const Clip& scream, float screamVolume);
  static Bola::BolaGameController* GameOf(const Component* context);  // of its level
  static void NotifyForfeitIn(Bola::IBindable* target, const Component* context,
                              std::string_view reason);  // to the context's level

  // As its template lies; lights grow with it. Lifetime in s, 0: until it ends by itself.
  static SceneObject* SpawnFx(const SceneObject* effect, Vec3 at, float scale, float lifetime);

  // True once for every shot. Keep one number, 0 at first.
  static bool TryClaimShot(int& handledShotId, int shotId);

  // ---- On the ground, whatever the heights
  static float HorizontalDistance(Vec3 a, Vec3 b) { return Length(Flat(b - a)); }
  static float HorizontalDistanceToSegment(Vec3 p, Vec3 a, Vec3 b);
  static float SideOf(Vec3 origin, Vec3 heading, Vec3 point);  // 1 to the right and ahead, −1 to the left
  static float SideTowardCenterX(Vec3 origin, Vec3 heading, float centerX) {
    return SideOf(origin, heading, {centerX, origin.y, origin.z});
  }
  static Vec3 SideLaunchVelocity(Vec3 heading, float side, float sideSpeed, float forwardSpeed, float upSpeed);
  static float YawToward(Vec3 from, Vec3 to);               // degrees in [0, 360): 0 is +z, 90 is +x
  static bool IsTilted(Vec3 hips, Vec3 head, float upDot);  // leans further than that cosine

  static void SpinWheels(std::span<const Ref<SceneObject>> wheels, Vec3 localAxis, float distance, float radius);  // m
};

}  // namespace Doduva
