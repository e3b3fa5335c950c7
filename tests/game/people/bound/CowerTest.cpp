// People whom the rope catches while they are curled up with fear, or dance.
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

struct CowerTest : BodyStage {
  CowerTest() { (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({0, 1.5f, 12}); }

  // The large stop distance lets the person count as arrived where it stands, so it holds the pose
  // instead of walking. Half a second lets the body settle into it.
  RagdollBindable& AddPosing(int pose) {
    SceneObject& object = Instantiate(*Assets::Template("People/Jogger"), Zero, Quat());
    auto& walker = *object.Get<ActiveRagdoll::RagdollWalker>();
    walker.stopDistance = 99;
    walker.arrivalPoseIndex = pose;
    walker.ApplyArrivalPose(true);
    Pass(0.5f);
    return *object.Get<RagdollBindable>();
  }
  RagdollBindable& AddCrouching() { return AddPosing(12); }
  RagdollBindable& AddLying() {
    return AddPosed({{"Spine", 25},
                     {"Left_Upper_Leg", 105},
                     {"Right_Upper_Leg", 95},
                     {"Left_Lower_Leg", 118},
                     {"Right_Lower_Leg", 110}},
                    Euler(0, 90, -90));
  }
  // Degrees between trunk and thighs.
  static float FoldOf(const RagdollBindable& person) {
    // The angle at the hips between the lines to head and knees: near 180 for someone upright,
    // small for someone curled up.
    const auto [feet, knees, hips, chest, head] = *person.shape.BodyNodes();
    return Angle(head - hips, knees - hips);
  }
  // Degrees between a bone and the animation that it follows.
  static float AstrayOf(const RagdollBindable& person, const char* bone) {
    return Angle(person.controller->PhysicsRoot()->Descendant(bone)->Rotation(),
                 person.controller->TargetRoot()->Descendant(bone)->Rotation());
  }
};

// Ten cases, two poses with five ropes. A body that straightens or folds further once bound would
// change its angle at the hips by more than 12 degrees.
TEST_F(CowerTest, StaysCurledUpWhereverTheRopeHoldsIt) {
  struct Rope {
    const char* where;
    float low, high;
  };
  for (const bool lies : {false, true})
    for (const Rope& rope : {Rope{"shins", 0.05f, 0.3f},
                             {"hips", 0.3f, 0.6f},
                             {"chest", 0.6f, 0.85f},
                             {"head", 0.9f, 1.2f},
                             {"over head and legs", 0, 0}}) {
      SCOPED_TRACE(fmt::format("{}, {}", lies ? "lying" : "crouching", rope.where));
      RagdollBindable& person = lies ? AddLying() : AddCrouching();
      const float caught = FoldOf(person);
      // Zero heights mark the rope over head and legs, which has no coils to wind and is announced
      // by PrepareVerticalLoopBound before the bind.
      if (rope.high > 0) {
        Bind(person, rope.low, rope.high);
      } else {
        person.OnBindStarted({}, {0, 0, -6});
        person.PrepareVerticalLoopBound(true, true);
        EndBind(person, 0);
      }
      // The waits add up, so the fold is measured 0.3, 1 and 3 seconds after the bind.
      for (const float seconds : {0.3f, 0.7f, 2.0f}) {
        Pass(seconds);
        EXPECT_NEAR(FoldOf(person), caught, 12);
      }
      const Vec3 place = person.ClusterCenterOfMass();
      const Rigidbody &head = *Part(person, PartId::Head).body, &trunk = *Part(person, PartId::Torso).body;
      float shivers = 0;  // rad/s
      // The trunk's spin is taken off, so rolling as a whole doesn't pass for shivering. The
      // strongest moment of the 8 seconds counts.
      Pass(8, [&] { shivers = std::max(shivers, Length(head.AngularVelocity() - trunk.AngularVelocity())); });
      EXPECT_GT(shivers, 0.5f);
      EXPECT_LT(Distance(person.ClusterCenterOfMass(), place), 0.1f);
      // The next person appears at the same spot, so this one has to go first.
      DestroyNow(&person.Owner());
    }
}

TEST_F(CowerTest, BowsNoDeeperWhileTheRopeWinds) {
  RagdollBindable& person = AddCrouching();
  // Winds without ending the bind, so the bones are compared with the animation while the person
  // is still only partly held.
  Wind(person, 0.6f, 0.85f);
  for (const char* bone : {"Ribcage", "Head"}) EXPECT_LT(AstrayOf(person, bone), 12) << bone;
}

TEST_F(CowerTest, WhoDancedLiesStill) {
  for (const int pose : {3, 5, 24}) {
    SCOPED_TRACE(pose);
    RagdollBindable& person = AddPosing(pose);
    Bind(person, 0.9f, 1.2f);
    // Three seconds to fall and settle; only drifting after that counts.
    Pass(3);
    const Vec3 place = person.ClusterCenterOfMass();
    Pass(10);
    EXPECT_LT(Distance(person.ClusterCenterOfMass(), place), 0.12f);
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
