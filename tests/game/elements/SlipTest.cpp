// Who is knocked off their feet falls, lies and gets up again; who is shocked by the level collapses.
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/clear/FallOutNeutralizer.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

using ActiveRagdoll::Gait;
using ActiveRagdoll::RagdollLocomotionSet;
using ActiveRagdoll::RagdollWalker;

struct Slips : BindStage {
  RagdollBindable& AddStanding(Vec3 position = {}) {
    RagdollBindable& person = AddTarget(position);
    // The idle walker and the short wait bring the person to a steady stance, so that the height
    // of the hips measured next is a proper standing height.
    person.Owner().Add<RagdollWalker>().gait = Gait::Idle;
    Pass(0.1f);
    return person;
  }
  static float Hips(const RagdollBindable& person) { return HeightOf(person, PartId::Hips); }
};

TEST_F(Slips, FallsLiesAndStandsAgain) {
  RagdollBindable& person = AddStanding();
  const float standing = Hips(person);
  // The numbers are the seconds to lie, the speed and the source. The source matters below: -1
  // can't fell the same person again, -2 can.
  ASSERT_TRUE(RagdollSlipReaction::Trip(&person, 1.2f, 3, -1));
  const auto& slip = *person.Owner().Get<RagdollSlipReaction>();
  const auto& walker = *person.Owner().Get<RagdollWalker>();
  // Still within the 1.2 seconds of lying, with 0.3 left.
  Pass(0.9f);
  EXPECT_TRUE(slip.IsDown() && walker.IsMoveLocked());
  EXPECT_LT(Hips(person), 0.4f);
  EXPECT_GT(Part(person, PartId::LeftFoot).body->Position().z, Part(person, PartId::Head).body->Position().z)
      << "the feet shoot forward";

  EXPECT_FALSE(RagdollSlipReaction::Trip(&person, 0.6f, 3, -1)) << "once by the same puddle,";
  // The second call returns false and yet isn't without effect: it raises the remaining time from
  // 0.3 to its own 0.6.
  EXPECT_NEAR(slip.RemainingSeconds(), 0.6f, 0.01f) << "but one lies as long as one is in it";
  float rising = 0;
  Pass(4, [&] {
    // Adds up the time the hips spend between 35 and 90 percent of their standing height. A jump
    // from lying to standing would leave this sum near zero.
    if (Hips(person) > 0.35f * standing && Hips(person) < 0.9f * standing) rising += 0.02f;
  });
  EXPECT_GT(rising, 0.3f) << "nobody snaps up like a spring";
  EXPECT_FALSE(slip.IsDown() || slip.IsStandingUp() || walker.IsMoveLocked());
  EXPECT_TRUE(person.controller->IsAnimDrivenPreBind());
  EXPECT_NEAR(Hips(person), standing, 0.05f);
  // The source is remembered even after the person has got up.
  EXPECT_FALSE(RagdollSlipReaction::Trip(&person, 1, 3, -1));
  EXPECT_TRUE(RagdollSlipReaction::Trip(&person, 1, 3, -2));
}

TEST_F(Slips, TriesInVainToGetUpWhereItIsSlippery) {
  RagdollBindable& person = AddStanding();
  const float standing = Hips(person);
  RagdollSlipReaction::Trip(&person, 1, 3, -1);
  const auto& slip = *person.Owner().Get<RagdollSlipReaction>();
  int falls = 0;
  bool isUp = true;
  Pass(8, [&] {
    // The same source again at each step keeps the person down, though it doesn't count as a new
    // fall.
    RagdollSlipReaction::Trip(&person, 1, 3, -1);
    EXPECT_TRUE(slip.IsDown());
    const float height = Hips(person) / standing;
    // A fall counts when the hips drop below half after having been above three quarters. In
    // between, the earlier state is kept, so trembling round one of the marks isn't counted twice.
    if (isUp && height < 0.5f) ++falls;
    isUp = height > 0.75f || (isUp && height >= 0.5f);
  });
  EXPECT_GE(falls, 3);
  // With no more trips coming, the lying time runs out and the next attempt succeeds.
  Pass(4);
  EXPECT_FALSE(slip.IsDown() || slip.IsStandingUp());
  EXPECT_NEAR(Hips(person), standing, 0.05f);
}

TEST_F(Slips, ARopeMeanwhileIsTheEndOfIt) {
  RagdollBindable& person = AddStanding();
  ASSERT_TRUE(RagdollSlipReaction::Trip(&person, 0.1f, 0, -1));
  const auto& slip = *person.Owner().Get<RagdollSlipReaction>();
  // The rope comes during the fall. From here the person must not go back to being driven by
  // animation.
  person.OnBindStarted({0, 1, 0.2f}, {0, 0, -6});
  Pass(4);
  EXPECT_FALSE(person.controller->IsAnimDrivenPreBind()) << "stands up within the rope, but never turns stiff there";
  EndBind(person, 0.6f);
  // A new source, which would fell anybody who isn't bound.
  EXPECT_FALSE(RagdollSlipReaction::Trip(&person, 1, 3, -2));
  Pass(0.1f);
  EXPECT_FALSE(slip.IsDown() || slip.IsStandingUp());
}

TEST_F(Slips, WhoeverIsHeldDownWaitsForTheRope) {
  RagdollBindable& person = AddStanding();
  RagdollSlipReaction::Trip(&person, 0.1f, 2, -1, -1, false, true);
  auto& slip = *person.Owner().Get<RagdollSlipReaction>();
  // The 0.1 seconds of lying are long over after the wait of 4, so it is this call that keeps the
  // person down until the rope is tied.
  slip.HoldDown();
  Pass(4);
  EXPECT_TRUE(slip.IsDown() && slip.IsHeldDown() && slip.IsRelaxed());
  Bind(person, 0.3f, 0.8f);
  Pass(0.1f);
  EXPECT_FALSE(slip.IsDown() || slip.IsHeldDown() || slip.IsRelaxed() || slip.IsStandingUp());
}

TEST_F(Slips, WhoeverCanStandNoMoreStaysDown) {
  // The lying time is 1.2, so 0.1 falls within it and 1.4 comes 0.2 after it.
  for (const float blownOverAfter : {0.1f, 1.4f}) {  // lying, getting up
    RagdollBindable& person = AddStanding();
    RagdollSlipReaction::Trip(&person, 1.2f, 3, 0);
    Pass(blownOverAfter);
    person.SuppressStandingSupport();
    Pass(5);
    // The reaction has to end even though the hips stay low, because a person without support
    // can't reach the standing height.
    EXPECT_FALSE(person.Owner().Get<RagdollSlipReaction>()->IsDown()) << "or he would never drop out";
    EXPECT_LT(Hips(person), 0.4f);
    DestroyNow(&person.Owner());
  }
}

TEST_F(Slips, NobodyIsLostOffAGuardedLedge) {
  SceneObject& scenery = *new SceneObject("Level");
  scenery.Add<Level>().levelFeatureKeys = {std::string(LevelFeatureKeys::SlipFallGuard)};
  auto& line = scenery.Add<FallOutNeutralizer>();
  SceneObject& ledge = *new SceneObject("Ledge", &scenery);
  // The top of the ledge is at 1.9 + 0.1 = 2, where the person is put. It reaches just 0.2 to the
  // front and back, so the push along z carries them over the edge.
  ledge.SetPosition({0, 1.9f, 0});
  ledge.Add<BoxCollider>().SetSize({1, 0.2f, 0.4f});
  for (const bool isGuarded : {true, false}) {
    line.slipFallGuard = isGuarded;
    RagdollBindable& person = AddStanding({0, 2, 0});
    person.Owner().SetParent(&scenery);
    RagdollSlipReaction::Trip(&person, 0.8f, 0, -1, -1, false, false, {0, 0, -5});
    const auto& slip = *person.Owner().Get<RagdollSlipReaction>();
    Pass(0.9f);
    EXPECT_LT(Hips(person), 1.5f);
    EXPECT_EQ(slip.IsFallHold(), isGuarded);
    Pass(4);
    EXPECT_EQ(slip.FootholdReturnCount(), isGuarded ? 1 : 0);
    // Standing hips are at about 0.8. Back on the ledge that makes 2 + 0.8 = 2.8, on the floor
    // below 0.8.
    EXPECT_NEAR(Hips(person), isGuarded ? 2.8f : 0.8f, 0.1f) << "nobody gets up in the air";
    DestroyNow(&person.Owner());
  }
}

TEST_F(Slips, AShockRootsThenFells) {
  RagdollBindable& person = AddStanding();
  auto& shock = person.Owner().GetOrAdd<RagdollZapCollapse>();
  EXPECT_TRUE(shock.Begin(0.4f, 0, -1, false, 1, false, {1, 5, 0}));
  // A second shock during the first is merged with it. The longer stun of 0.4 stays, as the check
  // after 0.3 seconds shows, and the collapse becomes a relaxed one.
  EXPECT_TRUE(shock.Begin(0.1f, 1.5f, -2, false, 0, true, Zero));
  // Of the direction {1, 5, 0} the level part remains, with strength 1. The second shock has no
  // direction and doesn't wipe it out.
  EXPECT_EQ(shock.PendingLeanImpulse(), Right);
  Pass(0.3f);
  EXPECT_TRUE(shock.IsStunned() && person.Owner().Get<RagdollWalker>()->IsMoveLocked());
  EXPECT_FALSE(person.Owner().Get<RagdollSlipReaction>());
  // Together 0.44 seconds, just past the stun. The slip now takes over, and the walker stays
  // locked across the change.
  Pass(0.14f);
  const auto* slip = person.Owner().Get<RagdollSlipReaction>();
  ASSERT_TRUE(slip && slip->IsDown() && slip->IsRelaxed());
  EXPECT_FALSE(shock.IsStunned());
  EXPECT_TRUE(person.Owner().Get<RagdollWalker>()->IsMoveLocked());
}

TEST_F(Slips, SomeHaveBetterThingsToDo) {
  struct Case {
    const char* who;
    bool allowsCollapse, optsIn, falls;
  };
  // With idle motion preserved, both are needed: the set must allow the collapse and the caller
  // must opt in. The rider lacks the first, the dry fisherman the second.
  for (const Case& c : {Case{"rider", false, true, false}, Case{"fisherman", true, false, false},
                        Case{"fisherman in the water", true, true, true}}) {
    SCOPED_TRACE(c.who);
    RagdollBindable& person = AddStanding();
    auto set = std::make_shared<RagdollLocomotionSet>();
    set->preserveIdleMotion = true;
    set->allowZapCollapse = c.allowsCollapse;
    person.Owner().Get<RagdollWalker>()->locomotionSet = set;
    EXPECT_EQ(RagdollSlipReaction::Trip(&person, 1, 1, -1, -1, c.optsIn), c.falls);
    EXPECT_EQ(person.Owner().GetOrAdd<RagdollZapCollapse>().Begin(1, 1, -1, c.optsIn, 0, false, Zero), c.falls);
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
