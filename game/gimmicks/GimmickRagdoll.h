// How gimmicks throw people, let them ride in a pose, and find out how near they are.
//
// Whoever isn't there makes an operation do nothing and answer false, null or zero.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class GimmickRagdoll {
 public:
  using Person = Bola::RagdollBindable;

  // Limp through the air, pitching over along the way, past all feeling. m/s and degrees/s; somebody bound goes on
  // being bound.
  static bool Launch(Person* person, Vec3 velocity, float tumbleDegPerSecond);
  static Rigidbody* HipsOf(const Person* person);
  static Vec3 BodyPoint(const Person* person);  // the hips
  static bool IsWithin(const Person* person, Vec3 point, float radius);  // any part of the body, m

  static bool ApplyPose(Person* person, int poseIndex);  // of its walker's; feelings wait until it is cleared
  static void ClearPose(Person* person);

  static Person* OwnerOf(const Rigidbody* body);

  static float DistanceToSegment(Vec3 p, Vec3 a, Vec3 b);
  static float DistanceSegmentToSegment(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1);  // measured at 13 points of the first
};

}  // namespace Doduva
