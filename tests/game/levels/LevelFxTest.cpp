/*
 * Checks how effects are placed in a level and how the floor beneath a point is measured. Spawned
 * effects are hung under the current level root with a scale that cancels the root's own, lights
 * are scaled together with the animation that drives them, and the probe looks down through
 * colliders and skips those that aren't floor. The level root is state shared by the spawning
 * calls: before it is set, effects have no parent.
 */
#include <gtest/gtest.h>

#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "game/elements/look/FxLightScaler.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorFxRotation.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/levels/floor/NotFloorSurface.h"
#include "game/throw/targets/IBindable.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct LevelFxTest : testing::Test, NewWorld {};

TEST_F(LevelFxTest, EffectsKeepTheirSizeInLevelsOfAnyScale) {
  const Ref<SceneObject> effect = Assets::TemplateFromText(R"({ "scale": 1 })", "Puff");
  EXPECT_EQ(LevelFx::Spawn(effect.get(), {1, 2, 3})->Parent(), nullptr);
  EXPECT_EQ(LevelFx::Spawn(nullptr, {}), nullptr);

  auto& root = *new SceneObject("Level");
  auto& loose = *new SceneObject("Loose", &root);
  LevelFx::Adopt(&loose);
  EXPECT_EQ(loose.Parent(), &root);  // no level is played
  LevelFx::Detach(&loose);
  EXPECT_EQ(loose.Parent(), nullptr);

  LevelFx::SetLevelRoot(&root);
  // An effect's own scale is 1 divided by the root's, for each axis, so 2 * 0.5 gives size 1 in
  // the world. An axis of 0 has no inverse and gets 1.
  const std::pair<Vec3, Vec3> cases[] = {
      {{2, 2, 2}, {0.5f, 0.5f, 0.5f}}, {{1, 1, 1}, {1, 1, 1}}, {{2, 0, 2}, {0.5f, 1, 0.5f}}};
  for (const auto& [scale, own] : cases) {
    root.SetLocalScale(scale);
    EXPECT_EQ(LevelFx::Spawn(effect.get(), {})->LocalScale(), own);
  }
  root.SetLocalScale(2);
  // The position is meant in the world: under a root of scale 2 the effect still has to stand at
  // 1, 2, 3.
  const SceneObject* placed = LevelFx::SpawnOnGround(effect.get(), {1, 2, 3});
  EXPECT_LT(Distance(placed->Position(), {1, 2, 3}), 1e-5f);
  EXPECT_TRUE(FloorFxRotation::DiffersOnlyByWorldYaw(placed->Rotation(), Quat(), 0.1f));
  EXPECT_FALSE(FloorFxRotation::DiffersOnlyByWorldYaw(AngleAxis(40, Right), Quat(), 5));
  // A normal of zero length gives no axis to turn around, so the 45 degrees are dropped and no
  // rotation is left.
  EXPECT_EQ(FloorFxRotation::ComposeAroundNormal(Zero, 45), Quat());
}

TEST_F(LevelFxTest, EveryLightIsScaledOnce) {
  auto& effect = *new SceneObject("Effect");
  auto& light = effect.Add<Light>();
  auto& still = (new SceneObject("Still", &effect))->Add<Light>();
  auto& life = effect.Add<EffectLife>();
  EffectLife::AnimatedLight animated;
  animated.light = &light;
  life.lights = {animated};
  // Intensities are doubled and ranges tripled, so the animated end range goes from 5 to 15 and
  // the light's own range from 10 to 30. An animated light keeps its intensity, as only the start
  // value of its animation is doubled; the light without animation is doubled directly.
  FxLightScaler::Scale(&effect, 2, 3);
  EXPECT_EQ(life.lights[0].intensityStart, 2);
  EXPECT_EQ(life.lights[0].rangeEnd, 15);
  EXPECT_EQ(light.intensity, 1);  // its effect sets it
  EXPECT_EQ(light.range, 30);
  EXPECT_EQ(still.intensity, 2);
}

// A target with no behaviour of its own. It is here so that the probe meets a collider whose
// object can be bound.
struct Pillar : Component, Bola::IBindable {
  Event<IBindable&> bound;
  Bola::Sim::CylinderSurface GetHitSurface() override { return {}; }
  Bola::Sim::CylinderSurface GetWrapSurface(const Bola::Sim::WrapSurfaceQuery&) override { return {}; }
  SceneObject* AttachRoot() override { return nullptr; }
  bool IsBound() const override { return false; }
  Event<IBindable&>& BoundEvent() override { return bound; }
  void OnBindStarted(Vec3, Vec3) override {}
  void OnBindProgress(float) override {}
  void OnBindReactionCue() override {}
  void OnBound(Vec3, Vec3, Vec3) override {}
};

TEST_F(LevelFxTest, FindsTheFloorUnderWhateverLiesOnIt) {
  // The box is 0.1 high and its centre lies 0.05 below the given height, so its upper face is
  // exactly there and can be compared with what the probe returns.
  const auto box = [](float top) -> SceneObject& {
    auto& object = *new SceneObject("Box");
    object.SetPosition({0, top - 0.05f, 0});
    object.Add<BoxCollider>().SetSize({2, 0.1f, 2});
    return object;
  };
  box(0);
  box(1).Add<Rigidbody>().SetUseGravity(false);  // a crate
  box(2).Add<NotFloorSurface>();
  box(3).Add<Pillar>();
  // A kinematic body counts as floor, unlike the crate, which physics moves. That makes 0.5 the
  // highest floor in this stack.
  SceneObject& lift = box(0.5f);
  lift.Add<Rigidbody>().SetKinematic(true);
  // The boxes were moved without a physics step, so their colliders must be brought up to date
  // before a query can find them.
  Physics::SyncTransforms();
  const Vec3 above{0, 5, 0};
  EXPECT_NEAR(*FloorProbe::TryMeasureFloorY(above, 10), 0.5f, 1e-3f);
  // With the flag set, things that can be bound count too, so the pillar's top at 3 is found
  // first.
  EXPECT_NEAR(FloorProbe::TryMeasureFloor(above, 10, true)->y, 3, 1e-3f);
  // From height 5 a reach of 1 ends at 4, above the whole stack. A reach of 0 finds nothing
  // either.
  EXPECT_FALSE(FloorProbe::TryMeasureFloorY(above, 1));
  EXPECT_FALSE(FloorProbe::TryMeasureFloorY(above, 0));
  // A ball that begins inside something finds what is below that.
  EXPECT_NEAR(FloorProbe::TryMeasureFloor({0, 0.6f, 0}, 5, false, 0.35f)->y, 0, 1e-3f);
}

}  // namespace
}  // namespace Doduva
