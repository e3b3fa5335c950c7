// How gimmicks find people, throw them, let them fall and let them ride in a pose. What becomes of somebody who is
// bound, frozen, asleep or on fire is settled here: a gimmick says only whom it throws, and how fast.
//
// Whoever isn't there makes an operation do nothing and answer false, null or zero.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

struct Spares {  // whom a throw passes over
  bool bound = true, sleepers = false;
};

class GimmickRagdoll {
 public:
  using Person = Bola::RagdollBindable;

  // What became of somebody. Only PassedOver is false.
  enum Outcome { PassedOver, Alone, InRope, InBundle, InIce };

  // Thrown, run over, blown up: limp through the air, pitching over along the way, never to stand again. m/s and
  // degrees/s.
  static Outcome Launch(Person* person, Vec3 velocity, float tumbleDegPerSecond, Spares spares = {});
  // Blown out of the rope that has bound him, once his bundle has let go of him. Only ice needs to be told the flight
  // that he is on already.
  static Outcome BlowOutOfRope(Person* person, Vec3 velocity, Vec3 flight = {});
  // Has lost what he stands, sits or hangs on.
  static Outcome Drop(Person* person);

  // ---- Everybody of whom some part lies in there, each once, the oldest first. Metres.
  static std::vector<Person*> WithinBall(Vec3 centre, float radius);
  static std::vector<Person*> WithinBox(Vec3 centre, Vec3 halfSize, Quat rotation = {});
  static std::vector<Person*> WithinCapsule(Vec3 a, Vec3 b, float radius);

  static Rigidbody* HipsOf(const Person* person);
  static Vec3 BodyPoint(const Person* person);                           // the hips
  static bool IsWithin(const Person* person, Vec3 point, float radius);  // any part of the body, m
  // He has come to rest, and won't get up by himself, as whoever only slips does. Nobody holds him.
  static bool LiesForGood(const Person* person);

  static bool ApplyPose(Person* person, int poseIndex);  // of its walker's; feelings wait until it is cleared
  static void ClearPose(Person* person);

  static Person* OwnerOf(const Rigidbody* body);  // his ice is he

  static float DistanceToSegment(Vec3 p, Vec3 a, Vec3 b);
  static float DistanceSegmentToSegment(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1);  // measured at 13 points of the first
};

}  // namespace Doduva
