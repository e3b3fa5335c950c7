// Screams and blushes.
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnScorch.h"
#include "game/people/bound/LevelBindReactionOverride.h"
#include "game/people/bound/RagdollBindColor.h"
#include "game/people/bound/RagdollBindReaction.h"
#include "game/people/face/reactions/BindReactionSet.h"
#include "game/view/style/VisualStyleDefinition.h"
#include "game/view/style/VisualStyleManager.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/sound/Heard.h"

namespace Doduva::Bola {
namespace {

// ---- Screams -----------------------------------------------------------------------------------

struct ScreamTest : BindStage {
  // Shared by all the people a test adds: entry 0 has both clips, entry 1 has none but turns
  // struggling off and glaring on.
  std::shared_ptr<BindReactionSet> set = std::make_shared<BindReactionSet>();

  ScreamTest() {
    BindReactionDefinition loud;
    loud.name = "loud";
    loud.bindStartSe = MakeClip("Hit");
    loud.boundSe = MakeClip("Bound");
    BindReactionDefinition grim;
    grim.name = "grim";
    grim.struggle = false;
    grim.glareLookAt = true;
    set->reactions = {loud, grim};
  }

  // Adds a person whose reaction is set up while its object is inactive. PersonOf leads back from
  // the returned reaction to the person, on which the tests make the rope's calls.
  RagdollBindReaction& AddScreamer(float order = 0, SceneObject* level = nullptr) {
    RagdollBindable& person = AddTarget();
    person.SetClusterScreamOrder(order);
    person.Owner().SetActive(false);  // it chooses among what it has when it is created
    // The parent comes before the reaction, so a level override above the person can already be
    // found when the reaction becomes active.
    person.Owner().SetParent(level);
    auto& reaction = person.Owner().Add<RagdollBindReaction>();
    reaction.reactionSet = set;
    reaction.selectMode = RagdollBindReaction::SelectMode::Index;
    // Without jitter the pitch is exact and can be compared with 1.3 below.
    reaction.screamPitchJitter = 0;
    person.Owner().SetActive(true);
    return reaction;
  }
  static RagdollBindable& PersonOf(RagdollBindReaction& reaction) { return *reaction.Owner().Get<RagdollBindable>(); }
};

// Two bolas hit the same two people, who differ only in their scream order. A person makes three
// sounds however often it is hit, and the one with order 1 waits until the other has had its turn.
TEST_F(ScreamTest, ThreeTimesAndInTurn) {
  RagdollBindReaction &first = AddScreamer(0), &last = AddScreamer(1);
  Pass(0.1f);
  const std::array people{&PersonOf(first), &PersonOf(last)};
  for (int bola = 0; bola < 2; ++bola) {
    for (RagdollBindable* person : people) person->OnBindStarted({}, {});
    // Only four steps pass per bola, eight in all, so at the first count the person with order 1
    // is still waiting.
    for (const float progress : {0.2f, 0.5f, 0.7f, 1.0f}) {
      Pass(Step);
      for (RagdollBindable* person : people) person->OnBindProgress(progress);
    }
    for (RagdollBindable* person : people) {
      person->OnBindReactionCue();
      person->OnBound({}, {}, Up);
    }
  }
  ASSERT_EQ(Heard().size(), 3u);
  EXPECT_EQ(Heard()[0]->clip->name, "Hit");
  EXPECT_FLOAT_EQ(Heard()[1]->pitch, 1.3f);
  EXPECT_EQ(Heard()[2]->clip->name, "Bound");
  Pass(1);
  // Two people with three sounds each. If the second bola counted again, there would be more than
  // 6.
  EXPECT_EQ(Heard().size(), 6u);
}

// A pending explosion scream holds back the sound of the cue. The explosion releases it at once,
// and without an explosion it comes by itself after a while.
TEST_F(ScreamTest, WaitsForTheExplosion) {
  RagdollBindReaction &blownUp = AddScreamer(), &forgotten = AddScreamer();
  Pass(0.1f);
  for (RagdollBindReaction* reaction : {&blownUp, &forgotten}) {
    PersonOf(*reaction).SetPendingExplosionScream(true);
    PersonOf(*reaction).OnBindReactionCue();
  }
  Pass(1);
  EXPECT_TRUE(Heard().empty());
  PersonOf(blownUp).OnClusterExploded();
  EXPECT_EQ(Heard().size(), 1u);
  // Nobody reports an explosion for the second person. Its scream must come more than 1 s and at
  // most 6 s after the cue, the first second having passed in silence above.
  Pass(5);
  EXPECT_EQ(Heard().size(), 2u);
}

TEST_F(ScreamTest, OthersMayScreamForIt) {
  RagdollBindReaction& reaction = AddScreamer();
  Pass(0.1f);
  // Silences the start and the whole winding, but not the cue: Wind never sends one, so the cue
  // further down is the first sound.
  PersonOf(reaction).SuppressStartScream();
  Wind(PersonOf(reaction), 0.8f, 1.2f);
  EXPECT_TRUE(Heard().empty());
  PersonOf(reaction).OnBindReactionCue();
  EXPECT_EQ(Heard().size(), 1u);
}

TEST_F(ScreamTest, TheLevelsChoiceGoesFirst) {
  SceneObject& level = *new SceneObject("Level");
  auto& others = level.Add<LevelBindReactionOverride>();
  others.reactionSet = std::make_shared<BindReactionSet>();  // an empty one isn't a choice
  RagdollBindReaction& own = AddScreamer(0, &level);
  // An index outside the set still finds an entry: -1 gives the last of the two, grim.
  own.SelectReaction(-1);
  EXPECT_EQ(own.Current()->name, "grim");
  // Choosing a reaction also hands its struggle and glare settings to the person.
  EXPECT_FALSE(PersonOf(own).enableStruggle);
  EXPECT_TRUE(PersonOf(own).enableGlareHeadAim);
  own.SelectReaction("loud");
  EXPECT_EQ(own.Current()->name, "loud");

  // The level's component already holds this set, so filling it turns the override into a real
  // choice for the person added next.
  others.reactionSet->reactions.resize(1);
  others.reactionSet->reactions[0].name = "level's";
  RagdollBindReaction& given = AddScreamer(0, &level);
  // With a single entry even index 5 ends at that one, and the person's own set, which has two, is
  // passed over.
  given.SelectReaction(5);
  EXPECT_EQ(given.Current()->name, "level's");
}

// ---- Blushes -----------------------------------------------------------------------------------

struct BlushTest : BindStage {
  RagdollBindable& person = AddTarget();

  // Hangs a renderer with one material per name on the person. The materials share one base color,
  // so expected tints can be worked out from it. Tests call this before they add RagdollBindColor,
  // so the renderers are there for it to find.
  MeshRenderer& Dress(std::vector<std::string> materials) {
    auto& renderer = (new SceneObject("Dress", &person.Owner()))->Add<MeshRenderer>();
    for (const std::string& name : materials) {
      auto material = std::make_shared<Material>();
      material->name = name;
      material->SetColor("_BaseColor", {0.25f, 0.5f, 1});
      renderer.materials.push_back(material);
    }
    return renderer;
  }
  // Reads the color laid over the renderer, or over one of its slots, and not the material's own.
  // Slot -1 stands for the renderer as a whole.
  static Color ColorOf(const Renderer& renderer, int slot = -1) { return renderer.Block(slot).GetColor("_BaseColor"); }
  static constexpr Color Untouched{0, 0, 0, 0};
};

// Material names decide what counts as skin: four of these six take the tint, while Cloth and
// Eye_White keep theirs. In a renderer with several materials the tint goes to single slots, so a
// suit can blush at the face alone.
TEST_F(BlushTest, SkinTurnsWithTheRope) {
  const MeshRenderer &skin = Dress({"gradient7_URP"}), &suit = Dress({"Cloth", "SuitManFaceSkin.001", "Green skin"});
  const MeshRenderer &lid = Dress({"Eye_Lid (Instance)"}), &eye = Dress({"Eye_White"});
  auto& blush = person.Owner().Add<RagdollBindColor>();
  // Progress 0.5 lies halfway between the two colors: red, for one, becomes 0.25 + 0.5 * (bound
  // red - 0.25).
  const Color half = Lerp({0.25f, 0.5f, 1}, blush.skinBoundColor, 0.5f);
  person.OnBindProgress(0.1f);
  person.OnBindProgress(0.5f);
  EXPECT_TRUE(SameColor(ColorOf(skin), half));
  EXPECT_TRUE(SameColor(ColorOf(suit, 1), half));
  EXPECT_TRUE(SameColor(ColorOf(suit, 2), half));
  EXPECT_TRUE(SameColor(ColorOf(lid), half));
  EXPECT_TRUE(SameColor(ColorOf(suit, 0), Untouched));
  EXPECT_TRUE(SameColor(ColorOf(eye), Untouched));
  EXPECT_TRUE(SameColor(skin.materials[0]->GetColor("_BaseColor"), {0.25f, 0.5f, 1}));  // shared by others

  // The cue completes the tint at once, though progress has only come to 0.5.
  person.OnBindReactionCue();
  EXPECT_TRUE(SameColor(ColorOf(skin), blush.skinBoundColor));
}

TEST_F(BlushTest, SootStaysOnIt) {
  auto element = std::make_shared<BolaElementDefinition>();
  element->burn.burnDuration = 1;
  element->burn.scorchFloor = 0.2f;
  const MeshRenderer& skin = Dress({"gradient7_URP"});
  auto& blush = person.Owner().Add<RagdollBindColor>();
  auto& scorch = person.Owner().Add<RagdollBurnScorch>();
  ASSERT_TRUE(scorch.Begin(element));
  // The burn lasts 1 and 1 has elapsed, so the skin is as dark as it gets, at the floor of 0.2.
  scorch.SetBurnElapsed(1);
  const auto sooty = [](Color color) { return RagdollBurnScorch::Dimmed(color, 0.2f); };
  // Soot is laid over the tint at both ends: progress 0 shows the dimmed base color, progress 1
  // the dimmed bound color. A tint that wrote its plain color would wipe the soot off.
  person.OnBindProgress(0);
  EXPECT_TRUE(SameColor(ColorOf(skin), sooty({0.25f, 0.5f, 1})));
  person.OnBindProgress(1);
  EXPECT_TRUE(SameColor(ColorOf(skin), sooty(blush.skinBoundColor)));
}

TEST_F(BlushTest, WhoHasFaintedStaysRed) {
  const MeshRenderer& skin = Dress({"gradient7_URP"});
  auto& blush = person.Owner().Add<RagdollBindColor>();
  blush.ShowBoundTint();
  // A lower progress after the full tint must not fade it back to a fifth.
  person.OnBindProgress(0.2f);
  EXPECT_TRUE(SameColor(ColorOf(skin), blush.skinBoundColor));
}

TEST_F(BlushTest, NotInStylesThatDressPeople) {
  auto style = std::make_shared<VisualStyleDefinition>();
  style->enemyMaterial = std::make_shared<Material>();
  auto& styles = (new SceneObject("Styles"))->Add<VisualStyleManager>();
  styles.styles = {style};
  // The style is in force before the blush is added. Then progress, the direct tint and the cue
  // are tried in turn, and none of them may lay a color over the skin.
  styles.SetStyle(0);
  const MeshRenderer& skin = Dress({"gradient7_URP"});
  auto& blush = person.Owner().Add<RagdollBindColor>();
  person.OnBindProgress(0.5f);
  blush.ShowBoundTint();
  person.OnBindReactionCue();
  EXPECT_TRUE(SameColor(ColorOf(skin), Untouched));
}

}  // namespace
}  // namespace Doduva::Bola
