// People who are run over, knocked over or struck: how they fall, scream and drop out of play.
//
// People are found by any collider of theirs. Whatever isn't there makes an operation do nothing and answer false, null
// or zero.
#pragma once

#include <memory>
#include <string_view>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Engine {
class AudioClip;
class Collider;
class Component;
class Rigidbody;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
enum class RagdollPartId : int;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class KnockDown {
 public:
  using Person = Bola::RagdollBindable;
  using PartId = ActiveRagdoll::RagdollPartId;
  using Clip = std::shared_ptr<AudioClip>;

  static Person* EnemyOf(const Collider* collider);
  static Rigidbody* PartBodyOf(const Person* person, PartId id);
  static Rigidbody* HipsOf(const Person* person);
  static Rigidbody* HeadOf(const Person* person);

  // ---- Velocities are m/s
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
  static void Terrify(Person* person, const Clip& scream, float screamVolume);
  static bool IsTilted(Vec3 hips, Vec3 head, float upDot);  // leans further than that cosine
};

}  // namespace Doduva
