// Grass that a bola gathers: the patch from round to round, its blades, and the sheaf that jumps.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "game/things/BindableProp.h"
#include "game/things/grass/GrassBundleGatherer.h"
#include "game/things/grass/GrassSheafImpact.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Tests gathering from the bare sums up to a whole jump. The first tests call GrassGatherMath
// alone; the later ones build patches in a small level and drive a round as a rope would. Asking a
// region for its wrap surface opens the round and picks the blades, bind progress bends and pulls
// them, the bind sends the sheaf up, and ClearRound tells the region which blades are left. Region
// and gatherer share that state, so the order of calls matters.
TEST(GrassGatherMathTest, OnlyWhoOutweighsEverythingIsTheCore) {
  // A lone thing needs 6 × 1.5 = 9, so 8.9 fails and 9 just passes. Among several, the heaviest
  // also needs twice the next one: 60 passes against 29 (58) but not against 31 (62). The sum does
  // not count, for 10 + 29 would ask for 78.
  const struct {
    std::vector<float> masses;
    int core;
  } cases[] = {{{}, -1}, {{8.9f}, -1}, {{9}, 0}, {{60, 60}, -1}, {{10, 60, 29}, 1}, {{31, 60}, -1}, {{0, -5, 12}, 2}};
  for (const auto& [masses, core] : cases)
    EXPECT_EQ(GrassGatherMath::SelectCoreIndex(masses, 6, 1.5f, 2), core) << testing::PrintToString(masses);
}

TEST(GrassGatherMathTest, TheSheafStandsInThePatchNearTheHit) {
  const Vec3 patch{5, 1, 5};
  // The hit is 2 from the patch along x. Drawn back by 0.8 × 0.5 = 0.4 that leaves 1.6, hence 6.6;
  // the height is the patch's, not the hit's.
  const Vec3 center = GrassGatherMath::GatherCenter({7, 3, 5}, patch, 0.8f, 0.5f, 2, 0.2f);
  EXPECT_LT(Distance(center, {6.6f, 1, 5}), 1e-4f);
  // With nothing drawn back the full 2 is cut to 2 − 0.2 = 1.8, hence 6.8.
  EXPECT_LT(Distance(GrassGatherMath::GatherCenter({7, 3, 5}, patch, 0.8f, 0, 2, 0.2f), {6.8f, 1, 5}), 1e-4f);
  // A hit 0.1 away is nearer than the 0.4 drawn back, so the result stops at the patch instead of
  // passing to its far side.
  EXPECT_LT(Distance(GrassGatherMath::GatherCenter({5.1f, 0, 5}, patch, 0.8f, 0.5f, 2, 0.2f), patch), 1e-4f);
}

TEST(GrassGatherMathTest, TheSheafRisesIntoHighCoils) {
  EXPECT_NEAR(GrassGatherMath::BundleLiftAmount(0.8f, 1, 1.14f, 0.4f, 0.05f, 0.35f), 0.35f, 1e-5f);
  EXPECT_NEAR(GrassGatherMath::BundleLiftAmount(0.4f, 0.6f, 1, 0.4f, 0.05f, 0.35f), 0.1f, 1e-5f);
  EXPECT_EQ(GrassGatherMath::BundleLiftAmount(0.4f, 0.48f, 1, 0.4f, 0.05f, 0.35f), 0);
}

TEST(GrassGatherMathTest, PeopleAreHeldWhereTheCoilsAreOnThem) {
  // The band is carried from a base at 1 to one at 0.9: 1 + 0.2 − 0.9 = 0.3 and 1 + 0.6 − 0.9 =
  // 0.7. It comes back lower end first, though it went in the other way round.
  const auto band = GrassGatherMath::TranslateCoverageBand({0.6f, 0.2f}, 1, 0.9f, 1.7f, 0.1f);
  ASSERT_TRUE(band);
  EXPECT_NEAR(band->lo, 0.3f, 1e-5f);
  EXPECT_NEAR(band->hi, 0.7f, 1e-5f);
  // This band would run from −0.45 to 0.05. The 0.05 above the feet is less than the 0.1 asked
  // for, so there is no band at all.
  EXPECT_FALSE(GrassGatherMath::TranslateCoverageBand({0, 0.5f}, 0, 0.45f, 1.7f, 0.1f)) << "below their feet";
}

// Flat ground with its top at y = 0. NewWorld is a base and so is built before the members, which
// matters because level is created in a member initializer.
struct GrassTest : testing::Test, NewWorld {
  SceneObject& level = *new SceneObject("Level");
  GrassTest() {
    level.Add<Level>();
    auto& ground = *new SceneObject("Ground", &level);
    ground.SetPosition({0, -0.5f, 0});
    ground.Add<BoxCollider>().SetSize({50, 1, 50});
  }

  // Blades half a metre high at these places along x.
  GrassBundleGatherer& AddPatch(float x, const std::vector<float>& blades) const {
    auto& patch = *new SceneObject("Patch", &level);
    // Switched off while it is put together, so that it comes alive only once the roots and the
    // radius are set.
    patch.SetActive(false);
    patch.SetPosition({x, 0, 0});
    auto& root = *new SceneObject("Blades", &patch);
    for (const float at : blades) {
      auto& blade = *new SceneObject("Blade", &root);
      // Places are in the world, not relative to the patch: a patch at 10 takes blades at 9.5 and
      // 10.5.
      blade.SetPosition({at, 0, 0});
      blade.Add<MeshRenderer>().mesh = Mesh::Cube();
    }
    auto& sheaf = *new SceneObject("Sheaf", &patch);
    sheaf.Add<CapsuleCollider>().SetEnabled(false);
    sheaf.Add<GrassSheafImpact>().SetEnabled(false);
    auto& region = patch.Add<GrassBundleRegion>();
    region.patchRadius = 1;
    region.sheafRoot = &sheaf;
    auto& gatherer = patch.Add<GrassBundleGatherer>();
    gatherer.bladesRoot = &root;
    gatherer.sheafRoot = &sheaf;
    // Nothing here sets gatherer.region, yet the tests read it straight from the result, so the
    // region has to be on the patch by now.
    patch.SetActive(true);
    return gatherer;
  }
  BindableProp& AddThing(float x, float mass) const {
    auto& object = *new SceneObject("Thing", &level);
    object.SetPosition({x, 0, 0});
    auto& body = object.Add<Rigidbody>();
    body.SetMass(mass);
    // Without gravity a thing stays where the test puts it, as it has no collider to stand on.
    body.SetUseGravity(false);
    auto& prop = object.Add<BindableProp>();
    prop.localCenter = {0, 0.5f, 0};
    return prop;
  }
  // More than a question: the first call of a round also picks the blades and the members, so
  // tests call it for that effect, too.
  static Sim::CylinderSurface Wrap(GrassBundleRegion& region, float cord) {
    return region.GetWrapSurface({.hitPoint = region.ArmedCenterWorld() - Forward, .cordLength = cord});
  }
  static void Bind(GrassBundleRegion& region) {
    region.OnBindProgress(1);
    region.OnBindReactionCue();
    region.OnBound({}, {}, Up);
  }
};

TEST_F(GrassTest, APatchShrinksToWhatIsLeftAndIsThenOutOfReach) {
  // There is no gatherer on this patch, so the test plays its part and ends the rounds through
  // ClearRound.
  auto& region = (new SceneObject("Patch", &level))->Add<GrassBundleRegion>();
  int bound = 0;
  region.BoundEvent().Add([&](IBindable&) { ++bound; });
  const Sim::CylinderSurface first = Wrap(region, 2);
  EXPECT_LT(Distance(Wrap(region, 8).basePoint, first.basePoint), 1e-5f) << "one sheaf a round";
  Bind(region);
  Bind(region);
  // The second bind falls into the same round and must not be reported again.
  EXPECT_EQ(bound, 1);
  // Until the round is cleared the surface lies far below the ground, where no throw meets it. The
  // patch is not bound yet, since blades may be left.
  EXPECT_LT(region.GetHitSurface().basePoint.y, -1000);
  EXPECT_FALSE(region.IsBound());

  region.ClearRound(std::vector<Vec3>{{1, 0, 0}, {2, 0, 0}});
  // The middle of 1 and 2 is 1.5. The radius of 0.85 reaches 0.35 past the blades, which are 0.5
  // from there.
  EXPECT_LT(Distance(region.GetHitSurface().basePoint, {1.5f, 0, 0}), 1e-5f);
  EXPECT_NEAR(region.GetHitSurface().radius, 0.85f, 1e-5f);
  region.ClearRound({});
  EXPECT_TRUE(region.IsBound());
  EXPECT_LT(Wrap(region, 2).basePoint.y, -1000);
  EXPECT_FALSE(region.IsRoundActive());
}

TEST_F(GrassTest, BurningGrassIsNeverGatheredAgain) {
  auto& region = (new SceneObject("Patch", &level))->Add<GrassBundleRegion>();
  Wrap(region, 2);
  region.RetireExternally();
  // A round can end after the fire has taken the patch. The blade it reports at x = 1 must neither
  // revive the patch nor move its centre.
  region.ClearRound(std::vector<Vec3>{{1, 0, 0}});  // the round that was on
  EXPECT_TRUE(region.IsBound());
  EXPECT_LT(region.GetHitSurface().basePoint.y, -1000);
  EXPECT_EQ(region.ArmedCenterWorld(), Zero);
}

TEST_F(GrassTest, CountsOnceAndNoLongerWhenItBurnsOrANeighbourTakesIt) {
  GrassBundleRegion &tied = *AddPatch(0, {0}).region, &burning = *AddPatch(5, {5}).region,
                    &taken = *AddPatch(10, {10}).region;
  for (GrassBundleRegion* patch : {&tied, &burning, &taken}) patch->countTowardClear = true;
  auto& game = level.Add<BolaGameController>();
  World::Frame(0.02f);
  for (int round = 0; round < 2; ++round) {
    Wrap(tied, 2);
    Bind(tied);
    tied.ClearRound(std::vector<Vec3>{{1, 0, 0}});
  }
  // Running empty after a bind is no forfeit; the patch has already counted as bound.
  tied.ClearRound({});
  EXPECT_EQ(game.BoundCount(), 1);
  EXPECT_EQ(game.ForfeitCount(), 0);
  burning.RetireExternally();
  EXPECT_EQ(game.ForfeitCount(), 1);
  // Emptied without ever having been bound, as when a neighbour gathers its last blade.
  taken.ClearRound({});
  EXPECT_EQ(game.ForfeitCount(), 2);
}

TEST_F(GrassTest, NoRopeTiesWhatIsBeingTiedOrGone) {
  GrassBundleGatherer& grass = AddPatch(0, {-0.8f, -0.7f, 0.8f});
  GrassBundleRegion& region = *grass.region;
  region.minGatherRadius = 0.3f;
  World::Frame(0.02f);
  const auto isOutOfReach = [&](float x) {
    return region.GetWrapSurface({.hitPoint = {x, 0, 0}, .cordLength = 0.6f}).IsOutOfReach();
  };
  // The nearest blade is 0.7 away, too far for so short a cord. From −1 the two on the left are
  // found, which opens the round; asking there again is still answered.
  EXPECT_TRUE(isOutOfReach(0)) << "nothing grows there";
  EXPECT_FALSE(isOutOfReach(-1));
  EXPECT_TRUE(isOutOfReach(1)) << "one rope at a time";
  EXPECT_FALSE(isOutOfReach(-1));
  Bind(region);
  Pass(0.3f);
  EXPECT_EQ(grass.RemainingBladeCount(), 1);
  // The blade at 0.8 still stands, so a refusal at x = 1 is not for want of grass.
  region.RetireExternally();
  EXPECT_TRUE(isOutOfReach(1)) << "it burns";
}

TEST_F(GrassTest, SeveralInItAreLeftToABundle) {
  GrassBundleGatherer& grass = AddPatch(0, {-0.5f, 0.5f});
  BindableProp& first = AddThing(-0.3f, 40);
  const Sim::WrapSurfaceQuery query{.hitPoint = -Forward, .cordLength = 4};
  World::Frame(0.02f);
  EXPECT_TRUE(grass.region->HandOver(query).empty()) << "one alone is its own";
  EXPECT_EQ(grass.region->CoreMember(), &first);

  GrassBundleGatherer& other = AddPatch(10, {9.5f, 10.5f});
  BindableProp &left = AddThing(9.7f, 60), &right = AddThing(10.3f, 20);
  World::Frame(0.02f);
  // By mass the left one could be the core, 60 being more than twice 20, but two in one patch go
  // to the bundle all the same.
  EXPECT_EQ(other.region->HandOver({.hitPoint = {10, 0, -1}, .cordLength = 4}).size(), 2u);
  Bind(*other.region);
  EXPECT_FALSE(left.IsBound() || right.IsBound()) << "the bundle sees to that";
  EXPECT_TRUE(other.IsGateOpen());
  EXPECT_EQ(left.AttachRoot()->AllInChildren<MeshRenderer>().size(), 1u) << "each with the grass that is nearest";
  EXPECT_EQ(right.AttachRoot()->AllInChildren<MeshRenderer>().size(), 1u);
}

TEST_F(GrassTest, WhoStandsInItIsTakenAlong) {
  GrassBundleRegion& region = *AddPatch(0, {0}).region;
  // Only light qualifies. The others each fail for one reason: already bound, wrapped along
  // another axis, too far off or inactive.
  BindableProp &light = AddThing(0.4f, 5), &bound = AddThing(0.1f, 5), &leaning = AddThing(-0.3f, 5);
  BindableProp &away = AddThing(0, 5), &off = AddThing(0.2f, 5);
  away.Owner().SetPosition({0, 0, 3});
  leaning.localWrapAxis = Right;
  off.Owner().SetActive(false);
  World::Frame(0.02f);
  bound.OnBound({}, {}, Up);
  const float radius = Wrap(region, 4).radius;
  ASSERT_EQ(region.SweptMembers().size(), 1u);
  EXPECT_EQ(region.SweptMembers()[0], &light);
  EXPECT_FALSE(region.CoreMember());
  // The grass weighs 6 and the thing 5, so their common centre is 0.4 × 5 / 11 from the blade and
  // 0.4 × 6 / 11, about 0.22, from the thing. With 0.3 for the thing itself the radius must exceed
  // 0.52.
  EXPECT_GT(radius, 0.3f + 0.4f * 6 / 11) << "round the thing, too";
  EXPECT_FALSE(light.IsBound());
  Bind(region);
  EXPECT_TRUE(light.IsBound());
  EXPECT_FALSE(away.IsBound());
}

// Counts its calls, so that an element reported twice shows up as well as one not reported.
struct Feeler : Component, IElementBindReceiver {
  int felt = 0;
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) override { ++felt; }
};
COMPONENT(Feeler);

TEST_F(GrassTest, WhoStandsInItFeelsTheBolaOnce) {
  const auto ice = std::make_shared<BolaElementDefinition>();
  for (const bool alone : {true, false}) {
    GrassBundleGatherer& grass = AddPatch(alone ? 0.0f : 9.0f, {0});
    const float x = grass.Owner().Position().x;
    auto& feeler = AddThing(x, 5).Owner().Add<Feeler>();
    if (!alone) AddThing(x + 0.2f, 5);
    World::Frame(0.02f);
    if (!alone) grass.region->HandOver({.hitPoint = {x, 0, -1}, .cordLength = 4});
    Wrap(*grass.region, 4);
    grass.OnElementBindReaction(ice, {});
    EXPECT_EQ(feeler.felt, alone) << "those of a bundle are told by the rope";
  }
}

TEST_F(GrassTest, AHeavyThingJumpsWithTheGrassRoundIt) {
  GrassBundleGatherer& grass = AddPatch(0, {-0.5f, 0.9f});
  BindableProp& heavy = AddThing(0.4f, 40);
  World::Frame(0.02f);
  // The core sets the centre: the sheaf stands at 0.4 and not at 0.2, midway between the blades.
  EXPECT_NEAR(Wrap(*grass.region, 4).basePoint.x, 0.4f, 1e-4f);
  EXPECT_EQ(grass.region->CoreMember(), &heavy);
  Bind(*grass.region);
  EXPECT_EQ(grass.region->AttachRoot(), heavy.AttachRoot());
  EXPECT_FALSE(grass.IsGateOpen());
  // AddThing gives no renderer, so the two found here are the blades.
  EXPECT_EQ(heavy.AttachRoot()->AllInChildren<MeshRenderer>().size(), 2u) << "at once: the bind may throw it up";
  Pass(0.2f);
  EXPECT_GT(heavy.Body()->Velocity().y, 2);
  Pass(1.3f);
  EXPECT_TRUE(grass.IsGateOpen());
}

TEST_F(GrassTest, BladesComeOutOnceTheyHaveBentAndNeighboursGiveTheirs) {
  GrassBundleGatherer &grass = AddPatch(0, {-0.8f, 0, 0.8f}), &neighbour = AddPatch(2, {1.05f, 2.5f});
  World::Frame(0.02f);
  // Held before the wrap, because gathered blades end up under the sheaf.
  SceneObject& blade = *grass.bladesRoot->Children()[0];
  Wrap(*grass.region, 2.2f);
  // Three of its own and the neighbour's at 1.05. That leaves the neighbour only the blade at 2.5,
  // on which it centres anew.
  EXPECT_EQ(grass.GatheredCount(), 4);
  EXPECT_EQ(grass.RemainingBladeCount(), 0);
  EXPECT_EQ(neighbour.RemainingBladeCount(), 1);
  EXPECT_NEAR(neighbour.region->ArmedCenterWorld().x, 2.5f, 1e-4f);

  // With an empty curve the bend equals the progress. Up to 0.35 a blade only bends in its place;
  // from there to 1 it travels to the sheaf.
  grass.bendCurve = {};
  grass.region->OnBindProgress(0.35f);
  World::Frame(0.02f);
  EXPECT_NEAR(blade.Position().x, -0.8f, 1e-4f);
  EXPECT_NEAR(blade.Get<MeshRenderer>()->Block().GetFloat("_Bend01"), 0.35f, 1e-4f);
  // Halfway between 0.35 and 1, so the blade is in the middle of its way.
  grass.region->OnBindProgress(0.675f);
  grass.region->OnBindProgress(0.1f);  // it never bends back
  World::Frame(0.02f);
  EXPECT_NEAR(blade.Position().y, 0.25f, 1e-3f) << "at the top of its arc";
  grass.region->OnBindProgress(1);
  World::Frame(0.02f);
  EXPECT_LT(Length(blade.Position()), 0.16f);
}

TEST_F(GrassTest, TheSheafJumpsWithItsRopeAndTheLevelWaitsUntilItIsDown) {
  // The blade at 5 is out of reach and keeps this round from finishing the patch.
  GrassBundleGatherer& grass = AddPatch(0, {-0.8f, 0, 0.8f, 5});
  grass.finishPullSeconds = 0;
  World::Frame(0.02f);
  Wrap(*grass.region, 4);
  Bind(*grass.region);
  EXPECT_EQ(grass.RoundCount(), 1);
  SceneObject& rope = *new SceneObject("Rope", grass.region->AttachRoot());  // as a bola does right after the bind
  SceneObject& sheaf = *grass.region->sheafRoot;
  Pass(0.1f);
  // The rope was hung on the attach root. It must be under the sheaf when that leaves the patch
  // for the level, or it would stay behind.
  EXPECT_TRUE(rope.IsBelow(sheaf));
  EXPECT_EQ(sheaf.AllInChildren<MeshRenderer>().size(), 3u);
  EXPECT_EQ(sheaf.Parent(), &level);
  EXPECT_FALSE(grass.IsGateOpen()) << "it has only left the ground";
  EXPECT_FALSE(grass.region->IsBound()) << "a blade is left";
  Pass(0.3f);
  EXPECT_GT(sheaf.Position().y, 0.5f);
  EXPECT_FALSE(grass.IsGateOpen());
  Pass(1.5f);
  EXPECT_LT(sheaf.Position().y, 1);
  EXPECT_TRUE(grass.IsGateOpen());
}

TEST_F(GrassTest, WhoFallsBoundIntoItPressesItDown) {
  const GrassBundleGatherer& grass = AddPatch(0, {-0.5f, 0.5f, 4});
  auto& person = *Instantiate(*Assets::Template("People/Person"), &level).Get<RagdollBindable>();
  const auto bend = [&](std::size_t blade) {
    return grass.bladesRoot->Children()[blade]->Get<MeshRenderer>()->Block().GetFloat("_Bend01");
  };
  Pass(0.5f);
  EXPECT_EQ(bend(0), 0) << "he only stands there";
  // Standing had no effect for half a second, so what bends the blades from here on is his fall.
  person.OnBindStarted({}, {});
  person.OnBound({}, {}, Up);
  Pass(4);
  EXPECT_GT(bend(0), 1);
  EXPECT_GT(bend(1), 1);
  EXPECT_EQ(bend(2), 0) << "out of reach";
}

}  // namespace
}  // namespace Doduva::Bola
