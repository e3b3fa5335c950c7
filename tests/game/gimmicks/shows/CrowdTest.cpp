// People in numbers: who poses, who skates, whose heads swell.
#include "engine/base/Random.h"
#include "game/gimmicks/shows/PanicHeadBloatOnAllyBound.h"
#include "game/gimmicks/shows/PoseLineupDirector.h"
#include "game/gimmicks/shows/RinkSkaterDirector.h"
#include "game/people/face/reactions/HeadSwell.h"
#include "game/view/camera/LevelFraming.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Checks three directors that steer people in groups: one deals poses to a lineup, one keeps
// skaters moving in lanes at set depths from the camera, and one swells the heads of the others
// when somebody is bound. Each test makes its people from templates, hands their walkers or bodies
// to the director and lets time pass. Binding is told straight to a person, through OnBindStarted
// or MarkBoundExternally, so no rope has to be thrown.
struct Crowds : GimmickStage {
  Bola::RagdollBindable& Add(const char* who, Vec3 at) {
    return *Instantiate(*Assets::Template(who), at, Quat(), &level).Get<Bola::RagdollBindable>();
  }
  static ActiveRagdoll::RagdollWalker& WalkerOf(const Bola::RagdollBindable& person) {
    return *person.Owner().Get<ActiveRagdoll::RagdollWalker>();
  }
};

TEST_F(Crowds, PoseEachInAnotherWay) {
  auto& lineup = AddObject("Lineup").Add<PoseLineupDirector>();
  for (int i = 0; i < 5; ++i) {
    lineup.walkers.emplace_back(&WalkerOf(Add("People/Stickman", {static_cast<float>(i), 0, 0})));
    lineup.walkers.back()->stopDistance = 99;
  }
  Pass(1);
  // A set keeps one of each, so two people in the same pose would leave fewer than five. The range
  // 14 to 20 holds seven poses, enough for five people.
  std::set<int> poses;
  for (const auto& walker : lineup.walkers)
    for (int pose = 14; pose <= 20; ++pose)
      if (walker->PoseWeight(pose) > 0.9f) poses.insert(pose);
  EXPECT_EQ(poses.size(), 5u);

  RandomStream random(1);
  // Asked for nine out of seven, it gives seven and repeats none to fill up. With no poses to deal
  // or nobody to deal them to, the list is empty.
  EXPECT_EQ(PoseLineupDirector::BuildShuffledIndices(14, 7, 9, random).size(), 7u);
  EXPECT_TRUE(PoseLineupDirector::BuildShuffledIndices(14, 0, 5, random).empty());
  EXPECT_TRUE(PoseLineupDirector::BuildShuffledIndices(14, 7, 0, random).empty());
  // The null walker gets -1 as well, so the result keeps one place for each walker passed in.
  EXPECT_EQ(PoseLineupDirector::Deal(lineup, {lineup.walkers[0], nullptr}, 99, 7), std::vector({-1, -1})) << "unknown";
}

TEST_F(Crowds, SkateInTheirLanesUntilARopeComes) {
  auto& rink = AddObject("Rink").Add<RinkSkaterDirector>();
  // Nearest and farthest depth of each lane. The gaps of 0.7 and 0.5 m between them keep skaters
  // of different lanes apart.
  const std::array lanes{Vec2(4.5f, 5.9f), Vec2(6.6f, 8), Vec2(8.5f, 9.9f)};
  std::vector<Bola::RagdollBindable*> people;
  for (const Vec2 lane : lanes) {
    people.push_back(&Add("People/Stickman", {0, 0, LevelFraming::CameraPos.z + (lane.x + lane.y) / 2}));
    WalkerOf(*people.back()).gait = ActiveRagdoll::Gait::Idle;
    rink.skaters.push_back({&WalkerOf(*people.back()), lane.x, lane.y});
  }
  const auto place = [&](std::size_t i) { return people[i]->controller->TargetRoot()->Position(); };
  std::array<float, 3> ways{};
  std::array<Vec3, 3> last{place(0), place(1), place(2)};
  // A failed ASSERT_ leaves the lambda alone, so the minute still runs to its end. In the sum,
  // exchange stores the new place and hands back the old one to measure from.
  Pass(60, [&] {
    for (std::size_t i = 0; i < people.size(); ++i) {
      const float depth = LevelFraming::Depth(place(i));
      ASSERT_TRUE(depth > lanes[i].x - 0.01f && depth < lanes[i].y + 0.01f) << depth;
      ASSERT_LE(std::abs(place(i).x), RinkSkaterDirector::MaxAbsSkateX(depth) + 0.01f);
      ways[i] += Distance(place(i), std::exchange(last[i], place(i)));
    }
  });
  for (const float way : ways) EXPECT_GT(way, 30) << "m in a minute";
  EXPECT_NE(rink.AssignedPose(0), rink.AssignedPose(1));

  WalkerOf(*people[1]).Hold(rink);  // shocked, say
  people[0]->OnBindStarted(place(0), Forward);
  // Measured afresh from here: one is held and one bound, and both must stand still while the
  // third skates on.
  last = {place(0), place(1), place(2)};
  Pass(0.5f);
  EXPECT_LT(Distance(place(0), last[0]) + Distance(place(1), last[1]), 0.1f);
  EXPECT_GT(Distance(place(2), last[2]), 0.2f);
}

TEST_F(Crowds, HeadsSwellWhenSomebodyIsBound) {
  auto& panic = AddObject("Panic").Add<PanicHeadBloatOnAllyBound>();
  std::vector<Bola::RagdollBindable*> people;
  for (int i = 0; i < 4; ++i) {
    people.push_back(&Add("People/Robber", {static_cast<float>(i), 0, 0}));
    panic.enemies.emplace_back(people.back());
  }
  Pass(0.1f);
  const auto size = [&](std::size_t i) {
    return PanicHeadBloatOnAllyBound::ResolveVisualHead(*people[i])->LocalScale().x;
  };
  people[0]->MarkBoundExternally();
  // After 0.2 s the wave has got further with the second person than with the last; after 1.2 s
  // the last is at the full 2.3 too.
  Pass(0.2f);
  EXPECT_GT(size(1), size(3)) << "one after the other";
  Pass(1);
  EXPECT_EQ(size(0), 1);
  EXPECT_NEAR(size(3), 2.3f, 0.01f);
  // A second swell by a factor of 2 multiplies with the panic's 2.3 to 4.6. When the panic ebbs, 2
  // is left, so the panic must take back its own factor and not set the size to 1.
  panic.Start(HeadSwell::To(*PanicHeadBloatOnAllyBound::ResolveVisualHead(*people[2]), 2, 0.1f));
  people[1]->MarkBoundExternally();
  Pass(0.9f);
  // Now bound himself, he drops out of the panic and shrinks, while the others stay swollen.
  EXPECT_NEAR(size(1), 1, 0.01f);
  EXPECT_NEAR(size(2), 4.6f, 0.01f) << "a rope startles him besides";
  Pass(3);
  EXPECT_NEAR(size(2), 2, 0.01f);
  EXPECT_NEAR(size(3), 1, 0.01f);
  people[2]->MarkBoundExternally();
  Pass(1);
  EXPECT_NEAR(size(3), 2.3f, 0.01f) << "the next wave";
  // The maximum may change while heads are swollen. As sizes are multiplied, one that reached 0
  // would stay there.
  panic.headScaleMax = 0;
  Pass(0.1f);
  EXPECT_GT(size(3), 0) << "it could never grow back";
}

}  // namespace
}  // namespace Doduva
