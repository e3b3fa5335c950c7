// Values that glide by themselves: menus, icons, small jolts. In game time unless asked for real time. They move
// after the routines of a frame, before its animation.
#pragma once

#include <functional>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"

namespace Engine {

class SceneObject;

enum class Ease : int { Linear, InQuad, OutQuad, InOutQuad, OutCubic, OutBack, InOutSine };
float Eased(Ease ease, float share);

struct TweenSettings {
  float seconds = 0.3f;
  Ease ease = Ease::OutQuad;
  float delay = 0;  // s
  bool realTime = false;
  int loops = 1;                // −1: for ever
  bool backAndForth = false;    // every second loop runs backwards
  std::function<void()> ended;  // not called when killed
};

// Ends with its target; Kill stops it where it stands.
class Tween {
 public:
  Tween() = default;
  bool IsRunning() const;
  void Kill();

  static Tween Value(Object* target, float from, float to, std::function<void(float)> set, TweenSettings settings = {});
  static Tween LocalMove(SceneObject& target, Vec3 to, TweenSettings settings = {});
  static Tween LocalScale(SceneObject& target, Vec3 to, TweenSettings settings = {});
  static Tween LocalRotate(SceneObject& target, Quat to, TweenSettings settings = {});
  // A jolt that swings out and comes back: by so many degrees an axis, or so much scale. Vibrato: swings in
  // that time; elasticity 0..1: how far it swings to the other side. It ends where it started.
  static Tween PunchRotation(SceneObject& target, Vec3 degrees, float seconds, int vibrato = 10, float elasticity = 1,
                             bool realTime = false);
  static Tween PunchScale(SceneObject& target, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1,
                          bool realTime = false);
  static void KillAll(const Object* target);  // all that run on one object

 private:
  explicit Tween(int id) : id_(id) {}
  int id_ = 0;
};

}  // namespace Engine
