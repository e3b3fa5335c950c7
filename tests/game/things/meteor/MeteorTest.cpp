// The meteor that a magnet brings down and that rockets break to pieces.
#include <gtest/gtest.h>

#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/things/meteor/MeteorChunk.h"
#include "game/things/meteor/MeteorMagnetFall.h"
#include "game/things/meteor/MeteorShatter.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Members are made in the order they stand in, so the meteor has to come before the references
// into it. The fall and the shatter are components of one object, and the rock is its child.
struct MeteorTest : testing::Test, NewWorld {
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();
  SceneObject& meteor = Instantiate(*Assets::Template("Props/Meteor"), Zero, Quat());
  MeteorMagnetFall& fall = *meteor.Get<MeteorMagnetFall>();
  MeteorShatter& shatter = *meteor.Get<MeteorShatter>();
  SceneObject& rock = *meteor.Child("Rock");

  // The meteor isn't told directly: the reaction goes out through the hub, and the fall hears of
  // it there.
  void Bind(BolaElementKind kind, Vec3 at) {
    auto element = std::make_shared<BolaElementDefinition>();
    element->kind = kind;
    ElementFieldHub::NotifyBindReaction(bola, at, element);
  }
  static void Hit(MeteorShatter& one) { one.RegisterHit(one.MeteorCenter(), Normalize(Vec3(0.3f, -1, 0.2f))); }
  std::vector<Vec3> Chunks() const {
    std::vector<Vec3> found;
    for (const SceneObject* child : meteor.Children())
      if (child->Get<MeteorChunk>()) found.push_back(child->Position());
    return found;
  }
};

// Times add up from the first magnet: at 1.7 s it still falls, at 1.85 s it has landed; at 2.95 s
// the gate is shut, at 3.1 s open. The second magnet, at x = -20, neither restarts nor redirects
// the fall, which ends at x = 2.
TEST_F(MeteorTest, TheFirstMagnetBringsItDownAndTheLevelWaits) {
  const Vec3 sky = rock.Position();
  Bind(BolaElementKind::Fire, Zero);
  EXPECT_FALSE(fall.Triggered());
  Bind(BolaElementKind::Magnet, {2, 1, -3});
  EXPECT_FALSE(fall.IsGateOpen());
  Pass(0.15f);
  EXPECT_EQ(rock.Position(), sky) << "pulled loose first";
  Bind(BolaElementKind::Magnet, {-20, 1, 0});
  Pass(1.55f);
  EXPECT_FALSE(fall.Landed());
  Pass(0.15f);
  EXPECT_TRUE(fall.Landed()) << "1.8 s after the bind";
  EXPECT_LT(Distance(rock.Position(), {2, 1.1f, -0.4f}), 1e-3f);
  Pass(1.1f);
  EXPECT_FALSE(fall.IsGateOpen());
  Pass(0.15f);
  EXPECT_TRUE(fall.IsGateOpen()) << "3 s after it";
}

// At half the radius of 5.5 m the blow is halved: 0.75 of 1.5 m/s toward the anchor, level
// although the anchor is 4 m up, and 2.25 of 4.5 m/s upwards. At the rim nothing is left. With no
// direction to the anchor it goes along +z.
TEST_F(MeteorTest, ItsBlowIsWeakerFartherAwayAndDrivesPeopleTogether) {
  const auto blow = [](Vec3 body, Vec3 anchor) {
    return MeteorMagnetFall::BlastVelocity(Zero, anchor, body, 5.5f, 1.5f, 4.5f);
  };
  EXPECT_LT(Distance(blow({2.75f, 0, 0}, {-9, 4, 0}), {-0.75f, 2.25f, 0}), 1e-4f);
  EXPECT_EQ(blow({5.5f, 0, 0}, Zero), Zero);
  EXPECT_LT(Distance(blow(Zero, Zero), {0, 4.5f, 1.5f}), 1e-4f) << "at the anchor";
}

TEST_F(MeteorTest, EachHitCracksItMoreAndTheThirdBreaksItAsItsSeedSays) {
  Hit(shatter);
  EXPECT_EQ(shatter.CrackCount(), 3);
  const auto* crack = rock.Child("Crack_Dark")->Get<LineRenderer>();
  const float width = crack->width;
  Hit(shatter);
  // The first hit adds 3 cracks and the second 4, and those already there widen.
  EXPECT_EQ(shatter.CrackCount(), 7);
  EXPECT_NEAR(crack->width, width * 1.4f, 1e-4f);
  EXPECT_TRUE(Chunks().empty());
  Hit(shatter);
  EXPECT_TRUE(shatter.Shattered());
  EXPECT_FALSE(rock.IsActive());
  const auto pieces = Chunks();
  ASSERT_EQ(pieces.size(), 10u);

  // The same place and the same hits must give exactly the same pieces; they are compared before
  // any time passes.
  auto& other = *Instantiate(*Assets::Template("Props/Meteor"), Zero, Quat()).Get<MeteorShatter>();
  for (int i = 0; i < 3; ++i) Hit(other);
  std::vector<Vec3> same;
  for (const SceneObject* child : other.Owner().Children())
    if (child->Get<MeteorChunk>()) same.push_back(child->Position());
  EXPECT_EQ(same, pieces);
  Pass(5.1f);
  EXPECT_TRUE(Chunks().empty()) << "they shrink away";
}

TEST_F(MeteorTest, WhatBreaksInTheAirComesDownOnNobody) {
  Bind(BolaElementKind::Magnet, Zero);
  // The fall takes 1.8 s, so after 1 s it is still in the air.
  Pass(1);
  for (int i = 0; i < 3; ++i) Hit(shatter);
  EXPECT_TRUE(fall.IsGateOpen());
  Pass(1);
  EXPECT_FALSE(fall.Landed());

  auto& other = Instantiate(*Assets::Template("Props/Meteor"), Zero, Quat());
  for (int i = 0; i < 3; ++i) Hit(*other.Get<MeteorShatter>());
  Bind(BolaElementKind::Magnet, Zero);
  EXPECT_FALSE(other.Get<MeteorMagnetFall>()->Triggered());
}

// Lift is a share of the radius: 2 * (1 + 0.1) = 2.2 for each point, whatever the jitter. A hit
// past the end of the list of counts uses the last one.
TEST_F(MeteorTest, CracksCreepOverItsSurface) {
  MeteorShatter::Crack crack{
      .radius = 2, .impactDirection = {0, 0, -1}, .tangent = {1, 0, 0}, .length = 1.6f, .lift = 0.1f};
  RandomStream random(4);
  crack.jitterDeg = 35;
  const auto points = MeteorShatter::CrackPath(crack, &random);
  EXPECT_EQ(points.size(), 6u) << "5 segments of about 0.3 m";
  for (const Vec3 point : points) EXPECT_NEAR(Length(point), 2.2f, 1e-3f);
  EXPECT_EQ(MeteorShatter::CracksForHit({3, 4}, 9), 4);
}

TEST_F(MeteorTest, OnlyRocketsThatBurstNearItCount) {
  auto& rocket = *Instantiate(*Assets::Template("Props/FireworkRocket"), Zero, Quat()).Get<FireworkRocket>();
  // The list is changed while the component is off, and switching it on takes up the new rocket.
  // The event is then raised by hand, so the rocket itself doesn't burst; the limit lies between
  // 4.4 and 4.6 m.
  shatter.SetEnabled(false);
  shatter.rockets = {&rocket};
  shatter.SetEnabled(true);
  const Vec3 center = shatter.MeteorCenter();
  rocket.Exploded()(center + Vec3(4.6f, 0, 0));
  EXPECT_EQ(shatter.Hits(), 0);
  rocket.Exploded()(center + Vec3(4.4f, 0, 0));
  EXPECT_EQ(shatter.Hits(), 1);
}

}  // namespace
}  // namespace Doduva::Bola
