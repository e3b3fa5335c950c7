/*
 * Checks when a level is cleared. The controller counts the targets it needs, takes each as done
 * once it is bound or has dropped out, waits a second after the last one and then holds on for
 * gates that are still closed, up to a time limit. The tests bind posts under the level's root and
 * look at the level's state shortly before and after the expected moment. Most run a few frames
 * first, so that the controller has counted its targets before anything is bound.
 */
#include <gtest/gtest.h>

#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/throw/targets/WrapTargetGate.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

// A gate whose state the test sets by hand. It starts closed, so it holds the level unless told
// otherwise.
class Gate : public Component, public ILevelCompleteGate {
 public:
  bool isOpen = false;
  float timeout = 5;
  bool IsGateOpen() const override { return isOpen; }
  float GateTimeoutSeconds() const override { return timeout; }
};

struct GameControllerTest : testing::Test, Yard {
  GameControllerTest() {
    root = new SceneObject("Level");
    level = &root->Add<Level>();
    for (Post*& post : posts) post = &AddPost({0, 0, 3}, root);
    controller = &root->Add<BolaGameController>();
  }
  Gate& AddGate(bool isOpen, float timeout, bool isActive = true) {
    auto& object = *new SceneObject("Gate", root);
    Gate& gate = object.Add<Gate>();
    gate.isOpen = isOpen;
    gate.timeout = timeout;
    object.SetActive(isActive);
    return gate;
  }
  bool IsClear() const { return level->CurrentState() == Level::State::Completed; }

  SceneObject* root;
  Level* level;
  BolaGameController* controller;
  std::array<Post*, 3> posts;
};

TEST_F(GameControllerTest, ClearsTheLevelAMomentAfterTheLastBind) {
  Pass(0.1f);
  posts[0]->Bind();
  posts[1]->Bind();
  Pass(2);
  EXPECT_FALSE(IsClear());
  // The last bind starts the delay of about a second: 0.9 is too early and 1.1 is enough.
  posts[2]->Bind();
  Pass(0.9f);
  EXPECT_FALSE(IsClear());
  Pass(0.2f);
  EXPECT_TRUE(IsClear());
}

TEST_F(GameControllerTest, CountsOnlyWhatIsNeeded) {
  Post& bonus = AddPost<BonusPost>({0, 0, 3}, root);
  // One post is on an inactive object, the other is a disabled component. Both are left out of the
  // required count, as is the bonus.
  Post &asleep = AddPost({0, 0, 3}, root), &off = AddPost({0, 0, 3}, root);
  asleep.Owner().SetActive(false);
  off.SetEnabled(false);
  Pass(0.1f);
  EXPECT_EQ(controller->RequiredCount(), 3);
  EXPECT_FALSE(WrapTargetGate::Accepts(off));
  bonus.Bind();
  // Enabled after the count was taken, this post doesn't become a required one, and its bind adds
  // nothing.
  off.SetEnabled(true);
  off.Bind();
  EXPECT_EQ(controller->BoundCount(), 0);
}

TEST_F(GameControllerTest, WhoDroppedOutCountsOnceEvenWhenBoundLater) {
  Post& bonus = AddPost<BonusPost>({0, 0, 3}, root);
  Pass(0.1f);
  posts[0]->Bind();
  // Nothing at all, someone already bound and a target that isn't required can't drop out.
  // Counting them would clear the level too early.
  for (IBindable* ignored : std::initializer_list<IBindable*>{nullptr, posts[0], &bonus})
    controller->NotifyForfeit(ignored, "fall");
  EXPECT_EQ(controller->ForfeitCount(), 0);

  controller->NotifyForfeit(posts[1], "fall");
  controller->NotifyForfeit(posts[1], "water");
  EXPECT_TRUE(controller->IsForfeited(posts[1]));
  EXPECT_EQ(controller->ForfeitCount(), 1);
  // A bind takes the place of the dropout: its count and its reason are removed, so this person
  // isn't counted twice toward the three required.
  posts[1]->Bind();
  EXPECT_EQ(controller->ForfeitCount(), 0);
  EXPECT_EQ(controller->BoundCount(), 2);
  EXPECT_TRUE(controller->ForfeitReasonList().empty());

  // Without a reason the list says "other". Two bound and one dropped out make three, which clears
  // the level after the usual second.
  controller->NotifyForfeit(posts[2], "");
  EXPECT_EQ(controller->ForfeitReasonList(), std::vector<std::string>{"other"});
  Pass(1.1f);
  EXPECT_TRUE(IsClear());
}

TEST_F(GameControllerTest, GatesHoldTheLevelForTheirTime) {
  // The limit is the longest time of the gates that exist, inactive ones included: the destroyed
  // one no longer counts, and 5 seconds remain. The gate with time 0 stays closed and keeps the
  // level waiting until then. With the first second that makes 6, between the checks at 5.8 and
  // 6.3.
  Gate& late = AddGate(false, 5, false);
  AddGate(false, 0);
  Gate& gone = AddGate(false, 2);
  Pass(0.1f);
  for (Post* post : posts) post->Bind();
  Pass(1.5f);
  EXPECT_FALSE(IsClear());
  DestroyNow(&gone);
  late.isOpen = true;
  Pass(4.3f);
  EXPECT_FALSE(IsClear()) << "one is still closed";
  Pass(0.5f);
  EXPECT_TRUE(IsClear()) << "but five seconds are the most";
}

TEST_F(GameControllerTest, WaitsForASequenceThatBeganWithTheLastBind) {
  Pass(0.1f);
  for (Post* post : posts) post->Bind();
  Pass(0.5f);
  // This gate appears after the last bind but before the second is over, and it is still found.
  // Once it opens, the level clears without waiting for the rest of its time.
  Gate& dropped = AddGate(false, 5);
  Pass(2);
  EXPECT_FALSE(IsClear());
  dropped.isOpen = true;
  Pass(0.1f);
  EXPECT_TRUE(IsClear());
}

TEST_F(GameControllerTest, ClosedGatesWithoutTimeHoldNothing) {
  AddGate(false, 0);
  AddGate(false, -1);
  Pass(0.1f);
  for (Post* post : posts) post->Bind();
  Pass(1.1f);
  EXPECT_TRUE(IsClear());
}

TEST_F(GameControllerTest, AVisitToTheRangeDoesntHoldTheClear) {
  Pass(0.1f);
  for (Post* post : posts) post->Bind();
  Pass(0.5f);
  // The two seconds set aside don't count toward the delay. It goes on where it stopped, so 0.5 +
  // 0.4 is too early and another 0.2 completes it.
  SetAside(*root);
  Pass(2);
  TakeUp(*root);
  Pass(0.4f);
  EXPECT_FALSE(IsClear());
  Pass(0.2f);
  EXPECT_TRUE(IsClear());
}

TEST_F(GameControllerTest, LeavesALevelAloneThatHasEndedOtherwise) {
  Pass(0.1f);
  for (Post* post : posts) post->Bind();
  // The level fails while the clear is already pending. When the delay ends, the controller must
  // not turn that failure into a win.
  level->ForceFailed();
  Pass(2);
  EXPECT_EQ(level->CurrentState(), Level::State::Failed);
}

}  // namespace
}  // namespace Doduva::Bola
