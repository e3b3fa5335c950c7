// The patches that special bolas leave on the ground.
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/FireGroundLoopSe.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/elements/ground/ElementFieldVisualFitter.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/ground/ElementGroundFieldSpawner.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceTuning.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelFx.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

using Field = ElementGroundField;
using Element = std::shared_ptr<BolaElementDefinition>;

// Builds a level in which patches may appear, and puts people and things under it. Patches come
// about in two ways: directly through TryPlace, or through the hub, where the installed spawner
// hears of binds and landings. TryResolveSpot only works out place and size, so tests about the
// floor can do without a patch. A patch follows its bola, grows, lives for its duration and
// shrinks, acting on whoever stands in it, and ends early when its floor goes away.
struct Patches : BindStage {
  SceneObject& scenery = *new SceneObject("Level");
  Level& level = scenery.Add<Level>();

  Patches() {
    level.envInteractionsEnabled = true;
    // The shared fire loop is refused to levels without this key, and then there would be no users
    // to count.
    level.levelFeatureKeys = {std::string(LevelFeatureKeys::FireGroundLoopSe)};
    LevelFx::SetLevelRoot(&scenery);
    ElementGroundFieldSpawner::Install();
  }
  // The level root is held statically and would otherwise still point at the scenery when this
  // world is gone. The destructor body runs before the bases are taken down.
  ~Patches() { LevelFx::SetLevelRoot(nullptr); }
  static Element Load(const char* name) { return Assets::Load<BolaElementDefinition>(std::string("Elements/") + name); }
  static BolaView& AddBola(Vec3 position, SceneObject* parent) {
    auto& object = *new SceneObject("Bola", parent);
    object.SetPosition(position);
    return object.Add<BolaView>();
  }
  // Puts the person under the level and sets the gait to Idle, so that they stay where they are
  // placed.
  RagdollBindable& AddStanding(Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().SetParent(&scenery);
    person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    return person;
  }
};

TEST_F(Patches, DoToWhoeverStandsInThemWhatTheirElementDoes) {
  const auto burns = [](RagdollBindable& person) { return person.Owner().Get<RagdollBurnReaction>() != nullptr; };
  const auto isShocked = [](RagdollBindable& person) { return person.Owner().Get<RagdollZapCollapse>() != nullptr; };
  const auto slips = [](RagdollBindable& person) { return person.Owner().Get<RagdollSlipReaction>() != nullptr; };
  // The checks capture nothing, so they can be kept as plain function pointers.
  struct Case {
    const char* element;
    bool (*isHit)(RagdollBindable& person);
  };
  for (const Case& c : {Case{"Fire", burns}, Case{"Electric", isShocked}, Case{"Water", slips}, Case{"Ice", slips}}) {
    SCOPED_TRACE(c.element);
    RagdollBindable &near = AddStanding({0.5f, 0, 0}), &far = AddStanding({2.5f, 0, 0}),
                    &away = AddStanding({-0.5f, 0, 0}), &inBarrel = AddStanding({0, 0, 0.5f});
    // This person is as far from the middle as near is, so being inactive is all that spares them.
    // The one held as hidden is just as close.
    away.Owner().SetActive(false);
    inBarrel.Hold(inBarrel, BodyHold::Hidden());
    Pass(0.1f);
    Field* field = Field::TryPlace(Load(c.element), {0, 1, 0});
    ASSERT_TRUE(field);
    Pass(1);
    EXPECT_TRUE(c.isHit(near));
    EXPECT_FALSE(c.isHit(far) || c.isHit(away) || c.isHit(inBarrel));
    EXPECT_EQ(field->AffectedCount(), 1);
    // The patch and the people have to go before the next element, or leftovers of this round
    // would be counted in it.
    field->Fold();
    for (RagdollBindable* person : {&near, &far, &away, &inBarrel}) DestroyNow(&person->Owner());
  }
}

TEST_F(Patches, DoNothingWherePeopleAreSafeFromTheirElement) {
  scenery.Add<LevelElementInsulation>().insulatedKinds = {BolaElementKind::Fire};
  const RagdollBindable& person = AddStanding({0.5f, 0, 0});
  Pass(0.1f);
  const Field* field = Field::TryPlace(Load("Fire"), {0, 1, 0});
  // The patch is still placed; it is the effect on people that the insulation takes away.
  ASSERT_TRUE(field);
  Pass(1);
  EXPECT_FALSE(person.Owner().Get<RagdollBurnReaction>());
}

TEST_F(Patches, OfElectricityFellWhoeverStaysAndKeepThemDown) {
  RagdollBindable& person = AddStanding({0.2f, 0, 0});
  Pass(0.1f);
  const Element electric = Load("Electric");
  ASSERT_TRUE(Field::TryPlace(electric, {0, 1, 0}));
  // The person convulses first and is down only when that is over, so the slip is looked up after
  // the full convulsion.
  Pass(electric->zap.convulsionDuration + 0.2f);
  const auto* slip = person.Owner().Get<RagdollSlipReaction>();
  ASSERT_TRUE(slip && slip->IsDown());
  // Checked at each step: as long as the patch lives the person must not get up. The second half
  // of the condition lets them rise as soon as it is gone.
  Pass(electric->fieldDuration, [&] { EXPECT_TRUE(slip->IsDown() || Field::LiveCount() == 0); });
  EXPECT_FALSE(slip->IsDown());
}

TEST_F(Patches, OfFireBurnWhoeverStaysUntilTheyAreOut) {
  RagdollBindable& person = AddStanding({0.2f, 0, 0});
  Pass(0.1f);
  const Element fire = Load("Fire");
  ASSERT_TRUE(Field::TryPlace(fire, {0, 1, 0}));
  Pass(0.1f);
  const auto& burn = *person.Owner().Get<RagdollBurnReaction>();
  // Runs past the end of the patch, so both are covered: the fire on the person lasts as long as
  // the patch does, and goes out soon after it.
  Pass(fire->fieldDuration + 1.2f, [&] { EXPECT_TRUE(burn.IsBurning() || Field::LiveCount() == 0); });
  EXPECT_FALSE(burn.IsBurning());
}

TEST_F(Patches, AreNotLeftAtTheBottomOfAPool) {
  // Without the floor the pool is the only thing that could offer a spot.
  DestroyNow(FindObject("Floor"));
  Instantiate(*Assets::Template("Props/WadingPool"), {0.3f, 0, 0.1f}, Quat(), &scenery);
  Pass(0.1f);
  // Tries 15 heights from 0 to 0.98, since the search could start below, within or above the pool.
  for (float height = 0; height < 1; height += 0.07f)
    EXPECT_FALSE(Field::TryResolveSpot(*Load("Wind"), {0, height, 0})) << height;
}

TEST_F(Patches, LieOnTheFloorAndGoWithIt) {
  const auto addBox = [&](Vec3 position, Vec3 size) -> SceneObject& {
    auto& box = *new SceneObject("Box", &scenery);
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize(size);
    return box;
  };
  addBox({-1.2f, 0.3f, 0}, {2, 0.6f, 2});  // a low wall beside it
  const Element water = Load("Water");
  // The wall's top is at 0.6 and its side is 0.2 from the landing point, but the patch must choose
  // the floor at 0.
  EXPECT_NEAR(Field::TryResolveSpot(*water, {0, 1, 0})->at.y, 0, 0.01f);
  // The planks end at 9.9 and begin again at 10.1, so straight below the bola at 10 there is only
  // the gap. The spot has to be found on their tops, at 1 + 0.05.
  for (const float x : {9.5f, 10.5f}) addBox({x, 1, 0}, {0.8f, 0.1f, 4});  // planks over an abyss
  DestroyNow(FindObject("Floor"));
  EXPECT_NEAR(Field::TryResolveSpot(*water, {10, 2, 0})->at.y, 1.05f, 0.05f);

  SceneObject& bench = addBox({30, 1, 0}, {0.3f, 0.4f, 2});
  // Turned by 45 degrees, the bench has its long axis along the line where x - 30 equals z. A
  // patch in its middle lies on that line, though the bola came down beside it.
  bench.SetRotation(AngleAxis(45, Up));
  const auto onBench = Field::TryResolveSpot(*water, {30.4f, 1.5f, 0.3f});
  EXPECT_LT(onBench->radiusX, 0.3f) << "not past its sides";
  EXPECT_NEAR(onBench->at.x, onBench->at.z + 30, 0.01f) << "in its middle";

  SceneObject& deck = addBox({20, 1, 0}, {4, 0.2f, 4});
  ASSERT_TRUE(Field::TryPlace(water, {20, 1.5f, 0}));
  Pass(0.5f);
  EXPECT_EQ(Field::LiveCount(), 1);
  // The deck sinks by 2 from under the patch, which has to end instead of hanging in the air.
  deck.SetPosition({20, -1, 0});
  Pass(0.2f);
  EXPECT_EQ(Field::LiveCount(), 0);
}

TEST_F(Patches, LieBelowIceRatherThanAboveIt) {
  CrystalFit fit;
  fit.radius = 0.5f;
  fit.height = 1;
  const Element ice = Load("Ice");
  const auto& crystal = *IceCrystalPresenter::Spawn(ice, fit, &AddStanding({}).Owner());
  Pass(ice->ice.iceGrowSeconds + 0.1f);
  // Makes sure the crystal can be hit at all; without a collider the check below would pass for
  // the wrong reason.
  ASSERT_TRUE(crystal.Owner().Get<Collider>());
  EXPECT_NEAR(Field::TryResolveSpot(*ice, {0, 1.4f, 0})->at.y, 0, 0.01f);
}

TEST_F(Patches, GrowLiveAndShrink) {
  const Element water = Load("Water");
  Field* field = Field::TryPlace(water, {0, 1, 0});
  EXPECT_NEAR(field->Radius(), water->fieldStartFraction * water->fieldRadius, 0.01f);
  // A little more than half the grow time is already enough for the full radius.
  Pass(water->fieldGrowSeconds / 2 + 0.05f);
  EXPECT_NEAR(field->Radius(), water->fieldRadius, 0.01f);
  // A Ref turns false when its object is destroyed, where a plain pointer would be left dangling.
  const Ref<SceneObject> object = &field->Owner();
  Pass(water->fieldDuration);
  // The patch stops counting as live once its duration is up. Its object may take up to another
  // 2.2 seconds to go.
  EXPECT_EQ(Field::LiveCount(), 0);
  Pass(2.2f);
  EXPECT_FALSE(object);
}

TEST_F(Patches, TheSeventhEndsTheOldestAndItsShareOfTheSound) {
  const Element fire = Load("Fire");
  Field* first = Field::TryPlace(fire, Zero);
  // Spaced 3 apart, so the patches are told apart by place when HasLiveNear is asked below.
  for (int i = 1; i < 7; ++i) Field::TryPlace(fire, {static_cast<float>(3 * i), 0, 0});
  EXPECT_EQ(Field::LiveCount(), Field::MaxLive);
  EXPECT_EQ(FireGroundLoopSe::UserCount(), Field::MaxLive);
  // No time has passed, so the oldest is switched off but its object can still be looked at.
  EXPECT_FALSE(first->IsEnabled());
  EXPECT_FALSE(Field::HasLiveNear(Zero, 1));
  // The second patch lies at 3, half a metre away on the ground; the height of 9 doesn't count.
  EXPECT_TRUE(Field::HasLiveNear({3.5f, 9, 0}, 1));
  // Patches that go down with the level must give back their share of the sound, just like those
  // that end in time.
  DestroyNow(&scenery);
  EXPECT_EQ(Field::LiveCount(), 0);
  EXPECT_EQ(FireGroundLoopSe::UserCount(), 0);
}

TEST_F(Patches, LieOnlyWhereThereIsRoom) {
  struct Case {
    float min, max, at, center, radius;  // radius 0: none
  };
  // A patch may reach 0.12 past the edge: from 2.5 to the edge at 3 is 0.5, which gives 0.62.
  // Where the floor is narrower than the patch, it moves to the middle, so -1 to 1 gives centre 0
  // and radius 1.12. A strip 0.1 wide is too narrow for one.
  for (const Case& c : {Case{-30, 30, 2, 2, 2.2f}, Case{-1, 1, 0.5f, 0, 1.12f}, Case{-3, 3, 2.5f, 2.5f, 0.62f},
                        Case{-3, 3, 3.2f, 3.2f, 0.18f}, Case{-0.05f, 0.05f, 0, 0, 0}}) {
    const auto fit = Field::TryFitAxis(2.2f, c.min, c.max, c.at);
    ASSERT_EQ(fit.has_value(), c.radius > 0) << c.max;
    if (!fit) continue;
    EXPECT_NEAR(fit->center, c.center, 1e-4f) << c.max;
    EXPECT_NEAR(fit->radius, c.radius, 1e-4f) << c.max;
  }
  EXPECT_FALSE(Field::TryPlace(Load("Fire"), {0, 1.8f, 0})) << "too high over the floor";
}

TEST_F(Patches, OneAThrowWhereTheLevelWantsThem) {
  const Element fire = Load("Fire");
  BolaView& bola = AddBola({0, 1, 0}, &scenery);
  ElementFieldHub::NotifyBindReaction(bola, {0, 1, 0}, fire);
  EXPECT_EQ(Field::LiveCount(), 1);
  EXPECT_TRUE(bola.IsRopeBlinking());
  // The same bola has already left its patch at the bind, so its landing adds none.
  ElementFieldHub::NotifyLanded(bola, {0, 1, 0}, fire);
  EXPECT_EQ(Field::LiveCount(), 1);
  level.envInteractionsEnabled = false;
  // Uses a new bola, so it is the level's switch that prevents the patch and not the rule of one a
  // throw.
  ElementFieldHub::NotifyLanded(AddBola({0, 1, 0}, &scenery), {0, 1, 0}, fire);
  EXPECT_EQ(Field::LiveCount(), 1);
}

TEST_F(Patches, FollowABolaUntilItRests) {
  const Element water = Load("Water");
  BolaView& bola = AddBola({0, 1, 0}, &scenery);
  ElementFieldHub::NotifyLanded(bola, {0, 1, 0}, water);
  // Installing again gives back the spawner already at work, which knows the patch it placed last.
  Field& field = *ElementGroundFieldSpawner::Install().LastField();
  bola.Owner().SetPosition({4, 0.5f, 1});
  Pass(1);
  EXPECT_TRUE(field.Tracking());
  // The patch goes along to x and z of the bola but stays on the floor, not at the bola's height
  // of 0.5.
  EXPECT_NEAR(Distance(field.Owner().Position(), {4, 0, 1}), 0, 0.01f);
  // While it follows, the patch is held at 0.85 of its size and its lifetime doesn't run down.
  EXPECT_NEAR(field.Radius(), 0.85f * water->fieldRadius, 0.01f);
  EXPECT_EQ(field.Remaining(), field.Lifetime());
  // A bola that is gone counts as one at rest: the patch stays where it is and grows to its full
  // radius.
  DestroyNow(&bola.Owner());
  Pass(1);
  EXPECT_FALSE(field.Tracking());
  EXPECT_NEAR(field.Radius(), water->fieldRadius, 0.01f);
}

struct Keg : Component, IExternallyIgnitable {
  bool isLit = false;
  bool CanIgnite() const override { return !isLit; }
  Vec3 IgnitePoint() const override { return Owner().Position(); }
  // The assignment itself yields true, so this both lights the keg and reports success. From then
  // on CanIgnite refuses.
  bool TryIgniteExternally(const Element&) override { return isLit = true; }
};

TEST_F(Patches, OfFireLightWhatStandsWhereTheBolaRests) {
  BolaView& bola = AddBola({0, 1, 0}, &scenery);
  const auto add = [&](float x) -> SceneObject& {
    auto& object = *new SceneObject("Thing", &scenery);
    object.SetPosition({x, 0, 0});
    return object;
  };
  const auto addKeg = [&](float x) -> Keg& {
    Keg& keg = add(x).Add<Keg>();
    keg.Owner().Add<IgniteOnElement>();
    return keg;
  };
  // From where the bola comes to rest at 5 these are 1 and 1.4 away, on either side of the patch's
  // reach.
  const Keg &near = addKeg(4), &far = addKeg(6.4f);
  auto& grass = add(5).Add<GrassBurnable>();
  ElementFieldHub::NotifyLanded(bola, {0, 1, 0}, Load("Fire"));
  bola.Owner().SetPosition({5, 0.5f, 0});
  Pass(0.5f);
  EXPECT_FALSE(near.isLit || grass.IsBurning()) << "it may go on";
  DestroyNow(&bola.Owner());
  Pass(0.5f);
  EXPECT_TRUE(near.isLit && grass.IsBurning());
  EXPECT_FALSE(far.isLit);
}

TEST_F(Patches, FitTheirEffectsToTheirSize) {
  SceneObject& effect = *new SceneObject("Effect");
  const auto add = [&](EmitShape shape) -> ParticleSystem& {
    auto& system = (new SceneObject("Particles", &effect))->Add<ParticleSystem>();
    system.shape.kind = shape;
    system.main.startSize = 0.4f;
    system.main.maxParticles = 7;
    return system;
  };
  ParticleSystem &box = add(EmitShape::Box), &ring = add(EmitShape::Circle), &glow = add(EmitShape::Point);
  glow.shape.enabled = false;
  glow.main.startSize = Spread(1, 2);
  auto& light = effect.Add<Light>();
  light.range = 4;
  // Multiplies the particle limit by 1.5 at once, before anything is fitted: 7 * 1.5 = 10.5 is
  // rounded to 11.
  ElementFieldVisualFitter inset(effect, true, 1.5f);
  EXPECT_EQ(box.main.maxParticles, 11);
  inset.Fit(1.4f, 1.4f);
  // Drawn in by half the particle size, 1.4 - 0.4 / 2, so that the particles end at the edge of
  // the patch and not beyond it.
  EXPECT_NEAR(ring.shape.radius, 1.2f, 1e-4f);
  // Without an emitting shape there is nothing to widen, so the particles themselves are scaled,
  // both ends of the spread by 1.4.
  EXPECT_NEAR(glow.main.startSize.high, 2.8f, 1e-4f);
  EXPECT_NEAR(glow.main.startSize.low, 1.4f, 1e-4f);

  EXPECT_NEAR(light.range, 1.4f, 1e-4f);
  // The range drops from 4 to 1.4, and the intensity by the same share: 1.4 / 4 = 0.35.
  EXPECT_NEAR(light.intensity, 0.35f, 1e-4f) << "a small patch glows less";

  ElementFieldVisualFitter(effect, false, 1).Fit(2, 1);
  // The box fits inside the oval with its corners on the edge, so its sides are the radii times
  // the root of 2: 2 * 1.414 and 1 * 1.414.
  EXPECT_NEAR(box.shape.size.x, 2.828f, 1e-3f);
  EXPECT_NEAR(box.shape.size.z, 1.414f, 1e-3f);
}

}  // namespace
}  // namespace Doduva::Bola
