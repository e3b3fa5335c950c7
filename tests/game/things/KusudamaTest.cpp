// The festive ball: how it opens, and what fire and wind do to its confetti.
#include <gtest/gtest.h>

#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/things/Kusudama.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Hangs up a festive ball and follows it from the bind to the last of its confetti. Bind plays a
// whole throw: start, cue, the element if there is one, then bound. The ball opens a little after
// the cue, and elements reach it directly or through ElementFieldHub. The members depend on their
// order, as ball comes from place, and prop and middle from ball.
struct KusudamaTest : testing::Test, NewWorld {
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();
  SceneObject& place = Instantiate(*Assets::Template("Props/FestiveBall"), Zero, Quat());
  Kusudama& ball = *place.InChildren<Kusudama>();
  BindableProp& prop = *ball.Owner().Get<BindableProp>();
  const Vec3 middle = ball.Owner().Position();

  static Kusudama::Element Of(BolaElementKind kind) {
    auto element = std::make_shared<BolaElementDefinition>();
    element->kind = kind;
    return element;
  }
  void Bind(const Kusudama::Element& element = nullptr) {
    prop.OnBindStarted(middle, {0, 0, 9});
    prop.OnBindReactionCue();
    if (element) {
      // The element arrives by both ways in one throw, first at the ball itself and then through
      // the hub.
      ball.OnElementBindReaction(element, middle);
      ElementFieldHub::NotifyBindReaction(bola, middle, element);
    }
    prop.OnBound(middle, {0, 0, 9}, Zero);
  }
  float BannerLength() const { return ball.banner->LocalScale().y; }
};

TEST_F(KusudamaTest, ItOpensAFrameAfterTheCueAndUnrollsItsBanner) {
  Pass(0.1f);
  EXPECT_EQ(BannerLength(), 0);
  Bind();
  EXPECT_FALSE(ball.Opened());
  Pass(0.1f);
  EXPECT_TRUE(ball.Opened());
  EXPECT_EQ(BannerLength(), 0) << "not yet";
  Pass(0.9f);
  EXPECT_NEAR(BannerLength(), 1, 1e-3f);
  // The left half swings toward +x and the right one toward −x.
  EXPECT_GT(ball.leftHalf->Child("LeftShell")->Position().x, middle.x + 0.3f);
  EXPECT_LT(ball.rightHalf->Child("RightShell")->Position().x, middle.x - 0.3f);
  EXPECT_FALSE(ball.Burned() || ball.Scattered());
}

TEST_F(KusudamaTest, ItHangsFromItsBarBoundOrNot) {
  Pass(0.5f);
  Bind();
  Pass(3);
  EXPECT_FALSE(ball.Owner().Get<Rigidbody>()->IsKinematic());
  EXPECT_LT(Distance(ball.Owner().Position(), middle), 0.3f);
  EXPECT_FALSE(prop.AcceptsWrap()) << "it is open";
}

TEST_F(KusudamaTest, AFireBolaOpensItAndBurnsTheConfettiToAsh) {
  Pass(0.1f);
  Bind(Of(BolaElementKind::Fire));
  Pass(0.3f);
  EXPECT_TRUE(ball.Opened());
  // Has to stop the test if it fails, because the lambda below reads the first particle.
  ASSERT_GT(ball.confetti->Count(), 50);
  const auto color = [&] { return ball.confetti->particles.front().startColor; };
  Pass(0.3f);
  EXPECT_NEAR(color().r, 1, 0.02f);
  EXPECT_LT(color().b, 0.3f);
  Pass(0.6f);
  EXPECT_LT(color().r, 0.2f) << "ash";
}

TEST_F(KusudamaTest, LaterElementsReachTheOpenBallFromThreeMetersOnceAThrow) {
  Pass(0.1f);
  const auto fire = Of(BolaElementKind::Fire), wind = Of(BolaElementKind::Wind);
  // Neither this landing on the closed ball nor the one too far away uses up the throw, since the
  // wind still works afterwards.
  ElementFieldHub::NotifyLanded(bola, middle, fire);
  EXPECT_FALSE(ball.Burned()) << "closed";
  Bind();
  Pass(0.3f);
  ElementFieldHub::NotifyLanded(bola, middle + Vec3(3.5f, 0, 0), wind);
  EXPECT_FALSE(ball.Scattered());
  // Counted level: 2.5 is within three metres, while with the drop of 2 it would be 3.2.
  ElementFieldHub::NotifyLanded(bola, middle + Vec3(2.5f, -2, 0), wind);
  EXPECT_TRUE(ball.Scattered());
  ElementFieldHub::NotifyLanded(bola, middle, fire);
  EXPECT_FALSE(ball.Burned()) << "the same throw";
}

TEST_F(KusudamaTest, TheHalvesSwingPastTheirEndAndSettle) {
  EXPECT_EQ(Kusudama::OpenAngle(0, 80), 0);
  // At 0.28 the angle is about 80 × 1.15 = 92, well past the end; by 2 it is back at 80.
  EXPECT_NEAR(Kusudama::OpenAngle(0.28f, 80), 80 * 1.15f, 1);
  EXPECT_NEAR(Kusudama::OpenAngle(2, 80), 80, 0.1f);
}

}  // namespace
}  // namespace Doduva::Bola
