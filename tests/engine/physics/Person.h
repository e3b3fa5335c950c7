// A person of thirteen bodies on nested bones, with muscles that hold the pose it was built in.
#pragma once

#include <array>
#include <cmath>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

// Builds a jointed figure from a table and drives it. Build walks PersonParts in order and gives
// each row a bone under its parent's bone, a body and a collider; a second pass links all but the
// hips to their parents with joints and records their rest rotations. Pull then pushes the bodies
// toward those rotations for one physics step, so it has to be called again in the next. One index
// ties it together: it picks a part's row, bone, body, joint and rest.
struct PersonPart {
  const char* name;
  int parent;
  Vec3 origin;                   // m, of a person standing at the origin
  Vec3 along;                    // where the bone points: its local −x
  float mass;                    // kg
  Vec3 centre, size;             // of a box; a capsule along x has its radius in size.y, a sphere in size.x alone
  float low, high, twist, side;  // degrees, about the bone's z, x and y
  float stiffness, damping, strongest;  // of the muscle: 1/s², 1/s, rad/s²
  float leastInertia;                   // kg·m²
};

// Limbs of the right side; the left one's lie mirrored.
namespace Limbs {
inline constexpr Vec3 Down{0, -1, 0};
inline constexpr PersonPart UpperArm{
    "", 1, {0.2f, 1.48f, 0}, Down, 1.8f, {-0.14f, 0, 0}, {0.28f, 0.036f, 0}, -80, 130, 60, 70, 250, 20, 1200, 0.05f};
inline constexpr PersonPart LowerArm{
    "", 5, {0.2f, 1.2f, 0}, Down, 1.5f, {-0.16f, 0, 0}, {0.32f, 0.033f, 0}, -5, 140, 10, 10, 250, 20, 1200, 0.05f};
inline constexpr PersonPart UpperLeg{
    "", 0, {0.1f, 0.9f, 0}, Down, 6.9f, {-0.21f, 0, 0}, {0.42f, 0.055f, 0}, -25, 110, 25, 45, 450, 40, 2000, 0.3f};
inline constexpr PersonPart LowerLeg{
    "", 9, {0.1f, 0.48f, 0}, Down, 3, {-0.2f, 0, 0}, {0.4f, 0.052f, 0}, -5, 140, 8, 8, 450, 40, 2000, 0.3f};
inline constexpr PersonPart Foot{"",
                                 10,
                                 {0.1f, 0.06f, 0},
                                 {0, 0, 1},
                                 1.41f,
                                 {-0.07f, -0.015f, 0},
                                 {0.16f, 0.05f, 0.06f},
                                 -35,
                                 25,
                                 10,
                                 15,
                                 150,
                                 12,
                                 600,
                                 0.05f};

constexpr PersonPart Right(const char* name, PersonPart limb) { return limb.name = name, limb; }
// Mirroring origin.x is enough, because the limbs point square to Right and their centres have z =
// 0, so both sides share one rotation. The parent has to be passed in, since a lower limb's own
// number names a row of the right side.
constexpr PersonPart Left(const char* name, PersonPart limb, int parent) {
  limb.name = name;
  limb.parent = parent;
  limb.origin.x = -limb.origin.x;
  return limb;
}
}  // namespace Limbs

// Parents stand before their children, as Build looks them up while it goes. Moving a row changes
// the parent numbers here and in Limbs, and the 3 and 5 in Build. The masses add up to 60 kg, a
// number that Pull repeats.
inline constexpr std::array<PersonPart, 13> PersonParts{{
    {"Hips", -1, {0, 0.95f, 0}, Up, 9, {-0.02f, 0.015f, 0}, {0.13f, 0.12f, 0.26f}, 0, 0, 0, 0, 600, 50, 2500, 2},
    {"Spine", 0, {0, 1.02f, 0}, Up, 16.8f, {-0.26f, 0, 0}, {0.54f, 0.15f, 0.3f}, -25, 35, 20, 20, 400, 40, 1500, 2.5f},
    {"Head", 1, {0, 1.58f, 0}, Up, 4.98f, {-0.13f, 0, 0}, {0.12f, 0, 0}, -40, 30, 40, 25, 250, 25, 1000, 0.3f},
    Limbs::Left("LeftUpperArm", Limbs::UpperArm, 1),
    Limbs::Left("LeftLowerArm", Limbs::LowerArm, 3),
    Limbs::Right("RightUpperArm", Limbs::UpperArm),
    Limbs::Right("RightLowerArm", Limbs::LowerArm),
    Limbs::Left("LeftUpperLeg", Limbs::UpperLeg, 0),
    Limbs::Left("LeftLowerLeg", Limbs::LowerLeg, 7),
    Limbs::Right("RightUpperLeg", Limbs::UpperLeg),
    Limbs::Right("RightLowerLeg", Limbs::LowerLeg),
    Limbs::Left("LeftFoot", Limbs::Foot, 8),
    Limbs::Right("RightFoot", Limbs::Foot),
}};

inline Quat BoneRotation(const PersonPart& part) {  // −x along the bone, z to the right
  // Needs a unit vector square to Right, or the three columns make no rotation. For Up, x points
  // down, y back and z right.
  const Vec3 x = -part.along, y = Cross(Right, x);
  return glm::normalize(glm::quat_cast(glm::mat3(x, y, Right)));
}

struct Person {
  SceneObject* root = nullptr;
  std::array<SceneObject*, 13> bones{};
  std::array<Rigidbody*, 13> bodies{};
  std::array<ConfigurableJoint*, 13> joints{};
  std::array<Quat, 13> rest{};  // relative to the parent part
  float strength = 1;           // of the muscles; 0: limp
  float held = 1;               // how firmly the hips are kept in place
  // World position taken in Build. It does not follow the root, so hips carried elsewhere are
  // pulled back here while held is above 0.
  Vec3 hipsAt{};

  static Person Build(Vec3 at) {
    Person person;
    person.root = new SceneObject("Person");
    person.root->SetPosition(at);
    person.hipsAt = at + PersonParts[0].origin;
    for (std::size_t i = 0; i < 13; ++i) {
      const PersonPart& part = PersonParts[i];
      const bool top = part.parent < 0;
      auto& bone = *(person.bones[i] = new SceneObject(
                         part.name, top ? person.root : person.bones[static_cast<std::size_t>(part.parent)]));
      bone.SetPose(at + part.origin, BoneRotation(part));
      auto& body = *(person.bodies[i] = &bone.Add<Rigidbody>());
      body.SetMass(part.mass);
      body.SetMaxAngularSpeed(30);
      body.SetMaxPushOutSpeed(5);
      body.SetAngularDamping(1);
      body.SetSolverIterations(10);
      AddCollider(bone, part);
      body.SetInertia(glm::max(body.Inertia(), Vec3(part.leastInertia)));
    }
    for (std::size_t i = 1; i < 13; ++i) {
      const PersonPart& part = PersonParts[i];
      const auto parent = static_cast<std::size_t>(part.parent);
      // The child's turn as its parent sees it, so parent * rest gives the child's rotation again
      // in Pull. It is no turn for the spine on the hips, and half a turn about z for an upper
      // leg, which points the other way.
      person.rest[i] = Inverse(person.bones[parent]->Rotation()) * person.bones[i]->Rotation();
      auto& joint = *(person.joints[i] = &person.bones[i]->Add<ConfigurableJoint>());
      joint.axis = Forward;
      joint.secondaryAxis = Right;
      joint.linearX = joint.linearY = joint.linearZ = JointMotion::Locked;
      joint.angularX = joint.angularY = joint.angularZ = JointMotion::Limited;
      joint.lowAngularX = part.low;
      joint.highAngularX = part.high;
      joint.angularYLimit = part.twist;
      joint.angularZLimit = part.side;
      joint.projectionDistance = 0.05f;
      joint.projectionAngle = 60;
      joint.SetConnected(person.bodies[parent]);
    }
    // At rest the arm's inner side is at 0.2 − 0.036 = 0.164 m and the chest's box ends at 0.15,
    // so a small swing inward would already make them collide.
    for (const std::size_t arm : {3u, 5u})
      Physics::IgnorePair(*person.bones[arm]->Get<Collider>(), *person.bones[1]->Get<Collider>());
    return person;
  }

  static void AddCollider(SceneObject& bone, const PersonPart& part) {
    if (part.size.z > 0) {
      auto& box = bone.Add<BoxCollider>();
      box.SetCenter(part.centre);
      box.SetSize(part.size);
    } else if (part.size.y > 0) {
      auto& capsule = bone.Add<CapsuleCollider>();
      capsule.SetAxis(0);
      capsule.SetCenter(part.centre);
      capsule.SetHeight(part.size.x);
      capsule.SetRadius(part.size.y);
    } else {
      auto& sphere = bone.Add<SphereCollider>();
      sphere.SetCenter(part.centre);
      sphere.SetRadius(part.size.x);
    }
  }

  // Turns every part toward its rest relative to its parent, as strongly as a muscle may.
  void Pull() const {
    if (strength > 0)
      for (std::size_t i = 0; i < 13; ++i) {
        const PersonPart& part = PersonParts[i];
        // The hips aim at their upright rotation in the world, the others at their rest as carried
        // by the parent's present rotation.
        const Quat target =
            part.parent < 0 ? BoneRotation(part) : bodies[static_cast<std::size_t>(part.parent)]->Rotation() * rest[i];
        Quat turn = target * Inverse(bodies[i]->Rotation());
        // Both signs are the same rotation, but a negative w goes the long way round: 350° becomes
        // 10° the other way.
        if (turn.w < 0) turn = -turn;
        // This is 2·sin(angle / 2) along the axis, close to the angle in radians: 0.1743 for 10°,
        // which is 0.1745.
        const Vec3 error = Vec3(turn.x, turn.y, turn.z) * 2.0f;
        const Vec3 push = error * part.stiffness - bodies[i]->AngularVelocity() * part.damping;
        // Strength multiplies after the clamp, so it lowers the ceiling too: at 0.5 an upper arm
        // gets at most 600 rad/s².
        bodies[i]->AddTorque(ClampLength(push, part.strongest) * strength, Push::Acceleration);
      }
    if (held > 0) {
      // A critically damped spring, as 20 = 2·√100, limited to 50 m/s². Times the 60 kg of all
      // parts, that is up to 3000 N on the hips alone, which pass it on through the joints.
      const Vec3 push = (hipsAt - bodies[0]->Position()) * 100.0f - bodies[0]->Velocity() * 20.0f;
      bodies[0]->AddForce(ClampLength(push, 50) * 60.0f * held);
    }
  }

  // Compares each part's origin with the anchor that its parent carries. It starts at 1, because
  // joints[0] stays null.
  float Stretch() const {  // m, of the joint that is furthest apart
    float most = 0;
    for (std::size_t i = 1; i < 13; ++i) {
      const Rigidbody &own = *bodies[i], &other = *joints[i]->Connected();
      most =
          std::max(most, Distance(own.Position(), other.Position() + other.Rotation() * joints[i]->ConnectedAnchor()));
    }
    return most;
  }
};

}  // namespace Engine
