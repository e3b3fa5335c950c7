// New elements after clears.
#include "engine/core/EnumNames.h"
#include "game/levels/TableGates.h"
#include "game/throw/BolaConfig.h"
#include "game/ui/range/BolaOfferController.h"
#include "tests/game/ui/SpecialBolaGame.h"

namespace Doduva {
namespace {

using Rules = Bola::BolaOfferMath;
using Ammo = Bola::BolaAmmoRuntime;

TEST(BolaOfferMathTest, GoesRoundWhatIsMissing) {
  // Each entry is a kind and the number of levels to wait for it. None is never offered, and a
  // wait of 0 counts as one level.
  const Rules::Entries entries{{Kind::Fire, 10}, {Kind::None, 10}, {Kind::Magnet, 0}};
  EXPECT_EQ(Rules::Reconcile(1, {}, entries, {}), (Rules::Place{0, 11})) << "a new record";
  EXPECT_EQ(Rules::Reconcile(5, {}, entries, {0, 11}), (Rules::Place{0, 11}));
  // Fire is owned by now and None is skipped, so the place moves on to Magnet at index 2, due at 5
  // + 1 = 6.
  EXPECT_EQ(Rules::Reconcile(5, {2}, entries, {0, 11}), (Rules::Place{2, 6})) << "bought in the shop";
  EXPECT_EQ(Rules::Advance(0, 11, {2}, entries), (Rules::Place{2, 12}));
  // With Magnet owned the search goes past the end and round to Fire at index 0, due at 11 + 10 =
  // 21. If both are owned, nothing is left to offer.
  EXPECT_EQ(Rules::Advance(2, 11, {3}, entries), (Rules::Place{0, 21}));
  EXPECT_EQ(Rules::Advance(2, 11, {2, 3}, entries).nextOfferLevel, Rules::NoMoreOffers);
  // An index beyond the list still finds an entry that can be offered. Only an empty list gives no
  // index at all.
  EXPECT_EQ(Rules::ResolveOfferIndex(7, {}, entries), 2);
  EXPECT_FALSE(Rules::ResolveOfferIndex(0, {}, {}));
}

struct BolaOfferTest : SpecialBolaGame {
  BolaOfferTest() : SpecialBolaGame(R"("bolaEquipModeEnabled": true)") {}

  static UI::BolaOfferController& offers() { return *FindFirst<UI::BolaOfferController>(); }
  // The coroutine that follows a clear is started by hand, without completing the level. So a test
  // can jump to any level index, and the level in the world goes on playing.
  static void ClearAt(int levelIndex) {
    progress().levelIndex = levelIndex;
    offers().Start(offers().CoRunPostClear());
    Pass(0.2f);
  }
};

TEST_F(BolaOfferTest, APresentIsKeptWhateverIsChosen) {
  EXPECT_EQ(hud().CurrentState(), HudState::Hidden);
  // The first clear only makes the appointment for level 3. The clear at level 3 then shows the
  // offer.
  ClearAt(1);
  EXPECT_FALSE(offers().IsShowing());
  EXPECT_EQ(progress().bolaOfferNextLevel, 3);
  ClearAt(3);
  ASSERT_TRUE(offers().IsShowing());
  EXPECT_EQ(hud().CurrentState(), HudState::RangeSession);
  EXPECT_EQ(FindObject("OfferTitle")->InChildren<Text>()->text, "FIRE");
  EXPECT_FALSE(FindObject("BackPill") || FindObject("ShopArrowLeft") || FindObject("CapturePill"));
  // The next appointment is saved before the player has chosen, while the armed kind is saved only
  // with the choice. Ending the app during the offer must not bring the same present twice or lose
  // it.
  EXPECT_EQ(PlayData::Load().bolaOfferNextLevel, progress().bolaOfferNextLevel) << "whoever leaves now misses nothing";
  EXPECT_EQ(PlayData::Load().equipArmedElementKind, 0) << "and finds it in the drawer";
  EXPECT_GT(progress().bolaOfferNextLevel, 3);
  EXPECT_EQ(Throw()->Element()->kind, Kind::Fire);
  EXPECT_FALSE(FindObject("ShopPrimary")) << "the finger may still be busy with the level";
  // The buttons come a moment after the offer, so the tap has to wait for them.
  Pass(0.4f);
  Tap("ShopPrimary");
  Pass(0.1f);
  EXPECT_FALSE(offers().IsShowing());
  EXPECT_EQ(Ammo::ArmedKind(), Kind::Fire);
  EXPECT_EQ(hud().CurrentState(), HudState::Armed);
  const PlayData saved = PlayData::Load();
  // Saved kinds are plain numbers: 2 is Fire and 6 is Ice. Changing the values of the enum would
  // change what old saves mean.
  EXPECT_EQ(saved.unlimitedElementKinds, (std::vector{2}));
  EXPECT_EQ(saved.equipArmedElementKind, 2);

  // Policy 1 is a level that decides about elements itself, and -1 is one that doesn't. The kind
  // just accepted still wins at the same level index; after the step to the next index the level's
  // policy does, and it lends nothing here.
  level().bolaGrantPolicyIndex = 1;
  for (const Kind expected : {Kind::Fire, Kind::None}) {  // first the new one, then what the levels lend
    offers().RestoreArmed();
    EXPECT_EQ(Ammo::ArmedKind(), expected);
    ++progress().levelIndex;
  }
  // Back on a level without a policy the saved kind returns. The check after the next offer relies
  // on Fire being armed here.
  level().bolaGrantPolicyIndex = -1;
  offers().RestoreArmed();

  // The entry for Wind is passed over without showing anything, and the next one follows a level
  // later.
  ClearAt(20);
  EXPECT_FALSE(offers().IsShowing()) << "wind isn't in the catalog";
  ClearAt(21);
  ASSERT_TRUE(offers().IsShowing());
  Pass(0.4f);
  // The second button keeps the present without arming it: Ice joins the unlocked kinds, but the
  // saved armed kind remains 2.
  Tap("ShopSecondary");
  Pass(0.1f);
  EXPECT_EQ(Ammo::ArmedKind(), Kind::Fire) << "ice waits in the drawer";
  EXPECT_EQ(progress().unlockedElementKinds, (std::vector{2, 6}));
  EXPECT_EQ(PlayData::Load().equipArmedElementKind, 2);
  ASSERT_TRUE(FindObject("AmmoPill")) << "it says so";
  EXPECT_EQ(FindObject("AmmoPill")->InChildren<Text>()->text, "NEW");
  // Opening the drawer is enough to take the NEW mark away. No tile has to be tapped for that.
  Tap("Chip");
  Pass(0.3f);
  EXPECT_FALSE(FindObject("AmmoPill"));
  EXPECT_FALSE(FindObject("StoreButton") || FindObject("Tile1")) << "nothing is sold, and electric hasn't come yet";
  Tap("Tile3");
  EXPECT_EQ(progress().equipArmedElementKind, 6);
}

TEST_F(BolaOfferTest, EveryPresentOfTheGameIsAmongItsElements) {
  // This loads the game's real tuning. An entry without a definition would be passed over
  // silently, as Wind is above, so a slip in the data would show nowhere else.
  const auto tuning = Assets::Load<Bola::BolaConfig>("Tuning/Bola");
  for (const auto& entry : tuning->bolaOfferSchedule->entries)
    EXPECT_TRUE(Ammo::FindDefinition(tuning->bolaElements, entry.kind)) << ToText(entry.kind);
}

TEST_F(BolaOfferTest, WhatWasArmedInTheLastRunIsArmedWhenTheNextBegins) {
  progress().unlockedElementKinds = {2};
  progress().equipArmedElementKind = 2;
  progress().Save();
  // The reset throws away the whole world, so what the next run knows can only come from the save
  // written just before.
  World::Reset();
  LevelRun::PlayLevel(path + "/Meadow.json");
  Kind armed = Kind::None;
  // The kind is noted at the moment of Started and not after the wait, because whoever listens to
  // that event must already find the right bola armed.
  Level::Started->Add([&armed](Level&) { armed = Ammo::ArmedKind(); });
  Pass(0.3f);
  EXPECT_EQ(armed, Kind::Fire);
}

TEST_F(BolaOfferTest, WhatALevelLendsIsThrownThere) {
  progress().unlockedElementKinds = {2};
  progress().equipArmedElementKind = 2;
  // Plays the part of a level's start: it moves to the next index unless it is another try, sets
  // what the level lends and asks what the launcher would throw. Index 3 is Ice here.
  const auto begin = [](int policy, bool isAgain = false) {
    if (!isAgain) ++progress().levelIndex;
    level().bolaGrantPolicyIndex = policy;
    level().bolaElementIndex = policy > 0 ? 3 : -1;
    offers().RestoreArmed();
    return FindFirst<Bola::BolaLauncher>()->CurrentElement()->kind;
  };
  EXPECT_EQ(begin(1), Kind::Ice);
  Pass(0.1f);
  Tap("Chip");
  Pass(0.3f);
  Tap("Tile2");
  EXPECT_EQ(Ammo::ArmedKind(), Kind::Fire) << "whoever wants to may choose";
  // The player's own choice holds for as long as the level index stays the same. On the next
  // lending level Ice comes first again, and a level without a policy goes back to the saved Fire.
  EXPECT_EQ(begin(1, true), Kind::Fire) << "and has it when he tries again";
  EXPECT_EQ(begin(1), Kind::Ice);
  EXPECT_EQ(begin(-1), Kind::Fire);
}

TEST_F(BolaOfferTest, APreviewGrantsNothing) {
  // Each preview shows the next element, so two rounds go through Fire and Ice. After them
  // NextPreviewElement has nothing left.
  for (const char* name : {"FIRE", "ICE"}) {
    offers().StartPreview();
    Pass(0.1f);
    ASSERT_TRUE(offers().IsShowing());
    EXPECT_EQ(FindObject("OfferTitle")->InChildren<Text>()->text, name);
    Pass(0.5f);
    Tap("ShopPrimary");
    Pass(0.1f);
  }
  EXPECT_FALSE(offers().NextPreviewElement());
  offers().StartPreview();
  Pass(0.1f);
  EXPECT_TRUE(offers().SwitchPreviewElement(Kind::Ice));
  Pass(0.1f);
  EXPECT_EQ(FindObject("OfferTitle")->InChildren<Text>()->text, "ICE");
  EXPECT_EQ(Throw()->Element()->kind, Kind::Ice);
  EXPECT_FALSE(offers().SwitchPreviewElement(Kind::Wind)) << "it isn't in the catalog";
  // The first call settles the offer, so a second one is refused even before a frame has passed.
  EXPECT_TRUE(offers().ChooseForTest(true));
  EXPECT_FALSE(offers().ChooseForTest(false)) << "the first choice counts";
  Pass(0.1f);
  // The zeros for nextOfferLevel and cursor show that previews leave the schedule of real offers
  // alone.
  EXPECT_EQ(offers().DescribeState(),
            "showing=False gate=True schedule=True levelIndex=0 nextOfferLevel=0 cursor=0 savedArmed=None armed=None "
            "iceOffer=False");

  EXPECT_EQ(Ammo::ArmedKind(), Kind::None);
  EXPECT_TRUE(progress().unlockedElementKinds.empty());
  EXPECT_EQ(level().CurrentState(), Level::State::Playing);

  // With this gate closed StartPreview does nothing.
  TableGates::Current->equip = false;
  offers().StartPreview();
  EXPECT_FALSE(offers().IsShowing()) << "without a HUD nobody would find out again";
}

}  // namespace
}  // namespace Doduva
