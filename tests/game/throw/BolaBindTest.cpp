// From the hit to the rope that stays on its target.
#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/targets/IWrapCoverageReceiver.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

constexpr float HandsBreadth = 0.1f;  // m
constexpr float Soft = 0.03f;         // m that the coils draw into a body

// A log that is free to fall and writes down what happens to it.
struct Log : Post, IWrapCoverageReceiver {
  // Tell folds neighbouring repeats into one, so the list shows the order of the phases and
  // doesn't depend on how many frames a bind takes.
  std::vector<std::string> told;
  float progress = 0;
  void Tell(const char* what) {
    if (told.empty() || told.back() != what) told.push_back(what);
  }
  void OnBindStarted(Vec3, Vec3) override {
    progress = 0;
    Tell("started");
  }
  // Progress may stand still but must not fall back. OnBindStarted resets the mark, so a second
  // bind on the same log starts fresh.
  void OnBindProgress(float now) override {
    EXPECT_GE(now, progress);
    progress = now;
    Tell("progress");
  }
  void OnWrapCoverage(const Sim::WrapCoverage& coverage) override { EXPECT_GE(coverage.zMax, coverage.zMin); }
  void OnBindReactionCue() override { Tell("cue"); }
  void OnBound(Vec3, Vec3, Vec3) override {
    Tell("bound");
    Bind();
  }
};

// Tests change config after the launcher has got it, which works because both share one object.
// Its member initializer runs before the constructor's body, so it exists there although it is
// declared last.
struct BolaBindTest : testing::Test, Yard {
  BolaBindTest() {
    auto& root = *new SceneObject("Level");
    LevelFx::SetLevelRoot(&root);
    level = &root.Add<Level>();
    level->bolaMissPhysics = true;
    launcher = &root.Add<BolaLauncher>();
    launcher->config = config;
    config->fullBodyWrap = false;  // so that ends are left over
    config->wrapCordScale = 1;
  }
  // The log is kinematic, so it stands still until a test lets go of it. The capsule's centre is
  // raised by half its height, which puts the object's origin at the log's foot.
  Log& AddLog(Vec3 position = {}) {
    Log& log = AddPost<Log>(position, &level->Owner());
    auto& body = log.Owner().Add<Rigidbody>();
    body.SetKinematic(true);
    body.SetMass(20);
    body.SetMaxAngularSpeed(20);
    auto& shape = log.Owner().Add<CapsuleCollider>();
    shape.SetRadius(log.radius);
    shape.SetHeight(log.height);
    shape.SetCenter({0, log.height / 2, 0});
    return log;
  }
  BolaView* Throw() { return launcher->Launch(std::vector<Vec2>{{340, 960}, {740, 960}}); }
  // Stops at the step that bakes the rope. The limit of 200 steps ends the wait for a bola that
  // never binds; the check then fails, but the bola is still returned.
  BolaView& Bind(Log& log) {
    launcher->SetTargets({&log});
    BolaView* bola = Throw();
    for (int i = 0; i < 200 && !bola->IsBaked(); ++i) Pass(Step);
    EXPECT_TRUE(log.isBound);
    return *bola;
  }

  Level* level;
  BolaLauncher* launcher;
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
};

// How far the coil lies from the log's skin at most; negative numbers are inside.
struct Gap {
  float least = Infinity, most = -Infinity;
};
// Measures against the log's present pose, so it also holds for one that has fallen over. The
// unpinned points are counted along the whole rope, and that many line points are skipped at each
// end: 4 loose on one side and 6 on the other skip 10 at both.
Gap CoilGap(const BolaView& bola, Log& log) {
  const Sim::CylinderSurface skin = log.GetHitSurface();
  const auto* line = bola.Owner().Get<LineRenderer>();
  const auto& rope = bola.Sim()->Rope();
  const auto loose = static_cast<int>(std::count(rope.pinned.begin(), rope.pinned.end(), 0));
  Gap gap;
  for (int i = loose; i < static_cast<int>(line->points.size()) - loose; ++i) {
    const float distance = skin.DistanceToAxis(bola.RopePointWorld(i)) - log.radius;
    gap.least = std::min(gap.least, distance);
    gap.most = std::max(gap.most, distance);
  }
  return gap;
}

TEST_F(BolaBindTest, TellsTheTargetStepByStep) {
  Log& log = AddLog();
  BolaView& bola = Bind(log);
  // Progress stands here twice because the cue comes between two runs of it and Tell folds only
  // neighbours.
  EXPECT_EQ(log.told, (std::vector<std::string>{"started", "progress", "cue", "progress", "bound"}));
  EXPECT_TRUE(bola.Owner().IsBelow(log.Owner()));
  ASSERT_TRUE(bola.TryGetCoilCenter());
  // Coils that go all the way round have their centre near the axis; a bunch on one side would
  // have it near the skin.
  EXPECT_LT(log.GetHitSurface().DistanceToAxis(*bola.TryGetCoilCenter()), log.radius / 2);
}

TEST_F(BolaBindTest, AllHearWhatBecomesOfAPlainBola) {
  using Texts = std::vector<std::string>;
  Texts heard;
  const auto note = [&heard](const char* what) {
    if (heard.empty() || heard.back() != what) heard.emplace_back(what);
  };
  BolaView::Flew->Add([&](BolaView&, Vec3, Vec3) { note("flew"); });
  BolaView::Hit->Add([&](BolaView&) { note("hit"); });
  BolaView::Bound->Add([&](BolaView&) { note("bound"); });
  BolaView::Missed->Add([&](BolaView&) { note("missed"); });
  Bind(AddLog());
  EXPECT_EQ(heard, (Texts{"flew", "hit", "bound"}));
  heard.clear();
  // The bound log still stands in the yard, but with no targets set the second throw must end as a
  // miss.
  launcher->SetTargets({});
  Throw();
  Pass(3);
  EXPECT_EQ(heard, (Texts{"flew", "missed"}));
}

// Pushed over, it rolls and is thrown, with swinging ends and without.
TEST_F(BolaBindTest, TheRopeStaysOnABodyThatFallsRollsAndFlies) {
  for (const bool ends : {true, false}) {
    config->boundTailSwayEnabled = ends;
    Log& log = AddLog();
    BolaView& bola = Bind(log);
    auto& body = *log.Owner().Get<Rigidbody>();
    body.SetKinematic(false);
    // The push lands high up and 0.1 m beside the axis, so it tips the log and also twists it
    // about its length, with 0.1 m × 60 N·s = 6 N·m·s. While still kinematic the log wouldn't
    // react.
    body.AddForceAt({30, 0, 60}, log.Owner().PointToWorld({0.1f, 1.7f, 0}), Push::Impulse);
    for (int i = 0; i < 300; ++i) {
      // Half way through the 5 s the log is thrown up. Its spin of about 10.7 stays below the
      // limit of 20 set in AddLog, so it isn't cut.
      if (i == 150) body.SetVelocity({1, 6, 2});
      if (i == 150) body.SetAngularVelocity({9, 3, -5});
      World::Frame(1 / 60.0f);
      const Gap gap = CoilGap(bola, log);
      ASSERT_GT(gap.least, -Soft) << i;
      ASSERT_LT(gap.most, HandsBreadth) << i;
      const Vec3 weight = bola.Owner().Child("WeightA")->Position();
      ASSERT_LT(Distance(weight, log.Owner().PointToWorld({0, 0.9f, 0})), 3) << i;
    }
    DestroyNow(&log.Owner());
  }
}

TEST_F(BolaBindTest, LooseEndsLieOnTheFloorBelowTheBodyWhereverItGoes) {
  config->dangleReserve = 1.7f;  // long ends
  Log& log = AddLog();
  BolaView& bola = Bind(log);
  const auto lowest = [&] { return std::min(bola.Sim()->Rope().cur.front().y, bola.Sim()->Rope().cur.back().y); };
  log.Owner().SetPosition({0, 8, 0});
  Pass(2);
  EXPECT_NEAR(lowest(), 8.3f, 0.1f) << "they hang";
  auto& roof = *new SceneObject("Roof");
  roof.SetPosition({0, 8.1f, 0});
  // The slab reaches from 7.6 to 8.6 m and so swallows the ends that hung at 8.3 m; they must come
  // up onto its top.
  roof.Add<BoxCollider>().SetSize({9, 1, 9});
  Pass(1);
  EXPECT_GT(lowest(), 8.6f) << "the new floor";
  // This is well past the slab's edge at x = 4.5, so the ends must hang 0.3 m above the log's foot
  // again, as before.
  log.Owner().SetPosition({20, 0, 0});
  Pass(2);
  EXPECT_NEAR(lowest(), 0.3f, 0.1f);
}

TEST_F(BolaBindTest, IsStiffWhileItsTargetIsCarried) {
  Log& log = AddLog();
  launcher->SetTargets({&log});
  BolaView& bola = *Throw();
  EXPECT_FALSE(bola.FreezeRopeForCarry()) << "in the air";
  for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Pass(Step);
  const auto* line = bola.Owner().Get<LineRenderer>();
  // In the log's own space its moves and turns cancel out, and what remains is the rope slipping
  // against it.
  const Vec3 before = log.Owner().PointToLocal(bola.RopePointWorld(static_cast<int>(line->points.size()) / 2));
  EXPECT_TRUE(bola.FreezeRopeForCarry()) << "in the very frame of the bind";
  EXPECT_FALSE(bola.FreezeRopeForCarry());
  log.Owner().SetPose({3, 2, 1}, Euler(40, 20, 70));
  Pass(0.2f);
  const Vec3 after = log.Owner().PointToLocal(bola.RopePointWorld(static_cast<int>(line->points.size()) / 2));
  EXPECT_LT(Distance(before, after), 1e-3f);
}

// An empty list gives 0; a root with two children, one of which has a child, gives 4.
int CountObjects(const std::vector<SceneObject*>& objects) {
  int count = 0;
  for (const SceneObject* object : objects) count += 1 + CountObjects(object->Children());
  return count;
}

// Objects, meshes and materials that outlive a level with so many throws by the game's own thrower.
std::pair<int, std::size_t> LeftAfter(int throws) {
  Yard yard;
  const Ref<SceneObject> root = new SceneObject("Level");
  root->Add<Level>().bolaMissPhysics = true;
  LevelFx::SetLevelRoot(root.get());
  auto& launcher = *Instantiate(*Assets::Template("Scenes/Thrower"), root.get()).Get<BolaLauncher>();
  std::vector<Ref<IBindable>> targets;
  for (const float x : {-0.5f, 0.5f, 3.0f}) targets.emplace_back(&yard.AddPost({x, 0, 0}, root.get()));
  // Weak pointers, so that watching an asset doesn't keep it alive. An address can be used again
  // only once its old asset is gone, so overwriting an entry loses no survivor.
  std::map<Asset*, std::weak_ptr<Asset>> made;  // by code
  const auto see = [&](const std::shared_ptr<Asset>& asset) {
    if (asset && asset->path.empty()) made[asset.get()] = asset;
  };
  Yard::Pass(0.1f);
  launcher.SetTargets(targets);
  for (int i = 0; i < throws; ++i) {
    // Throws 2, 5, 8 and so on go high, which makes 6 of 20, so leftovers of misses count as well
    // as those of binds.
    const float y = i % 3 == 2 ? 1500.0f : 960.0f;  // every third one misses
    EXPECT_TRUE(launcher.Launch(std::vector<Vec2>{{340, y}, {740, y}})) << i;
    for (int step = 0; step < 8; ++step) {
      Yard::Pass(0.3f);
      for (const Renderer* shown : root->AllInChildren<Renderer>(Search::IncludeInactive)) {
        for (const auto& material : shown->materials) see(material);
        if (const auto* solid = dynamic_cast<const MeshRenderer*>(shown)) see(solid->mesh);
      }
    }
  }
  // The short pass after this gives delayed destruction time to finish. The yard still stands
  // during the count, but adds the same to both results compared.
  DestroyNow(root.get());
  Yard::Pass(0.1f);
  return {CountObjects(World::Roots()),
          std::count_if(made.begin(), made.end(), [](const auto& one) { return !one.second.expired(); })};
}

// Whatever a single throw sets up for good is allowed; something left behind by each throw makes
// the two counts differ.
TEST(BolaLeftovers, TwentyThrowsLeaveNoMoreThanOne) { EXPECT_EQ(LeftAfter(20), LeftAfter(1)); }

// ---- What the rope asks --------------------------------------------------------------------------------

TEST(ShotContextTest, AddsRowsOnlyWhereTheyAreMissing) {
  const auto rows = std::make_shared<const std::vector<float>>(std::vector<float>{0.5f, 0.6f});
  const auto extended = [&](float lo, float hi) { return BolaShotContext::ExtendZRows(rows, lo, hi, 0, 1, 0.2f); };
  EXPECT_EQ(extended(0.55f, 0.6f), rows);
  // The span asked for is cut to the limits 0 and 1. Steps of 0.2 down from 0.5 add 0.3 and 0.1,
  // and up from 0.6 they add 0.8 and 1.
  const std::vector<float> more = *extended(0.1f, 3);
  ASSERT_EQ(more.size(), 6u);
  const std::vector<float> expected{0.1f, 0.3f, 0.5f, 0.6f, 0.8f, 1};
  for (std::size_t i = 0; i < more.size(); ++i) EXPECT_NEAR(more[i], expected[i], 1e-5f);
  EXPECT_EQ(BolaShotContext::ExtendZRows(nullptr, 0, 1, 0, 1, 0.2f), nullptr);
}

TEST(ShotContextTest, BundlesSettleAsTheyAreBound) {
  BolaConfig config;
  struct Case {
    const char* what;
    BolaShotContext::ClusterKind kind;
    bool rolls;
    float least, most, spacing;
  };
  // The expected numbers rest on the defaults of a new BolaConfig, so changing those there means
  // changing them here. Only the beam gets another spacing.
  for (const Case& one :
       {Case{"alone they hop at once", {}, true, 0, 0, 0.032f},
        Case{"unless they don't", {}, false, 0.3f, 0.85f, 0.032f},
        Case{
            "against a pillar, whatever the level wants", {true, false, {true, true, true}}, true, 0.3f, 0.85f, 0.032f},
        Case{"along a beam", {true, true, {}}, true, 0.3f, 0.85f, 0.25f},
        Case{"by the legs", {false, false, {true, true, false}}, true, 0.25f, 0.9f, 0.032f},
        Case{"by the legs at once", {false, false, {true, false, true}}, true, 0.25f, 0.25f, 0.032f},
        Case{"once they have gathered", {false, false, {false, true, false}}, true, 0.4f, 0.9f, 0.032f}}) {
    config.clusterMembersOnlyRollEnabled = one.rolls;
    const Sim::WrapOverrides wrap = BolaShotContext::BuildWrapOverrides(config, one.kind);
    EXPECT_FLOAT_EQ(wrap.turnsPerSide, 1.5f) << one.what;
    EXPECT_FLOAT_EQ(wrap.minSettleDuration, one.least) << one.what;
    EXPECT_FLOAT_EQ(wrap.settleDuration, one.most) << one.what;
    EXPECT_FLOAT_EQ(wrap.coilSpacing, one.spacing) << one.what;
  }
}

}  // namespace
}  // namespace Doduva::Bola
