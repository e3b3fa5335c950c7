#include "game/levels/Level.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct WayRoundTest : BindStage {
  void WalkPast(bool isBound);
};

void WayRoundTest::WalkPast(bool isBound) {
  SceneObject& level = *new SceneObject("Level");
  level.Add<Level>();
  RagdollBindable& there = AddTarget({0, 0, 2});
  RagdollBindable& other = AddTarget();
  for (RagdollBindable* person : {&there, &other}) person->Owner().SetParent(&level);
  if (isBound) Bind(there, 0.3f, 0.8f);

  SceneObject& goal = *new SceneObject("Goal");
  goal.SetPosition({0, 0, 6});
  auto& walker = other.Owner().Add<ActiveRagdoll::RagdollWalker>();
  walker.SetTarget(&goal);
  walker.SetStopDistance(0);
  const SceneObject& walks = *other.controller->TargetRoot();
  Pass(12, [&] {
    const Vec3 place = Flat(walks.Position());
    const Vec3 head = Flat(Part(there, PartId::Head).body->Position());
    const Vec3 foot = Flat(Part(there, PartId::LeftFoot).body->Position());
    ASSERT_GT(Emotion::EmotionMath::DistancePointToSegment(place, foot, head), 0.25f);
  });
  EXPECT_LT(Distance(walks.Position(), goal.Position()), 0.2f);
}

TEST_F(WayRoundTest, NobodyStepsOnWhoeverIsBound) { WalkPast(true); }
TEST_F(WayRoundTest, NobodyWalksIntoWhoeverStands) { WalkPast(false); }

}  // namespace
}  // namespace Doduva::Bola
