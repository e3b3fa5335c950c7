#include "game/levels/Level.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct WayRoundTest : BindStage {};

TEST_F(WayRoundTest, NobodyStepsOnWhoeverIsBound) {
  SceneObject& level = *new SceneObject("Level");
  level.Add<Level>();
  RagdollBindable& bound = AddTarget({0, 0, 2});
  RagdollBindable& other = AddTarget();
  for (RagdollBindable* person : {&bound, &other}) person->Owner().SetParent(&level);
  Bind(bound, 0.3f, 0.8f);

  SceneObject& goal = *new SceneObject("Goal");
  goal.SetPosition({0, 0, 6});
  auto& walker = other.Owner().Add<ActiveRagdoll::RagdollWalker>();
  walker.SetTarget(&goal);
  walker.SetStopDistance(0);
  const SceneObject& walks = *other.controller->TargetRoot();
  Pass(12, [&] {
    const Vec3 place = Flat(walks.Position());
    const Vec3 head = Flat(Part(bound, PartId::Head).body->Position());
    const Vec3 foot = Flat(Part(bound, PartId::LeftFoot).body->Position());
    ASSERT_GT(Emotion::EmotionMath::DistancePointToSegment(place, foot, head), 0.25f);
  });
  EXPECT_LT(Distance(walks.Position(), goal.Position()), 0.2f);
}

}  // namespace
}  // namespace Doduva::Bola
