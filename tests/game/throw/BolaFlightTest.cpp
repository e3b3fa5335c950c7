// What a thrown bola meets on its way, and where it ends when it binds nobody.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaEnvSurfaceProxy.h"
#include "game/throw/bola/MissedFall.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"
#include "tests/game/sound/Heard.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

using Sim::BolaState;

// The two flags are the answers it gives when asked, so one type can play a plain obstacle, one
// that moves itself and one that drops the bola. Strikes are kept one by one, so a test can count
// them.
struct Bell : Component, IBolaObstacleHitReceiver {
  bool movesItself = false, dropsBola = false;
  std::vector<Strike> strikes;
  void OnBolaObstacleHit(const Strike& strike) override { strikes.push_back(strike); }
  bool OwnsObstacleImpulse() const override { return movesItself; }
  bool DropsBolaAtFoot() const override { return dropsBola; }
};

struct BolaFlightTest : testing::Test, Yard {
  BolaFlightTest() {
    auto& root = *new SceneObject("Level");
    root.Add<Level>().bolaMissPhysics = true;
    launcher = &root.Add<BolaLauncher>();
    launcher->config = std::make_shared<BolaConfig>();
    // Bounces are counted by their sound, so the config needs a clip to play.
    launcher->config->bounceSe = MakeClip("Bounce");
  }

  // The position is the box's centre: a height of 3 at y = 1.5 stands on the ground and reaches up
  // to 3. Without a renderer the box still has its collider.
  static SceneObject& Box(Vec3 position, Vec3 size, bool isSeen = true) {
    auto& box = *new SceneObject("Box");
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize(size);
    if (isSeen) box.Add<MeshRenderer>();
    return box;
  }
  BolaView& Throw() { return *launcher->Launch(std::vector<Vec2>{{340, 960}, {740, 960}}); }
  // Gives infinity for a rope without points, which then fails the checks for a height near a
  // floor.
  static float LowestY(const BolaView& bola) {
    float lowest = Infinity;
    for (const Vec3& point : bola.Sim()->Rope().cur) lowest = std::min(lowest, point.y);
    return lowest;
  }

  BolaLauncher* launcher;
};

TEST_F(BolaFlightTest, BouncesOffSceneryThatCanBeSeenOrSaysSo) {
  struct Case {
    const char* what;
    bool isSeen, hasProxy, isBound;
    std::size_t bounces;
    bool isOff = false;
  };
  for (const Case& one :
       {Case{"a wall", true, false, false, 1}, Case{"an invisible wall", false, false, false, 0},
        Case{"one that says so", false, true, false, 1}, Case{"part of a target", true, false, true, 0},
        Case{"part of one that is switched off", true, false, true, 1, true}}) {
    SceneObject& wall = Box({0, 1.5f, 0}, {4, 3, 0.3f}, one.isSeen);
    if (one.hasProxy) wall.Add<BolaEnvSurfaceProxy>();
    // A Post makes the wall part of a target, which the bola doesn't bounce off. Switched off, it
    // no longer counts and the wall is plain scenery again.
    if (one.isBound) wall.Add<Post>().SetEnabled(!one.isOff);
    // The list of sounds goes on growing through the rows, so each row counts from where the last
    // one ended.
    const std::size_t before = Heard().size();
    BolaView& bola = Throw();
    Pass(0.6f);
    EXPECT_EQ(Heard().size() - before, one.bounces) << one.what;
    // The throw comes from negative z and the wall stands at 0. After a bounce the rope must be on
    // the near side, and without one it must have gone past.
    EXPECT_EQ(bola.RopeCenter().z < 0, one.bounces == 1) << one.what;
    DestroyNow(&bola.Owner());
    DestroyNow(&wall);
  }
}

TEST_F(BolaFlightTest, PushesWhatItStrikesOnceAndTellsIt) {
  struct Case {
    const char* what;
    bool isKinematic, movesItself;
    float momentum;  // N·s
  };
  for (const Case& one : {Case{"a crate", false, false, 2}, Case{"one that somebody holds", true, false, 0},
                          Case{"one that moves itself", false, true, 0}}) {
    SceneObject& crate = Box({0, 1.5f, -1}, {1, 3, 0.5f});
    auto& body = crate.Add<Rigidbody>();
    body.SetMass(4);
    // Without gravity and turning, the whole push stays in the straight velocity, which is what
    // the momentum is worked out from: 4 kg at 0.5 m/s make 2 N·s.
    body.SetUseGravity(false);
    body.SetLockRotation(true);
    body.SetKinematic(one.isKinematic);
    Bell& bell = crate.Add<Bell>();
    bell.movesItself = one.movesItself;

    BolaView& bola = Throw();
    Pass(0.6f);
    // Just one strike, although the bola goes on moving near the crate for the rest of the 0.6 s.
    // The test stops here if there is none, since the next lines read the first entry.
    ASSERT_EQ(bell.strikes.size(), 1u) << one.what;
    EXPECT_EQ(bell.strikes[0].bola, &bola) << one.what;
    EXPECT_NEAR(bell.strikes[0].speed, 12, 0.1f) << one.what;
    EXPECT_GT(bell.strikes[0].direction.z, 0.9f) << one.what;
    EXPECT_NEAR(Length(body.Velocity()) * 4, one.momentum, 0.1f) << one.what;
    DestroyNow(&bola.Owner());
    DestroyNow(&crate);
  }
}

TEST_F(BolaFlightTest, StrikesABoxWhoeverLooksOutOfIt) {
  SceneObject& crate = Box({0, 1.5f, -1}, {1, 3, 0.5f});
  crate.Add<Rigidbody>().SetKinematic(true);
  const Bell& bell = crate.Add<Bell>();
  // The person stands at z = −1.25, right in the near face of the crate, so the bola meets both at
  // the same place. Being held as hidden must keep the person from taking the strike.
  SceneObject& hider = Instantiate(*Assets::Template("People/Mannequin"), {0, 0, -1.25f}, Quat());
  auto& person = hider.Add<RagdollBindable>();
  person.Hold(person, BodyHold::Hidden());
  Throw();
  Pass(0.6f);
  EXPECT_EQ(bell.strikes.size(), 1u);
}

TEST_F(BolaFlightTest, DropsWhereAReceiverWantsIt) {
  SceneObject& crate = Box({0, 1.5f, -1}, {1, 3, 0.5f});
  crate.Add<Rigidbody>().SetKinematic(true);
  Bell& bell = crate.Add<Bell>();
  bell.dropsBola = true;
  BolaView& bola = Throw();
  while (bell.strikes.empty()) Pass(Step);
  // Taken in the very step of the strike. From here the bola may sink but hardly move sideways,
  // whereas a bounce would carry it back.
  const Vec3 struck = bola.RopeCenter();
  Pass(0.3f);
  EXPECT_LT(FlatDistance(bola.RopeCenter(), struck), 0.25f);
  EXPECT_LT(bola.RopeCenter().y, struck.y);
}

TEST_F(BolaFlightTest, FliesOnWhereATargetHasJustGone) {
  Post &gone = AddPost({0, 0, 0}), &behind = AddPost({0, 0, 3});
  launcher->SetTargets({&gone, &behind});
  Throw();
  // Long enough to be on its way and too short to arrive, which the check below confirms. The
  // target thus disappears in mid-flight.
  Pass(0.2f);
  ASSERT_FALSE(gone.isBound);
  DestroyNow(&gone.Owner());
  Pass(2);
  EXPECT_TRUE(behind.isBound);
}

// ---- The end of a miss -------------------------------------------------------------------------------

TEST_F(BolaFlightTest, LiesOnTheFloorAndFallsWhenThatGoes) {
  Box({0, 2, 0}, {6, 4, 0.3f});
  // The top of the block lies at 0.5 m, and it reaches from z = −5 to beyond the wall, so it
  // catches what the wall throws back.
  SceneObject& block = Box({0, 0.25f, -2}, {8, 0.5f, 6});
  BolaView& bola = Throw();
  int touches = 0;
  bola.MissedFallFloorContact.Add([&](BolaView&, Vec3 point, float speed) {
    ++touches;
    EXPECT_NEAR(point.y, 0.5f, 0.01f);
    EXPECT_GE(speed, 0);
  });
  Pass(7);
  ASSERT_TRUE(bola.IsBaked());
  EXPECT_GT(touches, 0);
  EXPECT_NEAR(LowestY(bola), 0.5f, 0.1f);
  EXPECT_FLOAT_EQ(bola.Weights()[0].object->Scale().x,
                  launcher->config->weightScale * launcher->config->missedWeightScale);
  const Vec3 rests = bola.RopeCenter();
  Pass(1);
  EXPECT_EQ(bola.RopeCenter(), rests);

  // The handler expects contacts at 0.5 m, but the next fall ends on the ground at 0, so it has to
  // go first.
  bola.MissedFallFloorContact.Clear();
  Destroy(&block);
  Pass(7);
  EXPECT_TRUE(bola.IsBaked());
  EXPECT_NEAR(LowestY(bola), 0, 0.1f);
}

TEST_F(BolaFlightTest, FallsWhenItsFloorDrivesOff) {
  Box({0, 2, 0}, {6, 4, 0.3f});
  SceneObject& deck = Box({0, 0.25f, -2}, {8, 0.5f, 6});
  const BolaView& bola = Throw();
  Pass(7);
  ASSERT_TRUE(bola.IsBaked());
  // The deck now spans x = −3.5 to 4.5 and is still below the bola. A small move of the floor
  // mustn't set it falling.
  deck.SetPosition({0.5f, 0.25f, -2});
  Pass(0.1f);
  EXPECT_TRUE(bola.IsBaked()) << "it is still there";
  deck.SetPosition({20, 0.25f, -2});
  Pass(7);
  EXPECT_TRUE(bola.IsBaked());
  EXPECT_NEAR(LowestY(bola), 0, 0.1f);
}

TEST_F(BolaFlightTest, RidesOnABeltAndFallsOffItsEnd) {
  struct Belt : Component {
    void OnPhysicsStep() override {  // it runs to the right and stays where it is
      auto* body = Owner().Get<Rigidbody>();
      const Vec3 home{0, 0.25f, -2};
      // Put back by one step's way and moved home again, the belt has a speed of 1 m/s to the
      // right at each step without getting anywhere. Moving it home alone would give it no speed.
      body->SetPosition(home - Right * Time::Step());
      body->MoveTo(home);
    }
  };
  Box({0, 2, 0}, {6, 4, 0.3f});
  SceneObject& belt = Box({0, 0.25f, -2}, {12, 0.5f, 6});
  belt.Add<Rigidbody>().SetKinematic(true);
  const BolaView& bola = Throw();
  Pass(4);
  ASSERT_TRUE(bola.IsBaked());
  const Vec3 landed = bola.RopeCenter(), weight = bola.Weights()[0].object->Position();
  // Started only once the bola rests, so that the 2 m expected after 2 s are due to the belt
  // alone. The weights are checked too, as they must travel with the rope.
  belt.Add<Belt>();
  Pass(2);
  EXPECT_NEAR(bola.RopeCenter().x, landed.x + 2, 0.1f);
  EXPECT_NEAR(bola.Weights()[0].object->Position().x, weight.x + 2, 0.1f);
  EXPECT_NEAR(LowestY(bola), 0.5f, 0.1f);
  // The belt ends at x = 6. With 9 s on it at 1 m/s, a bola that landed near the middle is carried
  // over that end.
  Pass(7);
  EXPECT_TRUE(bola.IsBaked());
  EXPECT_NEAR(LowestY(bola), 0, 0.1f);
}

TEST_F(BolaFlightTest, TurnsWithADeckWhoseCollidersStandStill) {
  struct Turning : Component {
    void OnFrame() override { Owner().SetRotation(AngleAxis(20 * Time::Delta(), Up) * Owner().Rotation()); }
  };
  Box({0, 2, 0}, {6, 4, 0.3f});
  Box({0, 0.25f, -2}, {12, 0.5f, 6});
  auto& deck = *new SceneObject("Deck");
  deck.SetPosition({0, 0.5f, -4});
  // The deck has no collider of its own; the bola lies on the box, whose top is level with it. The
  // turning can therefore reach the bola only through the carrier.
  deck.Add<MovingFloorCarrier>().radius = 6;
  const BolaView& bola = Throw();
  Pass(4);
  ASSERT_TRUE(bola.IsBaked());
  deck.Add<Turning>();
  // Measured in the deck's space, where a bola that turns along stays put. In 2 s at 20 degrees a
  // second the deck turns by 40, so one left behind would be far off.
  const auto onDeck = [&] {
    return std::array{deck.PointToLocal(bola.RopeCenter()), deck.PointToLocal(bola.Weights()[0].object->Position())};
  };
  const auto before = onDeck();
  Pass(2);
  EXPECT_LT(Distance(before[0], onDeck()[0]), 0.05f);
  EXPECT_LT(Distance(before[1], onDeck()[1]), 0.05f);
}

TEST_F(BolaFlightTest, FallsToTheFootOfTheWallItHasStruck) {
  Box({0, 0.9f, 0}, {6, 1.8f, 0.3f});  // not much higher than the throw
  BolaView& bola = Throw();
  Pass(7);
  EXPECT_TRUE(bola.IsBaked());
  EXPECT_NEAR(LowestY(bola), 0, 0.1f);
}

TEST_F(BolaFlightTest, FallsAgainWhenToldThatItsFloorGoes) {
  Box({0, 2, 0}, {6, 4, 0.3f});
  SceneObject& block = Box({0, 0.25f, -2}, {8, 0.5f, 6});
  BolaView& bola = Throw();
  Pass(7);
  ASSERT_TRUE(bola.IsBaked());
  Collider* floor = block.Get<Collider>();
  EXPECT_EQ(BolaView::ReleaseMissedBolasOnFloor(FindObject("Floor")->Get<Collider>()), 0) << "it lies on another one";
  EXPECT_EQ(BolaView::ReleaseMissedBolasOnFloor(floor), 1);
  // The bola was let go by the call before and no longer lies there, so it isn't counted twice.
  EXPECT_EQ(BolaView::ReleaseMissedBolasOnFloor(floor), 0);
  EXPECT_TRUE(bola.RetiredOnField());
}

TEST_F(BolaFlightTest, VanishesBelowTheEdgeOfTheGround) {
  DestroyNow(FindObject("Floor"));
  Box({0, -0.5f, -6}, {20, 1, 6});  // ends at z = −3
  Box({0, 2, 0}, {6, 4, 0.3f});
  // The Ref turns empty once the bola is destroyed, which ends the loop below and can be checked
  // after it; a plain reference would dangle.
  const Ref<BolaView> bola = &Throw();
  float lowest = 0;
  for (float t = 0; t < 6 && bola; t += Step) {
    // Read before the step, because the bola may be gone after it. What remains is the last height
    // at which it was still there.
    lowest = LowestY(*bola);
    Pass(Step);
  }
  EXPECT_FALSE(bola);
  EXPECT_GT(lowest, -6) << "it isn't seen falling for long";
}

TEST_F(BolaFlightTest, HangsOverTheEdgeOfItsFloor) {
  DestroyNow(FindObject("Floor"));
  Box({-4.9f, -0.5f, -2}, {10, 1, 10});  // ends at x = 0.1
  Box({0, 2, 0}, {6, 4, 0.3f});
  const Ref<BolaView> bola = &Throw();
  float inTheAir = 0;  // s
  for (float t = 0; t < 6 && bola; t += Step) {
    const std::vector<Vec3>& rope = bola->Sim()->Rope().cur;
    // Adds a step whenever some point is more than 0.1 m past the edge yet still level with the
    // ground, as if lying on air. Falling through that height takes a moment, hence the 0.3 s
    // allowed.
    inTheAir +=
        std::any_of(rope.begin(), rope.end(), [](Vec3 point) { return point.x > 0.2f && std::abs(point.y) < 0.06f; }) *
        Step;
    Pass(Step);
  }
  EXPECT_LT(inTheAir, 0.3f);
}

TEST_F(BolaFlightTest, HangsDownToALowerFloor) {
  Box({-4.74f, 0.25f, -2}, {10, 0.5f, 10});  // ends at x = 0.26
  Box({0, 2, 0}, {6, 4, 0.3f});
  const BolaView& bola = Throw();
  Pass(7);
  const std::vector<Vec3>& rope = bola.Sim()->Rope().cur;
  EXPECT_TRUE(bola.IsBaked());
  // One end has gone over the edge down to the ground while the other still lies on the platform
  // at 0.5 m.
  EXPECT_NEAR(rope.front().y, 0, 0.1f);
  EXPECT_NEAR(rope.back().y, 0.5f, 0.1f);
  for (const Vec3 point : rope)
    EXPECT_TRUE(point.x > 0.25f ? point.x < 0.35f : point.y > 0.45f) << point.x << " " << point.y;
}

TEST_F(BolaFlightTest, VanishesAfterAMissWithoutPhysics) {
  launcher->Owner().Get<Level>()->bolaMissPhysics = false;
  const Ref<BolaView> bola = &Throw();
  Pass(3);
  EXPECT_FALSE(bola);
}

TEST(MissedFallTest, Rules) {
  const Bounds floor{{0, 0, 0}, {2, 0.5f, 1}};
  // The second part of the bounds is half the size, so with the margin the floor reaches 2 + 0.5 =
  // 2.5 along x and 1 + 0.5 = 1.5 along z. That puts 2.4 inside and 2.6 outside.
  EXPECT_TRUE(MissedFall::IsInsideStickyFloorFootprint({2.4f, 50, -1.4f}, floor, 0.5f)) << "height doesn't count";
  EXPECT_FALSE(MissedFall::IsInsideStickyFloorFootprint({2.6f, 0, 0}, floor, 0.5f));

  // A floor that was found wins over the fallback of 3. Minus infinity means none was found, and
  // then the fallback is used only if both flags are set.
  EXPECT_EQ(MissedFall::ResolveMissedFallFloorY(1, 3, true, true), 1);
  EXPECT_EQ(MissedFall::ResolveMissedFallFloorY(-Infinity, 3, true, true), 3)
      << "off its edge with one end still above";
  EXPECT_EQ(MissedFall::ResolveMissedFallFloorY(-Infinity, 3, true, false), -Infinity);
  EXPECT_EQ(MissedFall::ResolveMissedFallFloorY(-Infinity, 3, false, true), -Infinity);

  // Places in the picture, which runs from 0 to 1: over its top, under its bottom by more than the
  // margin of 0.15, and behind the camera, where z is negative.
  const Vec3 above{0.5f, 1.5f, 5}, below{0.5f, -0.2f, 5}, behind{0.5f, 0.5f, -1};
  EXPECT_TRUE(MissedFall::ShouldCullFallingBola(false, below, behind, 0.15f));
  EXPECT_FALSE(MissedFall::ShouldCullFallingBola(false, below, above, 0.15f)) << "it will come into the picture";
  EXPECT_FALSE(MissedFall::ShouldCullFallingBola(true, below, below, 0.15f));
  // A negative margin switches the culling off, even for a bola that is wholly below the picture.
  EXPECT_FALSE(MissedFall::ShouldCullFallingBola(false, below, below, -1));

  EXPECT_TRUE(MissedFall::ShouldBakeMissedFall(true, 0, 0.9f, 1));
  EXPECT_FALSE(MissedFall::ShouldBakeMissedFall(true, 0, 1.1f, 1)) << "it hangs in the air";
}

}  // namespace
}  // namespace Doduva::Bola
