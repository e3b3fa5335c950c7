// A seesaw with people on it. What lands on its raised end, or lies there bound, flips it, and whoever stands on the
// other end is thrown into the air. Wind flips it too, and a magnet pulls down the end with the iron weight.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/Passenger.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class SeesawLauncher : public Component, public Bola::IElementFieldListener {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Companions = With<Rigidbody>;  // kinematic; the board's top at its origin, its ends along x
  static constexpr int Order = -10;

  std::vector<Ref<Person>> riders;  // placed on the board as if it lay level
  float tiltDegrees = 14;
  int downSide = 1;  // the end that is down, as the sign of its x
  float flipSeconds = 0.2f;
  float halfLength = 1.8f;            // m
  float launchGain = 1.1f;            // times the speed of the board's end,
  Vec2 launchSpeedRange{5.5f, 9.5f};  // m/s, within these
  float inwardSpeed = 0.8f;           // m/s towards the middle: they come down where one sees it
  float tumbleDegPerSecond = 260;

  float heavyMass = 12;       // kg from which on a thing is a load; people are whenever they can't stand
  float loadSeconds = 0.08f;  // that a load lies on the raised end
  float slamSpeed = 2.5f;     // m/s downward at which it flips at once
  float endZone01 = 0.3f;     // of the half length round the middle, where no load counts
  float cooldownSeconds = 0.6f;

  float elementRadius = 4.5f;   // m on the ground
  int metalSide = -1;           // the end with the iron weight
  float magnetDelay = 0.25f;    // s
  float windGain = 0.8f;        // of a flip by wind,
  float windWobbleDegrees = 5;  // which else only shakes it
  Ref<SceneObject> gustFx;

  bool forfeitOnLand = false;            // whoever was thrown is out as he comes down, unless a rope has caught him
  float landForfeitFallbackSeconds = 4;  // at the latest, wherever he is
  std::vector<std::shared_ptr<AudioClip>> landScream, flipSe;
  float landScreamVolume = 1;
  FIELDS(riders, tiltDegrees, downSide, flipSeconds, halfLength, launchGain, launchSpeedRange, inwardSpeed,
         tumbleDegPerSecond, heavyMass, loadSeconds, slamSpeed, endZone01, cooldownSeconds, elementRadius, metalSide,
         magnetDelay, windGain, windWobbleDegrees, gustFx, forfeitOnLand, landForfeitFallbackSeconds, landScream,
         flipSe, landScreamVolume)

  bool TryFlip(float gain);  // false while it flips, and for a moment after
  bool IsFlipping() const { return flipped_ >= 0; }
  int DownSide() const { return NormalizeSide(downSide); }
  int FlipCount() const { return flipCount_; }
  int LaunchCount() const { return launchCount_; }

  static int NormalizeSide(int side) { return side < 0 ? -1 : 1; }
  static float AngleFor(int downSide, float tiltDegrees) { return -NormalizeSide(downSide) * std::abs(tiltDegrees); }
  static float FlipLaunchSpeed(float radians, float flipSeconds, float halfLength, float gain, Vec2 range);
  static int LightSide(int onNegative, int onPositive, int downSide);  // a tie makes it the one that is down

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }

  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  struct Flight {
    Ref<Person> person;
    float latest = 0;     // s of game time
    float fallSpeed = 0;  // m/s
  };

  Quat BoardAt(float degrees) const;
  Pose Board() const { return {Owner().Position(), Owner().Rotation()}; }
  void Flip();
  void Wobble();
  void Weigh();
  bool IsLoad(const Rigidbody& body) const;
  std::vector<Person*> BoundOnBoard();
  void LaunchRisen();
  void WatchFlights();
  void React(Vec3 point, const Element& element);
  void Gust(Vec3 point);

  std::vector<Passenger> passengers_;
  std::vector<Flight> flights_;
  Quat level_;                         // as the board lies level, in its parent
  float flipped_ = -1, wobbled_ = -1;  // s since it began; below 0: it doesn't
  float gain_ = 1, loadedFor_ = 0;     // loadedFor_ in s
  float nextFlipTime_ = 0;             // s of game time
  int flipCount_ = 0, launchCount_ = 0;
};

}  // namespace Doduva
