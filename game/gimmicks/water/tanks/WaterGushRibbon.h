// Water that pours out of a tank's mouth in an arc, thinner and slower until it is empty. It only shows: whoever lets
// it pour asks where it lands.
#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/gimmicks/water/FlowingMesh.h"

namespace Doduva {

class WaterGushRibbon : public Component {
 public:
  using Companions = With<MeshRenderer>;
  static constexpr bool Single = true;

  Ref<SceneObject> mouth;      // its up axis points out of the tank
  float speed = 3.2f;          // m/s, half as much in the end
  float width = 0.75f;         // m
  float depth = 0.3f;          // of its width
  float duration = 1.8f;       // s
  float forwardBlend = 0.55f;  // 0: leaves along the mouth's axis, 1: level
  float maxUp = 0.3f;          // −1..1: never steeper than that
  FIELDS(mouth, speed, width, depth, duration, forwardBlend, maxUp)

  void Play(Vec3 flatForward, float ground);  // from the beginning; its object is active meanwhile
  bool IsPlaying() const { return startTime_ >= 0; }
  bool HasLanded() const { return hasLanded_; }
  Vec3 MouthPosition() const { return mouth ? mouth->Position() : Owner().Position(); }
  Vec3 LastLanding() const { return lastLanding_; }

  static Vec3 ExitDirection(Vec3 mouthUp, Vec3 flatForward, float blend, float maxUp);
  static float LandingTime(Vec3 origin, Vec3 velocity, float ground);  // s
  static float WidthEnvelope(float progress, float duration);          // 0..1: swells at once, runs dry slowly

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  void Shape(Vec3 velocity, float seconds, float thickness);

  FlowingMesh mesh_;
  float startTime_ = -1;  // s of game time
  float ground_ = 0;      // m in the world
  Vec3 forward_ = -Forward, lastLanding_{};
  bool hasLanded_ = false;
};

}  // namespace Doduva
