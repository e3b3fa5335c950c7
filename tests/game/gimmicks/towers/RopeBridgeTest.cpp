/*
 * Builds a bridge of eleven planks and strikes it with elements while people stand on it. The
 * reactor turns each element into motion of the deck or into fire and flood, and the deck moves
 * the planks. Most elements only throw people off, after which the planks return to rest; fire
 * splits the deck for good unless water puts it out in time. The bridge is 3 m up, so a height
 * below that tells that somebody has left it.
 */
#include "engine/physics/Joint.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/towers/RopeBridgeReactor.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::BolaElementKind;
using Bola::RagdollBindable;

struct RopeBridgeTest : Bola::BindStage {
  static constexpr float Pitch = 0.36f, Height = 3;  // m

  RopeBridgeTest() {
    SceneObject& object = *new SceneObject("Bridge", level);
    object.SetPosition({0, Height, 0});
    // Inactive while it is built, so that deck and reactor start with a full list of planks.
    object.SetActive(false);
    deck = &object.Add<RopeBridgeDeck>();
    bridge = &object.Add<RopeBridgeReactor>();
    for (int i = 0; i < 11; ++i) {
      auto& plank = *new SceneObject("Plank", &object);
      // Plank 5 lies at the centre, the ends at z = -1.8 and 1.8.
      plank.SetLocalPosition({0, 0, Pitch * static_cast<float>(i - 5)});
      plank.Add<BoxCollider>().SetSize({1, 0.06f, 0.3f});
      auto& body = plank.Add<Rigidbody>();
      body.SetKinematic(true);
      deck->planks.push_back(&body);
    }
    object.SetActive(true);
  }
  void Strike(BolaElementKind kind, Vec3 point = {-0.2f, Height + 1, 0}) {
    auto element = std::make_shared<Bola::BolaElementDefinition>();
    element->kind = kind;
    bridge->React(point, element);
  }
  RagdollBindable& AddWalker(float z) {
    RagdollBindable& person = AddTarget({0, Height, z});
    person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    person.Owner().SetParent(level);
    Pass(0.1f);
    return person;
  }
  Vec3 PlankAt(int i) const { return deck->planks[static_cast<std::size_t>(i)]->Position(); }

  // Initialised before the constructor's body runs, which already hangs the bridge under it.
  SceneObject* level = new SceneObject("Level");
  RopeBridgeDeck* deck;
  RopeBridgeReactor* bridge;
};

TEST_F(RopeBridgeTest, PeopleLeaveItOnTheSideThatTheElementSays) {
  const struct {
    BolaElementKind kind;
    // side is the sign of x on which the free one falls, and after the delay in seconds. Electric
    // and ice throw him away from the point struck: -0.2 gives 1, and 0.2 gives -1.
    float x, side, after;
  } cases[] = {{BolaElementKind::Electric, -0.2f, 1, 0.45f},
               {BolaElementKind::Ice, 0.2f, -1, 0.9f},
               {BolaElementKind::Wind, 0, 1, 0},
               {BolaElementKind::Magnet, 0, 1, 0.35f}};
  for (const auto& [kind, x, side, after] : cases) {
    SCOPED_TRACE(static_cast<int>(kind));
    RagdollBindable &free = AddWalker(1), &bound = AddWalker(-1);
    bound.MarkBoundExternally();
    Strike(kind, {x, Height + 1, 0});
    // Looks shortly before the delay is over, when he must still stand in the middle.
    Pass(after - 0.04f);
    if (after > 0) {
      EXPECT_NEAR(GimmickRagdoll::BodyPoint(&free).x, 0, 0.1f);
    }
    Pass(1.5f);
    // The bound one isn't counted, and where he ends up isn't checked.
    EXPECT_EQ(bridge->LastDroppedCount(), 1);
    EXPECT_GT(GimmickRagdoll::BodyPoint(&free).x * side, 0.5f);
    EXPECT_LT(GimmickRagdoll::BodyPoint(&free).y, Height);
    for (RagdollBindable* person : {&free, &bound}) DestroyNow(&person->Owner());
    // The next case needs planks at rest, so this one waits until they are.
    Pass(3);
    EXPECT_LT(Distance(PlankAt(5), {0, Height, 0}), 1e-3f) << "at rest again";
  }
}

TEST_F(RopeBridgeTest, FireBreaksItInTwoThatHangFromTheCliffs) {
  RagdollBindable &free = AddWalker(1), &bound = AddWalker(-1);
  bound.SuppressBindPopOnce();
  Bind(bound, Height + 0.7f, Height + 1.1f);
  // One pitch before the centre is plank 4, which becomes the split index.
  Strike(BolaElementKind::Fire, {0, Height + 1, -Pitch});
  Pass(1);
  // Around plank 8. If this strike restarted the fire or moved it, the split index below would be
  // another.
  Strike(BolaElementKind::Fire, {0, Height + 1, 1});  // burns already
  Pass(1.1f);
  EXPECT_TRUE(bridge->IsBurning());
  EXPECT_FALSE(deck->IsCollapsed());
  Pass(4);
  EXPECT_EQ(deck->SplitIndex(), 4);
  for (const RagdollBindable* person : {&free, &bound}) EXPECT_LT(GimmickRagdoll::BodyPoint(person).y, 1);
  EXPECT_LT(PlankAt(3).y, Height - 0.8f);
  EXPECT_LT(PlankAt(4).y, Height - 1.5f);
  // Plank 4 is left out because the gap opens between 3 and 4. All other neighbours keep their
  // distance, so each half still hangs together.
  for (const int i : {1, 2, 3, 5, 6, 7, 8, 9, 10}) EXPECT_NEAR(Distance(PlankAt(i - 1), PlankAt(i)), Pitch, 0.05f) << i;
}

TEST_F(RopeBridgeTest, WaterPutsTheFireOutAndComesDownTheValley) {
  bridge->floodPlane = new SceneObject("Water");
  Strike(BolaElementKind::Fire);
  Pass(1);
  // 9 m above the deck, where the default point is 1 m above it; the fire goes on.
  Strike(BolaElementKind::Water, {0, Height + 9, 0});
  EXPECT_TRUE(bridge->IsBurning()) << "struck too far above it";
  Strike(BolaElementKind::Water);
  Pass(1);
  EXPECT_NEAR(bridge->floodPlane->Position().y, bridge->floodPeakY, 1e-3f);
  Pass(4);
  EXPECT_FALSE(bridge->IsFlooding());
  EXPECT_NEAR(bridge->floodPlane->Position().y, bridge->floodRestY, 0.1f);
  EXPECT_FALSE(deck->IsCollapsed());
}

TEST_F(RopeBridgeTest, SwaysAndRollsMostInTheMiddleAndBreaksWhereItIsTold) {
  // Only z counts, to the nearest plank: 0.1 / 0.36 = 0.28 rounds to 5, and 0.3 / 0.36 = 0.83 to
  // 6. Points beyond the ends give the end planks.
  for (const auto& [z, plank] : {std::pair(-9.0f, 0), {0.1f, 5}, {0.3f, 6}, {9.0f, 10}})
    EXPECT_EQ(deck->PlankIndexAt({3, 0, z}), plank);
  // The rail sags by 0.35 m from the end to the middle.
  EXPECT_NEAR(deck->RailPoint(5, 1).y, Height + 0.65f, 1e-4f);
  EXPECT_NEAR(deck->RailPoint(0, 1).y, Height + 1, 1e-4f);
  deck->Tilt(1, 30, 0.5f, 1, 1);
  Pass(0.7f);
  // A roll of 30 degrees lowers the right side by sin 30 = 0.5 in the middle, while the end planks
  // stay level.
  EXPECT_LT((deck->planks[5]->Rotation() * Right).y, -0.49f);
  EXPECT_NEAR((deck->planks[0]->Rotation() * Right).y, 0, 1e-3f);
  deck->Sway(0.3f, 2);
  Pass(0.16f);
  EXPECT_GT(PlankAt(5).x, 0.2f);
  // 99 is limited to the last plank, 10, and a second collapse doesn't move the split.
  deck->Collapse(99);
  deck->Collapse(3);
  EXPECT_EQ(deck->SplitIndex(), 10);
}

}  // namespace
}  // namespace Doduva
