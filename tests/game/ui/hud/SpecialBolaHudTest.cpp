// Special bolas with ammunition, by taps alone: the drawer, refills and the shop.
#include "game/elements/ammo/BolaProgress.h"
#include "game/services/SystemService.h"
#include "game/throw/BolaConfig.h"
#include "tests/game/ui/SpecialBolaGame.h"

namespace Doduva {
namespace {

using Ammo = Bola::BolaAmmoRuntime;

// The JSON fragment turns on both ammunition and the range. The shop test needs the two together,
// because a tap on a locked tile leads from the drawer into the range.
struct SpecialBolaHudTest : SpecialBolaGame {
  SpecialBolaHudTest() : SpecialBolaGame(R"("bolaAmmoEnabled": true, "shootingRangeEnabled": true)") {}

  // Both lookups are dereferenced at once, so the widget must be on the screen and have a Text
  // below it.
  static Text& TextOf(std::string_view widget) { return *FindObject(widget)->InChildren<Text>(); }
  static float RetryY() { return FindObject("RetryButton")->Get<UiRect>()->position.y; }
};

TEST_F(SpecialBolaHudTest, TheDrawerArmsAndSlowsTheGame) {
  EXPECT_EQ(hud().CurrentState(), HudState::Normal);
  EXPECT_EQ(RetryY(), -219);
  Tap("Chip");
  EXPECT_EQ(hud().CurrentState(), HudState::SheetOpen);
  // The state changes with the tap itself, while the time scale is read 0.4 s later, when it has
  // come near 0.2.
  Pass(0.4f);
  EXPECT_NEAR(Time::Scale(), 0.2f, 0.01f);
  Tap("Tile1", {0, 80});
  EXPECT_EQ(hud().CurrentState(), HudState::SheetOpen) << "beside a tile";
  Tap("Tile1");
  EXPECT_EQ(Ammo::ArmedKind(), Kind::Electric);
  EXPECT_EQ(hud().CurrentState(), HudState::Armed);
  EXPECT_EQ(TextOf("AmmoPill").text, "5");

  Tap("Chip");
  Pass(0.3f);
  EXPECT_FALSE(FindObject("Tile1")) << "it lies on the chip";
  Tap("RetryButton");
  Pass(0.1f);
  EXPECT_EQ(hud().CurrentState(), HudState::Armed) << "the new attempt begins with a closed drawer";
  // Clearing the level hides the HUD and must also give the time scale back. Three seconds later a
  // level runs again, and Electric is still armed without another tap.
  level().ForceComplete();
  Pass(0.4f);
  EXPECT_EQ(hud().CurrentState(), HudState::Hidden);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FALSE(FindObject("RetryButton")) << "there is nothing to try again";
  Pass(3);
  EXPECT_EQ(hud().CurrentState(), HudState::Armed);
  EXPECT_TRUE(FindObject("RetryButton"));
}

TEST_F(SpecialBolaHudTest, AStrokeMayBeginOnTheChip) {
  const SceneObject& chip = *FindObject("Chip");
  // The chip's world position is fed to the input as it is, so here the canvas and the pointer
  // share one set of coordinates.
  const Vec2 middle(chip.PointToWorld({chip.Get<UiRect>()->Local().Center(), 0}));
  // Press, two moves and release each get a frame of their own, so the HUD sees a real stroke. For
  // {500, 400} the finger passes {250, 200} on its way.
  const auto drag = [&](Vec2 by) {
    const auto touch = [&](Input::Pointer what, Vec2 moved) {
      Input::Feed(what, middle + moved);
      World::Frame(0.01f);
    };
    touch(Input::Pointer::Press, {});
    touch(Input::Pointer::Drag, by / 2.0f);
    touch(Input::Pointer::Drag, by);
    touch(Input::Pointer::Release, by);
  };
  drag({30, 0});
  EXPECT_EQ(hud().CurrentState(), HudState::SheetOpen) << "a finger that slips taps it";
  drag({500, 400});
  EXPECT_FALSE(FindFirst<Bola::BolaView>()) << "beside the open drawer nothing is drawn";
  // This tap closes the drawer that the slipping finger opened. Without it the next stroke would
  // draw nothing, just like the one before.
  Tap("Chip");
  drag({500, 400});
  EXPECT_TRUE(FindFirst<Bola::BolaView>());
  EXPECT_EQ(hud().CurrentState(), HudState::Normal);
}

TEST_F(SpecialBolaHudTest, AnAdvertRefillsWhatWasThrown) {
  Ammo::SetArmedKind(Kind::Electric);
  // One shot is left for the armed kind, so the throw below uses up the last one and the HUD must
  // turn to ArmedEmpty.
  progress().bolaAmmo = {{1, 1}};
  EXPECT_EQ(Throw()->Element()->kind, Kind::Electric);
  DestroyNow(&FindFirst<Bola::BolaView>()->Owner());
  Pass(0.1f);
  EXPECT_EQ(hud().CurrentState(), HudState::ArmedEmpty);
  EXPECT_EQ(TextOf("WatchPill").text, "WATCH +5");
  // The same Button is read again after the advert has become ready, so the pill has to be updated
  // in place and not built anew.
  const Button& watch = *FindObject("WatchPill")->Get<Button>();
  EXPECT_FALSE(watch.interactable) << "no advert yet";
  adverts->ready = {IAdvertSdk::Format::Rewarded};
  Pass(3);
  EXPECT_TRUE(watch.interactable);

  Tap("WatchPill");
  Pass(0.6f);
  // Hidden without RewardReceived before it means that the player closed the advert early, and the
  // count stays at 0. The second run sends both in order and gets the 5 that the pill promises.
  adverts->rewarded.Hidden();
  Pass(1);
  EXPECT_EQ(Ammo::GetCount(progress(), Kind::Electric), 0) << "closed before it paid";
  Pass(2);
  Tap("WatchPill");
  Pass(0.6f);
  adverts->rewarded.RewardReceived();
  adverts->rewarded.Hidden();
  Pass(1);
  EXPECT_EQ(Ammo::GetCount(progress(), Kind::Electric), 5);
  EXPECT_EQ(hud().CurrentState(), HudState::Armed);
  EXPECT_EQ(PlayData::Load().bolaAmmoRewardCount, 1) << "and it is saved";
}

TEST_F(SpecialBolaHudTest, BindsEarnTheCurrency) {
  {
    // As long as this guard lives, binds are not counted. It ends with the block, so the bind of
    // the post further down counts again.
    const auto practice = Bola::BolaProgress::Suspend();
    Bola::BolaProgress::NotifyBind(&level());
  }
  EXPECT_EQ(progress().totalBindCount, 0);
  FindFirst<Bola::Post>()->Bind();
  Pass(0.05f);
  EXPECT_EQ(TextOf("CapturePill").text, "1");
  level().countsTowardProgress = false;
  Bola::BolaProgress::NotifyBind(&level());
  EXPECT_EQ(progress().totalBindCount, 1);
}

TEST_F(SpecialBolaHudTest, TheShopSellsWhatCanBePaid) {
  // 39 is too little to unlock fire, so the first tap on ShopPrimary may spend nothing.
  progress().totalBindCount = 39;
  Tap("Chip");
  Pass(0.3f);
  Tap("Tile2");  // fire is locked: that leads to it
  Pass(0.1f);
  EXPECT_EQ(hud().CurrentState(), HudState::RangeSession);
  EXPECT_FALSE(FindObject("RetryButton"));
  EXPECT_EQ(Throw()->Element()->kind, Kind::Fire) << "it may be tried out";
  EXPECT_EQ(TextOf("ShopPrimary").text, "UNLOCK FIRE");

  Tap("ShopPrimary");
  Pass(0.04f);
  EXPECT_NE(FindObject("ShopPrimary")->LocalRotation(), Quat()) << "it shakes its head";
  EXPECT_EQ(progress().spentBindCount, 0);
  // 140 pays exactly for the unlock and the unlimited shots. The total is never reduced: what is
  // spent is counted apart, and the pill shows 140 - 140 = 0.
  progress().totalBindCount = 140;
  Tap("ShopPrimary");
  EXPECT_TRUE(Ammo::IsUnlocked(progress(), Kind::Fire));
  Tap("ShopSecondary");
  EXPECT_TRUE(Ammo::ResolveUnlimited(progress(), Kind::Fire));
  EXPECT_EQ(PlayData::Load().spentBindCount, 140);
  EXPECT_EQ(TextOf("CapturePill").text, "0");
  World::Frame(0.01f);
  EXPECT_FALSE(FindObject("ShopSecondary")) << "nothing more to buy";

  Tap("ShopArrowRight");
  EXPECT_EQ(Throw()->Element()->kind, Kind::Ice);
  Tap("BackPill");
  Pass(0.1f);
  EXPECT_EQ(hud().CurrentState(), HudState::Normal);
  EXPECT_TRUE(FindObject("RetryButton"));
  EXPECT_EQ(Ammo::GetCount(progress(), Kind::Fire), 5) << "the range costs no shots";
}

}  // namespace
}  // namespace Doduva
