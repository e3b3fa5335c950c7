// Beach balls, hay bales and the mound that hides somebody.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/things/HayWindLift.h"
#include "game/things/InflatablePop.h"
#include "game/things/MoundDropOnBind.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

using Element = std::shared_ptr<BolaElementDefinition>;

Element Of(BolaElementKind kind) {
  auto element = std::make_shared<BolaElementDefinition>();
  element->kind = kind;
  return element;
}

// Toys come from their templates and hang under one level object, where whatever they leave behind
// can be found again. Strikes and landings are told to them by hand, and Pass lets the world run
// on in between.
struct ToysTest : testing::Test, NewWorld {
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();
  SceneObject& level = *new SceneObject("Level");
  const Element fire = Of(BolaElementKind::Fire), wind = Of(BolaElementKind::Wind),
                electric = Of(BolaElementKind::Electric);

  // The template must carry a Toy, since the result of Get is dereferenced unchecked. At the
  // default height of 5 m nothing lies beneath unless a test adds it.
  template <class Toy>
  Toy& Place(const char* prop, Vec3 at = {0, 5, 0}) {
    return *Instantiate(*Assets::Template(prop), at, Quat(), &level).template Get<Toy>();
  }
  static Rigidbody& BodyOf(const Component& toy) { return *toy.Owner().Get<Rigidbody>(); }
  // Looks through the direct children of the level alone. The pointers die with the pieces, so ask
  // again after time has passed.
  std::vector<SceneObject*> Pieces() const {
    std::vector<SceneObject*> found;
    for (SceneObject* child : level.Children())
      if (child->Name().find("_Deflated") != std::string::npos) found.push_back(child);
    return found;
  }
};

TEST_F(ToysTest, ABallBouncesAndRollsAlongTheWayOfAPlainBola) {
  auto& ball = Place<InflatablePop>("Props/BeachBall");
  const IBolaObstacleHitReceiver::Strike strike{.direction = {0, -0.6f, 0.8f}};
  ball.OnBolaObstacleHit(strike);
  // The second strike falls in the same instant and must count as part of the first bounce.
  ball.OnBolaObstacleHit(strike);
  EXPECT_EQ(ball.BounceCount(), 1) << "both weights strike at once";
  // The downward part of the strike is not passed on: the ball leaves with 4 m/s upward and 3.5
  // m/s along +z, the way the strike heads over the ground.
  EXPECT_LT(Distance(BodyOf(ball).Velocity(), {0, 4, 3.5f}), 1e-3f);
  EXPECT_GT(BodyOf(ball).AngularVelocity().x, 7) << "forward";
  Pass(0.2f);
  // Straight down has no heading over the ground, so the ball must go straight up. The 3.5 m/s it
  // still had along +z is replaced, not added to. Wind bounces it like a plain bola and doesn't
  // pop it.
  ball.OnBolaObstacleHit({.direction = -Up, .element = wind.get()});
  EXPECT_EQ(ball.BounceCount(), 2);
  EXPECT_LT(Distance(BodyOf(ball).Velocity(), {0, 4, 0}), 1e-3f);
  EXPECT_FALSE(ball.IsPopped());
}

TEST_F(ToysTest, ABallPopsWhereFireOrElectricityIsNear) {
  // Distance is measured over the ground, with a separate limit on height: {1, 2, 0} is 2.24 m
  // away yet pops the ball, as it is 1 m aside, while {1, 3, 0} is too high. 1.3 m aside lies
  // outside the radius of 1.2, wind does nothing, and a radius of 0 switches the check off.
  const struct {
    Vec3 from;
    Element element;
    float nearRadius;
    const char* reason;
  } cases[] = {{{1, 0, 0}, fire, 1.2f, "land:Fire"}, {{1, 2, 0}, electric, 1.2f, "land:Electric"},
               {{1, 3, 0}, fire, 1.2f, ""},          {{1.3f, 0, 0}, fire, 1.2f, ""},
               {{0, 0, 0}, wind, 1.2f, ""},          {{0, 0, 0}, fire, 0, ""}};
  for (const auto& one : cases) {
    auto& ball = Place<InflatablePop>("Props/BeachBall");
    ball.nearRadius = one.nearRadius;
    ball.OnElementLanded(bola, ball.Center() + one.from, one.element);
    EXPECT_EQ(ball.PopReason(), one.reason);
    DestroyNow(&ball.Owner());
  }
}

TEST_F(ToysTest, APoppedBallLeavesItsSkinForAWhile) {
  auto& ball = Place<InflatablePop>("Props/BeachBall");
  int told = 0;
  ball.Popped.Add([&](InflatablePop&) { ++told; });
  // A kinematic ball can't be knocked away, yet the electric hit still has to pop it.
  BodyOf(ball).SetKinematic(true);
  ball.OnBolaObstacleHit({.direction = {0, 0, 1}, .element = electric.get()});
  // The first cause stands: a later flame is refused, changes no reason and tells nobody again.
  // The ball's object outlives the pop with its renderer and collider off, which is why it can
  // still be read below.
  EXPECT_FALSE(ball.TryIgniteExternally(fire));
  EXPECT_EQ(ball.PopReason(), "hit:Electric");
  EXPECT_EQ(told, 1);
  EXPECT_FALSE(ball.Owner().Get<MeshRenderer>()->IsEnabled());
  EXPECT_FALSE(ball.Owner().Get<Collider>()->IsEnabled());

  ASSERT_EQ(Pieces().size(), 2u);
  // This reference holds until the pieces are destroyed, so it must not be read after the last
  // Pass.
  const SceneObject& skin = *Pieces().front();
  EXPECT_NEAR(skin.LocalScale().y, 0.096f, 1e-4f);
  Pass(5.75f);
  EXPECT_NEAR(skin.LocalScale().x, 0.4f, 0.05f) << "half gone";
  Pass(0.4f);
  EXPECT_TRUE(Pieces().empty());
}

TEST_F(ToysTest, PiecesOnWaterStayWhereTheRingWas) {
  auto& ring = Place<InflatablePop>("Props/BeachBall");
  // Has to be set before the pop, which is when the pieces are made.
  ring.piecesFloat = true;
  EXPECT_TRUE(ring.TryIgniteExternally(nullptr));
  // Without an element the reason falls back to fire.
  EXPECT_EQ(ring.PopReason(), "ignite:fire");
  Pass(1);
  ASSERT_EQ(Pieces().size(), 2u);
  // A second of free fall would have taken them metres down, so an unchanged height shows that
  // they float.
  for (const SceneObject* piece : Pieces()) EXPECT_NEAR(piece->Position().y, 5, 1e-4f);
}

TEST_F(ToysTest, HayFliesAwayFromTheWindOnceAGust) {
  auto& hay = Place<HayWindLift>("Props/HayBale");
  const Vec3 place = hay.Owner().Position();
  BodyOf(hay).SetVelocity({1, 0, 0});
  ElementFieldHub::NotifyLanded(bola, place, fire);
  // The reach lies between 3.9 and 4.1 m over the ground. The next landing is 5 m lower and still
  // lifts the bale, so height doesn't matter here.
  ElementFieldHub::NotifyLanded(bola, place + Vec3(4.1f, 0, 0), wind);
  EXPECT_EQ(hay.LiftCount(), 0);
  ElementFieldHub::NotifyLanded(bola, place + Vec3(3.9f, -5, 0), wind);
  // A landing and a bind reaction in the same instant are one gust, so the bale is lifted once.
  ElementFieldHub::NotifyBindReaction(bola, place, wind);
  EXPECT_EQ(hay.LiftCount(), 1);
  World::Frame(0.02f);
  // The wind landed on the +x side and pushes towards -x: 1 - 2.5 = -1.5. Upward, 5.8 fits a push
  // of 6 less one frame of gravity, 0.02 * 9.81 = 0.2.
  EXPECT_LT(Distance(BodyOf(hay).Velocity(), {-1.5f, 5.8f, 0}), 0.05f) << "on top of what it had";
  EXPECT_GT(Length(BodyOf(hay).AngularVelocity()), 5);
  Pass(0.6f);
  BodyOf(hay).SetKinematic(true);
  ElementFieldHub::NotifyLanded(bola, hay.Owner().Position(), wind);
  EXPECT_EQ(hay.LiftCount(), 1) << "pinned";
}

TEST_F(ToysTest, HayBurstsWhereItComesDownAfterAStorm) {
  auto& floor = *new SceneObject("Floor", &level);
  floor.Add<BoxCollider>().SetSize({40, 2, 40});
  // The box is 2 high, so its top lies at y = 0.
  floor.SetPosition({0, -1, 0});
  // This bale stands 9 m off, out of the wind's reach, and shows that lying on the floor alone
  // bursts nothing. A Ref turns false once its object is destroyed.
  const Ref<SceneObject> resting = &Place<HayWindLift>("Props/HayBale", {9, 0.6f, 0}).Owner();
  const Ref<SceneObject> flown = &Place<HayWindLift>("Props/HayBale", {0, 0.6f, 0}).Owner();
  Pass(1);
  ElementFieldHub::NotifyLanded(bola, {0.5f, 0, 0}, wind);
  Pass(0.5f);
  EXPECT_TRUE(flown);
  Pass(2);
  EXPECT_TRUE(resting);
  EXPECT_FALSE(flown);
}

TEST_F(ToysTest, AMoundSinksOnceWhomItHidIsBound) {
  auto& hidden = (new SceneObject("Hidden", &level))->Add<RagdollBindable>();
  auto& mound = Place<MoundDropOnBind>("Props/Mound", Zero);
  // The fields are filled while the mound is disabled, so that it finds trigger and parts in place
  // when it is enabled.
  mound.SetEnabled(false);
  mound.trigger = &hidden;
  mound.delaySeconds = 0.5f;
  // A part left at its defaults must not keep the ball from sinking.
  mound.parts.emplace_back();
  mound.SetEnabled(true);
  const Ref<SceneObject> ball = mound.Owner().Child("Ball");
  hidden.BindReactionEvent(hidden);
  Pass(0.4f);
  EXPECT_FALSE(mound.Dropped());
  Pass(0.9f);
  ASSERT_TRUE(ball);
  EXPECT_LT(ball->Position().y, -2);
  Pass(2.5f);
  EXPECT_FALSE(ball);
}

TEST_F(ToysTest, WhatAMoundHidFliesAtItsTarget) {
  auto& mound = Place<MoundDropOnBind>("Props/Mound", Zero);
  SceneObject &hoard = *new SceneObject("Hoard", &level), &stone = *new SceneObject("Stone", &hoard),
              &goal = *new SceneObject("Goal", &level);
  // The hoard is inactive until the drop, so the stone can get near the goal only if Drop wakes
  // it.
  hoard.SetActive(false);
  goal.SetPosition({3, 0, 4});
  mound.hoard = &hoard;
  mound.hoardTarget = &goal;
  // No scatter, so that the stone's path can be checked against one point.
  mound.hoardSpread = 0;
  mound.Drop();
  float nearest = Infinity;
  for (int i = 0; i < 80; ++i) {
    Pass(0.02f);
    // The stone may fly past between start and end, so the smallest distance over 80 steps counts.
    // The goal is 5 m away over the ground, by 3 and 4.
    nearest = std::min(nearest, Distance(stone.Position(), goal.Position() + Up * 1.4f));
  }
  EXPECT_LT(nearest, 0.75f) << "somewhere between the knees and the hat of whoever stands there";
}

}  // namespace
}  // namespace Doduva::Bola
