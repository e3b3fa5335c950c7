/*
 * Puts a dog on a leash held by a person and follows its phases. Binding the owner alerts the dog,
 * which then drags him and keeps the gate shut until it is done. A fire instead sends it fleeing,
 * after which it waits again. Both tests start from a dog that the fixture has already let settle
 * for 0.1 s.
 */
#include "game/animals/dogs/LeashRunner.h"

#include "game/gimmicks/RagdollRopeTension.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using PartId = Bola::RagdollBindable::PartId;
using Phase = LeashRunner::Phase;

struct LeashRunnerTest : Bola::BindStage {
  Bola::RagdollBindable& owner = AddTarget();
  SceneObject &place = *new SceneObject("Place"), &dog = *new SceneObject("Dog", &place);
  LeashRunner* runner = nullptr;

  LeashRunnerTest() {
    owner.Owner().Add<RagdollRopeTension>();
    new SceneObject("LeashGrip", &Part(owner, PartId::LeftLowerArm).body->Owner());
    // The dog is a child of this place, which stays inactive until the leash, the owner and the
    // points to run to are set.
    place.SetActive(false);
    dog.SetPosition({1.2f, 0.2f, 0});
    dog.Add<SphereCollider>().SetRadius(0.2f);
    dog.Add<Rigidbody>().SetLockRotation(true);
    auto& leash = dog.Add<PhysicsRope>();
    leash.endB.anchor = &dog;
    leash.endB.maxTensionAccel = 0;
    runner = &dog.Add<LeashRunner>();
    runner->owner = &owner;
    // One point lies on either side, so there is a way to run whichever side a fire is on.
    for (const Vec3 at : {Vec3{-4, 0, 0}, Vec3{4, 0, 0}}) {
      runner->runPoints.emplace_back(new SceneObject("Point"));
      runner->runPoints.back()->SetPosition(at);
    }
    place.SetActive(true);
    Pass(0.1f);
  }
};

TEST_F(LeashRunnerTest, BarksThenDragsItsBoundOwnerAndHoldsTheLevelMeanwhile) {
  EXPECT_TRUE(runner->IsGateOpen());
  Bind(owner, 0.6f, 1.2f);
  const float from = Part(owner, PartId::Hips).body->Position().x;
  EXPECT_EQ(runner->CurrentPhase(), Phase::Alerted);
  EXPECT_FALSE(runner->IsGateOpen());
  // Once alerted, the dog can no longer be frightened away from its owner.
  EXPECT_FALSE(runner->CanBeSpooked());
  float farthest = 0;
  // The distance is sampled all the way and its maximum kept, since where the owner ends up need
  // not be the farthest he got.
  BindStage::Pass(
      1.2f + 5, [&] { farthest = std::max(farthest, std::abs(Part(owner, PartId::Hips).body->Position().x - from)); });
  EXPECT_GT(farthest, 2);
  Pass(1);
  EXPECT_EQ(runner->CurrentPhase(), Phase::Done);
  EXPECT_TRUE(runner->IsGateOpen());
}

TEST_F(LeashRunnerTest, FleesFromFireAndWaitsAgain) {
  // The fire is at x = 3 and the dog starts at 1.2, so fleeing means crossing x = 0 to the other
  // side.
  runner->OnFireSpook({3, 0, 0});
  Pass(1);
  EXPECT_TRUE(runner->IsFleeing());
  EXPECT_LT(dog.Position().x, 0);
  Pass(5);
  EXPECT_EQ(runner->CurrentPhase(), Phase::Waiting);
  runner->OnFireSpook({-3, 0, 0});
  // The second fright counts at once, without a frame in between.
  EXPECT_EQ(runner->FleeCount(), 2);
}

}  // namespace
}  // namespace Doduva
