// How a whale is moved: by its mouth, which is what meets others. It has no body; water, sand and people don't stop it.
#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva {

struct OrcaSwimSettings {
  Ref<SceneObject> leaper;                   // the animal
  Ref<SceneObject> mouth;                    // marks the place in it; the animal's own place unless set
  Vec3 modelEulerOffset{};                   // degrees, for one that doesn't look along +z
  std::string swimAnimState, leapAnimState;  // of its Animator; empty: goes on as it is
  float waterSurfaceY = 1.2f;                // m in the world
  float startDepth = 1;                      // m of the mouth below the surface where leaps begin and end,
  float swimMouthDepth = 0.4f;               // while it swims: the fin shows,
  float hiddenDepth = 3;                     // and where nothing of it can be seen
  float swimTurnSpeedDeg = 120;              // degrees/s
  float swimVerticalSpeed = 1.5f;            // m/s, at most
  Ref<SceneObject> splashFx;
  float splashScale = 1;
  FIELDS(leaper, mouth, modelEulerOffset, swimAnimState, leapAnimState, waterSurfaceY, startDepth, swimMouthDepth,
         hiddenDepth, swimTurnSpeedDeg, swimVerticalSpeed, splashFx, splashScale)

  float SwimY() const { return waterSurfaceY - std::max(swimMouthDepth, 0.0f); }
  float BaseY() const { return waterSurfaceY - std::max(startDepth, 0.0f); }
  float HiddenY() const { return waterSurfaceY - std::max(hiddenDepth, 0.0f); }
};

class OrcaSwimmer {
 public:
  explicit OrcaSwimmer(const OrcaSwimSettings& settings) : settings_(settings) {}
  void Take(SceneObject& level);  // leaves whatever carried it

  Vec3 mouth{};             // where its mouth is
  float yaw = 0;            // degrees; 0 is +z
  float speed = 0;          // m/s along the ground
  float verticalSpeed = 0;  // m/s

  Vec3 Heading() const { return AngleAxis(yaw, Up) * Forward; }
  bool IsHidden() const { return mouth.y <= settings_.HiddenY() + 0.05f; }
  Quat Facing() const;  // as its model looks, whatever that one's front is
  Vec3 MouthWorld() const;

  void Put(Vec3 point, float yawDeg, float levelSpeed);  // there at once
  void Steer(Vec3 target, float targetY, float toSpeed, float dt, float mostVertical);
  void Pose(Quat facing);  // the mouth stays where it is
  // Level, but for 10 degrees up or down along its way.
  static Vec3 Look(Vec3 heading, float levelSpeed, float vertical);

  void Play(const std::string& state) const;
  void Splash(Vec3 at) const;

 private:
  const OrcaSwimSettings& settings_;
  Vec3 mouthLocal_{};  // as it was at the start: it needn't follow the jaw
};

}  // namespace Doduva
