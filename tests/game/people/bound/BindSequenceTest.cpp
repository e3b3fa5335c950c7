/*
 * Plays the calls of a rope to a person and checks what it announces, when it stops walking and
 * what happens only once. Wind sends the start, the progress and the coverage, EndBind the cue and
 * then the bind, and Bind does both. Listen writes the resulting events into one list, so their
 * order can be compared as well as their number. The later tests cover settings that levels,
 * gimmicks and hiding places impose on a person.
 */
#include "engine/core/Log.h"
#include "game/levels/Level.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct BindSequenceTest : BindStage {
  std::vector<std::string> told;  // in order

  void Listen(RagdollBindable& person) {
    person.BindStartedEvent.Add([this] { told.push_back("hit"); });
    person.BindStartedDetailEvent.Add([this](Vec3, Vec3) { told.push_back("where"); });
    person.BindProgressEvent.Add([this](float progress) {
      // Wind reports progress 25 times, and just the last, 25/25, is exactly 1. The other 24 would
      // swamp the list.
      if (progress == 1) told.push_back("wound");
    });
    person.BindReactionEvent.Add([this](IBindable&) { told.push_back("cue"); });
    person.BoundEvent().Add([this](IBindable&) { told.push_back("bound"); });
  }
  static ActiveRagdoll::RagdollWalker& LetWalk(RagdollBindable& person) {
    auto& walker = person.Owner().Add<ActiveRagdoll::RagdollWalker>();
    walker.target = new SceneObject("Far away");
    // Far enough that the walker is still on its way when the rope has finished winding.
    walker.target->SetPosition({0, 0, 20});
    return walker;
  }
  using Texts = std::vector<std::string>;
};

TEST_F(BindSequenceTest, APersonIsBoundOnceAndWalksUntilThen) {
  RagdollBindable& person = AddTarget();
  const auto& walker = LetWalk(person);
  Pass(0.1f);
  Listen(person);
  EXPECT_TRUE(person.controller->IsAnimDrivenPreBind());
  Wind(person, 0.9f, 1.3f);
  EXPECT_GT(walker.LocomotionSpeed(), 0.5f);
  EndBind(person, 0.9f);
  EXPECT_EQ(told, (Texts{"hit", "where", "wound", "cue", "bound"}));
  EXPECT_TRUE(person.IsBound());
  EXPECT_TRUE(walker.BindConfirmed());
  Pass(0.02f);
  EXPECT_EQ(walker.LocomotionSpeed(), 0);
  EXPECT_FALSE(person.controller->IsAnimDrivenPreBind());

  told.clear();
  Bind(person, 0.3f, 0.5f);  // a second bola only makes it hop
  // Bind sends the cue and the bind again, but a person already bound passes neither on.
  EXPECT_EQ(told, (Texts{"hit", "where", "wound"}));
  EXPECT_GT(Part(person, PartId::Hips).body->Velocity().y, 1);
  // Binding from outside adds nothing either, so the list keeps its three entries.
  person.MarkBoundExternally();
  EXPECT_EQ(told.size(), 3u);
}

// Without partial binding the first touch ends the walk, where otherwise the person walks on until
// it is bound.
TEST_F(BindSequenceTest, WithoutPartialBindingItStopsAtTheHit) {
  RagdollBindable& person = AddTarget();
  person.partialBind = false;
  const auto& walker = LetWalk(person);
  Pass(0.1f);
  EXPECT_GT(walker.LocomotionSpeed(), 0.5f);
  person.OnBindStarted({}, {});
  Pass(0.02f);
  EXPECT_EQ(walker.LocomotionSpeed(), 0);
  person.OnBindProgress(0.1f);
  // The hands stay free at 0.1 and are fully drawn in at 0.2, so the threshold lies between the
  // two.
  EXPECT_EQ(person.controller->GetEffector(ActiveRagdoll::RagdollEffectorId::LeftHand)->weightTarget, 0);
  person.OnBindProgress(0.2f);
  EXPECT_EQ(person.controller->GetEffector(ActiveRagdoll::RagdollEffectorId::LeftHand)->weightTarget, 1);
}

TEST_F(BindSequenceTest, GimmicksBindWithoutARope) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  Listen(person);
  person.MarkBoundExternally();
  // No start was sent, so "hit" and "where" are missing. The rest comes in the same order as with
  // a rope.
  EXPECT_EQ(told, (Texts{"wound", "cue", "bound"}));
  Pass(0.2f);
  EXPECT_EQ(Part(person, PartId::LeftLowerLeg).worldTargetPreRot, Quat());
}

// The first argument rules out any action, the second prefers blowing away to popping, and the
// third asks for the pop.
TEST_F(BindSequenceTest, WhatTheBodyDoesAtTheBind) {
  using Action = BindCompletionAction;
  EXPECT_EQ(RagdollBindable::ResolveBindCompletionAction(true, true, true), Action::None);
  EXPECT_EQ(RagdollBindable::ResolveBindCompletionAction(false, true, true), Action::BlowAway);
  EXPECT_EQ(RagdollBindable::ResolveBindCompletionAction(false, false, true), Action::BindPop);
  EXPECT_EQ(RagdollBindable::ResolveBindCompletionAction(false, false, false), Action::None);
}

TEST_F(BindSequenceTest, LevelsChangeTheirPeople) {
  SceneObject& place = *new SceneObject("Level");
  Level& level = place.Add<Level>();
  level.headBindFallFix = true;
  auto& boost = place.Add<LevelBindPopBoost>();
  boost.leanTarget = nullptr;
  RagdollBindable &weak = AddTarget({-1, 0, 0}), &strong = AddTarget({1, 0, 0});
  for (RagdollBindable* person : {&weak, &strong}) {
    person->Owner().SetParent(&place);
    person->headBindReleaseFix = true;
    person->bindPopLeanTarget = &place;
  }
  strong.bindPopUpSpeed = 7;
  // Runs while the people start, after the level's boost has been applied, so 8 replaces both the
  // 7 set above and whatever the boost made of it.
  RagdollBindable::Started->Add([&](RagdollBindable& person) {
    if (&person == &strong) person.OverrideBindPop(8, 0, 0, 0);  // gimmicks have the last word
  });
  strong.bindPopTumbleDeg = 200;
  Pass(0.04f);
  EXPECT_FLOAT_EQ(weak.bindPopUpSpeed, 5.5f);
  EXPECT_FLOAT_EQ(strong.bindPopUpSpeed, 8);
  // The boost's empty lean target replaces the one the person had.
  EXPECT_FALSE(weak.bindPopLeanTarget);
  // The level's fall fix switches the sphere fix on and the release fix off.
  EXPECT_TRUE(weak.headBindSphereFix);
  EXPECT_FALSE(weak.headBindReleaseFix);
}

TEST_F(BindSequenceTest, HiddenPeopleAreNoTargets) {
  RagdollBindable& person = AddTarget();
  const auto &box = (new SceneObject("Box"))->Add<LevelBindPopBoost>(),
             &hut = (new SceneObject("Hut"))->Add<LevelBindPopBoost>();
  person.Hold(box, BodyHold::Hidden());
  person.Hold(hut, BodyHold::Hidden());
  EXPECT_FALSE(person.AcceptsWrap());
  // Holds are kept per holder, so a person hidden twice becomes a target again only when both have
  // let go.
  person.LetGo(hut);
  EXPECT_FALSE(person.AcceptsWrap()) << "still in the box";
  person.LetGo(box);
  EXPECT_TRUE(person.AcceptsWrap());
  person.ExcludeFromWrapTargeting();
  // Letting go once more, with no hold left, must not undo the exclusion, which is separate from
  // the holds.
  person.LetGo(box);
  EXPECT_FALSE(person.AcceptsWrap());
}

TEST_F(BindSequenceTest, HeadsGrowAboutAPivot) {
  RagdollBindable& person = AddTarget();
  // A factor of 0 is ignored and leaves the radius as it was.
  person.ScaleHeadDome(0, 0.1f);
  EXPECT_FLOAT_EQ(person.sphereHeadRadius, 0.36f);
  person.ScaleHeadDome(2, 0.1f);
  EXPECT_FLOAT_EQ(person.sphereHeadRadius, 0.72f);
  // Doubling also doubles the distance from the pivot at 0.1: an offset of 0.3 becomes 0.1 + 2 *
  // 0.2 = 0.5.
  EXPECT_FLOAT_EQ(person.sphereHeadCenterOffset, 0.5f);
}

}  // namespace
}  // namespace Doduva::Bola
