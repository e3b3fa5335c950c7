// Glass breaks by bolas, by the bound and, once frozen, at a touch; round aquariums pour out over people.
#include "engine/core/Assets.h"
#include "game/gimmicks/water/tanks/GlassTankSpill.h"
#include "game/gimmicks/water/tanks/ShatterGlassPane.h"
#include "game/gimmicks/water/tanks/SpilledCreature.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct Panes : GimmickStage {
  ShatterGlassPane& pane = AddPane();
  // Set after pane is made, since members start in the order they are declared; whatever AddPane's
  // own frame might count is reset here.
  int broken = 0;

  ShatterGlassPane& AddPane() {
    auto& glass = AddObject("Glass", {0, 1, 1});
    // Kept inactive until mesh, size, collider and body are in place, so the pane wakes with all
    // of them there. The frame at the end lets it start before a test strikes it.
    glass.SetActive(false);
    glass.Add<MeshRenderer>().mesh = Mesh::Cube();
    glass.SetLocalScale({2, 2, 0.05f});
    glass.Add<BoxCollider>();
    glass.Add<Rigidbody>().SetKinematic(true);
    auto& made = glass.Add<ShatterGlassPane>();
    glass.SetActive(true);
    made.Broken.Add([this](ShatterGlassPane&, Vec3, Vec3) { ++broken; });
    World::Frame(Step);
    return made;
  }
  void Strike(Kind kind = Kind::None) {
    // Holds the element for the length of the call, as the hit carries only a bare pointer to it.
    // Kind::None stands for a bola without any element and passes null.
    const Element element = kind == Kind::None ? nullptr : ElementOf(kind);
    pane.OnBolaObstacleHit({{0, 1, 1}, Forward, element.get()});
  }
  Rigidbody& Throw(Vec3 velocity) {
    auto& ball = AddObject("Ball", {0, 1, 0.5f});
    ball.Add<SphereCollider>().SetRadius(0.1f);
    ball.Add<Rigidbody>().SetVelocity(velocity);
    return *ball.Get<Rigidbody>();
  }
};

TEST_F(Panes, BreakAtTheSecondBola) {
  Strike(Kind::Fire);
  EXPECT_TRUE(pane.IsCracked() && !pane.IsBroken());
  Strike();
  // The second bola has broken the pane already; a third must not raise the event again.
  Strike();
  EXPECT_EQ(broken, 1);
  const SceneObject& shards = *pane.Owner().Child("Shards");
  ASSERT_EQ(std::ssize(shards.Children()), pane.shardCount);
  Pass(0.2f);
  // The glass was at z = 1 and the bola flew towards +z, so the shards may not come back past 0.9.
  for (const SceneObject* shard : shards.Children()) EXPECT_GT(shard->Position().z, 0.9f) << "away from the thrower";
  Pass(3.4f);
  EXPECT_FALSE(shards.IsActive());
}

TEST_F(Panes, BreakAtATouchOnceFrozen) {
  Throw({0, 0, 8});
  Pass(0.5f);
  EXPECT_FALSE(pane.IsBroken()) << "a ball, however fast";
  // The pane reaches only to x = 1, so ice at x = 3 leaves it as it was.
  Land({3, 1, 0.2f}, Kind::Ice);
  EXPECT_FALSE(pane.IsFrozen()) << "beside it";
  Land({0, 1, 0.2f}, Kind::Ice);
  EXPECT_TRUE(pane.IsFrozen() && !pane.IsCracked());
  // An eighth of the speed that did nothing before. From 0.5 the ball, 0.1 in radius, has 0.375 m
  // to go to the glass at 0.975, well within 0.6 s.
  Throw({0, 0, 1});
  Pass(0.6f);
  EXPECT_TRUE(pane.IsBroken());
}

TEST_F(Panes, BreakWhenTheBoundAreFlungAtThem) {
  auto& person = AddBystander({0, 0, 0});
  Bind(person, 0.9f, 1.2f);
  person.SuppressStandingSupport();
  // Thrown forwards at 6 m/s and a little up, at the pane 1 m ahead.
  person.shape.AddMotion({0, 1, 6}, Zero, Zero);
  Pass(0.6f);
  EXPECT_TRUE(pane.IsBroken());
}

TEST_F(Panes, FeelEachBolaOnce) {
  Bola::BolaView& bola = NewBola();
  const Element ice = ElementOf(Kind::Ice);
  Bola::ElementFieldHub::NotifyLanded(bola, {0, 1, 0.2f}, ice);
  // The same bola that froze the pane by landing now also hits it. Were that a second touch, the
  // frozen glass would break at once; it takes another bola to do so.
  pane.OnBolaObstacleHit({.point = {0, 1, 1}, .direction = Forward, .element = ice.get(), .bola = &bola});
  EXPECT_TRUE(pane.IsFrozen() && !pane.IsBroken());
  pane.OnBolaObstacleHit({.point = {0, 1, 1}, .direction = Forward, .bola = &NewBola()});
  EXPECT_TRUE(pane.IsBroken());
}

struct Aquariums : GimmickStage {
  GlassTankSpill& tank =
      *Instantiate(*Assets::Template("Props/RoundAquarium"), Zero, Quat(), &level).Get<GlassTankSpill>();

  void Break(Vec3 side) {
    // Strikes from the given side inwards, twice because the first hit only cracks the glass. The
    // frame before lets the tank start.
    World::Frame(Step);
    for (int i = 0; i < 2; ++i) tank.glass->OnBolaObstacleHit({side * 0.6f + Up, -side});
  }
};

TEST_F(Aquariums, WashAwayWhoStandsWhereTheyBroke) {
  auto &before = AddBystander({0.2f, 0, -3.2f}), &behind = AddBystander({0, 0, 1.6f}),
       &bound = AddBystander({-0.7f, 0, -3.5f});
  Bind(bound, 0.9f, 1.2f);
  // Broken on the −z side, so the water runs that way: towards the two at z = −3.2 and −3.5, away
  // from the one at 1.6.
  Break(-Forward);
  Pass(0.4f);
  EXPECT_FALSE(before.StandingSupportSuppressed()) << "the water is on its way";
  Pass(1.2f);
  EXPECT_TRUE(before.StandingSupportSuppressed());
  EXPECT_FALSE(behind.StandingSupportSuppressed());
  // The bound one lies in the flood's path as well but doesn't count as knocked over.
  EXPECT_EQ(tank.Flood().KnockedCount(), 1);
  Pass(4);
  EXPECT_NEAR(Part(before, Bola::PartId::Hips).body->Position().z, -6, 1) << "he slid";
  EXPECT_LT(Length(Part(before, Bola::PartId::Hips).body->Velocity()), 0.2f);
  for (const auto& creature : tank.contents) EXPECT_TRUE(creature->HasLanded());
  EXPECT_LT(tank.dropOnBreak.front()->Position().y, 1);
}

TEST_F(Aquariums, FishFlopUntilTheyAreTiredAndJellyfishLieFlat) {
  SpilledCreature &fish = *tank.contents.front(), &jelly = *tank.contents.back();
  for (SpilledCreature* creature : {&fish, &jelly}) {
    // Set apart and let go by hand, without breaking the glass, so that no flood pushes them
    // about.
    creature->Owner().SetPosition({creature == &fish ? 2.0f : -2.0f, 0.6f, 0});
    creature->Release(Zero);
  }
  Pass(0.8f);
  ASSERT_TRUE(fish.HasLanded() && jelly.HasLanded());
  float highest = 0;
  // Starts only once the fish has landed, so a height above 0.15 comes from its flopping and not
  // from the drop.
  Pass(3, [&] { highest = std::max(highest, fish.Owner().Position().y); });
  EXPECT_GT(highest, 0.15f);
  EXPECT_NEAR(jelly.Owner().LocalScale().y, jelly.splatHeight, 1e-3f);
  // Seven seconds after the landing check the flopping must have died down.
  Pass(4);
  EXPECT_LT(Length(fish.Owner().Get<Rigidbody>()->Velocity()), 0.1f);
}

}  // namespace
}  // namespace Doduva
