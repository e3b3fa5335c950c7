// A mascot's costume: the head that comes off, fur that burns and gets wet.
#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnScorch.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/MascotSuit.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Puts a mascot into the world and checks its head, its fur and what water and fire do to them.
// The bind cue throws off the head and uncovers the face. Elements come through ElementFieldHub
// when they land nearby, or directly at the suit when they hit it. Being wet slows the walker,
// weighs down the head and keeps fire from marking the fur, so the order of water and fire decides
// the outcome.
struct MascotSuitTest : testing::Test, NewWorld {
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();
  MascotSuit& suit = *Instantiate(*Assets::Template("People/Mascot"), Zero, Quat()).Get<MascotSuit>();
  RagdollBindable& person = *suit.Owner().Get<RagdollBindable>();

  static MascotSuit::Element Of(BolaElementKind kind) {
    auto element = std::make_shared<BolaElementDefinition>();
    element->kind = kind;
    return element;
  }
  // Three metres above the hips, to show that only the distance across the ground counts: 1.5
  // beside them is 3.35 away in a straight line and still soaks the suit.
  Vec3 Beside(float meters) const { return KnockDown::HipsOf(&person)->Position() + Vec3(meters, 3, 0); }
  bool ShowsFace() const { return suit.Owner().Descendant("Moustache")->Get<Renderer>()->IsEnabled(); }
  std::shared_ptr<Material> Fur() const {
    return suit.Owner().Descendant("MascotHead")->Get<Renderer>()->FirstMaterial();
  }
  // Stops at the cue without OnBound, since the cue alone sends the head off.
  void Bind() {
    person.OnBindStarted({0, 1, 0}, {0, 0, 9});
    person.OnBindReactionCue();
  }
};

TEST_F(MascotSuitTest, TheHeadRollsTowardTheViewerOnceAndShowsTheFace) {
  Pass(0.1f);
  EXPECT_FALSE(ShowsFace());
  Bind();
  EXPECT_TRUE(ShowsFace());
  const Ref<SceneObject> head = suit.LaunchedHead();
  ASSERT_TRUE(head);
  const Vec3 from = head->Position();
  // A second cue must not launch another head.
  person.BindReactionEvent(person);
  EXPECT_EQ(suit.LaunchedHead(), head.get());
  Pass(1);
  // The throw flies toward +z, so the viewer is on the −z side. The head has to come that way and
  // also to one side, whichever it is.
  EXPECT_LT(head->Position().z, from.z - 0.7f);
  EXPECT_GT(std::abs(head->Position().x - from.x), 0.4f) << "it would hide its owner";
}

TEST_F(MascotSuitTest, WithoutAHeadOneSeesWhoWearsIt) {
  const SceneObject* text = Assets::TemplateFromText(R"({ "template": "People/Man", "MascotSuit": {} })", "Man");
  EXPECT_TRUE(Instantiate(*text).Descendant("LeftBrow")->Get<Renderer>()->IsEnabled());
}

TEST_F(MascotSuitTest, ASoakedHeadIsHeavyAndHopsLow) {
  Pass(0.1f);
  ElementFieldHub::NotifyLanded(bola, Beside(1.9f), Of(BolaElementKind::Water));
  EXPECT_FALSE(suit.IsSoaked());
  ElementFieldHub::NotifyLanded(bola, Beside(1.5f), Of(BolaElementKind::Water));
  EXPECT_TRUE(suit.IsSoaked());
  Pass(1);
  EXPECT_NEAR(suit.Owner().Get<ActiveRagdoll::RagdollWalker>()->SpeedMultiplier(), 0.4f, 0.02f);
  Bind();
  const auto& body = *suit.LaunchedHead()->Get<Rigidbody>();
  EXPECT_NEAR(body.Mass(), 5, 1e-4f);
  // Read before any time passes, so this is the launch speed itself: 3.2 × 0.45 = 1.44.
  EXPECT_NEAR(body.Velocity().y, 3.2f * 0.45f, 0.01f);
}

TEST_F(MascotSuitTest, FireScorchesTheFurUnlessItIsWet) {
  Pass(0.1f);
  const auto dry = Fur();
  suit.OnElementBindReaction(Of(BolaElementKind::Fire), Zero);
  EXPECT_TRUE(suit.IsScorched());
  const auto scorched = Fur();
  // Compares pointers: the fur gets another material when it is scorched, and another one again
  // when water follows.
  EXPECT_NE(scorched, dry);
  EXPECT_TRUE(suit.Owner().Descendant("Smoke")->IsActive());
  Pass(3.2f);
  EXPECT_FALSE(suit.Owner().Descendant("Smoke")->IsActive());
  suit.OnElementBindReaction(Of(BolaElementKind::Water), Zero);
  EXPECT_NE(Fur(), scorched);

  // Nine metres from the first suit, and watered before the fire instead of after it.
  auto& wet = *Instantiate(*Assets::Template("People/Mascot"), {9, 0, 0}, Quat()).Get<MascotSuit>();
  wet.OnElementBindReaction(Of(BolaElementKind::Water), Zero);
  wet.OnElementBindReaction(Of(BolaElementKind::Fire), Zero);
  EXPECT_FALSE(wet.IsScorched());
  auto fire = std::make_shared<BolaElementDefinition>();
  fire->burn.scorchFloor = 0.2f;
  auto& scorch = wet.Owner().Add<RagdollBurnScorch>();
  scorch.Begin(fire);
  // Jumps to the end of the burn without waiting. A colour in the renderer's block would mean that
  // the scorch had darkened the wet fur.
  scorch.SetBurnElapsed(fire->burn.burnDuration);
  EXPECT_FALSE(wet.Owner().Descendant("MascotHead")->Get<Renderer>()->Block(0).Has("_BaseColor")) << "nor black";
}

}  // namespace
}  // namespace Doduva::Bola
