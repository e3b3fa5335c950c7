/*
 * Checks the ragdoll body as a whole: standing on its animation, going dynamic, falling, being
 * thrown, being copied and being built from a wrong rig. A person begins with kinematic parts that
 * copy the animated bones; EnsureDynamicMode hands them to physics, Relax lets the muscles go and
 * Recover brings them back. Tests step the world by hand through Stage and often check their
 * limits after each frame. Those on PeopleOfAllSizes run at three sizes, with many limits scaled
 * to match.
 */
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct BodyTest : testing::Test, Stage {};

// The same person half, as and twice as large.
struct PeopleOfAllSizes : testing::TestWithParam<float>, Stage {
  const float size = GetParam();
  // Members are set in this order, after Stage has laid the floor: the size first, then the person
  // made with it, then what is read off that person. The hips' height is thus taken from the
  // standing figure before a frame has passed.
  ActiveRagdollController& person = AddPerson({}, size);
  Rigidbody& hips = *person.Parts()[0].body;
  const float hipsHeight = person.Parts()[0].animBone->Position().y;
};
INSTANTIATE_TEST_SUITE_P(, PeopleOfAllSizes, testing::Values(1.0f, 0.5f, 2.0f));

TEST_F(BodyTest, StandsExactlyOnItsAnimation) {
  const auto& person = AddPerson({1, 0, 2});
  SceneObject& hand = *person.PhysicsRoot()->Descendant("Left_Hand");
  const Vec3 handAtRest = hand.Position();
  Pass(3, [&] {
    // 150 steps of 0.02 m carry the figure 3 m. The move comes after the frame, so the body lags
    // one step behind, which the limit of 0.021 allows with 1 mm to spare; the extra frame after
    // the loop lets it catch up.
    person.TargetRoot()->SetPosition(person.TargetRoot()->Position() + Vec3(0.02f, 0, 0));  // it walks
    for (const RagdollPart& part : person.Parts()) {
      ASSERT_TRUE(part.body->IsKinematic());
      ASSERT_LT(Distance(part.physBone->Position(), part.animBone->Position()),
                0.021f);  // the step just made is drawn next frame
      ASSERT_LT(Angle(part.physBone->Rotation(), part.animBone->Rotation()), 0.1f);
    }
  });
  World::Frame(Step);
  for (const RagdollPart& part : person.Parts())
    EXPECT_LT(Distance(part.physBone->Position(), part.animBone->Position()), 1e-4f);
  EXPECT_GT(Distance(hand.Position(), handAtRest), 2.5f);
  EXPECT_TRUE(person.IsAnimDrivenPreBind());
  EXPECT_EQ(person.MuscleWeight(), 0);
}

TEST_P(PeopleOfAllSizes, StandCalmlyForAMinute) {
  Pass(0.5f);
  person.EnsureDynamicMode();
  Pass(2, [&] {
    ASSERT_LT(person.AverageJointErrorDeg(), 10);
    ASSERT_LT(WorstStretch(person), 0.03f);
  });
  std::array<int, RagdollPartCount> twitches{};  // steps in which a part turns noticeably
  // 58 seconds are 2900 steps. A part fails once 58 of them, or 2 %, show it turning faster than
  // 0.5 rad/s, about one twitch a second.
  Pass(58, [&] {
    ASSERT_LT(person.AverageJointErrorDeg(), 5);
    ASSERT_LT(WorstStretch(person), 0.01f);
    ASSERT_LT(Distance(hips.Position(), person.Parts()[0].animBone->Position()), 0.03f * size);
    for (const RagdollPart& part : person.Parts())
      twitches[static_cast<std::size_t>(part.id)] += Length(part.body->AngularVelocity()) > 0.5f;
  });
  for (const RagdollPart& part : person.Parts())
    EXPECT_LT(twitches[static_cast<std::size_t>(part.id)], 58) << ToText(part.id) << " trembles";
}

TEST_P(PeopleOfAllSizes, FallWhenLimpAndComeToRest) {
  Pass(0.5f);
  person.EnsureDynamicMode();
  for (const float phase : {0.0f, 0.15f, 0.3f, 0.45f, 0.6f, 0.75f, 0.9f}) {  // from whatever pose
    person.TargetRoot()->Get<Animator>()->Restart(phase);
    Pass(1);
    person.Relax();
    // Falling time grows with the root of the height: 5 s are enough up to size 1, and size 2 gets
    // about 7.1 s.
    Pass(5 * std::max(std::sqrt(size), 1.0f));  // giants fall more slowly
    EXPECT_LT(hips.Position().y, 0.3f * size);
    EXPECT_EQ(person.MuscleWeight(), 0);
    // Filled in the order of Parts but read by id, which works because each part's id is its
    // index, as PartsWeighTheirShareAndGrowWithThePerson checks.
    std::vector<Vec3> places;
    for (const RagdollPart& part : person.Parts()) places.push_back(part.body->Position());
    Pass(0.5f);
    for (const RagdollPart& part : person.Parts())
      EXPECT_LT(Distance(part.body->Position(), places[static_cast<std::size_t>(part.id)]), 0.02f)
          << ToText(part.id) << " from " << phase;

    person.Recover();
    Pass(4);
    EXPECT_GT(hips.Position().y, 0.9f * hipsHeight);  // and stand up again
  }
}

TEST_P(PeopleOfAllSizes, StayWholeWhenThrown) {
  SceneObject& wall = *new SceneObject("Wall");
  wall.SetPosition({0, 2, 6});
  wall.Add<BoxCollider>().SetSize({20, 4, 1});
  Pass(0.5f);
  person.EnsureDynamicMode();
  person.Relax();
  // The length of (0, 4, 9.17) is 10, the speed checked below.
  person.LaunchBody(Vec3(0, 4, 9.17f));
  EXPECT_NEAR(Length(hips.Velocity()), 10, 0.1f);
  // Multiplying by the size turns the relative stretch back into metres, so flight and impact have
  // one absolute limit for each size; the check after the last wait is relative again.
  Pass(1, [&] { ASSERT_LT(WorstStretch(person) * size, 0.06f); });
  EXPECT_GT(hips.Position().z, 3);
  Pass(5, [&] { ASSERT_LT(WorstStretch(person) * size, 0.06f); });
  EXPECT_LT(WorstStretch(person), 0.01f);
  EXPECT_LT(hips.Position().y, 0.4f * size) << "it lies, or sits against the wall";
}

// Throws after which they lie on an arm of their own.
struct PeopleThrown : testing::TestWithParam<int>, Stage {};
INSTANTIATE_TEST_SUITE_P(, PeopleThrown, testing::Values(18, 106, 123, 180, 221, 241, 320, 340));

TEST_P(PeopleThrown, SoonLieStill) {
  auto& person = AddPerson();
  Pass(0.5f);
  person.EnsureDynamicMode();
  person.Relax();
  // Seeded before the first draw, so the parameter picks the throw: 4 m/s up, 3 to 5 sideways in a
  // drawn direction, and a spin of up to 5 rad/s for each part.
  Random::Seed(static_cast<std::uint64_t>(GetParam()));
  person.Nudge(AngleAxis(Random::Range(0.0f, 360.0f), Up) * Vec3(0, 4, Random::Range(3.0f, 5.0f)));
  for (const RagdollPart& part : person.Parts()) part.body->SetAngularVelocity(Random::InUnitSphere() * 5.0f);
  Pass(10);
  Pass(1, [&] { EXPECT_LT(FastestPart(person), 0.1f); });
}

TEST_F(BodyTest, AWrongRigLeavesAStandingFigureAndOneError) {
  for (const char* missing : {"Right_Hand", "Neck"}) {
    SceneObject& wrong = *new SceneObject("Wrong");
    // Kept inactive until the config and both roots are set; added to an active object, the
    // controller would find no wiring and switch itself off, as in the next test.
    wrong.SetActive(false);
    SceneObject &animated = Instantiate(*Assets::Template("People/Skeleton"), &wrong),
                &visible = Instantiate(*Assets::Template("People/Skeleton"), &wrong);
    const float headHeight = visible.Descendant("Head")->Position().y;
    visible.Descendant(missing)->SetName("Something");
    auto& controller = wrong.Add<ActiveRagdollController>();
    controller.config = std::make_shared<ActiveRagdollConfig>();
    controller.targetRoot = &animated;
    controller.physicsRoot = &visible;
    int errors = 0;
    // Counts over 50 frames, so an error repeated each frame would fail. The listener refers to
    // errors, which lives for one round, and must be taken off before that ends.
    const int listener = Log::Listen([&](const Log::Line& line) { errors += line.level >= Log::Level::Error; });
    wrong.SetActive(true);
    Pass(1);
    Log::StopListening(listener);
    EXPECT_EQ(errors, 1) << missing;
    EXPECT_TRUE(controller.Parts().empty());
    EXPECT_TRUE(visible.AllInChildren<Rigidbody>().empty());
    EXPECT_NEAR(visible.Descendant("Head")->Position().y, headHeight, 1e-4f);
    EXPECT_FALSE(controller.TryEnterAnimDrivenMode());
    controller.EnsureDynamicMode();
    controller.LaunchBody(Up);
  }
}

TEST_F(BodyTest, WithoutWiringItSwitchesItselfOff) {
  EXPECT_FALSE((new SceneObject("Nobody"))->Add<ActiveRagdollController>().IsEnabled());
}

// Frames and physics steps need not keep pace.
TEST_F(BodyTest, ABindLeavesItPartOfItsSpeed) {
  struct Case {
    float speed, frame, left;
  };
  // A person that goes dynamic while walking keeps 40 % of the speed, up to 2: 2.4 gives 0.96, and
  // 6 gives 2 rather than 2.4. The frame rate must not matter, hence three of them at 2.4 m/s.
  for (const Case& run : {Case{2.4f, 1 / 60.0f, 0.96f},
                          {2.4f, 1 / 30.0f, 0.96f},
                          {2.4f, 1 / 144.0f, 0.96f},
                          {6, 1 / 60.0f, 2},
                          {0, 1 / 60.0f, 0}}) {
    auto& person = AddPerson();
    for (int i = 0; i < 50; ++i) {
      person.TargetRoot()->SetPosition(person.TargetRoot()->Position() + Forward * (run.speed * run.frame));
      World::Frame(run.frame);
    }
    person.EnsureDynamicMode();
    for (const RagdollPart& part : person.Parts())
      EXPECT_NEAR(part.body->Velocity().z, run.left, 0.05f) << run.speed << " m/s at " << run.frame;
    Destroy(&person.Owner());
    World::Frame(Step);
  }
  EXPECT_EQ(Length(AddPerson().Parts()[0].body->Velocity()), 0);
}

TEST_F(BodyTest, PartsWeighTheirShareAndGrowWithThePerson) {
  // In the order of the part ids; together they make 60 at size 1.
  const float masses[] = {9, 16.8f, 4.98f, 1.8f, 1.5f, 1.8f, 1.5f, 6.9f, 3, 6.9f, 3, 1.41f, 1.41f};
  for (const float size : {1.0f, 2.0f}) {
    const auto& person = AddPerson({size * 3, 0, 0}, size);
    for (std::size_t i = 0; i < 13; ++i) {
      const Rigidbody& body = *person.Parts()[i].body;
      EXPECT_EQ(static_cast<std::size_t>(person.Parts()[i].id), i);
      // Mass grows with the cube of the size and inertia, being mass times length squared, with
      // its fifth power: the hips weigh 9 at size 1 and 72 at size 2, where the inertia floor is
      // 32 times as high.
      EXPECT_NEAR(body.Mass(), masses[i] * size * size * size, 0.01f * size * size * size);
      EXPECT_GE(body.Inertia().x,
                person.Config()->InertiaFloorFor(person.Parts()[i].group) * std::pow(size, 5.0f) * 0.999f);
      EXPECT_NEAR(body.MaxAngularSpeed(), 30 / std::sqrt(size), 1e-3f);
      EXPECT_NEAR(body.MaxPushOutSpeed(), 5 * std::sqrt(size), 1e-3f);
    }
    const RagdollPart& head = person.Parts()[2];
    EXPECT_LT(Distance(head.physBone->PointToWorld(head.joint->Anchor()),
                       person.PhysicsRoot()->Descendant("Neck")->Position()),
              1e-4f);
  }
}

TEST_F(BodyTest, BonesLieInTheRagdollLayerOrInThePersonsOwn) {
  EXPECT_EQ(AddPerson().Parts()[5].physBone->Layer(), Layers::Named("Ragdoll"));
  // A layer set on the person itself must win over the Ragdoll layer that the bones get otherwise.
  const Ref<SceneObject> stored =
      Assets::TemplateFromText(R"({ "template": "People/Mannequin", "layer": "IgnoreQueries" })", "Ghost");
  EXPECT_EQ(Instantiate(*stored).Get<ActiveRagdollController>()->Parts()[5].physBone->Layer(), Layers::IgnoreQueries);
}

// All that people ever do, felt by the joints of the physical twin.
TEST_F(BodyTest, ElbowsAndKneesOfEveryClipLieInsideTheirLimits) {
  auto& person = AddPerson();
  Animator& animator = *person.TargetRoot()->Get<Animator>();
  float furthestBend = 0;
  for (const auto& clip : Assets::LoadAll<Clip>("Clips")) {
    auto controller = std::make_shared<AnimatorController>();
    // A controller with one state plays this clip alone. The person is never made dynamic, so
    // joint.Angles tells the animated pose and not what muscles and limits make of it.
    controller->states = {{.name = "Only", .clip = clip}};
    animator.SetController(controller);
    animator.Restart();
    std::map<RagdollPartId, std::string> faults;  // the last one of each joint
    Pass(clip->length, [&] {
      for (const auto id : {RagdollPartId::LeftLowerArm, RagdollPartId::RightLowerArm, RagdollPartId::LeftLowerLeg,
                            RagdollPartId::RightLowerLeg}) {
        const ConfigurableJoint& joint = *person.Part(id)->joint;
        const Vec3 angles = joint.Angles();  // bend, twist, sideways
        constexpr float Rounding = 0.5f;
        if (angles.x < joint.lowAngularX - Rounding || angles.x > joint.highAngularX + Rounding ||
            std::abs(angles.y) > joint.angularYLimit + Rounding || std::abs(angles.z) > joint.angularZLimit + Rounding)
          faults[id] = fmt::format("{:.2f} s: {}", animator.NormalizedTime() * clip->length, ToText(angles));
        furthestBend = std::max(furthestBend, angles.x);
      }
    });
    for (const auto& [id, fault] : faults) ADD_FAILURE() << clip->path << ", " << ToText(id) << " at " << fault;
  }
  EXPECT_GT(furthestBend, 10);  // they bend at all, and the right way
}

TEST_F(BodyTest, ACopyOfALivingPersonLivesToo) {
  auto& person = AddPerson();
  Pass(0.5f);
  person.EnsureDynamicMode();
  Pass(1);
  // Taken from a dynamic person, the copy must be dynamic at once and have parts of its own. 13
  // colliders at the end mean that copied ones were not left beside newly built ones.
  SceneObject& copy = Instantiate(person.Owner(), Vec3(3, 0, 0), Quat());
  auto& twin = *copy.Get<ActiveRagdollController>();
  ASSERT_EQ(twin.Parts().size(), 13u);
  EXPECT_FALSE(twin.IsAnimDrivenPreBind());
  Pass(3);
  for (const auto* one : {&person, &twin}) {
    EXPECT_LT(one->AverageJointErrorDeg(), 5);
    EXPECT_NEAR(one->Parts()[0].body->Position().y, one->Parts()[0].animBone->Position().y, 0.03f);
  }
  EXPECT_EQ(twin.PhysicsRoot()->AllInChildren<Collider>().size(), 13u);
}

TEST_F(BodyTest, FindsTheEndsOfAPerson) {
  SceneObject& skeleton = Instantiate(*Assets::Template("People/Skeleton"));
  EXPECT_TRUE(ActiveRagdollBuilder::TryResolveKeyBones(&skeleton));
  skeleton.Descendant("Right_Foot")->SetName("Hoof");
  // One missing bone makes the result false as a whole, yet the bones that were found stay filled
  // in.
  const auto bones = ActiveRagdollBuilder::TryResolveKeyBones(&skeleton);
  EXPECT_FALSE(bones);
  EXPECT_TRUE(bones.hips && bones.head && bones.leftFoot && !bones.rightFoot);
  EXPECT_FALSE(ActiveRagdollBuilder::TryResolveKeyBones(nullptr));
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
