// Something heavy that falls, slides or is thrown: whoever stands in its way is knocked out of play, and it goes on as
// if nobody had been there. Ice flies off with whoever is in it; the bound stop it, and whoever is being wound by a
// rope is passed through.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/PassedPeople.h"

namespace Engine {
class AudioClip;
class Collider;
class Rigidbody;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class HeavyImpactKnockOut : public Component {
 public:
  float knockoutSpeed = 2;                               // m/s towards somebody from which on it knocks them out
  float knockLaunchSpeed = 1.2f, knockSpeedGain = 0.4f;  // m/s, and a share of its own speed, along its way
  float knockUpSpeed = 3;                                // m/s
  float knockSpinRadPerSec = 9;
  float probePadding = 0.08f;  // m in which it feels them before it touches them
  std::shared_ptr<AudioClip> knockScream;
  float knockScreamVolume = 1;
  std::string forfeitReason{"heavy"};  // one of ForfeitReasons
  FIELDS(knockoutSpeed, knockLaunchSpeed, knockSpeedGain, knockUpSpeed, knockSpinRadPerSec, probePadding, knockScream,
         knockScreamVolume, forfeitReason)

  int KnockOutCount() const { return static_cast<int>(knocked_.size()); }
  float LastKnockSpeed() const { return lastKnockSpeed_; }  // m/s

  bool TryKnockOut(Bola::RagdollBindable* person, Vec3 relativeVelocity, Vec3 point);

  struct Box {
    Vec3 center{}, halfExtents{};
    Quat rotation;
  };
  Box ProbeBox() const;

  static bool ShouldKnockOut(Vec3 relativeVelocity, Vec3 toPerson, float threshold, bool already);
  static Vec3 LaunchVelocity(Vec3 heading, float speed, float baseSpeed, float gain, float up);
  static Vec3 CapsuleHalfExtents(int axis, float radius, float height);

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  bool IsOut(Bola::RagdollBindable& person) const;
  void Strike(const Collider& other, Vec3 point);
  void PassThrough(Bola::RagdollBindable& person);  // until they are out of it
  void RollOn();
  void Probe();

  Ref<Rigidbody> body_;
  Vec3 velocity_{}, spin_{};  // before the last step: those whom it strikes stand firm, and would stop it
  std::vector<Ref<Bola::RagdollBindable>> knocked_;
  PassedPeople passed_;
  float lastKnockSpeed_ = 0;
};

}  // namespace Doduva
