// Grass and plants that burn.
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/BurnScorchMark.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GrassBurnMath.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ground/PropBladeSource.h"
#include "game/flow/GameManager.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "game/things/grass/GrassBundleRegion.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

// Lights patches of grass by a landing bola, by a bind, by a direct request or by a burning
// neighbour, and follows them through burning to burnt out or doused. The fixture supplies a fire
// element, a bola to report to the hub, and patches with a single blade each. Time moves on only
// through Pass, so the tests pin down a moment by checking shortly before and shortly after it.
// Fire also works on what is around it: people standing in the grass, the hazards others perceive,
// lamps, sounds and the scorch mark.
struct GrassFire : BindStage {
  std::shared_ptr<BolaElementDefinition> fire = std::make_shared<BolaElementDefinition>();
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();

  GrassFire() {
    // A definition isn't of the fire kind by itself, and the tests use a plain one to show that it
    // lights nothing.
    fire->kind = BolaElementKind::Fire;
    fire->burn.burnFxPrefab = new SceneObject("Flames");
    fire->burn.burnFxScale = 0.5f;
    Pass(0.1f);
  }
  // Makes a patch with its centre at x on the ground. The blade is a child object, so shrinking or
  // hiding it leaves the patch itself as it is.
  static GrassBurnable& AddGrass(float x) {
    auto& object = *new SceneObject("Grass");
    object.SetPosition({x, 0, 0});
    (new SceneObject("Blade", &object))->Add<MeshRenderer>();
    object.Add<PropBladeSource>();
    return object.Add<GrassBurnable>();
  }
  static MeshRenderer& BladeOf(const GrassBurnable& grass) { return *grass.Owner().InChildren<MeshRenderer>(); }
  // False both for somebody who was never lit and for somebody whose fire has gone out, as the
  // component may outlast the flames.
  static bool IsBurning(const RagdollBindable& person) {
    const auto* burn = person.Owner().Get<RagdollBurnReaction>();
    return burn && burn->IsBurning();
  }
};

TEST_F(GrassFire, SpreadsFromPatchToPatchAndLeavesScorchedGround) {
  // The gaps are 3.5 and 3.6, just within and just beyond what a burning patch reaches.
  GrassBurnable &first = AddGrass(0), &next = AddGrass(3.5f), &last = AddGrass(7.1f);
  auto& scorch = first.Owner().Add<BurnScorchMark>();
  scorch.mark = new SceneObject("Soot");
  scorch.mark->SetActive(false);
  // A landing 1.7 from the centre is too far, and one at 1.5 is near enough. Height doesn't count,
  // as the 9 below shows.
  ElementFieldHub::NotifyLanded(bola, {-1.7f, 0, 0}, fire);
  EXPECT_FALSE(first.IsBurning());
  ElementFieldHub::NotifyLanded(bola, {-1.5f, 9, 0}, std::make_shared<BolaElementDefinition>());
  EXPECT_FALSE(first.IsBurning()) << "not a fire";
  ElementFieldHub::NotifyLanded(bola, {-1.5f, 9, 0}, fire);
  ASSERT_TRUE(first.IsBurning());
  const auto flames =
      std::ranges::find(World::Roots(), "Flames(Clone)", [](const SceneObject* root) { return root->Name(); });
  ASSERT_NE(flames, World::Roots().end());
  // 1.4 is the smallest scale for the flames of a patch, and the element's burnFxScale of 0.5 is
  // multiplied onto it.
  EXPECT_NEAR((*flames)->LocalScale().x, 1.4f * 0.5f, 0.001f);

  // The neighbour catches between 1.1 and 1.3 seconds after the first patch was lit.
  Pass(1.1f);
  EXPECT_FALSE(next.IsBurning());
  Pass(0.2f);
  EXPECT_TRUE(next.IsBurning());
  // Now 3.9 seconds have passed and the patch still burns; at 4.2 it is burnt out. The scorch mark
  // must not show before that.
  Pass(2.6f);
  EXPECT_TRUE(first.IsBurning());
  EXPECT_FALSE(scorch.Revealed());
  Pass(0.3f);
  EXPECT_TRUE(first.IsBurntOut() && scorch.mark->IsActiveInScene());
  // The blades have begun to shrink by now, but they are hidden only later.
  EXPECT_LT(BladeOf(first).Owner().LocalScale().x, 0.9f);
  Pass(2);
  EXPECT_FALSE(BladeOf(first).IsEnabled());
  EXPECT_TRUE(next.IsBurntOut());
  first.RequestIgnite(fire);
  EXPECT_TRUE(first.IsBurntOut()) << "nothing is left to burn";
  EXPECT_FALSE(last.IsBurning() || last.IsBurntOut()) << "too far away";
  // Patches that are burnt out have to take themselves off the list of hazards, or people would go
  // on fearing them.
  EXPECT_TRUE(Emotion::EmotionPerceptionHub::Hazards().empty());
}

TEST_F(GrassFire, LightsWhoStandsInIt) {
  const RagdollBindable &inside = AddTarget({0.8f, 0, 0}), &outside = AddTarget({3, 0, 0});
  GrassBurnable& grass = AddGrass(0);
  auto& level = (new SceneObject("Level"))->Add<Level>();
  // The casts give the list a single element type, which C++ can't work out from two unrelated
  // classes.
  for (const Component* part : {static_cast<const Component*>(&inside), static_cast<const Component*>(&outside),
                                static_cast<const Component*>(&grass)})
    part->Owner().SetParent(&level.Owner());
  // Shorter than the grass burns, so the person goes out while the fire around them is still
  // alive.
  fire->burn.burnDuration = 1;
  Pass(0.1f);
  grass.RequestIgnite(fire);
  // The patch reports itself as a hazard as soon as it is lit, before any time passes.
  ASSERT_EQ(Emotion::EmotionPerceptionHub::Hazards().size(), 1u);
  EXPECT_EQ(Emotion::EmotionPerceptionHub::Hazards()[0]->ThreatLevel(), 1);
  Pass(0.1f);
  EXPECT_TRUE(IsBurning(inside));
  EXPECT_FALSE(IsBurning(outside));
  Pass(1.2f);
  EXPECT_TRUE(grass.IsBurning());
  // Still standing in burning grass, the person isn't lit a second time, and counts as bound.
  EXPECT_TRUE(inside.IsBound() && !IsBurning(inside)) << "once in a fire, and out of play after it";
  EXPECT_FALSE(outside.IsBound());
}

TEST_F(GrassFire, CatchesFromWhoIsBoundInIt) {
  GrassBurnable &below = AddGrass(0), &beside = AddGrass(5);
  // The bind happens 1.2 above the ground and half a metre from the centre, which still reaches
  // the grass below.
  ElementFieldHub::NotifyBindReaction(bola, {0.5f, 1.2f, 0}, std::make_shared<BolaElementDefinition>());
  EXPECT_FALSE(below.IsBurning()) << "not by fire";
  ElementFieldHub::NotifyBindReaction(bola, {0.5f, 1.2f, 0}, fire);
  EXPECT_TRUE(below.IsBurning());
  EXPECT_FALSE(beside.IsBurning());
}

TEST_F(GrassFire, IsFoundAndDoused) {
  GrassBurnable &near = AddGrass(0), &far = AddGrass(10), &unlit = AddGrass(5);
  near.RequestIgnite(fire);
  far.RequestIgnite(fire);
  // The centre is 3 away, yet 2.1 is enough and 1.9 isn't, so the edge lies about 1 from the
  // centre. Height is ignored here as well.
  EXPECT_TRUE(GrassBurnable::AnyBurningWithin({-3, 9, 0}, 2.1f)) << "as far as its edge";
  // A radius of 0 finds nothing, even in the middle of a burning patch.
  EXPECT_FALSE(GrassBurnable::AnyBurningWithin({-3, 0, 0}, 1.9f) || GrassBurnable::AnyBurningWithin(Zero, 0));
  EXPECT_FALSE(GrassBurnable::TryFindBurningWithin({-3, 0, 0}, 2.9f)) << "its centre";
  // The patch at 5 is closer but isn't lit. Of the two that burn, the one at 10 is 4 away and the
  // one at 0 is 6 away.
  EXPECT_NEAR(GrassBurnable::TryFindBurningWithin({6, 0, 0}, 20)->x, 10, 0.001f);

  // From -1 to the right over a length of 8 this ends at x = 7, short of the patch at 10. The one
  // at 5 lies on the way, but it doesn't burn and isn't counted.
  EXPECT_EQ(GrassBurnable::DouseAllWithin({-1, 0, 0}, Right, 8, 0.9f), 1);
  Pass(1);
  EXPECT_TRUE(near.IsBurntOut() && far.IsBurning());
  EXPECT_FALSE(unlit.IsBurntOut());
  EXPECT_TRUE(BladeOf(near).IsEnabled());
  EXPECT_EQ(BladeOf(near).Owner().LocalScale().x, 1) << "what hasn't burnt stays";
}

TEST_F(GrassFire, WaitsUntilTheBladesAreGathered) {
  auto& meadow = *new SceneObject("Meadow");
  auto& region = meadow.Add<GrassBundleRegion>();
  auto& grass = meadow.Add<GrassBurnable>();
  Pass(0.1f);
  // The result isn't needed: the call sets the gathering going, and the grass has to wait for that
  // before it may burn.
  region.GetWrapSurface({.hitPoint = -Forward, .cordLength = 2});
  grass.OnElementBindReaction(fire, Zero);
  EXPECT_TRUE(grass.IsPendingIgnite());
  // Dousing also covers a patch that is still waiting to burn, and counts it.
  EXPECT_EQ(GrassBurnable::DouseAllWithin(-Right, Right, 3, 0.9f), 1);
  EXPECT_FALSE(grass.IsPendingIgnite());

  grass.OnElementBindReaction(fire, Zero);
  Pass(0.1f);
  EXPECT_FALSE(grass.IsBurning());
  // Two blades remain, at 1 and 1.5, and the patch moves to the middle between them, 1.25.
  region.ClearRound(std::vector{Vec3(1, 0, 0), Vec3(1.5f, 0, 0)});
  EXPECT_NEAR(grass.PatchCenter().x, 1.25f, 0.01f) << "what is left";
  Pass(0.1f);
  EXPECT_TRUE(grass.IsBurning());
  EXPECT_TRUE(region.IsBound()) << "nobody gathers burning grass";
}

// Ten people on six patches of dry grass.
TEST(GrassCrowdOnFire, HasALampForEachFlameAndLeavesNothingToTheNextLevel) {
  const WholeGame game;
  LevelRun::PlayLevel("Dev/GrassCrowd");
  // Counts the lamps of the whole world that give light, including those the level has anyway.
  // That is why the tests subtract the number from before the fire.
  const auto lamps = [] {
    std::vector<Light*> all;
    FindAll(all);
    return std::count_if(all.begin(), all.end(), [](const Light* light) { return light->intensity > 0.01f; });
  };
  NewWorld::Pass(0.3f);
  const auto before = lamps();
  auto most = before;
  // Looks at the lamps ten times a second for six seconds and keeps the highest number, since the
  // flames don't start and end together.
  for (int i = 0; i < 60; ++i) {
    NewWorld::Pass(0.1f);
    most = std::max(most, lamps());
  }
  EXPECT_GE(most - before, 14);
  EXPECT_LE(most - before, 20) << "a few may still be fading";

  Main::GameManager()->retry = true;
  NewWorld::Pass(0.2f);
  // Removed from the reloaded level before the count, so that lamps and sounds found from here on
  // are what the retry left over.
  DestroyNow(Main::GameManager()->currentLevel->Owner().Child("Spark"));
  EXPECT_EQ(lamps(), before);
  NewWorld::Pass(2);
  EXPECT_EQ(Sound::VoicesPlaying(), 0);
}

TEST(GrassBurnMath, FlamesFitThePatchAndBladesShrink) {
  // 2.2 / 1.6 = 1.375 is raised to the lower limit of 1.4, while 3.2 / 1.6 = 2 lies between the
  // limits and stays.
  EXPECT_FLOAT_EQ(GrassBurnMath::FireScale(2.2f, 1.6f, {1.4f, 3}), 1.4f);
  EXPECT_FLOAT_EQ(GrassBurnMath::FireScale(3.2f, 1.6f, {1.4f, 3}), 2);
  // A reference size of 0 can't be divided by and gives the plain scale 1, not the upper limit.
  EXPECT_FLOAT_EQ(GrassBurnMath::FireScale(9, 0, {0.5f, 3}), 1);
  // Half the time gives a quarter of the shrinking, 0.5 * 0.5, so the blades go slowly at first. A
  // duration of 0 gives 0 instead of a division by zero.
  EXPECT_FLOAT_EQ(GrassBurnMath::BladeShrink01(0.3f, 0.6f), 0.25f);
  EXPECT_EQ(GrassBurnMath::BladeShrink01(0, 0), 0);
}

}  // namespace
}  // namespace Doduva::Bola
