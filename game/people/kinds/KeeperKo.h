// A goalkeeper who is knocked out by a ball that a bola has kicked at him: he flies into his net and is out of play.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/kinds/SoccerHeadFeature.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class KeeperKoTuning : public Asset {
 public:
  float knockoutSpeedThreshold = 4;  // m/s between ball and keeper
  // By the ball's momentum, exaggerated; he is out once he has lain for a while.
  float momentumMultiplier = 100;
  float maxBodySpeed = 7;  // m/s
  float hitPartBoost = 1;  // as much again for the part that was hit
  // Always as far; he is out at once. m/s, degrees/s
  float launchBackSpeed = 6, launchUpSpeed = 5, launchTumbleDeg = 540;
  // Both
  float downTiltDeg = 60;         // from upright
  float downSeconds = 0.5f;       // so long he lies before he faints,
  float forceForfeitSeconds = 3;  // or so long after the hit, wherever he hangs
  std::vector<std::shared_ptr<AudioClip>> screamClips;
  float screamVolume = 1, screamPitchMin = 0.92f, screamPitchMax = 1.12f;
  float netThickness = 0.3f;  // m: nobody flies through it
  FIELDS(knockoutSpeedThreshold, momentumMultiplier, maxBodySpeed, hitPartBoost, launchBackSpeed, launchUpSpeed,
         launchTumbleDeg, downTiltDeg, downSeconds, forceForfeitSeconds, screamClips, screamVolume, screamPitchMin,
         screamPitchMax, netThickness)
};

class KeeperKoTarget : public Component,
                       public ExclusiveKeys<LevelFeatureKeys::KeeperKoA, LevelFeatureKeys::KeeperKoB> {
 public:
  using Companions = With<RagdollBindable>;
  static constexpr bool Single = true;
  static constexpr NamedPeople Who{SoccerHeadFeature::LevelName, "Enemy_Keeper"};
  static constexpr std::string_view GoalName = "Prop_SoccerGoal", NetName = "KeeperKoNet";

  static void ApplyIfOn(RagdollBindable& person);

  bool TryKnockout(Rigidbody* hitBody, Vec3 ballVelocity, float ballMass, bool ballKicked);
  bool IsStanding() const { return !KnockedOut() && keeper_ && !keeper_->IsCaught(); }
  bool KnockedOut() const { return knockedOutAt_ >= 0; }
  bool ForfeitSettled() const { return settled_; }

  // Only the front stays open, to −z. Bolas pass it, people don't.
  static void EnsureNet(SceneObject& goal, float thickness);
  static Vec3 ComputeBodyDeltaVA(float ballMass, Vec3 relativeVelocity, float momentumMultiplier, float bodyMass,
                                 float maxSpeed);
  static Vec3 ComputeLaunchB(Vec3 keeperForward, float backSpeed, float upSpeed);

  void OnFrame() override;

 private:
  Ref<RagdollBindable> keeper_;
  std::shared_ptr<const KeeperKoTuning> tuning_;
  FeatureArm arm_ = FeatureArm::None;
  float knockedOutAt_ = -1;  // s
  float downSeconds_ = 0;
  bool settled_ = false;
};

// On the ball.
class KeeperKoBall : public Component {
 public:
  using Companions = With<Rigidbody>;
  static constexpr bool Single = true;

  static void AttachIfOn(SceneObject& ball, const Component& formerOwner);

  void OnPhysicsStep() override { velocity_ = Owner().Get<Rigidbody>()->Velocity(); }
  void OnContactBegin(const Contact& contact) override;

 private:
  Vec3 velocity_{};  // before the contact
};

}  // namespace Doduva::Bola
