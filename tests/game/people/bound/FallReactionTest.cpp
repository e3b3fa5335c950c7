// People who fall from a height.
#include "game/people/bound/RagdollFallReaction.h"

#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva::Bola {
namespace {

using End = RagdollFallReaction::EndReason;

struct FallReactionTest : GimmickStage {
  FallReactionTest() { rules.levelFeatureKeys = {"FallReactB"}; }
  // Returns the reaction without checking it, so it serves only where the person already carries
  // one by the time of the drop.
  RagdollFallReaction& AddFaller(float height) {
    auto& person = AddBystander({0, height, 0});
    Pass(0.1f);
    GimmickRagdoll::Drop(&person);
    return *person.Owner().Get<RagdollFallReaction>();
  }
  bool IsTurned(const RagdollFallReaction& faller) {
    const auto& controller = *faller.Owner().Get<ActiveRagdoll::ActiveRagdollController>();
    // A flailing arm shows in its target pre-rotation, and more than 1 degree off identity keeps
    // rounding from counting as a turn.
    return Angle(controller.Part(PartId::LeftUpperArm)->worldTargetPreRot, Quat()) > 1;
  }
};

TEST_F(FallReactionTest, FightsTheAirUntilHeLandsAndIsHoarseThen) {
  auto& faller = AddFaller(5);
  // Under ordinary gravity 5 m take about one second, so 0.6 s is still in the air and 2 s more is
  // well past the landing.
  Pass(0.6f);
  EXPECT_TRUE(faller.IsFalling());
  EXPECT_TRUE(IsTurned(faller));
  EXPECT_TRUE(RagdollFallReaction::ScreamedRecently(faller.Owner()));
  Pass(2);
  EXPECT_EQ(faller.LastEndReason(), End::Landed);
  EXPECT_FALSE(IsTurned(faller));
  EXPECT_FALSE(RagdollFallReaction::ScreamedRecently(faller.Owner()));
}

TEST_F(FallReactionTest, HopsAreNothingAndStormsGoFirst) {
  auto& hopper = AddFaller(0.6f);
  Pass(1.5f);
  EXPECT_EQ(hopper.LastEndReason(), End::None);
  auto& taken = AddFaller(6);
  Pass(0.6f);
  ASSERT_TRUE(taken.IsFalling());
  // A second holder takes hold of him in mid-air, and the reaction has to give up within 0.05 s
  // instead of waiting for the ground.
  taken.Owner().Get<RagdollBindable>()->Hold(rules);
  Pass(0.05f);
  EXPECT_EQ(taken.LastEndReason(), End::Yielded);
}

TEST_F(FallReactionTest, OnlyObservedHeFallsAsIfNothingWere) {
  auto& faller = AddFaller(5);
  // Set after the drop but before more time passes, so the whole fall is still tracked while
  // neither the arms nor the scream come of it.
  faller.observeOnly = true;
  Pass(0.6f);
  EXPECT_TRUE(faller.IsFalling());
  EXPECT_FALSE(IsTurned(faller));
  EXPECT_FALSE(RagdollFallReaction::ScreamedRecently(faller.Owner()));
  Pass(2);
  EXPECT_EQ(faller.LastEndReason(), End::Landed);
}

TEST_F(FallReactionTest, EndsInOneWayOnly) {
  const FallReactConfig config;
  // Timeout is asked before landing: the 0 in second place would otherwise count as landed.
  EXPECT_EQ(RagdollFallReaction::HowItEnds(config, 4, 0, 1), End::Timeout);
  EXPECT_EQ(RagdollFallReaction::HowItEnds(config, 1, 0.2f, 1), End::Landed);
  EXPECT_EQ(RagdollFallReaction::HowItEnds(config, 1, 2, 0.1f), End::Settled);
  EXPECT_EQ(RagdollFallReaction::HowItEnds(config, 0.1f, 0.2f, 0), End::None) << "it has only just begun";
}

}  // namespace
}  // namespace Doduva::Bola
