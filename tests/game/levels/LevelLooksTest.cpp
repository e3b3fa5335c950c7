/*
 * Checks how a level's looks follow play: the sky, ambient light and ground brighten after enough
 * binds, props cycle through hues, slippery patches take on the level's own material, and a level
 * can be insulated against elements. The tests set components up under one level root, run frames
 * and compare materials and colours. The sky and the ambient light are shared by the whole scene,
 * so what a level changes there has to be given back when it is destroyed.
 */
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/picture/Camera.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/LevelSlipPatchSkin.h"
#include "game/gimmicks/HueCycleTint.h"
#include "game/levels/Level.h"
#include "game/view/style/LevelSkyBrightenOnBind.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Kind = Bola::BolaElementKind;

struct LevelLooksTest : testing::Test, Bola::Yard {
  LevelLooksTest() { level = &root->Add<Level>(); }
  SceneObject* root = new SceneObject("Level");
  Level* level;
};

struct SkyTest : LevelLooksTest {
  // All colours start black and aim for white, so a channel's value is at the same time the
  // progress of the change. The ground is deliberately not a child of the root: it has to outlive
  // the level, so that its material can be read afterwards. The frames at the end come after all
  // fields are set, and let the component take note of the sky it starts with.
  SkyTest() {
    night->SetColor("_Color1", Color::Black);
    night->SetColor("_Color2", Color::Black);
    Look().sky = night;
    Look().ambientSky = Color::Black;
    dark->SetColor("_InnerColor", Color::Black);
    ground = &(new SceneObject("Ground"))->Add<MeshRenderer>();
    ground->materials = {dark};
    for (Bola::Post*& post : posts) post = &AddPost({}, root);
    dawn = &root->Add<LevelSkyBrightenOnBind>();
    dawn->requiredBoundCount = 2;
    dawn->groundRenderer = ground;
    dawn->skyTopColor = dawn->ambientTarget = dawn->groundInnerTarget = Color::White;
    Pass(0.04f);
  }
  std::shared_ptr<Material> night = std::make_shared<Material>("Sky"), dark = std::make_shared<Material>("Ground");
  MeshRenderer* ground;
  std::array<Bola::Post*, 3> posts;
  LevelSkyBrightenOnBind* dawn;
};

TEST_F(SkyTest, DayBreaksWithTheSecondBindAndEndsWithTheLevel) {
  posts[0]->Bind();
  Pass(1);
  // One bind of the two required changes nothing, not even the material in use.
  EXPECT_EQ(Look().sky, night);
  posts[1]->Bind();
  // All three colours are half way at this point, and a second later the change is complete.
  Pass(0.8f);
  EXPECT_NEAR(Look().sky->GetColor("_Color1").g, 0.5f, 0.02f);
  EXPECT_NEAR(Look().ambientSky.g, 0.5f, 0.02f);
  EXPECT_NEAR(ground->FirstMaterial()->GetColor("_InnerColor").g, 0.5f, 0.02f);
  Pass(1);
  EXPECT_EQ(Look().sky->GetColor("_Color1"), Color::White);
  // The brightening works on a copy, since other users of the original material would otherwise
  // see day as well.
  EXPECT_EQ(night->GetColor("_Color1"), Color::Black);

  // Destroying the level puts back the very materials that were there before, not just their
  // colours.
  DestroyNow(root);
  EXPECT_EQ(Look().sky, night);
  EXPECT_EQ(Look().ambientSky, Color::Black);
  EXPECT_EQ(ground->FirstMaterial(), dark);
}

TEST_F(SkyTest, ItStaysNightUnderAnotherSky) {
  // The sky is exchanged after the component has had its first frames. Three binds are more than
  // enough, but with another sky in place the ground stays dark too.
  Look().sky = std::make_shared<Material>("Lit");
  const auto sky = Look().sky;
  for (Bola::Post* post : posts) post->Bind();
  Pass(1);
  EXPECT_EQ(Look().sky, sky);
  EXPECT_EQ(ground->FirstMaterial(), dark);
}

TEST_F(LevelLooksTest, PropsRunThroughAllHues) {
  struct Case {
    float time, cycle, phase, hue;
  };
  // The hue is time / cycle + phase, of which only the fraction counts: 7 / 8 + 0.25 = 1.125
  // becomes 0.125. A cycle of 0 leaves the phase alone, and 1.5 becomes 0.5.
  for (const Case& one : {Case{0, 8, 0.25f, 0.25f}, {4, 8, 0.25f, 0.75f}, {7, 8, 0.25f, 0.125f}, {3, 0, 1.5f, 0.5f}})
    EXPECT_FLOAT_EQ(HueCycleTint::HueAt(one.time, one.cycle, one.phase), one.hue);

  auto& tile = *new SceneObject("Tile", root);
  auto& renderer = tile.Add<MeshRenderer>();
  auto& tint = tile.Add<HueCycleTint>();
  // Without a cycle the hue stands still at red, so the result doesn't depend on the time that has
  // passed. The emission is that colour times its strength, which may exceed 1.
  tint.cycleSeconds = 0;
  tint.saturation = 1;
  tint.emissionStrength = 2;
  Pass(0.04f);
  EXPECT_TRUE(SameColor(renderer.Block().GetColor("_BaseColor"), {1, 0, 0}));
  EXPECT_TRUE(SameColor(renderer.Block().GetColor("_EmissionColor"), {2, 0, 0}));
}

TEST_F(LevelLooksTest, SlipperyPatchesLookAsTheLevelHasThem) {
  const auto lava = std::make_shared<Material>(), plain = std::make_shared<Material>();
  // An entry without a material is passed over for the next one of the same kind. Ice has no entry
  // and keeps its look, and so does a patch without an element, even though an entry names that
  // kind.
  root->Add<LevelSlipPatchSkin>().entries = {{Kind::Fire, nullptr}, {Kind::Fire, lava}, {Kind::None, lava}};
  for (const auto& [kind, shown] :
       {std::pair(Kind::Fire, lava), std::pair(Kind::Ice, plain), std::pair(Kind::None, plain)}) {
    auto& patch = *new SceneObject("Patch", root);
    auto& surface = patch.Add<MeshRenderer>();
    // Particles under the patch keep their material, because only its mesh is given the new one.
    auto& sparks = (new SceneObject("Sparks", &patch))->Add<ParticleRenderer>();
    surface.materials = sparks.materials = {plain};
    LevelSlipPatchSkin::Apply(patch, kind);
    EXPECT_EQ(surface.FirstMaterial(), shown);
    EXPECT_EQ(sparks.FirstMaterial(), plain);
  }
}

TEST_F(LevelLooksTest, SomeElementsDoNothingHere) {
  const Component& inside = AddPost({}, root);
  EXPECT_FALSE(LevelElementInsulation::IsInsulated(&inside, Kind::Electric));
  // Insulation takes three things: the level must let elements act on its surroundings, the object
  // must be inside that level, and the kind must be listed. Listing no element has no effect.
  root->Add<LevelElementInsulation>().insulatedKinds = {Kind::Electric, Kind::None};
  EXPECT_FALSE(LevelElementInsulation::IsInsulated(&inside, Kind::Electric))
      << "elements don't act on these surroundings";
  level->envInteractionsEnabled = true;
  EXPECT_TRUE(LevelElementInsulation::IsInsulated(&inside, Kind::Electric));
  EXPECT_FALSE(LevelElementInsulation::IsInsulated(&inside, Kind::Fire));
  EXPECT_FALSE(LevelElementInsulation::IsInsulated(&inside, Kind::None));
  // This post isn't under the level's root, so the level's insulation doesn't cover it.
  EXPECT_FALSE(LevelElementInsulation::IsInsulated(&AddPost({}), Kind::Electric));
}

}  // namespace
}  // namespace Doduva
