// Shots, unlocks and the currency of special bolas.
#include <gtest/gtest.h>

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/elements/ammo/BolaProgress.h"
#include "game/flow/save/PlayData.h"
#include "game/throw/BolaConfig.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
// So that a failure tells the whole list.
static bool operator==(const BolaAmmoEntry& a, const BolaAmmoEntry& b) {
  // Checks the account of special bolas: which kinds a player owns, how many shots are left and
  // what they cost. PlayData holds the record as pairs of kind and count, while the armed kind
  // lives in BolaAmmoRuntime and is set by Toggle or SetArmedKind. The tests change record or
  // config by hand, call the runtime and compare the whole record afterwards.
  return a.kind == b.kind && a.count == b.count;
}
static void PrintTo(const BolaAmmoEntry& entry, std::ostream* out) { *out << entry.kind << ": " << entry.count; }
}  // namespace Doduva

namespace Doduva::Bola {
namespace {

using Kind = BolaElementKind;
using Entries = BolaAmmoMath::Entries;

struct BolaAmmoTest : testing::Test {
  BolaAmmoTest() {
    World::Reset();
    for (const Kind kind : {Kind::Electric, Kind::Fire, Kind::Water}) {
      config.bolaElements.push_back(std::make_shared<BolaElementDefinition>());
      config.bolaElements.back()->kind = kind;
      config.bolaElements.back()->unlockCost = 40;
    }
    // An empty place in the list must be passed over by every lookup. It also moves the electric
    // element to index 1, which a test below relies on.
    config.bolaElements.insert(config.bolaElements.begin(), nullptr);
  }
  const BolaElementDefinition& Element(Kind kind) const {
    // Dereferences what is found, so it may be asked only for the three kinds added above.
    return *BolaAmmoRuntime::FindDefinition(config.bolaElements, kind);
  }

  BolaConfig config;
  PlayData data;
};

TEST_F(BolaAmmoTest, TheRecordIsMadeReadyAndRepaired) {
  BolaAmmoRuntime::EnsureReady(config, data);
  EXPECT_EQ(data.bolaAmmo, (Entries{{1, 5}})) << "everybody has electric bolas";
  // The three entries of kind 2 become one with the largest count, 9, in the place of the first.
  // Kind 1 keeps its 0, and 250000 is cut to 99999.
  data.bolaAmmo = {{2, 3}, {1, 0}, {2, 9}, {2, -2}, {4, 250000}};
  BolaAmmoRuntime::EnsureReady(config, data);
  EXPECT_EQ(data.bolaAmmo, (Entries{{2, 9}, {1, 0}, {4, 99999}})) << "what was used up isn't filled again";
  // A negative maximum works like zero: the counts fall to 0, but the entries stay.
  config.bolaAmmoMax = -1;
  BolaAmmoRuntime::EnsureReady(config, data);
  EXPECT_EQ(data.bolaAmmo, (Entries{{2, 0}, {1, 0}, {4, 0}}));
}

TEST_F(BolaAmmoTest, AThrowUsesAShotAsLongAsThereAreSome) {
  data.unlockedElementKinds = {2};
  data.bolaAmmo = {{2, 1}};
  EXPECT_EQ(BolaAmmoRuntime::PeekArmedElement(config, data), nullptr);
  EXPECT_FALSE(BolaAmmoRuntime::TryConsume(data)) << "nothing is armed";
  BolaAmmoRuntime::Toggle(Kind::Fire);
  EXPECT_EQ(BolaAmmoRuntime::PeekArmedElement(config, data).get(), &Element(Kind::Fire));
  EXPECT_TRUE(BolaAmmoRuntime::TryConsume(data));
  EXPECT_EQ(BolaAmmoRuntime::PeekArmedElement(config, data), nullptr);
  EXPECT_FALSE(BolaAmmoRuntime::TryConsume(data));
  EXPECT_EQ(BolaAmmoRuntime::ArmedKind(), Kind::Fire) << "it waits for a refill";

  data.unlimitedElementKinds = {2};
  // With an unlimited kind the throw succeeds on an empty count, which stays at 0 instead of
  // falling below it.
  EXPECT_TRUE(BolaAmmoRuntime::TryConsume(data));
  EXPECT_EQ(data.bolaAmmo, (Entries{{2, 0}}));
  BolaAmmoRuntime::SetArmedKind(Kind::Water);
  EXPECT_EQ(BolaAmmoRuntime::PeekArmedElement(config, data), nullptr) << "locked";
  // A preview makes a kind usable that the player hasn't unlocked.
  BolaAmmoRuntime::SetPreviewGrant(Kind::Water);
  EXPECT_TRUE(BolaAmmoRuntime::PeekArmedElement(config, data));
  // Toggling the kind that is armed already disarms it.
  BolaAmmoRuntime::Toggle(Kind::Water);
  EXPECT_EQ(BolaAmmoRuntime::ArmedKind(), Kind::None);
}

TEST_F(BolaAmmoTest, EveryRefillIsLargerThanTheLast) {
  data.bolaAmmo = {{4, 0}};
  // Grant returns the new total: 5 shots, then 6 more, then 7 more.
  for (const int shots : {5, 11, 18}) EXPECT_EQ(BolaAmmoRuntime::Grant(config, data, Kind::Water), shots);
  config.bolaAmmoMax = 20;
  // The refill is cut at the maximum, yet still counts as a reward.
  EXPECT_EQ(BolaAmmoRuntime::Grant(config, data, Kind::Water), 20);
  EXPECT_EQ(data.bolaAmmoRewardCount, 4);
}

TEST_F(BolaAmmoTest, WhatIsBoughtIsPaidOnce) {
  // One short of the price of 40. A refused purchase must leave the spent amount alone.
  data.totalBindCount = 39;
  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlock(config, data, Element(Kind::Fire)));
  EXPECT_EQ(data.spentBindCount, 0);
  data.totalBindCount = 40;
  EXPECT_TRUE(BolaAmmoRuntime::TryPurchaseUnlock(config, data, Element(Kind::Fire)));
  EXPECT_EQ(BolaAmmoRuntime::GetBalance(data), 0);
  EXPECT_EQ(data.bolaAmmo, (Entries{{2, 5}}));
  // 40 of these are spent already, which leaves 20000. The one unlimited purchase that succeeds
  // takes 10000; the refused ones take nothing, as the balance further down proves.
  data.totalBindCount = 20040;
  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlock(config, data, Element(Kind::Fire))) << "it is the player's already";
  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlock(config, data, Element(Kind::Electric))) << "and that always was";

  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlimited(data, Element(Kind::Water))) << "locked";
  EXPECT_TRUE(BolaAmmoRuntime::TryPurchaseUnlimited(data, Element(Kind::Fire)));
  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlimited(data, Element(Kind::Fire)));
  EXPECT_EQ(BolaAmmoRuntime::GetBalance(data), 10000);
  // A price of zero means that the kind can't be bought, not that it is free.
  config.bolaElements[1]->unlimitedCost = 0;
  EXPECT_FALSE(BolaAmmoRuntime::TryPurchaseUnlimited(data, Element(Kind::Electric))) << "not sold";
}

TEST_F(BolaAmmoTest, KindsFitIntoBits) {
  // Each kind sets the bit of its number: 2 + 4 + 64 = 70. 0, 31 and -4 lie outside the usable
  // range and are dropped.
  EXPECT_EQ(BolaAmmoMath::ToKindMask({1, 2, 6, 0, 31, -4}), 70);
  BolaAmmoMath::Kinds kinds{2};
  // Kinds that are there already keep their place; missing ones are appended in rising order.
  BolaAmmoMath::MergeKindMask(kinds, 70);
  EXPECT_EQ(kinds, (BolaAmmoMath::Kinds{2, 1, 6}));
  // With every bit set, the kinds 1 to 30 come out, and neither 0 nor 31.
  BolaAmmoMath::MergeKindMask(kinds, -1);
  EXPECT_EQ(kinds.size(), 30u);
}

TEST_F(BolaAmmoTest, DevelopersNeverLowerARichAccount) {
  constexpr int most = BolaProgress::MaxDebugCurrency;
  EXPECT_EQ(BolaProgress::AddClamped(most - 10, 20), most);
  // An account above the limit is neither raised nor cut down to it.
  EXPECT_EQ(BolaProgress::AddClamped(most + 5, 20), most + 5);
  EXPECT_EQ(BolaProgress::AddClamped(10, -50), 0);
}

}  // namespace
}  // namespace Doduva::Bola
