// Water that freezes holds whoever wades in it until it thaws.
#include "game/gimmicks/water/FreezableWater.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/water/BoardDiver.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using ActiveRagdoll::RagdollWalker;
using Bola::BolaElementKind;

struct FreezableWaters : Bola::BindStage {
  SceneObject& level = *new SceneObject("Level");
  FreezableWater& pool = (new SceneObject("Pool", &level))->Add<FreezableWater>();
  Bola::BolaView& bola = (new SceneObject("Bola"))->Add<Bola::BolaView>();

  FreezableWaters() {  // 6 × 4 m, its surface at 0.5
    auto& water = *pool.Owner().Get<WaterBody>();
    water.boxCenter = {0, 0.25f, 0};
    water.boxSize = {6, 0.5f, 4};
    water.waterSurfaceY = 0.5f;
    pool.sheetNode = new SceneObject("Ice", &pool.Owner());
    pool.sheetNode->SetActive(false);
  }
  RagdollWalker& AddWader(float x) {
    auto& person = AddTarget({x, 0, 0});
    person.Owner().SetParent(&level);
    return person.Owner().Add<RagdollWalker>();
  }
  void Strike(Vec3 point, BolaElementKind kind = BolaElementKind::Ice) {
    auto element = std::make_shared<Bola::BolaElementDefinition>();
    element->kind = kind;
    Bola::ElementFieldHub::NotifyLanded(bola, point, element);
  }
};

TEST_F(FreezableWaters, OnlyIceInOrJustAboveItFreezesIt) {
  Strike({0, 0.5f, 0}, BolaElementKind::Fire);
  // The surface is at 0.5, so this lands 1.2 m above it and is ignored, while the strike at 1.3,
  // only 0.8 m above, freezes the pool. The one at x = 3.1 misses because the box ends at 3.
  Strike({0, 1.7f, 0});
  Strike({3.1f, 0.5f, 0});
  EXPECT_FALSE(pool.IsFrozen());
  Strike({0, 1.3f, 0});
  EXPECT_TRUE(pool.IsFrozen() && pool.sheetNode->IsActive());
}

TEST_F(FreezableWaters, IceSpreadsAndHoldsWhomItReaches) {
  RagdollWalker &near = AddWader(-2), &far = AddWader(2.5f), &ashore = AddWader(4);
  Pass(0.1f);
  // The ice starts at the point struck, so distance decides when somebody is caught: near is 0.5 m
  // away and held within 0.1 s, far is 5 m away and held only by 0.5 s.
  Strike({-2.5f, 0.5f, 0});
  EXPECT_EQ(pool.sheetNode->LocalScale(), Zero);
  Pass(0.1f);
  EXPECT_TRUE(near.IsMoveLocked());
  EXPECT_FALSE(far.IsMoveLocked());
  Pass(0.4f);
  EXPECT_TRUE(far.IsMoveLocked());
  EXPECT_FALSE(ashore.IsMoveLocked());
  // The sheet's scale is a tenth of the water's size, 6 × 4 m giving 0.6 × 0.4.
  EXPECT_LT(Distance(pool.sheetNode->LocalScale(), {0.6f, 1, 0.4f}), 1e-4f) << "all of the water";

  // A second holder on the same walker. Thawing may release only the pool's own hold, so near
  // stays locked below while far walks free.
  near.Hold(near);  // by something else
  // Brackets the thaw: 0.1 + 0.4 + 3.9 = 4.4 s after the strike the pool is still frozen, at 4.54
  // s it no longer is.
  Pass(3.9f);
  EXPECT_TRUE(pool.IsFrozen() && far.IsMoveLocked());
  Pass(0.14f);
  EXPECT_FALSE(pool.IsFrozen() || far.IsMoveLocked() || pool.sheetNode->IsActive());
  EXPECT_TRUE(near.IsMoveLocked());
  // The count outlives the thaw and leaves out the one ashore.
  EXPECT_EQ(pool.LastTrappedCount(), 2);

  Strike({0, 0.5f, 0});
  EXPECT_FALSE(pool.IsFrozen()) << "so soon";
  Pass(0.5f);
  Strike({0, 0.5f, 0});
  Pass(0.5f);
  EXPECT_TRUE(far.IsMoveLocked());
  // Switching the pool off while it is frozen must let go of everybody, or they would stay locked
  // with nothing left to free them.
  pool.SetEnabled(false);
  EXPECT_FALSE(far.IsMoveLocked());
}

TEST_F(FreezableWaters, ADiverWhoDoesntLookLiesOnTheIceUntilItThaws) {
  SceneObject& skeleton = *new SceneObject("Diver", &level);
  skeleton.SetPosition({0, 2, 1});
  auto& diver = skeleton.Add<BoardDiver>();
  diver.pool = &pool;
  diver.leap = {0, -1.5f, -1};
  const float landing = diver.waitSeconds + diver.leapSeconds;
  Pass(landing + 0.2f);
  EXPECT_LT(skeleton.Position().y, 0) << "under water";
  // Since the start he has waited, leapt, been under and waited again, with 0.2 s to spare, so the
  // ice comes when his second wait is already over.
  Pass(diver.underSeconds + diver.waitSeconds);
  Strike({0, 0.5f, 0});
  Pass(diver.leapSeconds + 0.5f);
  EXPECT_NEAR(skeleton.Position().y, 0.6f, 0.1f);
  // Together with the previous pass this makes frozenSeconds + 0.5 after the strike, so the ice
  // has been gone for half a second and he has sunk through.
  Pass(pool.frozenSeconds - diver.leapSeconds);
  EXPECT_LT(skeleton.Position().y, 0);
}

}  // namespace
}  // namespace Doduva
