// The formulas of guns: when they fire, where their shots go, and how they push whoever holds them.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola::Guns {

class GunFireMath {
 public:
  // Marks that a looping clip has passed since, each once; times count loops, marks are 0..1.
  static int CrossedMarks(float before, float now, std::span<const float> marks);

  // ---- Aim: x degrees to the right, y up. Samples lie in the unit disc or sphere.
  static Vec3 AimTargetAround(Vec3 camera, Vec3 from, Vec2 disc, float radius);
  static Vec3 AimDirection(Vec3 muzzle, Vec3 target, Vec2 offsetDeg);
  static Vec2 SwayOffsetDeg(float time, float hz, float ampDeg, float seed);
  static Vec2 RecoilAimKick(Vec2 current, float kickUpDeg, float kickSideDeg, float sideSample, float maxDeg);
  static Vec3 ShellEjectVelocity(Vec3 right, float speed, float upSpeed, float spreadDeg, Vec3 sample);

  // ---- Recoil: changes of velocity, m/s
  static Vec3 RecoilDeltaV(Vec3 forward, float speed, float upBias);
  static float RiseHeadroom01(float risen, float ceiling) { return ceiling <= 0 ? 1 : Clamp01(1 - risen / ceiling); }
  static Vec3 ShakeKickDeltaV(Vec3 forward, float distance, float seconds);
  static Vec3 RemoveComponentAlong(Vec3 v, Vec3 along);  // only where it points there
};

// Shots in bursts, with pauses between them.
class BurstCadence {
 public:
  struct Settings {
    std::vector<int> shots;  // of a burst, from so many to so many; none, or 0 to 0: it never pauses
    Vec2 pause{};            // s, likewise
  };
  // Chances are 0..1.
  void Start(const Settings& settings, float startDelay, float chance);
  bool Tick(float seconds, float chance);  // whether it fires
  void OnShot(float chance);
  bool IsContinuous() const {
    return std::ranges::all_of(settings_.shots, [](int shots) { return shots < 1; });
  }
  int ShotsLeft() const { return shotsLeft_; }

 private:
  void BeginBurst(float chance);

  Settings settings_;
  int shotsLeft_ = 0;  // 0: it pauses
  float pauseLeft_ = 0;
};

}  // namespace Doduva::Bola::Guns
