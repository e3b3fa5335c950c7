// Whoever is eaten shrinks into the mouth, with his ropes, his ice and his bundle.
#include "engine/picture/Renderer.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/Level.h"
#include "game/things/BindableCylinder.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::BindCluster;
using Bola::BindClusterRegistry;
using Bola::PartId;
using Bola::RagdollBindable;

// Runs a bound target through BoundEnemyDevour: BeginDevour names a mouth and a duration,
// UpdateDevourPoint moves that mouth, and the frames of Pass carry the target there until
// IsDevoured. Serve puts people under the one Level, since the tests switch behaviour through its
// levelFeatureKeys. Bundle ties several people into a cluster, with or without a pillar, which
// decides whether the others follow the first into the mouth.
struct Meals : Bola::BindStage {
  Level& level = (new SceneObject("Level"))->Add<Level>();

  RagdollBindable& Serve(Vec3 position = {}, float size = 1) {
    RagdollBindable& person = AddPerson(position, size).Owner().Add<RagdollBindable>();
    // It is the parent of the person's object that moves below the level, so the whole figure goes
    // along.
    person.Owner().Parent()->SetParent(&level.Owner());
    person.Owner().Add<BoundEnemyDevour>();
    return person;
  }
  static BoundEnemyDevour& Of(const RagdollBindable& person) { return *person.Owner().Get<BoundEnemyDevour>(); }
  static LineRenderer& Rope(SceneObject& below) {
    auto& rope = (new SceneObject("Rope", &below))->Add<LineRenderer>();
    rope.points = {Zero, Up};
    return rope;
  }
  static bool IsSeen(const SceneObject& object) {
    const auto renderers = object.AllInChildren<Renderer>();
    // One visible renderer is enough to be seen, and an object without renderers counts as unseen.
    return std::any_of(renderers.begin(), renderers.end(), [](const Renderer* one) { return one->IsVisible(); });
  }
  BindCluster& Bundle(std::initializer_list<RagdollBindable*> people, Bola::IStaticBindAnchor* pillar = nullptr) {
    auto& bundle = BindCluster::Create(
        {.config = std::make_shared<Bola::BolaConfig>(), .pillar = pillar, .members = {people.begin(), people.end()}});
    // The cluster has to exist before this loop, because each person is bound first and then
    // registered with it.
    for (RagdollBindable* person : people) {
      Bind(*person, 0.7f, 1.1f);
      BindClusterRegistry::RegisterBoundMember(person, &bundle);
    }
    return bundle;
  }
};

TEST_F(Meals, ShrinkFromTheirOwnSizeIntoAMouthThatMoves) {
  level.levelFeatureKeys = {"DevouredUntarget"};
  RagdollBindable& child = Serve({}, 0.7f);
  Bind(child, 0.5f, 0.8f);
  LineRenderer& rope = Rope(*child.AttachRoot());
  auto element = std::make_shared<Bola::BolaElementDefinition>();
  element->kind = Bola::BolaElementKind::Fire;
  Bola::ElementReactionApplier::EnsureBurn(&child, element, Zero, true, -1, false);

  BoundEnemyDevour& devour = Of(child);
  devour.BeginDevour({0, 2, 0}, 0.5f);
  // No frame has run since BeginDevour, so the burn has to go within that very call.
  EXPECT_FALSE(child.Owner().Get<Bola::RagdollBurnReaction>()) << "he is out, or he would burn on unseen";
  // A second start is ignored: neither its mouth nor its 5 seconds count, as he is gone after 0.56
  // s and ends at the point set by UpdateDevourPoint.
  devour.BeginDevour({9, 9, 9}, 5);
  devour.UpdateDevourPoint({0, 2, 1});
  Pass(0.36f);
  // His own 0.7 is the full size, so half shrunk means 0.35. The shrinking is not linear: 0.36 s
  // of 0.5 s would leave 28 per cent, about 0.2.
  EXPECT_NEAR(child.Owner().Scale().x, 0.7f * 0.5f, 0.04f);
  EXPECT_NEAR(rope.width, 0.5f, 0.05f);
  // The feature key takes him out of the targets at the end of the meal only, so half way down he
  // still accepts a rope.
  EXPECT_TRUE(IsSeen(child.Owner()) && child.AcceptsWrap());
  Pass(0.2f);
  ASSERT_TRUE(devour.IsDevoured());
  EXPECT_LT(Distance(Part(child, PartId::Hips).body->Position(), {0, 2, 1}), 0.01f);
  EXPECT_FALSE(IsSeen(child.Owner()));
  EXPECT_TRUE(child.AttachRoot()->Children().empty());
  EXPECT_FALSE(child.AcceptsWrap()) << "no bola looks for him any more";
}

TEST_F(Meals, TakeTheirBundleAlong) {
  RagdollBindable &first = Serve({-0.3f, 0, 0}), &second = Serve({0.3f, 0, 0});
  BindCluster& bundle = Bundle({&first, &second});
  // The Ref turns false once the rope is destroyed, which a plain reference could not show.
  const Ref<LineRenderer> rope = &Rope(bundle.AttachRoot());
  Of(first).BeginDevour({0, 2, 0}, 0.3f);
  Of(first).UpdateDevourPoint({0, 3, 0});
  // Nobody calls BeginDevour for the second person; the bundle starts him within the same call.
  ASSERT_TRUE(Of(second).IsDevourStarted());
  Pass(0.1f);
  ASSERT_TRUE(rope) << "it goes with whoever is eaten first";
  Pass(0.3f);
  EXPECT_TRUE(Of(first).IsDevoured() && Of(second).IsDevoured());
  EXPECT_FALSE(rope);
  // Only the first was told that the mouth rose from 2 to 3, so the new point has to reach the
  // second through the bundle.
  EXPECT_NEAR(Part(second, PartId::Hips).body->Position().y, 3, 0.01f) << "all into the same mouth";
}

TEST_F(Meals, ThingsAreNoTargetsAfterwardsEither) {
  level.levelFeatureKeys = {"DevouredUntarget"};
  auto& barrel = (new SceneObject("Barrel", &level.Owner()))->Add<Bola::BindableCylinder>();
  auto& devour = barrel.Owner().Add<BoundEnemyDevour>();
  devour.BeginDevour({0, 2, 0}, 0.3f);
  EXPECT_TRUE(barrel.IsEnabled());
  Pass(0.4f);
  EXPECT_TRUE(devour.IsDevoured());
  // A barrel has no figure to take out of play, so its bindable component is switched off instead,
  // and not before the meal is over.
  EXPECT_FALSE(barrel.IsEnabled());
}

TEST_F(Meals, LeaveTheOthersAtTheirPillar) {
  RagdollBindable &first = Serve({-0.3f, 0, 0}), &second = Serve({0.3f, 0, 0});
  auto& post = (new SceneObject("Post"))->Add<Bola::BindableCylinder>();
  // The pillar is the one difference from the bundle that is eaten whole: here the count of the
  // living drops from 2 to 1 and the other person stays.
  const BindCluster& bundle = Bundle({&first, &second}, &post);
  Of(first).BeginDevour({0, 2, 0}, 0.3f);
  Pass(0.4f);
  EXPECT_TRUE(Of(first).IsDevoured());
  EXPECT_FALSE(Of(second).IsDevourStarted());
  EXPECT_EQ(bundle.AliveMemberCount(), 1);
}

}  // namespace
}  // namespace Doduva
