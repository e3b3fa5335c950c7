/*
 * Brings down towers, a tightrope and a scaffold with people on, under and beside them. A
 * structure counts the riders it drops as soon as it starts to fall, then its parts become bodies
 * and physics does the rest. The rope listens to the two towers that hold it, so one toppling is
 * enough to drop whoever balances on it. People are judged by the height of their hips: low when
 * they are down, higher when they still stand. Every structure falls once, and later calls return
 * false or change nothing.
 */
#include "engine/picture/Camera.h"
#include "game/gimmicks/towers/ScaffoldCollapse.h"
#include "game/gimmicks/towers/TightropeSnap.h"
#include "game/gimmicks/towers/ToppleTower.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

struct TowersTest : Bola::BindStage {
  static constexpr float Top = 2;  // m, of every deck

  Collider& AddDeck(SceneObject& structure) {
    auto& deck = *new SceneObject("Deck", &structure);
    // The box is 0.1 m thick, so its centre lies 0.05 m lower to bring the surface to exactly Top.
    deck.SetLocalPosition({0, Top - 0.05f, 0});
    auto& box = deck.Add<BoxCollider>();
    box.SetSize({1.2f, 0.1f, 1.2f});
    return box;
  }
  ToppleTower& AddTower(float x) {
    auto& tower = (new SceneObject("Tower", level))->Add<ToppleTower>();
    tower.Owner().SetPosition({x, 0, 0});
    tower.riderDeck = &AddDeck(tower.Owner());
    tower.parts = {&tower.riderDeck->Owner()};
    return tower;
  }
  RagdollBindable& AddRider(Vec3 feet) {
    RagdollBindable& person = AddTarget(feet);
    person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    person.Owner().SetParent(level);
    // Lets the person settle on the deck before a test asks who stands there.
    Pass(0.1f);
    return person;
  }
  static Vec3 HipsOf(const RagdollBindable& person) { return GimmickRagdoll::BodyPoint(&person); }

  SceneObject* level = new SceneObject("Level");
};

TEST_F(TowersTest, ATowerFallsOverWithItsPeopleOntoWhoeverStandsThere) {
  ToppleTower& tower = AddTower(0);
  tower.fallToward = new SceneObject("There");
  tower.fallToward->SetPosition({4, 0, 0});
  RagdollBindable &lookout = AddRider({-0.2f, Top, 0}), &bound = AddRider({0.3f, Top, 0}),
                  &below = AddRider({1.7f, 0, 0.5f}), &beside = AddRider({0, 0, 3}), &caught = AddRider({1.2f, 0, 0});
  bound.SuppressBindPopOnce();
  Bind(bound, Top + 0.7f, Top + 1.1f);
  int broken = 0;
  tower.Broken.Add([&](ToppleTower&) { ++broken; });

  EXPECT_TRUE(tower.Topple({0, 0, 1}));
  EXPECT_FALSE(tower.Topple({0, 0, 1}));
  EXPECT_GT(tower.FallDirection().x, 0.8f);
  EXPECT_GT(tower.FallDirection().z, 0.2f) << "the bola has its share in it";
  // Two are on the deck, but the bound one isn't counted, though he comes down with it as well.
  EXPECT_EQ(tower.DroppedRiderCount(), 1);
  // He is being bound when the tower comes down. The loop runs until the one next to him is
  // knocked over, and he must still be standing then; only after EndBind() may he fall.
  caught.OnBindStarted({1.2f, 0.7f, 0.2f}, {0, 0, -6});
  while (!below.StandingSupportSuppressed()) Pass(Step);
  EXPECT_FALSE(caught.StandingSupportSuppressed());
  EndBind(caught, 0.7f);
  Pass(4);
  EXPECT_EQ(broken, 1);
  ASSERT_EQ(tower.PartBodies().size(), 1u);
  EXPECT_LT(tower.PartBodies()[0]->Position().y, 0.7f);
  for (const RagdollBindable* person : {&lookout, &bound, &below, &caught}) EXPECT_LT(HipsOf(*person).y, 0.7f);
  // He stands 3 m to the side, outside the path of the fall.
  EXPECT_GT(HipsOf(beside).y, 0.75f);
}

TEST_F(TowersTest, ATowerFallsWhereItIsAimedUnlessTheBolaDecides) {
  const struct {
    Vec3 aim, shot;
    float blend;
    Vec3 way;
  } cases[] = {{Zero, {0, 3, 0}, 0.3f, Forward},     {Zero, {2, 3, 0}, 0, Right},  {{0, 5, 0}, {-1, 0, 0}, 0, -Right},
               {{0, 1, -3}, {0, 1, 0}, 1, -Forward}, {Right, -Right, 0.5f, Right}, {Right, Forward, 1, Forward}};
  for (const auto& [aim, shot, blend, way] : cases)
    EXPECT_LT(Distance(ToppleTower::ResolveFallDirection(aim, shot, blend), way), 1e-5f);
}

TEST_F(TowersTest, ATightropeDropsWhoBalancesAndStrandsWhoIsAcross) {
  ToppleTower &near = AddTower(-2), &far = AddTower(2);
  near.fallToward = &far.Owner();
  auto& eye = *new SceneObject("Camera", level);
  eye.Add<Camera>();
  // On the negative z side, which is the way the balancing one falls below.
  eye.SetPosition({0, 2, -10});
  auto& rope = *new SceneObject("Rope", level);
  auto& snap = rope.Add<TightropeSnap>();
  snap.towerA = &near;
  snap.towerB = &far;
  // Activated again once both towers are set.
  rope.SetActive(false);
  rope.SetActive(true);
  auto& line = *rope.Get<PhysicsRope>();
  line.endA.anchor = &near.riderDeck->Owner();
  line.endB.anchor = &far.riderDeck->Owner();
  // As long as the towers are apart, from x = -2 to 2.
  line.SetRestLength(4);
  RagdollBindable &balancing = AddRider({0, Top, 0}), &across = AddRider({2, Top, 0});

  near.Topple(Forward);
  EXPECT_EQ(snap.DroppedRiderCount(), 1);
  // The one on the far deck doesn't fall, but has lost the rope as his way across.
  EXPECT_EQ(snap.StrandedRiderCount(), 1);
  Pass(0.4f);
  EXPECT_LT(HipsOf(balancing).z, -0.1f);
  Pass(3);
  EXPECT_LT(HipsOf(balancing).y, 0.7f);
  EXPECT_GT(HipsOf(across).y, Top + 0.5f);
  // The front of the rope goes down with the near tower, while the back stays up on the far one.
  EXPECT_LT(line.State()->cur.front().y, 0.1f);
  EXPECT_GT(line.State()->cur.back().y, 1.5f);

  far.Topple(Forward);
  EXPECT_EQ(snap.DroppedRiderCount(), 1) << "nobody is on a rope that hangs down";
  Pass(3);
  EXPECT_LT(HipsOf(across).y, 0.7f);
  EXPECT_LT(line.State()->cur.back().y, 0.1f);
}

TEST_F(TowersTest, AScaffoldFallsApartButNotOnThePlayer) {
  auto& scaffold = (new SceneObject("Scaffold", level))->Add<ScaffoldCollapse>();
  scaffold.Owner().Get<Rigidbody>()->SetKinematic(true);
  // Stands for the space between the posts. It has to be switched off in the collapse, or the
  // falling pieces would collide with it.
  auto& betweenPosts = scaffold.Owner().Add<BoxCollider>();
  scaffold.decks = {&AddDeck(scaffold.Owner())};
  scaffold.parts = {&scaffold.decks[0]->Owner()};
  for (const float z : {-0.5f, 0.5f}) {
    auto& post = *new SceneObject("Post", &scaffold.Owner());  // gets a collider when it comes off
    post.SetLocalPosition({0.5f, 1, z});
    scaffold.parts.push_back(&post);
  }
  RagdollBindable& builder = AddRider({0, Top, 0});

  EXPECT_TRUE(scaffold.Collapse({0, 1, -0.5f}, {0, 0, -1}));
  EXPECT_FALSE(scaffold.Collapse({0, 1, -0.5f}, Forward));
  EXPECT_FALSE(betweenPosts.IsEnabled());
  EXPECT_EQ(scaffold.DroppedRiderCount(), 1);
  // The hit goes toward negative z, where the player is. A top that tips that way turns about
  // negative x, so none of the pieces may do so beyond rounding.
  for (const auto& piece : scaffold.PartBodies())
    EXPECT_GE(piece->AngularVelocity().x, -1e-4f) << "tips toward the player";
  Pass(3);
  for (const auto& piece : scaffold.PartBodies()) EXPECT_LT(piece->Position().y, 0.6f);
  EXPECT_LT(HipsOf(builder).y, 0.7f);
}

TEST(ScaffoldTest, PushesWhatIsNearTheHitMost) {
  // Falls evenly from 1 at the hit to 0.35 at 3 m and stays there: 1 - 0.65 * 1.5 / 3 = 0.675.
  for (const auto& [distance, scale] : {std::pair(0.0f, 1.0f), {1.5f, 0.675f}, {3.0f, 0.35f}, {9.0f, 0.35f}})
    EXPECT_NEAR(ScaffoldCollapse::PushScale(distance, 3, 0.35f), scale, 1e-5f);
  // Drops the height and the part that points toward the player, which leaves x. When nothing else
  // is left the result is zero, so a caller can't count on a direction.
  EXPECT_LT(Distance(ScaffoldCollapse::RemoveToward({1, 4, -1}, {0, 0, -1}), Right), 1e-5f);
  EXPECT_EQ(ScaffoldCollapse::RemoveToward({0, 0, -2}, {0, 0, -1}), Zero);
}

}  // namespace
}  // namespace Doduva
