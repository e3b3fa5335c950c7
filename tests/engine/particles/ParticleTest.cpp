// Effects over time: how much is emitted, how it moves, and what happens when all is over.
#include <gtest/gtest.h>

#include "engine/core/Assets.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/particles/ParticleSystem.h"

using namespace Engine;

namespace {

// Builds one effect in an emptied world, lets game time pass in frames of 0.05 s, and compares
// counts, places, sizes and states with values worked out by hand. The tests change the settings
// of the shared system first and then call Run, which is what makes time pass. Particles live for
// 1 s and have no speed of their own unless a test says otherwise, so whatever moves or vanishes
// does so because of the setting under test.
class ParticleTest : public ::testing::Test {
 protected:
  // The comma expression empties the world before the object is made in it; the other order would
  // wipe the new object. The system is a component of the object, so the object has to stay the
  // first of the two members.
  ParticleTest() : object((World::Reset(), *new SceneObject("Effect"))), system(object.Add<ParticleSystem>()) {
    system.main.startLifetime = 1;
    system.main.startSpeed = 0;
  }
  ~ParticleTest() override { World::Reset(); }
  static void Run(float seconds) {
    // Rounded, because a quotient such as 0.4 / 0.05 may come out just below 8, and cutting it off
    // would lose a whole frame.
    for (int i = 0; i < RoundToInt(seconds / 0.05f); ++i) World::Frame(0.05f);
  }

  SceneObject& object;
  ParticleSystem& system;
};

TEST_F(ParticleTest, EmitsByRateAndBurstWhileItLasts) {
  system.emission.rate = 20;
  system.emission.bursts = {{0, 5}, {0.5f, 7, 2, 0.2f}};
  Run(0.4f);
  // After 0.4 s the rate has given 20 × 0.4 = 8. After 0.9 s it has given 18, and the second burst
  // has fired its 7 twice, at 0.5 s and 0.7 s. With a lifetime of 1 s none has died by then.
  EXPECT_EQ(system.Count(), 5 + 8);
  Run(0.5f);
  EXPECT_EQ(system.Count(), 5 + 14 + 18);
  EXPECT_TRUE(system.IsPlaying());
  Run(0.2f);
  EXPECT_FALSE(system.IsPlaying());
  EXPECT_TRUE(system.IsAlive());
  Run(1);
  EXPECT_FALSE(system.IsAlive());
}

TEST_F(ParticleTest, EmitsEvenlyAlongItsWayThroughAllLoops) {
  system.main.space = SimulationSpace::World;
  system.main.looping = true;
  // No multiple of a frame, so loops end in the middle of frames. Losing the rest of the way at
  // such an end would leave the count short of 100 × 0.1 units × 10 per unit = 100.
  system.main.duration = 0.27f;
  system.main.startLifetime = 100;
  system.emission.rateOverDistance = 10;
  for (int i = 1; i <= 100; ++i) {
    object.SetPosition({static_cast<float>(i) * 0.1f, 0, 0});
    World::Frame(0.05f);
  }
  EXPECT_NEAR(system.Count(), 100, 1);
}

TEST_F(ParticleTest, EmitsAgainAfterItWasNowhere) {
  system.main.space = SimulationSpace::World;
  system.main.looping = true;
  system.emission.rateOverDistance = 10;
  // The way from NaN to 0 has no length, the second 0 adds none, and the last unit gives 10. Had
  // the NaN stuck in the measured way, nothing after it would count.
  for (const float x : {std::numeric_limits<float>::quiet_NaN(), 0.0f, 0.0f, 1.0f}) {
    object.SetPosition({x, 0, 0});
    World::Frame(0.05f);
  }
  EXPECT_NEAR(system.Count(), 10, 1);
}

TEST_F(ParticleTest, StoppedOnesLetTheRestLive) {
  system.main.looping = true;
  system.emission.rate = 40;
  auto& below = (new SceneObject("Below", &object))->Add<ParticleSystem>();
  below.main.looping = true;
  Run(0.5f);
  system.StopEmitting();
  EXPECT_FALSE(below.IsPlaying());
  const int count = system.Count();
  Run(0.2f);
  EXPECT_EQ(system.Count(), count);
  Run(1);
  EXPECT_EQ(system.Count(), 0);
  object.SetActive(false);
  object.SetActive(true);  // plays again, as when it was created
  EXPECT_TRUE(system.IsPlaying());
}

TEST_F(ParticleTest, SingleParticlesMoveAsToldInGameTime) {
  Run(1.2f);  // long over
  system.main.space = SimulationSpace::World;
  system.main.gravity = 1;
  system.overLife.size = Curve::Linear(0, 1, 1, 3);
  object.SetPosition({100, 0, 0});
  Particle particle;
  particle.position = {1, 2, 3};
  particle.velocity = {2, 0, 0};
  particle.startSize = Vec3(0.5f);
  particle.lifetime = 2;
  system.Emit(particle);
  ASSERT_EQ(system.Count(), 1);
  Time::SetScale(0.5f);
  Run(2);
  // Two seconds at half speed are 1 s of game time: x is 1 + 2 × 1, the fall is 9.81 / 2, and at
  // half its life the curve gives 2, times the start size 0.5.
  EXPECT_NEAR(system.particles[0].position.x, 3, 0.01f);
  EXPECT_NEAR(system.particles[0].position.y, 2 - 4.9f, 0.2f);
  EXPECT_NEAR(system.particles[0].size.y, 1, 0.02f);
  Time::SetScale(1);
  Run(1.1f);
  EXPECT_EQ(system.Count(), 0);
}

TEST_F(ParticleTest, TheHierarchysScaleReachesWhatItShould) {
  object.SetLocalScale(3);
  system.shape.kind = EmitShape::Point;
  system.shape.position = {1, 0, 0};
  system.main.startSize = 1;
  const struct {
    SimulationSpace space;
    ScalingMode scaling;
    float place, size;
  } cases[] = {
      {SimulationSpace::Local, ScalingMode::Hierarchy, 3, 3},
      {SimulationSpace::World, ScalingMode::Hierarchy, 3, 3},
      {SimulationSpace::World, ScalingMode::Shape, 3, 1},
      {SimulationSpace::Local, ScalingMode::Shape, 3, 1},
  };
  for (const auto& one : cases) {
    // Only one particle may be left, or the bounds would span those of earlier cases too.
    system.Clear();
    system.main.space = one.space;
    system.main.scaling = one.scaling;
    system.Emit(1);
    const Bounds bounds = object.Get<ParticleRenderer>()->WorldBounds();
    EXPECT_NEAR(bounds.center.x, one.place, 1e-4f);
    EXPECT_NEAR(bounds.extents.x, one.size * 0.75f, 1e-4f);
  }
}

TEST_F(ParticleTest, ParticlesStopAtTheirPlane) {
  auto& floor = *new SceneObject("Floor");
  floor.SetPosition({0, -1, 0});
  system.collision.plane = &floor;
  system.main.gravity = 1;
  Particle particle;
  particle.lifetime = 5;
  system.Emit(particle);
  Run(2);
  EXPECT_NEAR(system.particles.at(0).position.y, -1, 1e-3f);
  // The particle already lies on the plane, so losing its whole lifetime at a touch ends it within
  // two frames, long before its 5 s are over.
  system.collision.lifetimeLoss = 1;
  Run(0.1f);
  EXPECT_EQ(system.Count(), 0);
}

TEST_F(ParticleTest, EffectsEndAsTheySay) {
  system.emission.bursts = {{0, 3}};
  const struct {
    EffectEnd end;
    bool isActive, isThere;
  } cases[] = {
      {EffectEnd::Nothing, true, true}, {EffectEnd::Deactivate, false, true}, {EffectEnd::Destroy, true, false}};
  for (const auto& one : cases) {
    SceneObject& copy = Instantiate(object);
    auto& light = copy.Add<Light>();
    auto& life = copy.Add<EffectLife>();
    life.atEnd = one.end;
    life.lights = {{&light, true, false, 4, 0}};
    // The reference turns false once the object is destroyed, so it is asked before copy is
    // touched.
    const Ref<SceneObject> still = &copy;
    Run(0.25f);
    EXPECT_NEAR(light.intensity, 2, 0.5f);
    Run(0.6f);
    ASSERT_TRUE(still && copy.IsActive());
    Run(0.4f);
    EXPECT_EQ(static_cast<bool>(still), one.isThere);
    EXPECT_EQ(still && copy.IsActive(), one.isActive && one.isThere);
  }
}

TEST_F(ParticleTest, IsWrittenInFewWords) {
  const SceneObject* effect = Assets::TemplateFromText(R"({ "ParticleSystem": {
      "main": { "startLifetime": [0.5, 1], "startSize": 0.2, "startColor": "#ff0000", "space": "World" },
      "emission": { "bursts": [{ "count": [10, 20] }] },
      "shape": { "kind": "Sphere", "radius": 0.3 },
      "overLife": { "size": [[0, 1], [1, 0]], "color": ["#ffffff", "#ffffff00"] } } })",
                                                       "Puff");
  ASSERT_NE(effect, nullptr);
  auto& copy = Instantiate(*effect);
  Run(0.1f);
  const auto& puff = *copy.Get<ParticleSystem>();
  EXPECT_GE(puff.Count(), 10);
  EXPECT_LE(puff.Count(), 20);
  EXPECT_EQ(puff.particles[0].startColor, Color(1, 0, 0));
  EXPECT_LT(puff.particles[0].color.a, 1);
}

}  // namespace
