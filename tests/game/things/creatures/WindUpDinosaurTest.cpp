// The toy dinosaur as it stands in levels.
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/people/face/Face.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "game/things/creatures/PropIceFreezer.h"
#include "game/things/creatures/WindUpAnimal.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// The whole toy is taken from its template, and its liveliness is judged from outside, by how far
// its head travels and which face it shows.
struct WindUpDinosaurTest : testing::Test, NewWorld {
  SceneObject& dinosaur = Instantiate(*Assets::Template("Props/WindUpDinosaur"), Zero, Quat());
  BindableCurveRegion& neck = *dinosaur.Get<BindableCurveRegion>();
  SceneObject& head = *dinosaur.Descendant("Head");
  ExpressionType Shown() const { return dinosaur.InChildren<Face>()->CurrentExpression().type; }

  // Adds up the path frame by frame instead of comparing start and end, since a head that swings
  // back would seem not to have moved. It runs the world, so the tests also use it to let time
  // pass.
  float Sway(float seconds) const {  // m that its head goes meanwhile
    float way = 0;
    for (Vec3 last = head.Position(); seconds > 0; seconds -= 0.02f) {
      World::Frame(0.02f);
      way += Distance(head.Position(), last);
      last = head.Position();
    }
    return way;
  }
  // Runs through hit, cue and bound without a frame in between.
  static void Bind(BindableCurveRegion& region) {
    region.OnBindStarted(Up, Forward);
    region.OnBindReactionCue();
    region.OnBound(Up, Forward, Up);
  }
};

TEST_F(WindUpDinosaurTest, ItsNeckIsWhereItsBonesAre) {
  Sway(1);
  const Sim::CylinderSurface surface = neck.GetHitSurface();
  EXPECT_LT(surface.DistanceToAxis(head.Position()), 0.05f);
  EXPECT_TRUE(neck.CoilFollowEnabled());
}

TEST_F(WindUpDinosaurTest, StiffensThenFightsUntilItHasRunDown) {
  // The mean over 4 s, so that one look round doesn't distort the measure that the later checks
  // are multiples of.
  const float calm = Sway(4) / 4;  // it looks about once
  neck.OnBindStarted(Up, Forward);
  EXPECT_EQ(Shown(), ExpressionType::Shocked);
  EXPECT_LT(Sway(1), calm / 3);
  // Relies on the order of the regions in the template: the second one is the belly.
  Bind(*dinosaur.GetAll<BindableCurveRegion>()[1]);
  EXPECT_EQ(Shown(), ExpressionType::Smile) << "its belly is ticklish";
  EXPECT_GT(Sway(1), calm / 2);
  Bind(neck);
  EXPECT_GT(Sway(2) / 2, calm * 1.3f);
  // This comes on top of the seconds it has already fought, so the spring is surely spent by the
  // end.
  Sway(dinosaur.Get<WindUpAnimal>()->runDownSeconds);
  EXPECT_TRUE(dinosaur.Get<WindUpAnimal>()->HasRunDown());
  EXPECT_EQ(Shown(), ExpressionType::Sad);
  EXPECT_LT(Sway(1), 1e-3f);
}

TEST_F(WindUpDinosaurTest, IceStopsItWhileItStillFights) {
  // Bound first, so that the ice has a struggle to stop and not just the calm swaying.
  Bind(neck);
  Sway(0.5f);
  auto& freezer = *dinosaur.Get<PropIceFreezer>();
  ASSERT_TRUE(freezer.TryFreeze(head.Position(), Assets::Load<BolaElementDefinition>("Elements/Ice")));
  EXPECT_LT(Sway(1), 1e-3f);
  const CrystalFit& fit = freezer.LastFit();
  // The crystal has to reach from the ground to above the head, without growing much beyond the
  // toy.
  EXPECT_GT(fit.height, head.Position().y);
  EXPECT_LT(fit.height, 3.3f);
  EXPECT_LT(fit.radius, 1.3f);
  EXPECT_NEAR(fit.basePoint.y, 0, 0.05f);
}

}  // namespace
}  // namespace Doduva::Bola
