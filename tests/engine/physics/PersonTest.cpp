// The main load: people of thirteen bodies on nested bones.
#include "tests/engine/physics/Person.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

// Puts people into the test world and checks that they stand, fall, hit things, ride and repeat
// without coming apart. Stand builds one and has its Pull run in every step; many tests then set
// strength and held to 0 to leave a limp body to gravity, joints and contacts. Time passes by
// Steps or by World::Frame, and the bodies are compared with numbers worked out by hand or with a
// second run. Tests that build the scene several times reset the world and clear people_ together
// first, since a Person holds plain pointers into it.
class PersonTest : public Stage {
 protected:
  // The callback keeps a reference to the person, so each one lives in its own allocation: when
  // people_ grows, the pointers move but the people stay where they are.
  Person& Stand(Vec3 at) {
    people_.push_back(std::make_unique<Person>(Person::Build(at)));
    Person& person = *people_.back();
    When(*person.root).step = [&person] { person.Pull(); };
    return person;
  }
  // Adds turning to speed as if felt 0.1 m from the axis, so 1 rad/s counts as 0.1 m/s and one
  // limit covers both.
  static float Fastest(const Person& person) {
    float most = 0;
    for (const Rigidbody* body : person.bodies)
      most = std::max(most, Length(body->Velocity()) + 0.1f * Length(body->AngularVelocity()));
    return most;
  }
  std::vector<std::unique_ptr<Person>> people_;
};

TEST_F(PersonTest, StandsCalmlyOnStrongMuscles) {
  Floor();
  Person& person = Stand({});
  Steps(50);
  for (int i = 0; i < 200; ++i) {
    Steps(1);
    ASSERT_LT(Fastest(person), 0.05f);
  }
  EXPECT_NEAR(person.bodies[2]->Position().y, PersonParts[2].origin.y, 0.05f);
  EXPECT_LT(person.Stretch(), 0.005f);
  // Frames are as long as the steps here, so the muscles have to stay calm at a quarter, the whole
  // and half of the usual 0.02 s.
  for (const float length : {0.005f, 0.02f, 0.01f}) {  // slow motion and back
    Time::SetStep(length);
    for (int i = 0; i < 100; ++i) {
      World::Frame(length);
      ASSERT_LT(Fastest(person), 0.1f);
    }
  }
}

TEST_F(PersonTest, FallsLimplyStaysTogetherAndComesToRest) {
  Floor();
  for (const Vec3 thrown : {Zero, Vec3(6, 5, 2), Vec3(-9, 2, 0)}) {
    Person& person = Stand({});
    person.strength = person.held = 0;
    // All parts get the same velocity, so the throw itself does not pull at the joints; the
    // spine's spin does.
    for (Rigidbody* body : person.bodies) body->SetVelocity(thrown);
    person.bodies[1]->SetAngularVelocity({1, 2, 0.5f});
    for (int i = 0; i < 200; ++i) {
      Steps(1);
      ASSERT_LT(person.Stretch(), 0.03f) << i;
      ASSERT_LT(Fastest(person), 25) << i;
      ASSERT_GT(person.bodies[0]->Position().y, 0) << i;
    }
    Steps(800);
    EXPECT_FALSE(person.bodies[0]->IsAwake());
    EXPECT_LT(person.bodies[2]->Position().y, 0.8f);
    // The next person is built in the same place and would otherwise start inside this one.
    person.root->SetActive(false);
  }
}

TEST_F(PersonTest, LandsOnTheGroundAndNotInIt) {
  Floor();
  Person& person = Stand({0, 1, 0});
  // Otherwise the hips would be held in the air at 1.95 m. The muscles still work, so the person
  // lands on stiff legs at about 4.5 m/s, or 9 cm in a step, more than the 5 cm that a foot is
  // thick.
  person.held = 0;
  for (int i = 0; i < 100; ++i) {
    Steps(1);
    for (const std::size_t foot : {11u, 12u})
      ASSERT_GT(person.bones[foot]->Get<Collider>()->WorldBounds().Min().y, -0.035f) << i;
  }
}

TEST_F(PersonTest, NobodyHangsInAWallOrABoard) {
  // Thin against the speeds: at 16 m/s a part travels 0.32 m in a step, three times this
  // thickness.
  constexpr float Thick = 0.1f;
  for (int seed = 1; seed <= 20; ++seed) {
    World::Reset();
    people_.clear();
    Random::Seed(seed);
    const bool falls = seed % 2 == 0;
    Floor();
    // Places the near face of the wall at x = 1.5 and the top of the board at y = 1; the limits
    // below allow 3 cm beyond each.
    Box({1.5f + Thick / 2, 2, 0}, {Thick, 4, 8});
    Box({-20, 1 - Thick / 2, 0}, {3, Thick, 3});
    Person& person = Stand(falls ? Vec3(-20, 3, 0) : Vec3(0, 0.2f, 0));
    person.strength = person.held = 0;
    const Vec3 velocity = falls ? Vec3(0, -6, 0) : Vec3(Random::Range(8.0f, 16.0f), 2, 0),
               spin = Random::InUnitSphere() * 6.0f;
    for (Rigidbody* body : person.bodies) {
      // Velocity plus spin × distance from the hips moves all parts as one rigid whole, so the
      // joints start without strain.
      body->SetVelocity(velocity + Cross(spin, body->WorldCenterOfMass() - person.hipsAt));
      body->SetAngularVelocity(spin);
    }
    Steps(100);
    for (const Rigidbody* body : person.bodies) {
      const Bounds bounds = body->Owner().Get<Collider>()->WorldBounds();
      // Parts that slid over the edge may hang beside the board, and those lying on the floor
      // below it have their centre under 0.5 m; neither says anything about sinking in.
      const bool overBoard = std::abs(bounds.center.x + 20) < 1.5f && std::abs(bounds.center.z) < 1.5f;
      if (!falls) {
        EXPECT_LT(bounds.Max().x, 1.53f) << seed;
      } else if (overBoard && bounds.center.y > 0.5f) {
        EXPECT_GT(bounds.Min().y, 0.97f) << seed;
      }
    }
  }
}

TEST_F(PersonTest, JointLimitsHoldAThrownPerson) {
  // There is no floor, so the limits alone have to stop the left lower arm and the right lower
  // leg, which are thrown while the other parts start at rest.
  Person& person = Stand({});
  person.strength = person.held = 0;
  person.bodies[4]->SetVelocity({8, 3, 8});
  person.bodies[10]->SetVelocity({-8, 0, 5});
  for (int i = 0; i < 150; ++i) {
    Steps(1);
    for (std::size_t j = 1; j < 13; ++j) {
      const Vec3 angles = person.joints[j]->Angles();
      ASSERT_LT(angles.x, PersonParts[j].high + 20) << PersonParts[j].name;
      ASSERT_GT(angles.x, PersonParts[j].low - 20) << PersonParts[j].name;
    }
  }
}

// What a controller does after every frame: bones between the bodies take another pose, the bodies' own get theirs
// back.
TEST_F(PersonTest, BonesBetweenBodiesMayBePosedInEveryPicture) {
  const auto run = [this](bool posed) {
    World::Reset();
    people_.clear();
    Floor();
    Person& person = Stand({});
    auto& chest = *new SceneObject("Chest", person.bones[1]);
    person.bones[2]->SetParent(&chest);
    When(chest).late = [&] {
      if (!posed) return;
      // Saved before the chest turns, since the turn carries the head's bone along.
      const Pose head{person.bones[2]->Position(), person.bones[2]->Rotation()};
      chest.SetLocalRotation(AngleAxis(std::sin(Time::Now() * 9) * 20, {1, 1, 0}));
      person.bones[2]->SetPose(head.position, head.rotation);
    };
    for (int i = 0; i < 100; ++i) World::Frame(0.017f);
    return person.bodies[2]->Position();
  };
  const Vec3 still = run(false), posed = run(true);
  ExpectNear(posed, still, 1e-5f);
}

TEST_F(PersonTest, GoesWithItsAnimationUntilItTurnsDynamic) {
  Floor();
  Person& person = Stand({0, 2, 0});
  for (Rigidbody* body : person.bodies) body->SetKinematic(true);
  auto& script = When(*person.root);
  script.step = [&] { person.root->SetPosition(person.root->Position() + Vec3(2 * Step, 0, 0)); };
  Steps(50);
  for (std::size_t i = 0; i < 13; ++i)
    ExpectNear(person.bodies[i]->Position(), Vec3(2, 2, 0) + PersonParts[i].origin, 0.05f);
  script.step = nullptr;
  person.root->Get<Script>()->step = nullptr;
  // Velocity comes after the switch, because a body that turns dynamic starts at rest.
  for (Rigidbody* body : person.bodies) {
    body->SetKinematic(false);
    body->SetVelocity({2, 0, 0});
  }
  Steps(10);
  // Ten steps of 0.02 s at 2 m/s add 0.4 m. Speed grows before position in a step, so the fall is
  // 9.81·0.02²·(1 + … + 10) = 0.216 m, which is 0.5·9.81·0.2·0.22.
  for (std::size_t i = 0; i < 13; ++i)
    ExpectNear(person.bodies[i]->Position(), Vec3(2.4f, 2 - 0.5f * 9.81f * 0.2f * 0.22f, 0) + PersonParts[i].origin,
               0.05f);
  EXPECT_LT(person.Stretch(), 0.01f);
}

// Moved by the game on a lift, by the simulation on a seesaw, and posed anew in every picture by its animation.
TEST_F(PersonTest, RidesOnWhateverCarriesItWithoutDrifting) {
  Floor();
  auto& lift = Crate({-5, 1, 0}, {2, 0.2f, 2});
  lift.SetKinematic(true);
  When(lift.Owner()).step = [&] { lift.MoveTo(lift.Position() + Vec3(Step, 0.5f * Step, 0)); };
  auto& seesaw = Crate({5, 1, 0}, {4, 0.2f, 1});
  seesaw.SetMass(30);
  auto& hinge = seesaw.Owner().Add<HingeJoint>();
  hinge.axis = Forward;
  // Drops onto the right end of the seesaw, so the left end goes up with its rider.
  Crate({6.8f, 1.6f, 0}, Vec3(0.6f)).SetMass(20);
  for (Rigidbody* carrier : {&lift, &seesaw}) {
    Person& person = Stand(carrier->Position() + Vec3(-1, 0.1f, 0));
    person.strength = person.held = 0;
    for (Rigidbody* body : person.bodies) body->SetKinematic(true);
    person.root->SetParent(&carrier->Owner());
    const Quat rest = person.bones[3]->LocalRotation();
    // rest is copied, since it ends with this pass of the loop while the callback runs later.
    When(*person.root).late = [&, rest] {
      person.bones[3]->SetLocalRotation(rest * AngleAxis(50 * std::sin(5 * Time::Now()), Forward));
    };
  }
  std::vector<Vec3> places;
  for (const auto& person : people_)
    for (const SceneObject* bone : person->bones) places.push_back(bone->LocalPosition());
  for (int i = 0; i < 120; ++i) World::Frame(0.013f);
  std::size_t place = 0;
  for (const auto& person : people_) {
    ExpectNear(person->root->LocalPosition(), {-1, 0.1f, 0}, 1e-4f);
    for (std::size_t i = 0; i < 13; ++i) {
      ExpectNear(person->bones[i]->LocalPosition(), places[place++], 1e-4f);
      ExpectNear(person->bodies[i]->Position(), person->bones[i]->Position(), 0.1f);  // not a picture older
    }
  }
  EXPECT_GT(lift.Position().y, 1.7f);
  EXPECT_GT(people_[1]->root->Position().y, 1.3f);  // the crate has lifted it
}

TEST_F(PersonTest, DeactivatedInMidAirItFliesOnAsBefore) {
  // Both runs have 30 active steps; the steps in between must not count for the person, or the
  // paused one would end far lower.
  const auto run = [this](int pause) {
    World::Reset();
    people_.clear();
    Person& person = Stand({0, 5, 0});
    person.strength = person.held = 0;
    for (Rigidbody* body : person.bodies) body->SetVelocity({3, 4, 0});
    person.bodies[1]->SetAngularVelocity({2, 1, 3});
    person.bodies[4]->SetAngularVelocity({0, 0, 6});
    Steps(15);
    if (pause > 0) {
      person.root->SetActive(false);
      Steps(pause);
      person.root->SetActive(true);
    }
    Steps(15);
    std::vector<Vec3> places;
    for (const Rigidbody* body : person.bodies) places.push_back(body->Position());
    return places;
  };
  const auto whole = run(0), paused = run(40);
  for (std::size_t i = 0; i < 13; ++i) ExpectNear(paused[i], whole[i], 0.02f);
}

TEST_F(PersonTest, SameInputGivesTheSameResultToTheBit) {
  const auto run = [this] {
    World::Reset();
    people_.clear();
    Floor();
    // Neighbours stand 0.4 m apart with arms 0.2 m to each side, so their arms overlap from the
    // start and the contacts have much to solve. Every second person is limp, and one of those
    // leaves and returns on the way.
    for (int i = 0; i < 4; ++i) {
      Person& person = Stand({static_cast<float>(i) * 0.4f, 0.1f, 0});
      if (i % 2) person.strength = person.held = 0;
    }
    Steps(60);
    people_[1]->root->SetActive(false);
    Steps(10);
    people_[1]->root->SetActive(true);
    Steps(80);
    std::vector<Vec3> places;
    for (const auto& person : people_)
      for (const Rigidbody* body : person->bodies) places.push_back(body->Position());
    return places;
  };
  const auto first = run();
  // Compared exactly, without a tolerance, so a result that depends on addresses or on leftovers
  // of the first run would show.
  EXPECT_TRUE(first == run());
}

}  // namespace
}  // namespace Engine
