// What levels look like, and what that may cost.
#include <gtest/gtest.h>

#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/view/style/IKeepsMaterials.h"
#include "game/view/style/LevelLightingPreset.h"
#include "game/view/style/LevelLightingTable.h"
#include "game/view/style/RenderBudget.h"
#include "game/view/style/RenderBudgetConfig.h"
#include "game/view/style/StageSurfaceTiling.h"
#include "game/view/style/VisualStyleDefinition.h"
#include "game/view/style/VisualStyleManager.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

using Style = std::shared_ptr<VisualStyleDefinition>;
using Skin = std::shared_ptr<Material>;

// A scene with a camera, a sun and two empty styles, which the tests fill in before they call
// Begin. The sun's angle, its shadow strength of 0.3 and the ambient colour are the scene's own
// values, and tests expect them back later.
struct LookTest : testing::Test, NewWorld {
  LookTest() {
    // The quality settings are shared by the whole program, so what an earlier test left there has
    // to go first.
    Graphics::Quality() = {};
    camera = &(new SceneObject("Camera"))->Add<Camera>();
    sun = &(new SceneObject("Sun"))->Add<Light>();
    sun->kind = LightKind::Sun;
    sun->shadows = ShadowKind::Soft;
    sun->shadowStrength = 0.3f;
    sun->Owner().SetRotation(Euler(50, -30, 0));
    Look().ambientSky = {0.1f, 0.2f, 0.3f};
    for (auto& style : styles) style = std::make_shared<VisualStyleDefinition>();
  }
  // The budget also changes shared settings; they are given back even when a test has failed.
  ~LookTest() override { RenderBudget::RestoreAll(); }
  // The manager is added to an inactive object and filled in before that object becomes active.
  // Otherwise it would wake without its styles and its sun.
  VisualStyleManager& Begin() {
    auto& object = *new SceneObject("VisualStyle");
    object.SetActive(false);
    auto& manager = object.Add<VisualStyleManager>();
    manager.styles = {styles[0], styles[1]};
    manager.defaultStyleIndex = 0;
    manager.directionalLight = sun;
    object.SetActive(true);
    return manager;
  }
  static Level& AddLevel(const char* name) { return (new SceneObject(name))->Add<Level>(); }
  // Goes in under the path from which the table is loaded. Call it before Begin, so that the
  // manager finds it.
  static void PutLighting(std::vector<LevelLightingTable::Entry> entries) {
    auto table = std::make_shared<LevelLightingTable>();
    table->entries = std::move(entries);
    Assets::Put(LevelLightingTable::ResourcePath, table);
  }
  // Compares the turn as a whole and not the three angles, as different angles can mean the same
  // turn.
  bool SunStandsAt(Vec3 euler) const { return Angle(sun->Owner().Rotation(), Euler(euler)) < 0.1f; }

  Camera* camera;
  Light* sun;
  Style styles[2];
};

// ---- Light and fog -------------------------------------------------------------------------------

TEST_F(LookTest, SunAndAmbientReturnAfterALevelWithItsOwnLight) {
  const auto harbor = std::make_shared<LevelLightingPreset>(), night = std::make_shared<LevelLightingPreset>();
  harbor->overrideSunRotation = true;
  harbor->sunEuler = {20, 40, 0};
  harbor->shadowStrength = 0.9f;
  // This preset doesn't ask for a sun angle of its own, which matters when it follows the harbor
  // one.
  night->sunIntensity = 0.4f;
  // The names are beginnings of level names. Level_014_Park falls under the first, and
  // Level_013_Harbor_Night under the first two, of which the longer wins. Level_020_Yard falls
  // under the third, which has no preset and so means the scene's own light.
  PutLighting({{"Level_01", harbor}, {"Level_013_Harbor_", night}, {"Level_02", nullptr}});
  VisualStyleManager& manager = Begin();
  const int revision = VisualStyleManager::AmbientRevision();

  manager.ApplyLevelEnvironment(&AddLevel("Level_014_Park(Clone)"));
  EXPECT_TRUE(SunStandsAt({20, 40, 0}));
  EXPECT_EQ(sun->shadowStrength, 0.9f);
  EXPECT_EQ(Look().ambientSky, harbor->ambientSkyColor);
  manager.ApplyLevelEnvironment(&AddLevel("Level_013_Harbor_Night(Clone)"));  // the longer prefix
  EXPECT_EQ(sun->intensity, 0.4f);
  // The angle of the harbor preset must not linger: what a preset leaves open comes from the scene
  // and not from the level before.
  EXPECT_TRUE(SunStandsAt({50, -30, 0}));

  manager.ApplyLevelEnvironment(&AddLevel("Level_020_Yard(Clone)"));
  EXPECT_TRUE(SunStandsAt({50, -30, 0}));
  EXPECT_EQ(sun->shadowStrength, 0.3f);
  EXPECT_EQ(Look().ambientSky, Color(0.1f, 0.2f, 0.3f));
  // One for each of the three levels applied, so whoever keeps something made from the ambient
  // light can tell that it is out of date.
  EXPECT_EQ(VisualStyleManager::AmbientRevision(), revision + 3);

  // The scene's light has already been given back. From then on neither another level without a
  // preset nor a change of style may write the old 0.3 over a value set by others.
  sun->shadowStrength = 0.5f;  // somebody else's
  manager.ApplyLevelEnvironment(&AddLevel("Level_021_Yard(Clone)"));
  manager.SetStyle(1);
  EXPECT_EQ(sun->shadowStrength, 0.5f);
}

TEST_F(LookTest, ALevelsOwnSkyAndFogComeFirst) {
  styles[0]->overrideFog = styles[0]->fogEnabled = true;
  styles[0]->fogMode = FogKind::Linear;
  styles[0]->skyboxMaterial = std::make_shared<Material>("Sky");
  VisualStyleManager& manager = Begin();
  EXPECT_EQ(Look().fog, FogKind::Linear);
  EXPECT_EQ(Look().sky, styles[0]->skyboxMaterial);

  // The style asks for linear fog and a sky too, so this shows which of the two wins.
  Level& level = AddLevel("Level");
  level.fog.enabled = true;
  level.skyboxOverride = std::make_shared<Material>("Sky");
  manager.ApplyEnvironmentStyle(styles[0], &level);
  EXPECT_EQ(Look().fog, FogKind::ExponentialSquared);
  EXPECT_EQ(Look().sky, level.skyboxOverride);

  // Neither this style nor a level asks for fog or a sky, and nothing of the ones before may stay.
  manager.ApplyEnvironmentStyle(styles[1], nullptr);
  EXPECT_EQ(Look().fog, FogKind::Off);
  EXPECT_EQ(Look().sky, nullptr);
  // Applying an environment alone doesn't change which style counts as applied, although another
  // one was handed over.
  EXPECT_EQ(manager.AppliedStyle(), styles[0]);

  // The same environment once more changes nothing, and so the revision must not rise.
  const int revision = VisualStyleManager::AmbientRevision();
  manager.ApplyEnvironmentStyle(styles[1], nullptr);
  EXPECT_EQ(VisualStyleManager::AmbientRevision(), revision);
}

// ---- Cost ----------------------------------------------------------------------------------------

TEST_F(LookTest, WhatTheBudgetForcesNoStyleUndoes) {
  styles[0]->enablePostProcessing = styles[0]->enableSsao = true;
  const auto budget = std::make_shared<RenderBudgetConfig>();
  Assets::Put("RenderBudgetConfig", budget);
  VisualStyleManager& manager = Begin();
  // What to expect with the style that asks for the effects, then with the one that doesn't. A
  // forced switch gives both the same result, and Auto leaves it to the style: on for the first,
  // off for the second.
  for (const auto& [forced, bright, plain] : {std::tuple{RenderSwitch::ForceOff, false, false},
                                              {RenderSwitch::ForceOn, true, true},
                                              {RenderSwitch::Auto, true, false}}) {
    // The config was stored as a shared pointer, so a change here reaches the budget at the next
    // ApplyBootSwitches.
    budget->hdr = budget->ssao = forced;
    RenderBudget::ApplyBootSwitches();
    manager.SetStyle(0);
    // The budget forces HDR and occlusion but leaves post-processing to the style, so it is on in
    // all three rounds.
    EXPECT_TRUE(camera->postProcessing);
    EXPECT_EQ(camera->hdr, bright);
    EXPECT_EQ(Look().occlusion, bright);
    manager.SetStyle(1);
    EXPECT_EQ(camera->hdr, plain);
    EXPECT_EQ(Look().occlusion, plain);
  }
}

TEST_F(LookTest, TheBudgetGivesBackWhatItTook) {
  const auto budget = std::make_shared<RenderBudgetConfig>();
  budget->frameCap = FrameCapMode::Cap60NoVSync;
  budget->msaa = budget->mainLightShadows = RenderSwitch::ForceOff;
  budget->shadowDistanceOverride = 15;
  // A count out of range is ignored and not cut down to 4: the one from before stays.
  budget->shadowCascadeCountOverride = 5;  // there are no more than 4
  budget->renderScaleOverride = 0.8f;
  Assets::Put("RenderBudgetConfig", budget);
  GraphicsQuality& quality = Graphics::Quality();
  // Set before the copy is made, and different from the cap of 60, so that giving back can be told
  // from leaving alone.
  quality.targetFrameRate = 90;
  const GraphicsQuality before = quality;
  // Applied twice on purpose: the second time must not take the budget's own values for the
  // original ones. If it did, RestoreAll would bring back 60 frames and not 90.
  for (int i = 0; i < 2; ++i) {
    RenderBudget::ApplyBootSwitches();
    EXPECT_EQ(quality.verticalSync, 0);
    EXPECT_EQ(quality.targetFrameRate, 60);
    EXPECT_EQ(quality.samples, 1);
    EXPECT_EQ(quality.shadowDistance, 15);
    EXPECT_EQ(quality.shadowCascades, before.shadowCascades);
    EXPECT_EQ(quality.renderScale, 0.8f);
    EXPECT_EQ(sun->shadows, ShadowKind::None);
  }
  // Forcing it on brings no sample count of its own; the one from before returns.
  budget->msaa = RenderSwitch::ForceOn;
  RenderBudget::ApplyBootSwitches();
  EXPECT_EQ(quality.samples, before.samples);

  RenderBudget::RestoreAll();
  EXPECT_EQ(quality.verticalSync, before.verticalSync);
  EXPECT_EQ(quality.targetFrameRate, 90);
  EXPECT_EQ(quality.shadowDistance, before.shadowDistance);
  EXPECT_EQ(quality.renderScale, before.renderScale);
  EXPECT_EQ(sun->shadows, ShadowKind::Soft);
}

// ---- Materials -----------------------------------------------------------------------------------

struct GreedyFace : Component, IKeepsMaterials {};

// Adds renderers whose materials have names, since eyelids are told by the name of their material.
struct MaterialsTest : LookTest {
  template <class T = SkinnedMeshRenderer>
  static T& Show(SceneObject& below, const char* name, std::initializer_list<const char*> materials) {
    auto& renderer = (new SceneObject(name, &below))->Add<T>();
    for (const char* material : materials) {
      // A new material for each slot, even when a name comes twice. Materials are compared as
      // pointers, so a slot that got its neighbour's would be noticed.
      renderer.materials.push_back(std::make_shared<Material>());
      renderer.materials.back()->name = material;
    }
    return renderer;
  }
};

TEST_F(MaterialsTest, PeopleGetBackWhatTheyWore) {
  styles[1]->enemyMaterial = std::make_shared<Material>();
  const Skin& paint = styles[1]->enemyMaterial;
  Level& level = AddLevel("Level");
  SceneObject& person = *new SceneObject("Person", &level.Owner());
  auto& body = Show(person, "Body", {"Shirt", "Trousers"});
  auto& lid = Show<MeshRenderer>(person, "Lid", {"Eye_Lid", "Lashes", "Eye_Lid"});
  SceneObject& eater = *new SceneObject("Eater", &level.Owner());
  eater.Add<GreedyFace>();
  auto& lips = Show(eater, "Lips", {"Lips"});
  // Copies of the lists, as the renderers' own lists change with the style.
  const auto worn = body.materials, lids = lid.materials, red = lips.materials;

  VisualStyleManager& manager = Begin();
  // Without the feature key the lid keeps all it has. With it, the two slots named Eye_Lid are
  // painted and the lashes between them stay.
  for (const bool withLids : {false, true}) {
    if (withLids) level.levelFeatureKeys = {std::string(LevelFeatureKeys::EyelidColorParity)};
    manager.SetStyle(0);
    manager.ApplyToLevel(&level);
    // The level isn't handed over again: the manager remembers it and dresses its people when the
    // style changes.
    manager.SetStyle(1);
    EXPECT_EQ(body.materials, (std::vector<Skin>{paint, paint}));
    EXPECT_EQ(lid.materials, withLids ? (std::vector<Skin>{paint, lids[1], paint}) : lids);
    // The component on the object above asks to keep materials, and that holds for the renderers
    // below it too.
    EXPECT_EQ(lips.materials, red);
    manager.SetStyle(0);
    EXPECT_EQ(body.materials, worn);
    EXPECT_EQ(lid.materials, lids);
  }
}

TEST_F(MaterialsTest, ConcreteCoversGroundsOfAnySizeAtOneScale) {
  const auto concrete = std::make_shared<Material>();
  Level& level = AddLevel("Level");
  auto& ground = Show<MeshRenderer>(level.Owner(), "Env_Ground", {"Lawn"});
  ground.mesh = Mesh::Plane();  // 10 × 10 m
  // Makes the ground 12 x 3 m. Its own tiles of 3 m then repeat 4 x 1 times, while concrete
  // repeats 8 x 2 times, which is one tile for 1.5 m.
  ground.Owner().SetLocalScale({1.2f, 1, 0.3f});
  ground.Owner().Add<StageSurfaceTiling>().tileMeters = 3;
  const Skin lawn = ground.materials[0];
  // The first swap has no material to put in and has to be passed over, so that the second one for
  // the same lawn is found.
  styles[0]->groundTextureSwaps = {{lawn, nullptr}, {lawn, concrete}};
  styles[1]->groundTextureSwaps = styles[0]->groundTextureSwaps;
  styles[1]->groundMaterial = std::make_shared<Material>();
  const auto Tiling = [&] { return ground.Block().GetVector("_BaseMap_ST"); };

  VisualStyleManager& manager = Begin();
  manager.ApplyToLevel(&level);
  // A swap in the style isn't enough; the level has to ask for concrete by its key.
  EXPECT_EQ(ground.materials[0], lawn);
  level.levelFeatureKeys = {std::string(LevelFeatureKeys::ConcreteFloor)};
  manager.ApplyToLevel(&level);
  EXPECT_EQ(ground.materials[0], concrete);
  EXPECT_LT(Distance(Vec2(Tiling()), Vec2(8, 2)), 1e-3f);
  // This style has the same swaps and a ground material besides, and the ground material wins. The
  // tiling of the concrete must go with the concrete.
  manager.SetStyle(1);
  EXPECT_EQ(ground.materials[0], styles[1]->groundMaterial);
  EXPECT_LT(Distance(Vec2(Tiling()), Vec2(4, 1)), 1e-3f);  // its own again
}

// The smallest side is taken for the thickness, whichever axis it lies on, and the other two are
// divided by the tile: 6 / 1.5 and 3 / 1.5 give 4 and 2. In the last case 3 / 0.01 would be 300,
// but it ends at 60.
TEST_F(MaterialsTest, PatternsLieAlongTheTwoLargerSides) {
  const auto Repeats = [](Vec3 size, float tile) { return Vec2(StageSurfaceTiling::ComputeTilingST(size, tile)); };
  EXPECT_EQ(Repeats({6, 0.2f, 3}, 1.5f), Vec2(4, 2));
  EXPECT_EQ(Repeats({6, 3, 0.2f}, 1.5f), Vec2(4, 2));
  EXPECT_EQ(Repeats({0.2f, 6, 3}, 1.5f), Vec2(4, 2));
  EXPECT_EQ(Repeats({3, 3, 3}, 0.01f), Vec2(60, 60));
}

}  // namespace
}  // namespace Doduva
