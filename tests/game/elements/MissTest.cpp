// What special bolas leave on the floor when they miss, and a tornado round things that are bound.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ground/BriefPatches.h"
#include "game/elements/ground/ElementFieldSurfaceFade.h"
#include "game/elements/ground/ElementGroundFieldSpawner.h"
#include "game/elements/ground/SlipperyPatch.h"
#include "game/elements/water/puddles/PuddleSurface.h"
#include "game/elements/water/puddles/WaterPuddleAnchor.h"
#include "game/elements/wind/WindGroundField.h"
#include "game/elements/wind/WindPropTornadoFeature.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/things/BindableProp.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using Element = std::shared_ptr<BolaElementDefinition>;

TEST(WaterPuddleReveal, BurstsThenCreeps) {
  // The burst goes from 0.06 to 0.72 within 0.12 seconds, and the creep covers the rest within one
  // second more.
  const auto at = [](float t) { return WaterPuddleReveal::RevealFraction(t, 0.06f, 0.72f, 0.12f, 1); };
  // Each pair is a time and the expected share; -1 and 9 lie outside and are clamped. Halfway
  // through the creep, at 0.62, an ease-out has done three quarters of the rest: 0.72 + 0.28 *
  // 0.75 = 0.93.
  for (const Vec2 step : {Vec2(-1, 0.06f), {0, 0.06f}, {0.12f, 0.72f}, {0.62f, 0.93f}, {1.12f, 1}, {9, 1}})
    EXPECT_NEAR(at(step.x), step.y, 1e-4f) << step.x;
  // Compares the growth over 0.002 seconds before and after the change from burst to creep. A
  // ratio near 1 means that the speeds meet.
  EXPECT_NEAR((at(0.12f) - at(0.118f)) / (at(0.122f) - at(0.12f)), 1, 0.2f) << "no jerk between the two";
  // Phases of zero length count as over, so the puddle is full at once and nothing is divided by
  // zero.
  EXPECT_EQ(WaterPuddleReveal::RevealFraction(0, 0.06f, 0.72f, 0, 0), 1);
  EXPECT_EQ(WaterPuddleReveal::RevealFraction(0.2f, 0.06f, 0.72f, 0.1f, 0), 1);
  EXPECT_NEAR(WaterPuddleReveal::JudgeFraction(0.5f, 0.1f), 0.5f, 1e-4f);
}

struct Misses : testing::Test, Yard {
  // Members are built in the order of their declaration, so the root has to come before the two
  // components that are added to it.
  SceneObject& root = *new SceneObject("Level");
  Level& level = root.Add<Level>();
  BolaLauncher& launcher = root.Add<BolaLauncher>();

  Misses() {
    level.bolaMissPhysics = level.envInteractionsEnabled = true;
    launcher.config = std::make_shared<BolaConfig>();
    LevelFx::SetLevelRoot(&root);
    ElementGroundFieldSpawner::Install();
    auto& wall = *new SceneObject("Wall");
    // The wall stands on the floor, from -3 to 3 along x and 0.15 to either side of zero along z.
    // The spots in the tests below are chosen by these edges.
    wall.SetPosition({0, 0.9f, 0});
    wall.Add<BoxCollider>().SetSize({6, 1.8f, 0.3f});
    wall.Add<MeshRenderer>();
  }
  ~Misses() {
    // The forced element and the level root are static. Left as they are, they would reach into
    // the next test.
    BolaLauncher::ClearForcedShotElement();
    LevelFx::SetLevelRoot(nullptr);
  }
  static Element Load(const char* name) { return Assets::Load<BolaElementDefinition>(std::string("Elements/") + name); }
  // Install also serves to get at the spawner that is already there. The result is null until
  // something has been left, which is what ends the wait in Land.
  static ElementGroundField* Left() { return ElementGroundFieldSpawner::Install().LastField(); }
  BolaView& Throw(const Element& element) {
    // Set before the launch, so that the bola has its element from the start.
    BolaLauncher::SetForcedShotElement(element);
    return *launcher.Launch(std::vector<Vec2>{{340, 960}, {740, 960}});
  }
  // Until it leaves something; where its rope first touched the floor.
  std::optional<Vec3> Land(BolaView& bola) {
    std::optional<Vec3> touched;
    // The first point is kept, as value_or puts back what is already there on later contacts. The
    // handler writes to a local of this method, which is why it must be removed before returning.
    bola.MissedFallFloorContact.Add([&](BolaView&, Vec3 point, float) { touched = touched.value_or(point); });
    // Gives up after 150 steps, so the callers have to check that something was left.
    for (int i = 0; i < 150 && !Left(); ++i) World::Frame(Step);
    bola.MissedFallFloorContact.Clear();
    return touched;
  }
};

TEST_F(Misses, LeaveThingsWhereTheRopeFirstTouchesTheFloor) {
  struct Case {
    const char* element;
    std::string_view key;
    bool staysThere;
  };
  for (const Case& one : {Case{"Water", LevelFeatureKeys::WaterPuddleSpread, true},
                          {"Water", LevelFeatureKeys::IceFrostSpread, false},
                          {"Ice", LevelFeatureKeys::IceFrostSpread, true},
                          {"Ice", LevelFeatureKeys::WaterPuddleSpread, false},
                          {"Wind", LevelFeatureKeys::WaterPuddleSpread, true}}) {
    SCOPED_TRACE(std::string(one.element) + " with " + std::string(one.key));
    // One key at a time. Water and ice stay at the point of contact with their own key alone,
    // while wind does so with the key for water as well.
    level.levelFeatureKeys = {std::string(one.key)};
    BolaView& bola = Throw(Load(one.element));
    const std::optional<Vec3> touched = Land(bola);
    ASSERT_TRUE(Left());
    EXPECT_EQ(touched.has_value(), one.staysThere) << "the others lie below it before it has come down";
    // A field that isn't fixed to the point of contact goes on following the falling bola.
    EXPECT_EQ(Left()->Tracking(), !one.staysThere);
    Pass(0.5f);
    EXPECT_TRUE(!touched || Distance(Left()->Owner().Position(), *touched) < 0.01f);
    EXPECT_TRUE(bola.IsRopeBlinking());
    // Both have to go, or Left would find the old field and the next case would end its wait at
    // once.
    DestroyNow(&bola.Owner());
    DestroyNow(&Left()->Owner());
  }
}

TEST_F(Misses, LeaveNothingBehindAWall) {
  const Element wind = Load("Wind");
  // Lies behind the wall, and the next spot is 0.15 in front of its face. The last has the same
  // depth as the first but lies at x = 6, beyond the end at 3.
  EXPECT_FALSE(ElementGroundField::TryResolveSpot(*wind, {0, 0.1f, 2}));
  EXPECT_TRUE(ElementGroundField::TryResolveSpot(*wind, {0, 0.1f, -0.3f}));
  EXPECT_TRUE(ElementGroundField::TryResolveSpot(*wind, {6, 0.1f, 2})) << "past its end";
}

TEST_F(Misses, ALevelMayWantThemBrief) {
  root.Add<BriefPatches>();
  const auto* patch = ElementGroundField::TryPlace(Load("Wind"), {0, 0.1f, -2});
  ASSERT_TRUE(patch);
  // Read before any step has passed, so this is the whole time the patch was given.
  EXPECT_EQ(patch->Remaining(), 3);
}

TEST_F(Misses, OneSlipsAsFarAsThePuddleHasSpread) {
  level.levelFeatureKeys = {std::string(LevelFeatureKeys::WaterPuddleSpread)};
  const Element water = Load("Water");
  const auto* patch = SlipperyPatch::TryPlace(water, {0, 0.1f, -2});
  ASSERT_TRUE(patch);
  // The share of its full radius on which one really slips. The size of the visible surface is
  // compared separately, since it is full from the beginning.
  const auto share = [&] { return patch->Radius() / water->fieldRadius; };
  const auto* surface = patch->Owner().InChildren<PuddleSurface>();
  EXPECT_LT(share(), 0.06f);
  EXPECT_NEAR(surface->Owner().Scale().x, water->fieldRadius, 0.01f) << "its look spreads by itself";
  // The end of the burst, where the share is about 0.72. With the next wait it comes to 1.22
  // seconds, past the end of the creep at 1.12.
  Pass(0.12f);
  EXPECT_NEAR(share(), 0.73f, 0.03f);
  Pass(1.1f);
  EXPECT_NEAR(share(), 1, 1e-4f);
  EXPECT_NEAR(surface->Owner().Scale().x, water->fieldRadius, 0.01f);
}

TEST_F(Misses, OnlyHardReboundsSplashAndOnlyInWater) {
  for (const bool isWater : {true, false}) {
    WaterPuddleAnchor anchor(ElementGroundFieldSpawner::Install(), Throw(Load(isWater ? "Water" : "Ice")),
                             Load(isWater ? "Water" : "Ice"));
    // Nothing can be placed where there is no floor, and the failure must not use up the anchor:
    // the next contact still places the patch.
    anchor.HandleContact({99, 0, 0}, 5, 1);
    EXPECT_FALSE(anchor.Placed()) << "no floor there";
    // This contact places the patch and is not counted as a splash, though it is hard enough to be
    // one.
    anchor.HandleContact({0, 0, -2}, 5, 2);
    ASSERT_TRUE(anchor.Placed());
    anchor.HandleContact({0, 0, -2}, 5, 2.2f);     // too soon
    anchor.HandleContact({0, 0, -2}, 2.4f, 2.3f);  // too soft
    EXPECT_EQ(anchor.ReboundSplashCount(), 0);
    // The same moment as the soft contact before it, just a little harder. So that one was refused
    // for its speed, and refusing it didn't start the waiting time anew.
    anchor.HandleContact({0, 0, -2}, 2.5f, 2.3f);
    EXPECT_EQ(anchor.ReboundSplashCount(), isWater ? 1 : 0);
  }
}

// ---- The tornado that stands ---------------------------------------------------------------------

struct StandingTornado : Misses {
  Element wind = Load("Wind");
  static Rigidbody& AddBox(Vec3 position) {
    auto& box = *new SceneObject("Box");
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize({0.4f, 0.4f, 0.4f});
    return box.Add<Rigidbody>();
  }
  WindGroundField& Place() {
    // The spot lies clear of the wall on its near side. The cast is dereferenced at once, so the
    // element has to yield a wind field there.
    return *dynamic_cast<WindGroundField*>(ElementGroundField::TryPlace(wind, {0, 0.1f, -4}));
  }
};

TEST_F(StandingTornado, LiftsAlikeAtAnyFrameRate) {
  std::vector<float> heights;
  for (const int rate : {20, 50, 200}) {
    Rigidbody& box = AddBox({2, 0.2f, -4});
    WindGroundField& tornado = Place();
    // As many frames as the rate, each 1 / rate long: one second in all cases.
    for (int i = 0; i < rate; ++i) World::Frame(1 / static_cast<float>(rate));
    heights.push_back(box.Position().y);
    DestroyNow(&tornado.Owner());
    DestroyNow(&box.Owner());
  }
  // Three boxes that stayed on the floor would agree as well, so the lift itself has to be shown
  // first.
  EXPECT_GT(heights[0], 0.8f);
  EXPECT_NEAR(heights[0], heights[1], 0.1f);
  EXPECT_NEAR(heights[2], heights[1], 0.1f);
}

TEST_F(StandingTornado, TurnsForItsTimeRoundWhatIsBoundThenThrows) {
  Rigidbody &kept = AddBox({0.3f, 0.2f, -4}), &swept = AddBox({2, 0.2f, -4});
  auto& prop = kept.Owner().Add<BindableProp>();
  WindGroundField& tornado = Place();
  // The list may hold null, as when something bound no longer exists.
  tornado.KeepWrappedInPlace(std::vector<Ref<IBindable>>{&prop, nullptr});
  // Stops just before the end, while the whirl still turns and the swept box hovers at about 2.
  // The later wait of 0.5 goes past the end and shows the throw.
  Pass(wind->fieldDuration - 0.1f);
  EXPECT_LT(Distance(kept.Position(), {0.3f, 0.2f, -4}), 0.05f);
  EXPECT_NEAR(swept.Position().y, 2, 0.5f);
  EXPECT_TRUE(tornado.IsEnabled());
  const auto away = [&] { return Length(Flat(swept.Position() - tornado.Owner().Position())); };
  const float before = away();
  Pass(0.5f);
  EXPECT_FALSE(tornado.IsEnabled());
  EXPECT_GT(away(), before + 0.5f);
}

TEST_F(StandingTornado, RisesWhereOnlyThingsAreBound) {
  // The wall stands at the origin, where the bins are going to be.
  DestroyNow(FindObject("Wall"));
  for (const bool isOn : {false, true}) {
    level.levelFeatureKeys.clear();
    if (isOn) level.levelFeatureKeys.emplace_back(LevelFeatureKeys::WindPropTornado);
    auto& bin = AddBox({0, 0.2f, 0}).Owner().Add<BindableProp>();
    bin.height = 3;
    launcher.SetTargets({&bin});
    Throw(wind);
    Pass(3);
    EXPECT_TRUE(bin.IsBound());
    const auto* tornado = dynamic_cast<WindGroundField*>(Left());
    ASSERT_EQ(tornado != nullptr, isOn);
    // The bound bin has to be left out of the sweep, or the tornado would carry off the very thing
    // it rose for.
    EXPECT_TRUE(!tornado || tornado->KeepsInPlace(bin.Body()));
    DestroyNow(&bin.Owner());
  }

  auto& bin = AddBox({0, 0.2f, 0}).Owner().Add<BindableProp>();
  using Members = std::vector<Ref<IBindable>>;
  // Null and a pillar don't matter beside a thing, but a single person spoils it. A list with
  // nothing but null has no thing in it and doesn't count either.
  EXPECT_TRUE(WindPropTornadoFeature::IsPropOnly(Members{&bin, nullptr, &AddPost<Pillar>(Zero)}));
  EXPECT_FALSE(WindPropTornadoFeature::IsPropOnly(Members{&bin, &AddPost<PersonPost>(Zero)}));
  EXPECT_FALSE(WindPropTornadoFeature::IsPropOnly(Members{nullptr}));
}

}  // namespace
}  // namespace Doduva::Bola
