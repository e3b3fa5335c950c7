/*
 * Checks what floors do to the things and people on them: carriers take along what is attached,
 * gates wake mats and other surroundings, and rules deal with people who drop below a height or
 * lie bound. The tests build a small level under one root object, run frames and read the
 * resulting state. Being under that root decides who belongs to the level. Switches and feature
 * keys on the level component steer gates and rules, so the order in which they are set and frames
 * are run matters.
 */
#include "engine/physics/Physics.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/EnvInteractionGate.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/FallOutNeutralizer.h"
#include "game/levels/clear/FallenBoundRelaxer.h"
#include "game/levels/floor/GymMatFloorFeature.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Bola::RagdollBindable;

struct FloorsTest : Bola::BindStage {
  FloorsTest() {
    Log::SetQuiet(true);
    level = &root->Add<Level>();
  }
  SceneObject& Add(const char* name, Vec3 position = {}, SceneObject* parent = nullptr) {
    auto& object = *new SceneObject(name, parent ? parent : root);
    object.SetPosition(position);
    return object;
  }
  // The person becomes a child of the place, which makes it part of a moving floor or of the
  // level. Someone made with AddTarget alone stays outside the level and its rules.
  RagdollBindable& AddPersonTo(SceneObject& place, Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().SetParent(&place);
    return person;
  }
  SceneObject* root = new SceneObject("Level");
  Level* level;
};

// ---- Floors that move --------------------------------------------------------------------------

TEST_F(FloorsTest, AMovingFloorCarriesPeopleAndWhatBurnsOnIt) {
  SceneObject& lorry = Add("Lorry", {0, 1, 0});
  const auto& carrier = lorry.Add<MovingFloorCarrier>();
  RagdollBindable& rider = AddPersonTo(lorry, {0.5f, 1, 0});
  // The lorry's floor is at height 1. The fire is 0.2 above it and near enough, the ice is too
  // high by its own position, and the last object is too far to the side.
  SceneObject &fire = Add("Fire", {1, 1.2f, 0}), &ice = Add("Ice", {0, 1.61f, 0}), &far = Add("Far", {3.3f, 1, 0});
  auto& body = fire.Add<Rigidbody>();
  body.SetKinematic(true);
  EXPECT_TRUE(MovingFloorCarrier::Attach(&fire));
  EXPECT_FALSE(MovingFloorCarrier::Attach(&ice));
  // The second argument is the point that is tested in place of the object's own position, so tall
  // things can be attached by their foot.
  EXPECT_TRUE(MovingFloorCarrier::Attach(&ice, {0, 1, 0})) << "its foot is on the floor";
  EXPECT_FALSE(MovingFloorCarrier::Attach(&far));
  EXPECT_FALSE(MovingFloorCarrier::Attach(nullptr));
  EXPECT_EQ(carrier.AttachedCount(), 2);

  Pass(0.1f);
  const Vec3 hips = Part(rider, PartId::Hips).body->Position();
  // The lorry moves by 0.04 in each frame of this second. Fifty frames make 2 units, which the
  // rider's hips and the fire's body must have covered as well.
  Pass(1, [&] { lorry.SetPosition(lorry.Position() + Vec3(0.04f, 0, 0)); });
  World::Frame(Step);
  EXPECT_NEAR(Part(rider, PartId::Hips).body->Position().x, hips.x + 2, 0.05f);
  EXPECT_LT(Distance(body.Position(), {3, 1.2f, 0}), 1e-3f);
}

TEST_F(FloorsTest, TheNearestMovingFloorCounts) {
  // The carriers stand at x 0 and 1.5. From x 1 the second is nearer, 0.5 against 1. At 0.75 both
  // are equally far, and the first one wins the tie.
  auto &first = Add("First").Add<MovingFloorCarrier>(), &second = Add("Second", {1.5f, 0, 0}).Add<MovingFloorCarrier>();
  EXPECT_EQ(MovingFloorCarrier::TryGetAt({1, 0, 0}), &second);
  EXPECT_EQ(MovingFloorCarrier::TryGetAt({0.75f, 0, 0}), &first);
  second.SetEnabled(false);
  EXPECT_EQ(MovingFloorCarrier::TryGetAt({1, 0, 0}), &first);
  // Even a slightly uneven scale rules a floor out as a parent, as children that turn under it
  // would be sheared. The ice then keeps the parent it had.
  first.Owner().SetLocalScale({1, 1.002f, 1});
  SceneObject& ice = Add("Ice");
  EXPECT_FALSE(MovingFloorCarrier::Attach(&ice));
  EXPECT_EQ(ice.Parent(), root);
}

// ---- Gates -------------------------------------------------------------------------------------

struct GateTest : FloorsTest {
  // Everything starts in its sleeping state: the object hidden, the collider and the metal off,
  // the body kinematic. The metal is in none of the gate's lists, yet it must come on together
  // with the mat. The null entry checks that gaps in a list are passed over. The field mat points
  // to the mat of the latest call, so a loop has to read it before it adds another gate.
  EnvInteractionGate& AddGate() {
    auto& gate = Add("Gate").Add<EnvInteractionGate>();
    SceneObject& hidden = Add("Hidden");
    hidden.SetActive(false);
    mat = &Add("Mat", {0, 1, 0});
    mat->Add<BoxCollider>().SetEnabled(false);
    mat->Add<Rigidbody>().SetKinematic(true);
    mat->Add<Bola::MagneticMetal>().SetEnabled(false);
    gate.activateOnGate = {&hidden, nullptr};
    gate.wakeOnGate = {mat->Get<Rigidbody>()};
    gate.enableCollidersOnGate = {mat->Get<Collider>()};
    return gate;
  }
  SceneObject* mat;
};

TEST_F(GateTest, OpensWhereElementsActOnTheSurroundings) {
  for (const bool on : {false, true}) {
    // The switch is set before the gate has its first frames, as it would be in a level that
    // starts with it.
    level->envInteractionsEnabled = on;
    const EnvInteractionGate& gate = AddGate();
    Pass(0.04f);
    EXPECT_EQ(gate.Opened(), on);
    EXPECT_EQ(gate.activateOnGate[0]->IsActive(), on);
    EXPECT_EQ(mat->Get<Collider>()->IsEnabled(), on);
    EXPECT_EQ(mat->Get<Rigidbody>()->IsKinematic(), !on);
    EXPECT_EQ(mat->Get<Bola::MagneticMetal>()->IsEnabled(), on);
  }
}

TEST_F(GateTest, WokenMatsLieOnASlabOrSleepOn) {
  level->envInteractionsEnabled = true;
  struct Case {
    std::vector<std::string> keys;
    bool hasSlab, sleeps;
  };
  const std::string a(LevelFeatureKeys::GymMatFloorA), b(LevelFeatureKeys::GymMatFloorB);
  SceneObject& ground = Add("Env_Ground", {1, -0.05f, 2});
  ground.Add<BoxCollider>().SetSize({10, 0.1f, 6});
  // The doubled root scale makes the ground 20 by 12 in the world. The slab hangs under the same
  // root, so its own size has to make up for that scale.
  root->SetLocalScale(2);
  // Without keys the mat wakes and no slab is made, with the second key alone it sleeps on, and
  // with both it wakes on a slab. The slab case has to come last, because the slab stays in the
  // level and would be found by the cases after it.
  for (const Case& one : {Case{{}, false, false}, {{b}, false, true}, {{a, b}, true, false}}) {
    level->levelFeatureKeys = one.keys;
    AddGate();
    Pass(0.04f);
    EXPECT_EQ(mat->Get<Rigidbody>()->IsKinematic(), one.sleeps);
    EXPECT_EQ(mat->Get<Collider>()->IsEnabled(), !one.sleeps);
    EXPECT_EQ(root->Child(GymMatFloorFeature::SlabNodeName) != nullptr, one.hasSlab);
  }
  // Asking again returns the slab that is there already. Its top is flush with the ground's top,
  // it covers the same area, and it is 1 thick in the world.
  const BoxCollider* slab = GymMatFloorFeature::EnsureSlab(*level);
  EXPECT_EQ(slab, GymMatFloorFeature::EnsureSlab(*level));
  const Bounds bounds = slab->WorldBounds(), surface = ground.Get<Collider>()->WorldBounds();
  EXPECT_NEAR(bounds.Max().y, surface.Max().y, 1e-4f);
  EXPECT_LT(Distance(bounds.Size(), {surface.Size().x, 1, surface.Size().z}), 1e-3f);
}

// ---- People who leave the floor ----------------------------------------------------------------

TEST_F(FloorsTest, WhoFallsCountsAsBound) {
  auto& rule = root->Add<FallOutNeutralizer>();
  // Two people start at height -9, below the default line of -8, but one of them isn't under the
  // level's root and so isn't counted.
  RagdollBindable &above = AddPersonTo(*root, {}), &below = AddPersonTo(*root, {2, -9, 0}),
                  &elsewhere = AddTarget({0, -9, 0});
  Pass(0.5f);
  EXPECT_TRUE(below.IsBound());
  EXPECT_FALSE(above.IsBound() || elsewhere.IsBound());
  EXPECT_EQ(rule.NeutralizedCount(), 1);
}

TEST_F(FloorsTest, OrDropsOutUnlessABolaHasJustHit) {
  auto& counts = root->Add<Bola::BolaGameController>();
  auto& rule = root->Add<FallOutNeutralizer>();
  rule.forfeitOnFallOut = true;
  rule.bindGraceSeconds = 1;
  // The diver is below the line from the start and must not be taken for someone who dropped out.
  RagdollBindable &falls = AddPersonTo(*root, {}), &hit = AddPersonTo(*root, {2, 0, 0}),
                  &diver = AddPersonTo(*root, {4, -9, 0});
  Pass(0.3f);
  hit.OnBindStarted({}, {});
  for (RagdollBindable* person : {&falls, &hit}) person->Owner().SetPosition({0, -9, 0});
  // The bind completes within the grace second, so this person stays in even after that second has
  // run out.
  hit.MarkBoundExternally();  // as it falls
  Pass(0.3f);
  EXPECT_TRUE(counts.IsForfeited(&falls));
  EXPECT_EQ(counts.ForfeitReasonList(), std::vector<std::string>{"fall"});
  Pass(2);
  EXPECT_FALSE(counts.IsForfeited(&hit) || counts.IsForfeited(&diver));
  EXPECT_EQ(rule.NeutralizedCount(), 1);
}

TEST_F(FloorsTest, AFailedBindIsNoWayOut) {
  auto& counts = root->Add<Bola::BolaGameController>();
  auto& rule = root->Add<FallOutNeutralizer>();
  rule.forfeitOnFallOut = true;
  rule.bindGraceSeconds = 1;
  RagdollBindable& person = AddPersonTo(*root, {});
  Pass(0.3f);
  // The bind starts but isn't completed. After 0.8 seconds the grace of 1 second still holds; at
  // 1.3 seconds it is over and the fall counts.
  person.BindStartedEvent();
  person.Owner().SetPosition({0, -9, 0});
  Pass(0.8f);
  EXPECT_FALSE(counts.IsForfeited(&person));
  Pass(0.5f);
  EXPECT_TRUE(counts.IsForfeited(&person));
}

TEST_F(FloorsTest, TheSlipFallGuardHasALineOfItsOwn) {
  auto& rule = root->Add<FallOutNeutralizer>();
  rule.slipFallGuard = true;
  World::Frame(Step);
  EXPECT_EQ(rule.EffectiveFallOutY(), -8);
  // The guard needs both its own switch and the level's key: the switch alone leaves the line at
  // -8. A key that arrives after the first frame is still noticed.
  level->levelFeatureKeys = {std::string(LevelFeatureKeys::SlipFallGuard)};
  Pass(0.3f);
  EXPECT_EQ(rule.EffectiveFallOutY(), -3);
}

TEST_F(FloorsTest, BoundPeopleLieStillOnceTheyHaveFallen) {
  auto& surface = Add("Surface");
  auto& relaxer = surface.Add<FallenBoundRelaxer>();
  RagdollBindable &lying = AddPersonTo(surface, {}), &free = AddPersonTo(surface, {2, 0, 0});
  Pass(0.1f);
  // Being bound is not enough, since this person is still standing and so nobody is relaxed yet.
  lying.MarkBoundExternally();
  Pass(0.3f);
  EXPECT_EQ(relaxer.RelaxedCount(), 0);
  // Both are knocked over in the same way, so the only difference left is that one is bound. That
  // one alone goes limp.
  for (RagdollBindable* person : {&lying, &free}) {
    person->controller->EnsureDynamicMode();
    person->SuppressStandingSupport();
    person->controller->Nudge({0, 0, 3});
  }
  Pass(3);
  EXPECT_EQ(relaxer.RelaxedCount(), 1);
  EXPECT_LT(lying.controller->MuscleWeight(), 0.1f);
}

}  // namespace
}  // namespace Doduva
