// What special bolas show in flight, at the hit and after it, and that all of it ends.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceGemMesh.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/magnet/MagnetBolaLook.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaMagnetWeightOrienter.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

// Each test throws a bola, gives it the shared element with one look filled in, and steps time
// through the flight, the bind and the end of the look. Besides the look, the element brings a
// light and sparks.
struct ElementLooksTest : testing::Test, Yard {
  ElementLooksTest() {
    level = new SceneObject("Level");
    level->Add<Level>().levelFeatureKeys = {"FireBolaLook", "IceBolaLook", "ElectricBolaLook", "WaterBolaLook",
                                            "MagnetBolaLook"};
    LevelFx::SetLevelRoot(level);
    launcher = &(new SceneObject("Launcher", level))->Add<BolaLauncher>();
    launcher->config = std::make_shared<BolaConfig>();
    launcher->config->weightEmissionDuration = 0.5f;
    launcher->SetTargets({&AddPost({0, 0, 0}, level)});
    // Has no parent, so a Sparks(Clone) found under the level is a copy and not this template.
    effect = new SceneObject("Sparks");
    auto& particles = effect->Add<ParticleSystem>();
    // The emitter loops and would go on for good, so the sparks end only if something stops it; a
    // particle then lives 0.2 s.
    particles.main.looping = true;
    particles.main.startLifetime = 0.2f;
    particles.emission.rate = 50;
    element->weightFlightFxPrefab = effect;
    element->weightLightIntensity = 2;
    element->smokeLingerSeconds = 0.5f;
  }
  // The time scale is not part of the fixture, so it is put back here however the test ended.
  ~ElementLooksTest() override { Time::SetScale(1); }

  // The stroke is 400 pixels wide, its middle x pixels from the screen's. Launch must not refuse
  // it, since its result is dereferenced.
  BolaView& Throw(float x = 0) {
    const float middle = Width * 0.5f + x;
    BolaView& bola = *launcher->Launch(std::vector<Vec2>{{middle - 200, 960}, {middle + 200, 960}});
    return bola;
  }
  // Gives up after 200 steps, so a miss fails instead of hanging. ASSERT_TRUE leaves only this
  // helper; the calling test runs on.
  static void PassBind(BolaView& bola) {
    for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Pass(Step);
    ASSERT_TRUE(bola.IsBaked());
  }
  // Runs 300 frames with the game's time at 0. A look that counted frames or real time would be
  // over afterwards, so tests check that it is still there.
  static void Pause() {
    Time::SetScale(0);
    for (int i = 0; i < 300; ++i) World::Frame(Step);
    Time::SetScale(1);
  }
  static SceneObject* Part(BolaView& bola, const char* name) { return bola.Owner().Child(name); }
  static bool IsShown(BolaView& bola, const char* name) {
    SceneObject* part = Part(bola, name);
    const auto* renderer = part ? part->InChildren<Renderer>() : nullptr;
    return renderer && renderer->IsVisible();
  }
  // What a plain bola consists of.
  static std::vector<std::string> PartsBeyondWeights(BolaView& bola) {
    std::vector<std::string> names;
    // Weights are left out, so an empty result means that the parts a look added are gone.
    for (SceneObject* part : bola.Owner().Children())
      if (!part->Name().starts_with("Weight")) names.push_back(part->Name());
    return names;
  }
  // A new object for each call, so materials from two calls can be told apart.
  static std::shared_ptr<Material> Paint() { return std::make_shared<Material>("Line"); }

  SceneObject* level;
  BolaLauncher* launcher;
  SceneObject* effect;
  std::shared_ptr<BolaElementDefinition> element = std::make_shared<BolaElementDefinition>();
};

TEST_F(ElementLooksTest, FireFollowsTheWeightsThenTheCoilAndBurnsOut) {
  auto look = std::make_shared<BolaFireLookProfile>();
  look->flameMaterial = look->spinArcMaterial = Paint();
  look->spinArcEnabled = true;
  BolaView& bola = Throw();
  element->fireLookV2 = look;
  bola.SetElement(element);
  Pass(0.06f);
  EXPECT_TRUE(IsShown(bola, "FireRibbon"));
  EXPECT_TRUE(IsShown(bola, "FireSpinArcA"));
  EXPECT_FALSE(bola.Owner().Child("WeightA")->InChildren<TrailRenderer>()->emitting) << "the arcs are its trail";
  EXPECT_TRUE(bola.Owner().Child("WeightA")->Child("ElementLight"));

  PassBind(bola);
  Pause();
  // The ribbon outlasts the hit, while the arcs and the light belong to the flight and are gone
  // once the coil is baked.
  EXPECT_TRUE(IsShown(bola, "FireRibbon"));
  EXPECT_FALSE(Part(bola, "FireSpinArcA"));
  EXPECT_FALSE(bola.Owner().Child("WeightA")->Child("ElementLight"));
  EXPECT_TRUE(level->Child("Sparks(Clone)")) << "the last sparks die out where they are";
  Pass(3.2f);
  EXPECT_TRUE(PartsBeyondWeights(bola).empty());
  EXPECT_FALSE(level->Child("Sparks(Clone)"));
}

TEST_F(ElementLooksTest, IceTumblesAndFrostsOnceItIsBound) {
  auto look = std::make_shared<BolaIceLookProfile>();
  look->frostMaterial = Paint();
  BolaView& bola = Throw();
  element->iceLookV2 = look;
  bola.SetElement(element);
  SceneObject& weight = *Part(bola, "WeightA");
  EXPECT_EQ(weight.Get<MeshRenderer>()->mesh, IceGemMesh::Shared());
  EXPECT_FLOAT_EQ(bola.Owner().Get<LineRenderer>()->width, launcher->config->renderWidth * 1.3f);
  Pass(0.06f);
  const Quat turn = weight.LocalRotation();
  Pass(0.06f);
  EXPECT_GT(Angle(turn, weight.LocalRotation()), 10);

  PassBind(bola);
  Pass(0.3f);
  EXPECT_TRUE(Part(bola, "IceFrost"));
  Pause();
  EXPECT_TRUE(Part(bola, "IceFrost"));
  Pass(2.4f);
  EXPECT_FALSE(Part(bola, "IceFrost"));
  EXPECT_TRUE(PartsBeyondWeights(bola).empty());
}

TEST_F(ElementLooksTest, IceThatMissesNeverFrosts) {
  auto look = std::make_shared<BolaIceLookProfile>();
  look->frostMaterial = Paint();
  // Takes away the fixture's post before the throw, so there is nothing to hit.
  launcher->SetTargets({});
  BolaView& thrown = Throw();
  element->iceLookV2 = look;
  thrown.SetElement(element);
  const Ref<BolaView> bola = &thrown;
  for (int i = 0; i < 300 && bola; ++i) {
    Pass(Step);
    // Pass may have destroyed the bola since the loop's check, so it is checked again before its
    // parts are looked up.
    ASSERT_FALSE(bola && Part(*bola, "IceFrost"));
  }
  // Longer than the 0.5 s of linger and the 0.2 s that a particle lives.
  Pass(0.6f);
  EXPECT_FALSE(level->Child("Sparks(Clone)"));
}

TEST_F(ElementLooksTest, ArcsJumpUntilTheirTimeIsOver) {
  auto look = std::make_shared<BolaElectricLookProfile>();
  look->arcMaterial = Paint();
  BolaView& bola = Throw();
  element->electricLookV2 = look;
  bola.SetElement(element);
  Pass(0.06f);
  // Kept through the bind and the pause, so the same renderer has to go on drawing. It isn't used
  // after the last Pass, when the arcs are gone.
  const auto* arc = Part(bola, "ElectricArcs")->Child("Arc_00")->Get<LineRenderer>();
  EXPECT_EQ(arc->points.size(), 15u);
  EXPECT_TRUE(SameColor(arc->startColor, look->flightArcTint));

  PassBind(bola);
  Pass(0.1f);
  EXPECT_TRUE(SameColor(arc->startColor, Color::White));
  Time::SetScale(0);
  // One frame at scale 0 comes before the copy, so the points compared are those of stopped time;
  // the 300 frames of Pause must not change them.
  World::Frame(Step);
  const std::vector<Vec3> still = arc->points;
  Pause();
  EXPECT_EQ(arc->points, still);
  Pass(2.6f);
  EXPECT_TRUE(PartsBeyondWeights(bola).empty());
}

TEST_F(ElementLooksTest, WaterKeepsItsColoursAndLooksAlongTheRope) {
  auto look = std::make_shared<BolaWaterLookProfile>();
  look->weightInsidesMaterial = Paint();
  BolaView& bola = Throw();
  element->waterLookV2 = look;
  bola.SetElement(element);
  Pass(0.3f);  // it has grown to its length
  SceneObject &a = *Part(bola, "WeightA"), &b = *Part(bola, "WeightB");
  EXPECT_TRUE(a.Child("ToyInsides"));
  const std::vector<Vec3>& rope = bola.Owner().Get<LineRenderer>()->points;
  // The rope begins at weight A and ends at B, so each weight is compared with the direction to
  // the neighbouring point. A dot product above 0.9 means within about 26 degrees.
  EXPECT_GT(Dot(a.Up(), Normalize(rope[1] - rope.front())), 0.9f);
  EXPECT_GT(Dot(b.Up(), Normalize(rope[rope.size() - 2] - rope.back())), 0.9f);

  const auto* renderer = a.Get<MeshRenderer>();
  EXPECT_FALSE(renderer->BlockOrNull(-1));
  bool hasGlowed = false;
  // Steps by hand instead of through PassBind, to look at the block after each step. Without
  // hasGlowed the test would pass even if no block ever appeared.
  for (int i = 0; i < 200 && !bola.IsBaked(); ++i) {
    Pass(Step);
    if (const PropertyBlock* block = renderer->BlockOrNull(-1)) {
      hasGlowed = true;
      EXPECT_TRUE(block->Has("_EmissionColor"));
      EXPECT_FALSE(block->Has("_BaseColor"));
    }
  }
  Pass(0.6f);
  EXPECT_TRUE(hasGlowed);
  EXPECT_FALSE(renderer->BlockOrNull(-1));
}

TEST_F(ElementLooksTest, StreaksOfAirWindRoundTheFlyingRopeOnly) {
  // Replaces the fixture's keys, among which there is none for wind.
  level->Get<Level>()->levelFeatureKeys = {"WindWhirlVisual"};
  auto look = std::make_shared<BolaWindLookProfile>();
  look->dragFxMaterial = Paint();
  element->wind.windWhirlLookV2 = look;
  BolaView& bola = Throw();
  bola.SetElement(element);
  Pass(0.06f);
  ASSERT_TRUE(IsShown(bola, "WindWeightOrbs"));
  // A reference to the mesh in use, so the count read after the hit is the new one, while withRope
  // keeps the old.
  const auto& air = *Part(bola, "WindWeightOrbs")->Get<MeshRenderer>()->mesh;
  const std::size_t withRope = air.triangles.size();
  PassBind(bola);
  Pass(0.1f);
  EXPECT_TRUE(IsShown(bola, "WindWeightOrbs"));
  EXPECT_LT(air.triangles.size(), withRope / 2);
}

TEST_F(ElementLooksTest, CurrentRunsThroughTheMagnetsRopeAfterTheHit) {
  auto look = std::make_shared<BolaMagnetLookProfile>();
  look->currentMaterial = look->ropeMaterial = look->weightMaterialNorth = Paint();
  look->weightMaterialSouth = Paint();
  // This look is found by its asset name and not through the element, so it is put there before
  // the throw.
  Assets::Put("BolaLooks/BolaMagnetLook_LT012", look);
  element->kind = BolaElementKind::Magnet;
  BolaView& bola = Throw();
  bola.SetElement(element);
  EXPECT_EQ(MagnetBolaLook::ProfileOf(bola), look);
  EXPECT_EQ(Part(bola, "WeightB")->Get<MeshRenderer>()->FirstMaterial(), look->weightMaterialSouth);
  Pass(0.06f);
  EXPECT_FALSE(Part(bola, "MagnetCurrent"));
  PassBind(bola);
  Pass(0.1f);
  EXPECT_TRUE(IsShown(bola, "MagnetCurrent"));
  Pause();
  EXPECT_TRUE(IsShown(bola, "MagnetCurrent"));
  Pass(4);
  EXPECT_TRUE(PartsBeyondWeights(bola).empty());
  // The look went into shared storage, so it is taken out again for the tests that follow.
  Assets::Clear();
}

TEST(WeightOrienter, LooksAtTheFirstPointOutsideTheWeight) {
  const auto direction = [](std::vector<Vec3> points) {
    return BolaMagnetWeightOrienter::TryResolveCapDirection({}, points, 0.1f);
  };
  // The first point is 0.02 from the centre, inside the radius of 0.1. The second, at 0.2,
  // decides, though the third is further away.
  EXPECT_EQ(direction({{0, 0.02f, 0}, {0.2f, 0, 0}, {0, 0, 0.5f}}), Vec3(1, 0, 0));
  EXPECT_EQ(direction({{0, 0.02f, 0}, {0, 0, 0.05f}, {0.01f, 0, 0}}), Vec3(0, 0, 1)) << "none is outside: the furthest";
  // Points on the centre give no direction to normalise, so there is no result, just as with no
  // points.
  EXPECT_EQ(direction({{}, {}}), std::nullopt);
  EXPECT_EQ(direction({}), std::nullopt);
}

}  // namespace
}  // namespace Doduva::Bola
