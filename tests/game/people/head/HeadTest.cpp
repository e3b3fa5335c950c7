/*
 * Tries out what people wear on their necks: fruit and other food, flowers that burn, and bombs.
 * People are built from template texts and instantiated under the fixture's level, whose feature
 * keys add the burning of flowers. The food and flower tests select an item and measure the
 * spawned object against the head bone and the face. The bomb tests begin with an ignition, a
 * direct explosion or the start of a bind, let time pass, and read the number of explosions and
 * what became of the surroundings. Plain tests beside them check the arithmetic of pitching and
 * measuring without a person.
 */
#include <gtest/gtest.h>

#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/head/HeadBombExplosive.h"
#include "game/people/head/HeadFaceLayout.h"
#include "game/people/head/HeadFlowerBurn.h"
#include "game/people/head/RagdollHeadFlower.h"
#include "game/people/head/RagdollHeadFlowerSet.h"
#include "game/people/head/RagdollHeadFood.h"
#include "game/people/head/RagdollHeadFoodSet.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct HeadTest : testing::Test, Stage {
  Ref<SceneObject> level;
  HeadTest() {
    level = new SceneObject("Level");
    // People made under this level get a HeadFlowerBurn from this key; the flower test fetches
    // that component although its template text doesn't name it.
    level->Add<Level>().levelFeatureKeys = {"HeadFlowerBurn"};
  }

  SceneObject& Add(const std::string& fields, Vec3 position = {}) {
    // The caller's fields are spliced in before the walker, so they must be valid JSON members
    // without a trailing comma. Doubled braces stand for single ones in the format string.
    const Ref<SceneObject> stored = Assets::TemplateFromText(
        fmt::format("{{ {}, \"RagdollWalker\": {{ \"gait\": \"Idle\" }} }}", fields), "Wearer");
    return Instantiate(*stored, position, Quat(), level.get());
  }
  SceneObject& AddFood(int index) {
    return Add(fmt::format(
        R"("template": "People/FoodHead", "RagdollHeadFood": {{ "selectMode": "Index", "foodIndex": {} }})", index));
  }
  static SceneObject& HeadOf(const SceneObject& person) {
    return *person.Get<ActiveRagdollController>()->Part(RagdollPartId::Head)->physBone;
  }
  static Bounds SizeOf(const SceneObject& item) {  // in the world
    // Starts out empty rather than as a box at the origin, which would stretch the result to the
    // world's middle. The item needs at least one renderer, as the result is dereferenced at the
    // end.
    std::optional<Bounds> all;
    for (const Renderer* renderer : item.AllInChildren<Renderer>()) {
      if (all)
        all->Include(renderer->WorldBounds());
      else
        all = renderer->WorldBounds();
    }
    return *all;
  }
};

TEST_F(HeadTest, AFruitSitsOnTheNeckThroughAFall) {
  SceneObject& person = AddFood(3);
  auto& food = *person.Get<RagdollHeadFood>();
  // Without tilt and yaw the measurements below are repeatable. It has to happen before
  // SelectFood, which spawns the fruit anew.
  food.tiltDegMax = food.yawJitterDeg = 0;
  food.SelectFood("watermelon");
  const SceneObject& head = HeadOf(person);
  SceneObject& fruit = *food.SpawnedFood();
  EXPECT_EQ(fruit.Parent(), &head);
  EXPECT_NEAR(RagdollHeadFood::MaxDimension(SizeOf(fruit).Size()), 0.5f, 0.02f);
  // The lowest point of the fruit lies 2 cm above the head bone.
  EXPECT_NEAR(SizeOf(fruit).Min().y, head.Position().y + 0.02f, 0.005f);
  EXPECT_FALSE(fruit.InChildren<Collider>());

  // Its face looks out of the front.
  const SceneObject* face = RagdollHeadFood::FindFaceRoot(&head);
  EXPECT_NEAR(SizeOf(*face).Max().z - SizeOf(fruit).Max().z, food.faceClearance, 0.01f);
  Pass(0.2f);

  // Taken before the fall and compared exactly after it: the fruit rides on the bone and has no
  // motion of its own.
  const Vec3 place = fruit.LocalPosition();
  auto& body = *person.Get<ActiveRagdollController>();
  body.EnsureDynamicMode();
  body.Relax();
  body.LaunchBody({0, 3, 3});
  Pass(3);
  EXPECT_LT(head.Position().y, 0.7f);
  EXPECT_EQ(fruit.LocalPosition(), place);
  EXPECT_NEAR(SizeOf(fruit).center.y, 0.24f, 0.03f);  // the head is as large as the fruit, and rests on the ground
}

TEST_F(HeadTest, FruitsCanBeExchanged) {
  SceneObject& person = AddFood(-1);
  auto& food = *person.Get<RagdollHeadFood>();
  // An index of −1 wraps round to the last food of the set.
  EXPECT_EQ(food.SpawnedIndex(), food.FoodSet()->Count() - 1);
  const SceneObject& head = HeadOf(person);
  const SceneObject* face = RagdollHeadFood::FindFaceRoot(&head);
  food.tiltDegMax = food.yawJitterDeg = 0;
  food.SelectFood(0);
  const Vec3 facePlace = face->LocalPosition();
  // The replaced fruit is renamed and switched off at once but destroyed by the next frame. Thanks
  // to the new name, a search for HeadFood finds its successor in the meantime.
  const Ref<SceneObject> old = food.SpawnedFood();
  food.SelectFood(food.FoodSet()->Count());  // round again
  EXPECT_EQ(food.SpawnedIndex(), 0);
  EXPECT_LT(Distance(face->LocalPosition(), facePlace), 1e-4f);  // not by another step
  EXPECT_EQ(old->Name(), "HeadFood_Discarded");
  EXPECT_FALSE(old->IsActive());
  EXPECT_EQ(head.Child("HeadFood"), food.SpawnedFood());
  World::Frame(Step);
  EXPECT_FALSE(old);
  // An unknown name leaves the selection as it was.
  food.SelectFood("no such thing");
  EXPECT_EQ(food.SpawnedIndex(), 0);

  // The item is hidden by switching off its object, the face by disabling its renderer.
  food.SetHeadItemVisible(false);
  food.SetFaceVisible(false);
  EXPECT_FALSE(food.SpawnedFood()->IsActive());
  EXPECT_FALSE(face->InChildren<Renderer>()->IsEnabled());
}

TEST(HeadFoodMathTest, LyingThingsAreStoodUp) {
  // Given as centre and half sizes, so this box is 1 long in z and 0.2 high. Pitched by −90
  // degrees its length becomes its height.
  const Bounds lying{{0, 0.1f, 0.5f}, {0.1f, 0.1f, 0.5f}};
  const Bounds standing = RagdollHeadFood::RotateBoundsByPitch(lying, -90);
  EXPECT_NEAR(standing.Size().y, 1, 1e-5f);
  // The anchor is given in the space of the unpitched item; turning it by the same pitch must
  // bring it to the lowest height of the standing box.
  const Vec3 foot = RagdollHeadFood::PitchRotation(-90) * RagdollHeadFood::BottomAnchorLocal(lying, -90);
  EXPECT_NEAR(foot.y, standing.Min().y, 1e-5f);
}

TEST(HeadFaceLayoutTest, MeasuresFrontsAndMiddles) {
  World::Reset();
  auto& cube = *new SceneObject("Cube");
  // Nothing to draw means nothing to measure, so the result is empty.
  EXPECT_FALSE(HeadFaceLayout::TryMeasureItem(&cube, {}, Up, Forward));
  cube.Add<MeshRenderer>().mesh = Mesh::Cube();
  for (const float yaw : {0.0f, 45.0f}) {
    cube.SetRotation(AngleAxis(yaw, Up));
    const auto item = HeadFaceLayout::TryMeasureItem(&cube, {}, Up, Forward),
               face = HeadFaceLayout::TryMeasureFace(&cube, {}, Up, Forward);
    EXPECT_NEAR(item->upMin, -0.5f, 1e-5f);
    EXPECT_NEAR(item->fwdMax, 0.5f, 1e-5f);
    // Turned by 45 degrees the cube points a corner forwards, at √0.5 ≈ 0.707. The face measure
    // reports that corner, while the item measure stays at 0.5 as for the unturned cube.
    EXPECT_NEAR(face->fwdMax, yaw == 0 ? 0.5f : std::sqrt(0.5f), 1e-5f);
  }
  // 0.5 × 0.5 = 0.25, over 0.234, gives about 1.07. In the next case a factor of 0 would shrink
  // the face to nothing, so the result is held at 0.01.
  EXPECT_FLOAT_EQ(HeadFaceLayout::FaceScaleFactor(0.5f, 0.5f, 1), 0.25f / 0.234f);
  EXPECT_FLOAT_EQ(HeadFaceLayout::FaceScaleFactor(0.234f, 0, 1), 0.01f);
  World::Reset();
}

// ---- Flowers -------------------------------------------------------------------------------------

TEST_F(HeadTest, AFlowerGrowsWiltsAndChars) {
  SceneObject& person = Add(R"("template": "People/FlowerHead",
    "RagdollHeadFlower": { "selectMode": "Index", "flowerIndex": 4, "colorMode": "Index", "colorIndex": -1, "scaleJitter": 0, "tiltDegMax": 0 })");
  auto& plant = *person.Get<RagdollHeadFlower>();
  // Both indices wrap round: flower 4 becomes 1 and colour −1 becomes 2, as they do with three of
  // each.
  EXPECT_EQ(plant.SpawnedIndex(), 1);
  EXPECT_EQ(plant.SpawnedColorIndex(), 2);
  SceneObject& flower = *plant.SpawnedFlower();
  EXPECT_NEAR(SizeOf(flower).Size().y, plant.targetHeight, 0.01f);
  EXPECT_NEAR(flower.Position().y, HeadOf(person).Position().y + plant.headTopOffset, 1e-4f);

  auto& burn = *person.Get<HeadFlowerBurn>();
  auto fire = std::make_shared<Bola::BolaElementDefinition>();
  fire->burn.burnDuration = 10;
  const Ref<SceneObject> flame =
      Assets::TemplateFromText(R"({ "ParticleSystem": { "main": { "looping": true } } })", "Flame");
  fire->burn.burnFxPrefab = flame;
  burn.OnBurnStarted(fire);  // not of that kind
  EXPECT_FALSE(burn.IsBurning());
  fire->kind = Bola::BolaElementKind::Fire;
  const Vec3 fresh = flower.LocalScale();
  burn.OnBurnStarted(fire);
  EXPECT_TRUE(HeadOf(person).Child("Flame(Clone)"));
  Pass(1);
  EXPECT_FALSE(burn.Charred());
  Pass(2);
  // Three seconds have burnt by now, 1 + 2, and the flower is half wilted. A full wilt takes 45 %
  // off the height, so half of it leaves 1 − 0.225 = 0.775.
  EXPECT_NEAR(burn.WiltProgress(), 0.5f, 0.01f);
  EXPECT_NEAR(flower.LocalScale().y / fresh.y, 1 - 0.45f / 2, 0.01f);
  EXPECT_EQ(flower.Get<Renderer>()->FirstMaterial(), burn.charredMaterial);
  // Lit a second time, the flower starts neither from 0 nor adds to the old progress; half a
  // second later it still stands at 0.5.
  burn.OnBurnEnded();
  burn.OnBurnStarted(fire);
  Pass(0.5f);
  EXPECT_NEAR(burn.WiltProgress(), 0.5f, 0.01f);  // it never recovers

  // Another colour means another flower, so the burn that belonged to the old one must end by
  // itself within two frames.
  plant.SelectColor(0);
  World::Frame(Step);
  World::Frame(Step);
  EXPECT_FALSE(burn.IsBurning());  // that flower is gone
}

// ---- Bombs ---------------------------------------------------------------------------------------

struct HeadBombTest : HeadTest {
  // Members are initialised in the order they are declared, after the base has made the level. The
  // person must therefore stay ahead of the references taken from it.
  SceneObject& person = Add(
      R"("template": "People/FoodHead", "RagdollHeadFood": { "selectMode": "Index", "foodIndex": 7 }, "RagdollBindable": {}, "HeadBombExplosive": {}, "EmotionHazardSource": {})");
  HeadBombExplosive& bomb = *person.Get<HeadBombExplosive>();
  Bola::RagdollBindable& wearer = *person.Get<Bola::RagdollBindable>();
  std::shared_ptr<Bola::BolaElementDefinition> fire = std::make_shared<Bola::BolaElementDefinition>();
  int explosions = 0;

  HeadBombTest() {
    fire->kind = Bola::BolaElementKind::Fire;
    bomb.Exploded().Add([this](Vec3) { ++explosions; });
  }
  Rigidbody& AddCrate(Vec3 position) {
    auto& crate = *new SceneObject("Crate", level.get());
    crate.SetPosition(position);
    auto& body = crate.Add<Rigidbody>();
    // Without gravity the velocity read later comes from the blast alone.
    body.SetUseGravity(false);
    // Two boxes on one body, so that a search by collider meets the same crate twice.
    for (const float y : {-0.1f, 0.1f}) {
      auto& half = crate.Add<BoxCollider>();
      half.SetSize({0.3f, 0.2f, 0.3f});
      half.SetCenter({0, y, 0});
    }
    return body;
  }
};

TEST_F(HeadBombTest, BurstsAfterItsFuseAndThrowsCrates) {
  const Vec3 head = bomb.IgnitePoint();
  EXPECT_GT(head.y, HeadOf(person).Position().y + 0.4f);  // at the fuse's end
  Rigidbody& near = AddCrate(head + Right * 1.1f);
  Rigidbody& far = AddCrate(head + Right * 3.0f);
  SceneObject& neighbour = Add(R"("template": "People/FoodHead", "RagdollBindable": {})", {1, 0, 0});
  Pass(0.1f);
  ASSERT_TRUE(bomb.TryIgniteExternally(fire));
  EXPECT_FALSE(bomb.TryIgniteExternally(fire));
  EXPECT_GT(person.Get<Emotion::EmotionHazardSource>()->ThreatLevel(), 0);
  // These two waits bracket the fuse: nothing after 0.9 s, the burst by 1.02 s.
  Pass(0.9f);
  EXPECT_EQ(explosions, 0);
  Pass(0.12f);
  EXPECT_EQ(explosions, 1);
  EXPECT_EQ(person.Get<Emotion::EmotionHazardSource>()->ThreatLevel(), 0);
  EXPECT_TRUE(person.Get<Bola::RagdollBurnReaction>());
  // No remains are set here, so the bomb is merely hidden and its object lives on.
  EXPECT_FALSE(person.Get<RagdollHeadFood>()->SpawnedFood()->IsActive());
  EXPECT_NEAR(near.Velocity().x, 5.5f / 2, 0.15f);  // once, though both of its boxes were hit
  EXPECT_NEAR(near.Velocity().y, 3.5f / 2, 0.15f);
  EXPECT_EQ(far.Velocity(), Zero);
  EXPECT_GT(neighbour.Get<Bola::RagdollBindable>()->ClusterAnchorBody()->Velocity().y, 1);
  EXPECT_FALSE(wearer.StandingSupportSuppressed()) << "who wears it burns on his feet";
  EXPECT_FALSE(bomb.CanIgnite());
  EXPECT_FALSE(bomb.TryDetonateNow(fire));
}

TEST_F(HeadBombTest, LeavesABurstOneUnderTheFace) {
  bomb.remains = Assets::Load<RagdollHeadFoodSet>("People/Food/Remains");
  // With remains set, the whole bomb is replaced by another object, so this Ref must turn false.
  const Ref<SceneObject> whole = person.Get<RagdollHeadFood>()->SpawnedFood();
  bomb.Explode();
  Pass(0.1f);
  EXPECT_FALSE(whole);
  EXPECT_TRUE(person.Get<RagdollHeadFood>()->SpawnedFood()->IsActive());
}

TEST_F(HeadBombTest, WaitsForARopeThatWindsRoundItsWearer) {
  wearer.BindStartedEvent();
  // Accepted, but put off: the start of the bind has been announced and its end has not. Marking
  // him as bound sets the bomb off within that very call, without a frame in between.
  EXPECT_TRUE(bomb.TryDetonateNow(fire));
  Pass(1);
  EXPECT_EQ(explosions, 0);
  wearer.MarkBoundExternally();
  EXPECT_EQ(explosions, 1);
  EXPECT_FALSE(person.Get<Bola::RagdollBurnReaction>());  // bound people don't catch fire from it
}

TEST_F(HeadBombTest, DoesNotWaitForEver) {
  wearer.BindStartedEvent();
  EXPECT_TRUE(bomb.TryDetonateNow(fire));
  // The wait ends by itself after about three seconds: nothing at 2.9 s, the burst by 3.1 s.
  Pass(2.9f);
  EXPECT_EQ(explosions, 0);
  Pass(0.2f);
  EXPECT_EQ(explosions, 1);
}

TEST_F(HeadBombTest, ItsSmokeCanBeThinned) {
  const Ref<SceneObject> stored = Assets::TemplateFromText(R"({ "children": [
    { "name": "DarkSMOKE", "ParticleSystem": { "main": { "maxParticles": 50 }, "emission": { "bursts": [ { "count": 10 }, { "count": [4, 20] } ] } } },
    { "name": "Sparks", "ParticleSystem": { "main": { "maxParticles": 50 } } } ] })",
                                                           "Blast");
  SceneObject& effect = Instantiate(*stored);
  const auto& smoke = *effect.Child("DarkSMOKE")->Get<ParticleSystem>();
  // The result is the number of particle systems changed. Two factors of 1 change nothing, hence
  // 0.
  EXPECT_EQ(HeadBombExplosive::AttenuateSmoke(&effect, 1, 1), 0);
  EXPECT_EQ(HeadBombExplosive::AttenuateSmoke(&effect, 0.5f, 0.5f), 1);
  // The first factor thins the colour's alpha, the second the numbers: 50 particles become 25 and
  // a burst of 10 becomes 5.
  EXPECT_FLOAT_EQ(smoke.main.startColor.high.a, 0.5f);
  EXPECT_EQ(smoke.main.maxParticles, 25);
  EXPECT_EQ(smoke.emission.bursts[0].count.high, 5);
  HeadBombExplosive::AttenuateSmoke(&effect, 1, 0);
  // An amount of 0 still leaves one particle and one per burst, so the smoke never loses its last
  // puff.
  EXPECT_EQ(smoke.main.maxParticles, 1);
  EXPECT_EQ(smoke.emission.bursts[1].count.low, 1);
  EXPECT_EQ(effect.Child("Sparks")->Get<ParticleSystem>()->main.maxParticles, 50);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
