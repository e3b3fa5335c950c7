// Colours of rope and weights, and what special bolas set off.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/throw/targets/IRopedPerson.h"
#include "tests/game/sound/Heard.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

// Target of the throws, which counts the bind reactions and scream suppressions it gets. The other
// overrides answer with neutral values (no part pose, no coil source, zero capsules and bones).
struct Somebody : Post, IRopedPerson, IElementBindReceiver {
  int reactions = 0, suppressed = 0;
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) override { ++reactions; }
  void SuppressStartScream() override { ++suppressed; }
  float BindScale() const override { return 1; }
  std::optional<Pose> TryGetPartPose(int) const override { return std::nullopt; }
  void PrepareVerticalLoopBound(bool, bool) override {}
  bool OnHorizontalRewrap() override { return false; }
  std::shared_ptr<ICoilFollowSource> ResolveCoilFollowSource(bool) override { return nullptr; }
  int CollectVerticalLoopCatchCapsules(int, bool, std::span<VerticalLoopCatchCapsule>) const override { return 0; }
  int CollectVerticalLoopSkinBones(bool, bool, std::span<VerticalLoopSkinBone>) const override { return 0; }
  void SetVerticalLoopCaught(bool, bool, bool) override {}
  bool IsVerticalLoopCaught(int) const override { return false; }
  void AddBodyShapes(std::vector<BodyShape>&) const override {}
  void HoldSupportForClusterLaunch(float) override {}
};

// Enters itself in ElementFieldHub as it is built, so it has to exist before the throw whose bind
// it should count. Each case makes a fresh one, and so its count starts at 0.
struct Bystander : Object, IElementFieldListener {
  int binds = 0;
  Bystander() { ElementFieldHub::Register(this); }
  void OnElementBindReaction(BolaView&, Vec3, const std::shared_ptr<BolaElementDefinition>&) override { ++binds; }
  void OnElementLanded(BolaView&, Vec3, const std::shared_ptr<BolaElementDefinition>&) override {}
};

struct BolaLooksTest : testing::Test, Yard {
  // The default initialisers further down run before this body, so config, somebody and level are
  // ready here. The launcher has none and must be set before its first use.
  BolaLooksTest() {
    LevelFx::SetLevelRoot(&level->Owner());
    level->envInteractionsEnabled = true;
    launcher = &(new SceneObject("Launcher"))->Add<BolaLauncher>();
    launcher->config = config;
    launcher->ropeMaterial = std::make_shared<Material>("Rope");
    // Same name as the loose rope's material but another object, so a test can tell by pointer
    // which of the two the rope carries.
    launcher->ropeBoundMaterial = std::make_shared<Material>("Rope");
    launcher->weightMaterial = std::make_shared<Material>("Lit");
    // Mid grey is the baseline for the glow test: brighter than 1 and darker than 0.5 can't come
    // from the plain colour.
    launcher->weightMaterial->SetColor("_BaseColor", {0.5f, 0.5f, 0.5f});
    launcher->SetTargets({somebody});
  }
  BolaView& Throw() { return *launcher->Launch(std::vector<Vec2>{{340, 960}, {740, 960}}); }
  // Gives up after 200 steps without a failure of its own; callers notice a missing bind by what
  // they check next.
  static void PassBind(BolaView& bola) {
    for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Pass(Step);
  }
  // Null while the weight has no property block of its own, which is how the tests tell a plain
  // weight from a glowing one.
  static const PropertyBlock* BlockOfWeight(const BolaView& bola) {
    return bola.Owner().Child("WeightA")->Get<MeshRenderer>()->BlockOrNull(-1);
  }

  // Takes the names in component order, so expected lists have to be ordered too. Each name is
  // copied before its component is destroyed, and removing them lets the next case begin without
  // old reactions.
  std::vector<std::string> TakeReactions() const {  // what somebody was given
    std::vector<std::string> names;
    for (Component* component : somebody->Owner().GetAll<Component>()) {
      if (!component->Type().name.starts_with("Ragdoll")) continue;
      names.push_back(component->Type().name);
      DestroyNow(component);
    }
    return names;
  }

  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
  Somebody* somebody = &AddPost<Somebody>({0, 0, 0});
  BolaLauncher* launcher;
  Level* level = &(new SceneObject("Level"))->Add<Level>();
};

TEST_F(BolaLooksTest, WeightsGlowOnceTheWrapIsDoneAndDieDown) {
  BolaView& bola = Throw();
  EXPECT_FALSE(BlockOfWeight(bola)) << "plain ones are drawn together";
  PassBind(bola);
  const PropertyBlock* block = BlockOfWeight(bola);
  ASSERT_TRUE(block);
  float brightest = 0, darkest = Infinity;
  // The block is fetched once and read live after each step, so it has to stay the same object
  // while the glow runs.
  for (int i = 0; i < 20; ++i) {
    Pass(Step);
    brightest = std::max(brightest, block->GetColor("_BaseColor").r);
    darkest = std::min(darkest, block->GetColor("_BaseColor").r);
  }
  // From a base of 0.5 the red has to more than double and also dip below where it began, so a
  // glow that only brightens would fail.
  EXPECT_GT(brightest, 1);
  EXPECT_LT(darkest, 0.5f);
  Pass(2);
  // Fetched anew rather than read through the old pointer, because the block should be gone once
  // the glow has died down.
  EXPECT_FALSE(BlockOfWeight(bola));
  EXPECT_EQ(bola.Owner().Get<LineRenderer>()->FirstMaterial(), launcher->ropeBoundMaterial);
}

TEST_F(BolaLooksTest, TheRopeBlinksOverItsTint) {
  BolaView& bola = Throw();
  const auto* line = bola.Owner().Get<LineRenderer>();
  bola.SetRopeTint({1, 0.5f, 0, 0.5f});
  EXPECT_TRUE(SameColor(line->BlockOrNull(-1)->GetColor("_BaseColor"), {1, 0.5f, 0, 0.5f}));
  bola.StartRopeBlink(0.5f);
  Pass(0.06f);  // a quarter of its time: at its brightest
  const Color bright = line->BlockOrNull(-1)->GetColor("_BaseColor");
  // Red goes from 1 to about 1.35 while alpha keeps its 0.5: the blink brightens the colour and
  // leaves the opacity alone.
  EXPECT_NEAR(bright.r, 1.35f, 0.02f);
  EXPECT_FLOAT_EQ(bright.a, 0.5f);
  // With the 0.06 s before, 0.66 s have gone by, more than the 0.5 s asked for, so the exact tint
  // has to be back.
  Pass(0.6f);
  EXPECT_FALSE(bola.IsRopeBlinking());
  EXPECT_TRUE(SameColor(line->BlockOrNull(-1)->GetColor("_BaseColor"), {1, 0.5f, 0, 0.5f}));
}

TEST_F(BolaLooksTest, ManyBolasShareTheirSwishes) {
  config->spinSe = MakeClip("Swish");
  config->maxLiveBolas = 0;  // no limit
  // Ten throws, one step apart, make a single sound between them; after another 0.1 s the next
  // throw is heard again.
  for (int i = 0; i < 10; ++i) {
    Throw();
    Pass(Step);
  }
  EXPECT_EQ(Heard().size(), 1u);
  Pass(0.1f);
  Throw();
  EXPECT_EQ(Heard().size(), 2u);
}

// What a person gets, whether it is seen and heard, and who else is told.
TEST_F(BolaLooksTest, ElementsReactOnceToEveryoneTheyHaveWrapped) {
  // One row of the table. Here launches puts a launch sequence on the person beforehand, insulated
  // lists the row's kind as insulated in the level, and effect tells whether the flash has to
  // appear.
  struct Case {
    const char* what;
    BolaElementKind kind;
    bool convulses, launches, insulated;
    std::vector<std::string> reactions;
    bool effect;
  };
  auto& effect = *new SceneObject("Flash");
  auto& insulation = level->Owner().Add<LevelElementInsulation>();
  // Two rows differ from the pattern: with a launch the flash stays away, and with insulation the
  // person gets nothing although flash, sound and the bystander's notice still come.
  for (const Case& one : {Case{"electric", BolaElementKind::Electric, true, false, false, {"RagdollZapReaction"}, true},
                          Case{"electric with a launch",
                               BolaElementKind::Electric,
                               true,
                               true,
                               false,
                               {"RagdollZapLaunchSequence", "RagdollZapReaction"},
                               false},
                          Case{"fire",
                               BolaElementKind::Fire,
                               false,
                               false,
                               false,
                               {"RagdollBurnReaction", "RagdollWaterJetReaction", "RagdollBurnScorch"},
                               true},
                          Case{"magnet", BolaElementKind::Magnet, false, false, false, {}, true},
                          Case{"insulated", BolaElementKind::Ice, false, false, true, {}, true}}) {
    auto element = std::make_shared<BolaElementDefinition>();
    element->kind = one.kind;
    element->zap.convulsionEnabled = one.convulses;
    element->zap.convulsionScreamReplacesBindScream = true;
    element->zap.convulsionScreamSe = MakeClip("Scream");
    element->zap.launchSequenceEnabled = true;  // not everybody can be launched
    // Its name starts with "Ragdoll", so TakeReactions lists it ahead of the zap reaction and
    // removes it again; later rows therefore start without it.
    if (one.launches) somebody->Owner().Add<RagdollZapLaunchSequence>();
    element->bindFxPrefab = &effect;
    element->bindSe = MakeClip("Bind");

    Bystander bystander;
    insulation.insulatedKinds = {one.insulated ? one.kind : BolaElementKind::None};
    somebody->reactions = somebody->suppressed = 0;
    // Sounds pile up over the whole test, so each row compares with the count from before its own
    // throw.
    const std::size_t heardBefore = Heard().size();

    BolaView& bola = Throw();
    // Set after the launch but before the wrap is done, in time for the bind to use it.
    bola.SetElement(element);
    PassBind(bola);
    EXPECT_EQ(TakeReactions(), one.reactions) << one.what;
    EXPECT_EQ(somebody->reactions, one.insulated ? 0 : 1) << one.what;
    EXPECT_EQ(somebody->suppressed, one.convulses ? 1 : 0) << one.what;
    EXPECT_EQ(FindObject("Flash(Clone)") != nullptr, one.effect) << one.what;
    // Both a scream and a bind clip are set in every row, yet exactly one sound may be added.
    EXPECT_EQ(Heard().size() - heardBefore, 1u) << one.what;
    EXPECT_EQ(bystander.binds, 1) << one.what;
    // Two seconds are enough for the flash to vanish; a leftover would make the next row's search
    // by name find the wrong one.
    Pass(2);
    EXPECT_FALSE(FindObject("Flash(Clone)")) << one.what;
    // The rows share one person and one level, so this rope has to go before the next throw.
    DestroyNow(&bola.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
