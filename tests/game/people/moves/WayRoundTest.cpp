/*
 * Sends one person past another who is bound, who stands or who is replaced by a wide crystal of
 * ice, and checks along the way that the walker keeps clear. WalkPast hands the place of the
 * walking root to the given check and at the end expects it at the goal, so standing still or
 * turning back fails as well.
 */
#include "engine/physics/Collider.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/Level.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct WayRoundTest : BindStage {
  Level& level = (new SceneObject("Level"))->Add<Level>();
  RagdollBindable &there = AddTarget({0, 0, 2}), &other = AddTarget();

  WayRoundTest() {
    for (RagdollBindable* person : {&there, &other}) person->Owner().SetParent(&level.Owner());
  }

  template <class Look>
  void WalkPast(Look&& look) {
    SceneObject& goal = *new SceneObject("Goal");
    goal.SetPosition({0, 0, 6});
    auto& walker = other.Owner().Add<ActiveRagdoll::RagdollWalker>();
    walker.SetTarget(&goal);
    // It has to reach the goal itself and not stop some metres short of it.
    walker.SetStopDistance(0);
    const SceneObject& walks = *other.controller->TargetRoot();
    Pass(12, [&] { look(walks.Position()); });
    EXPECT_LT(Distance(walks.Position(), goal.Position()), 0.2f);
  }
  void WalkPastBody() {
    WalkPast([&](Vec3 place) {
      // Seen from above, the line from foot to head covers a person who lies as well as one who
      // stands.
      const Vec3 head = Flat(Part(there, PartId::Head).body->Position());
      const Vec3 foot = Flat(Part(there, PartId::LeftFoot).body->Position());
      ASSERT_GT(Emotion::EmotionMath::DistancePointToSegment(Flat(place), foot, head), 0.25f);
    });
  }
};

TEST_F(WayRoundTest, NobodyStepsOnWhoeverIsBound) {
  Bind(there, 0.3f, 0.8f);
  WalkPastBody();
}

TEST_F(WayRoundTest, NobodyWalksIntoWhoeverStands) { WalkPastBody(); }

TEST_F(WayRoundTest, NobodyWalksIntoIceHoweverWideItIs) {
  CrystalFit fit;
  // Reaches from -1 to 1.4 in x and so blocks the straight way to the goal.
  fit.basePoint = {0.2f, 0, 2.5f};
  fit.height = 1.9f, fit.radius = 1.2f;
  const auto& crystal =
      *IceCrystalPresenter::Spawn(Assets::Load<BolaElementDefinition>("Elements/Ice"), fit, &there.Owner());
  Pass(0.5f);
  WalkPast([&](Vec3 place) {
    const Vec3 hips = place + Up * 0.9f;
    ASSERT_GT(Distance(crystal.BodyCollider()->ClosestPoint(hips), hips), 0.15f);
  });
}

}  // namespace
}  // namespace Doduva::Bola
