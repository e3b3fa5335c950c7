/*
 * Checks the vibration from the hub's switch down to the phone, the button that turns it on and
 * off, and the request for a store review. A fake motor writes down the length of each vibration
 * or throws. Time moves by World::Frame alone, as nothing here needs the hub to be updated.
 */
#include "game/services/StoreReview.h"
#include "game/services/VibrationToggleButton.h"
#include "game/services/Vibrator.h"
#include "game/services/phone/IVibrationSdk.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

struct FakeVibration : IVibrationSdk {
  std::vector<int> lengths;
  bool fails = false;
  bool HasVibrator() const override { return true; }
  // A vibration without a length is written down as -1.
  void Vibrate() override { Vibrate(-1); }
  void Vibrate(int milliseconds) override {
    if (fails) throw std::runtime_error("no motor");
    lengths.push_back(milliseconds);
  }
};

class VibratorTest : public HubTest {
 protected:
  // The base class has already begun the run, so the fake goes into the phone that this run uses.
  VibratorTest() { PhoneSdks::Current().vibration = vibration = std::make_shared<FakeVibration>(); }
  std::shared_ptr<FakeVibration> vibration;
};

TEST_F(VibratorTest, DropsWhatComesTooSoon) {
  for (int i = 0; i < 6; ++i) {
    Vibrator::Instance().VibrateStrong();
    World::Frame(0.1f);
  }
  // Six tries 0.1 s apart: those at 0, 0.2 and 0.4 s go through, those between come too soon. If a
  // dropped try began the wait anew, only the first would be felt.
  EXPECT_EQ(vibration->lengths, (std::vector<int>{125, 125, 125}));  // dropped ones don't put the next off
  World::Frame(0.1f);
  Vibrator::Instance().VibrateWeak();
  EXPECT_EQ(vibration->lengths.back(), 16);
  World::Frame(0.13f);  // only 0.1 s of game time, but real time counts
  Vibrator::Instance().VibrateStrong();
  EXPECT_EQ(vibration->lengths.back(), 125);
}

TEST_F(VibratorTest, FailuresReachNobodyButTheHandler) {
  vibration->fails = true;
  std::string error;
  Vibrator::Instance().OnError = [&](const std::exception& exception) { error = exception.what(); };
  Vibrator::Instance().VibrateDefault();
  // The exception ends in the handler; VibrateDefault itself returns as usual.
  EXPECT_EQ(error, "no motor");
}

TEST_F(VibratorTest, ThePlayersSwitchIsKept) {
  Start();
  EXPECT_TRUE(hub->HasVibrator());
  hub->SetEnableVibration(false);
  hub->VibrateStrong();
  EXPECT_TRUE(vibration->lengths.empty());
  hub->SetEnableVibration(true);
  hub->VibrateStrong();
  EXPECT_EQ(vibration->lengths.size(), 1u);
}

TEST_F(VibratorTest, TheToggleTellsItsStateUntilItIsRead) {
  auto& toggle = (new SceneObject("Toggle"))->Add<VibrationToggleButton>();
  auto& icon = toggle.Owner().Add<Image>();
  toggle.button = &toggle.Owner().Add<Button>();
  toggle.icon = &icon;
  toggle.onSprite = std::make_shared<Sprite>();
  toggle.ManualStart(true, true);
  EXPECT_EQ(icon.sprite, toggle.onSprite);
  toggle.button->Clicked();
  EXPECT_FALSE(toggle.IsOn());
  EXPECT_EQ(icon.sprite, nullptr);
  toggle.button->Clicked();
  // A click stays on record until ResetClicked, so it can be read in a later frame.
  EXPECT_TRUE(toggle.IsOn() && toggle.Clicked());
  toggle.ResetClicked();
  EXPECT_FALSE(toggle.Clicked());
  // With false as the first argument the whole object is switched off, not just its icon.
  toggle.ManualStart(false, true);
  EXPECT_FALSE(toggle.Owner().IsActive());
}

TEST_F(VibratorTest, AReviewEndsWhateverTheStoreSays) {
  int ended = 0;
  // The fake hands out this very operation, so setting done below is what lets the waiting review
  // go on.
  review->request->done = false;
  StoreReview::RequestReview(*hub, [&] { ++ended; });
  World::Frame(0.1f);
  EXPECT_EQ(ended, 0);
  review->request->done = true;
  World::Frame(0.1f);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(review->launches, 1);
  PhoneSdks::Current() = PhoneSdks();  // no store at all
  StoreReview::RequestReview(*hub, [&] { ++ended; });
  // Without a store the end is called at once, with no frame in between, so a caller that waits
  // for it can't get stuck.
  EXPECT_EQ(ended, 2);
}

}  // namespace
}  // namespace Pelko::HyperCasual
