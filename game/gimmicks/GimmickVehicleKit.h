// What vehicles and other machines have in common; what becomes of whom they run over stands in KnockDown. Whatever
// isn't there makes an operation do nothing and answer false, null or zero.
#pragma once

#include <span>
#include <string_view>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/levels/LevelFx.h"
#include "game/people/falls/KnockDown.h"

namespace Engine {
class SceneObject;
}
namespace Doduva::Bola {
class BolaGameController;
class IBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class GimmickVehicleKit : public KnockDown {
 public:
  static void MakeDynamic(Rigidbody* body, Vec3 velocity);
  static void PassThrough(const SceneObject& one, const SceneObject& other, bool pass = true);  // ice and all
  static Bola::BolaGameController* GameOf(const Component* context);                            // of its level
  static void NotifyForfeitIn(Bola::IBindable* target, const Component* context,
                              std::string_view reason);  // to the context's level

  static SceneObject* SpawnFx(const SceneObject* effect, Vec3 at, float scale, float lifetime) {
    return LevelFx::Spawn(effect, at, scale, lifetime);
  }

  // True once for every shot. Keep one number, 0 at first.
  static bool TryClaimShot(int& handledShotId, int shotId);

  // ---- On the ground, whatever the heights
  static float HorizontalDistance(Vec3 a, Vec3 b) { return FlatDistance(a, b); }
  static float HorizontalDistanceToSegment(Vec3 p, Vec3 a, Vec3 b);
  static float SideOf(Vec3 origin, Vec3 heading, Vec3 point);  // 1 to the right and ahead, −1 to the left
  static float SideTowardCenterX(Vec3 origin, Vec3 heading, float centerX) {
    return SideOf(origin, heading, {centerX, origin.y, origin.z});
  }
  static Vec3 SideLaunchVelocity(Vec3 heading, float side, float sideSpeed, float forwardSpeed, float upSpeed);
  static float YawToward(Vec3 from, Vec3 to);  // degrees in [0, 360): 0 is +z, 90 is +x

  static void SpinWheels(std::span<const Ref<SceneObject>> wheels, Vec3 localAxis, float distance, float radius);  // m
};

}  // namespace Doduva
