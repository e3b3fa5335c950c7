// A tower of people, and a queue behind a door.
#include "engine/picture/Renderer.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/DoorRunnerQueue.h"
#include "game/people/kinds/EnemyTotemStack.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using ActiveRagdoll::Gait;
using ActiveRagdoll::RagdollWalker;

// Three people in a tower, the lowest first in both people and layerRoots, so an index means the
// same person in each. The one who walks and bears the others is the carrier.
struct TotemTest : GimmickStage {
  Totem::EnemyTotemStack& AddTower(float apart = 1.5f) {  // m, before they sit
    auto& tower = AddObject("Tower").Add<Totem::EnemyTotemStack>();
    // Without measuring, the seats stay 1.5 m apart, which is what the heights of 0, 1.5 and 3 in
    // the tests rest on.
    tower.autoMeasureSeatPitch = false;
    for (int i = 0; i < 3; ++i) {
      people.push_back(&AddBystander({0, apart * static_cast<float>(i), 0}));
      tower.layerRoots.emplace_back(&people.back()->Owner());
    }
    Pass(0.1f);
    return tower;
  }
  // The height of the person's root, which the tower moves, not of his body. A bound body can fall
  // while its root stays.
  float HeightOfRoot(std::size_t i) const { return people[i]->Owner().Position().y; }
  std::vector<Bola::RagdollBindable*> people;
};

TEST_F(TotemTest, WhoSatAboveSomebodyBoundComesDownASeat) {
  auto& tower = AddTower();
  Wind(*people[1], 2.3f, 2.7f);
  EXPECT_NEAR(HeightOfRoot(2), 3, 0.01f) << "the rope is still winding";
  // Only the end of the winding closes the gap. Until then the one above keeps his seat at 3 m,
  // then he sinks by one seat to 1.5.
  EndBind(*people[1], 2.3f);
  Pass(1);
  EXPECT_NEAR(HeightOfRoot(2), 1.5f, 0.01f);
  EXPECT_EQ(tower.CarrierIndex(), 0);
  Pass(2);
  EXPECT_LT(HeightOf(*people[1], Bola::PartId::Hips), 1.2f) << "he doesn't hang in the air";
}

TEST_F(TotemTest, NobodyRisesWhenTheLowestGoesWhileARopeWindsRoundTheSecond) {
  auto& tower = AddTower();
  Wind(*people[1], 2.3f, 2.7f);
  GimmickRagdoll::Launch(people[0], {3, 2, 0}, 0);
  Pass(0.5f);
  // The second becomes the carrier although a rope is winding round him, and the third must not
  // move yet. Once the winding ends nobody is left below, so the third comes down two seats at
  // once, from 3 to 0.
  EXPECT_EQ(tower.CarrierIndex(), 1);
  EXPECT_NEAR(HeightOfRoot(2), 3, 0.01f);
  EndBind(*people[1], 2.3f);
  Pass(1);
  EXPECT_NEAR(HeightOfRoot(2), 0, 0.01f);
}

TEST_F(TotemTest, SitsAtOnceAndWhoWalksIsTiedUpWithHisNeighbours) {
  // Those who ride are claimed in the registry and the carrier is not. When he goes, the next one
  // up takes over and has to be released.
  const auto isFree = [&](std::size_t i) { return !Bola::BindClusterRegistry::IsClaimed(people[i]); };
  // Put 4 m apart, the third would start at 8 m. The tower has him at 3 within the first tenth of
  // a second.
  auto& tower = AddTower(4);
  EXPECT_NEAR(HeightOfRoot(2), 3, 0.01f);
  EXPECT_TRUE(isFree(0) && !isFree(1) && !isFree(2));
  GimmickRagdoll::Launch(people[0], {3, 2, 0}, 0);
  Pass(1);
  EXPECT_EQ(tower.CarrierIndex(), 1);
  EXPECT_TRUE(isFree(1) && !isFree(2));
}

TEST_F(TotemTest, TheLowestWalksOnWhoeverHasGone) {
  auto& tower = AddTower();
  GimmickRagdoll::Launch(people[0], {3, 2, 0}, 0);
  Pass(1);
  EXPECT_EQ(tower.CarrierIndex(), 1);
  EXPECT_EQ(people[1]->Owner().Get<RagdollWalker>()->CurrentGait(), Gait::Walk);
  EXPECT_NEAR(HeightOfRoot(1), 0, 0.01f);
  EXPECT_NEAR(HeightOfRoot(2), 1.5f, 0.01f);
  // With the last two bound as well, nobody is left and the tower switches itself off.
  people[1]->MarkBoundExternally();
  people[2]->MarkBoundExternally();
  Pass(0.1f);
  EXPECT_EQ(tower.AliveCount(), 0);
  EXPECT_FALSE(tower.IsEnabled());
}

TEST_F(TotemTest, IceFallsBesideTheTowerWhichWalksOn) {
  AddTower();
  const auto* lowest = people[0]->Owner().Get<RagdollWalker>();
  const float stopDistance = lowest->CurrentStopDistance();
  const Element ice = ElementOf(Kind::Ice);
  ice->ice.iceFreezeEnabled = ice->ice.iceKnockbackEnabled = true;
  ice->ice.iceCrystalPrefab = &AddObject("Crystal");
  ice->ice.iceCrystalPrefab->Add<MeshRenderer>();
  // The binding comes first, and the ice is then attached to somebody already bound.
  Bind(*people[1], 2.3f, 2.7f);
  Bola::ElementReactionApplier::AttachIce(people[1], true, 1, std::nullopt)->OnElementBindReaction(ice, Zero);
  Pass(2);
  EXPECT_LT(lowest->CurrentStopDistance(), stopDistance);
  // Measured along the ground, so that the frozen one lies beside the carrier and not in his way.
  EXPECT_GT(Length(Flat(GimmickRagdoll::BodyPoint(people[1]) - people[0]->Owner().Position())), 0.6f);
}

TEST_F(TotemTest, RunnersLeaveOnceTheFirstIsCaught) {
  auto& queue = AddObject("Door").Add<Levels::DoorRunnerQueue>();
  for (int i = 0; i < 3; ++i) {
    people.push_back(&AddBystander({static_cast<float>(i) * 2, 0, 0}));
    queue.runners.emplace_back(people.back()->Owner().Get<RagdollWalker>());
  }
  // However long the door waits, only the first runner is let out. The others can't be wrapped
  // until it is their turn.
  Pass(1);
  EXPECT_EQ(queue.ReleasedCount(), 1);
  EXPECT_TRUE(people[1]->IsWrapHidden());
  people[0]->MarkBoundExternally();
  Pass(0.3f);
  EXPECT_EQ(queue.ReleasedCount(), 2);
  EXPECT_FALSE(people[1]->IsWrapHidden());
  EXPECT_EQ(people[1]->Owner().Get<RagdollWalker>()->CurrentGait(), Gait::Run);
  // One catch is enough for the whole queue: the third follows shortly after the second, though
  // nobody has caught that one.
  Pass(0.3f);
  EXPECT_EQ(queue.ReleasedCount(), 3);
}

}  // namespace
}  // namespace Doduva
