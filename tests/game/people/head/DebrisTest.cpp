/*
 * Checks what flies off a person's head during a bind: masks, glasses, wigs, hats and whole heads,
 * and also the ring of stars above it. The fixture puts one person under a level, Wear hangs small
 * cubes on the head, and Count finds by name the bodies that were launched. Most tests play a
 * stage of the bind, such as its start, the winding or the reaction cue, and then compare what is
 * hidden, what is shown and what is in the air.
 */
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/people/bound/StunRing.h"
#include "game/people/head/RagdollDebrisLauncher.h"
#include "game/people/head/RagdollMaskReveal.h"
#include "game/people/head/RagdollSunglassesReveal.h"
#include "game/people/head/RagdollWigLaunch.h"
#include "game/throw/BolaConfig.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

using Params = RagdollDebrisLauncher::Params;

struct DebrisTest : BindStage {
  DebrisTest() {
    Log::SetQuiet(true);
    level = &(new SceneObject("Level"))->Add<Level>();
    // Debris goes away after its lifetime unless a test turns this on.
    level->keepBindDebris = false;
    person = &AddTarget();
    person->Owner().SetParent(&level->Owner());
  }
  template <class T = MeshRenderer>
  T& Wear(const char* name) {
    // Worn below the Head bone and shrunk to 0.2, a size that the test of the baked mesh relies
    // on.
    auto& worn = (new SceneObject(name, person->controller->PhysicsRoot()->Descendant("Head")))->Add<T>();
    worn.mesh = Mesh::Cube();
    worn.Owner().SetLocalScale(0.2f);
    return worn;
  }
  // What flew off and is still there.
  static int Count(const char* name) {
    // The search covers the whole world, so pieces left over from an earlier step would be counted
    // too.
    std::vector<Rigidbody*> bodies;
    FindAll(bodies);
    return static_cast<int>(std::count_if(bodies.begin(), bodies.end(), [&](const Rigidbody* body) {
      return body->Owner().Name() == std::string(name) + "_Debris";
    }));
  }
  Level* level;
  RagdollBindable* person;
};

TEST_F(DebrisTest, MaskAndGlassesFlyOnceAndShowTheFace) {
  MeshRenderer &mask = Wear("Mask"), &glasses = Wear("Glasses"), &mouth = Wear("Mouth"), &eyes = Wear("Eyes");
  // Switched off while the parts are added, so that their fields are set before the activation
  // that hides the mouth and the eyes.
  person->Owner().SetActive(false);
  auto& reveal = person->Owner().Add<RagdollMaskReveal>();
  reveal.mask = &mask;
  reveal.faceRenderers = {&mouth};
  auto& cool = person->Owner().Add<RagdollSunglassesReveal>();
  cool.sunglasses = &glasses;
  cool.hiddenUntilBound = {&eyes.Owner()};
  person->Owner().SetActive(true);
  EXPECT_TRUE(mask.IsEnabled() && glasses.IsEnabled());
  EXPECT_FALSE(mouth.IsEnabled() || eyes.Owner().IsActive());

  // Winding alone launches nothing; the mask waits for the cue.
  Wind(*person, 0.9f, 1.2f);
  EXPECT_EQ(Count("Mask"), 0);
  person->OnBindReactionCue();
  EXPECT_FALSE(mask.IsEnabled() || glasses.IsEnabled());
  EXPECT_TRUE(mouth.IsEnabled() && eyes.Owner().IsActive());
  // The event comes after the cue as a second trigger. The count must stay at 2, one piece each,
  // and not reach 4.
  person->BindReactionEvent(*person);
  EXPECT_EQ(Count("Mask") + Count("Glasses"), 2);
  Pass(3.1f);
  EXPECT_EQ(Count("Mask") + Count("Glasses"), 0);
}

TEST_F(DebrisTest, WhoWearsNothingHidesNothing) {
  MeshRenderer &mask = Wear("Mask"), &mouth = Wear("Mouth");
  person->Owner().SetActive(false);
  auto& reveal = person->Owner().Add<RagdollMaskReveal>();
  reveal.wearMask = false;
  reveal.mask = &mask;
  reveal.faceRenderers = {&mouth};
  person->Owner().SetActive(true);
  // With wearMask off the mask disappears on activation and the mouth is visible at once, so the
  // cue finds nothing to launch.
  EXPECT_FALSE(mask.IsEnabled());
  EXPECT_TRUE(mouth.IsEnabled());
  person->OnBindReactionCue();
  EXPECT_EQ(Count("Mask"), 0);
}

TEST_F(DebrisTest, WigsFlyWithTheBolaOrOnceItHasWound) {
  level->keepBindDebris = true;
  RagdollWigLaunch* wigs[2];
  for (int i = 0; i < 2; ++i) {
    RagdollBindable& owner = i == 0 ? *person : AddTarget({2, 0, 0});
    // Wear uses the person member, so it is moved on to the new owner. After the loop it is the
    // giant, for whom the later cue is meant.
    person = &owner;
    owner.Owner().SetParent(&level->Owner());
    owner.Owner().SetLocalScale(i == 0 ? 1.0f : 4.0f);
    wigs[i] = &owner.Owner().Add<RagdollWigLaunch>();
    wigs[i]->hair = &Wear("Wig");
    // Wig 0 flies when the bind starts, wig 1 waits for the cue. The next line zeroes the random
    // parts so that velocities can be compared with fixed numbers.
    wigs[i]->trigger = static_cast<RagdollWigLaunch::Trigger>(i);
    wigs[i]->popHorizSpeed = wigs[i]->randomTorqueImpulse = 0;
    owner.OnBindStarted({}, {0, -3, 9});
  }
  ASSERT_TRUE(wigs[0]->LaunchedDebris());
  EXPECT_FALSE(wigs[0]->hair->IsEnabled());
  // The bind came in with −3 downwards and 9 forwards; the wig goes up at 3.2 all the same and
  // takes 1.5 along the level direction.
  EXPECT_LT(Distance(wigs[0]->LaunchedDebris()->Get<Rigidbody>()->Velocity(), {0, 3.2f, 1.5f}), 1e-3f);
  EXPECT_NEAR(Length(wigs[0]->LaunchedDebris()->Get<Rigidbody>()->AngularVelocity()), 4 * Pi, 1e-3f)
      << "two turns a second";

  EXPECT_FALSE(wigs[1]->LaunchedDebris());
  person->OnBindReactionCue();
  // Four times the size gives twice the speed, 3.2 × √4 = 6.4, which lifts the wig four times as
  // high. The velocity given at the start of the bind has no part in a launch by the cue.
  EXPECT_LT(Distance(wigs[1]->LaunchedDebris()->Get<Rigidbody>()->Velocity(), {0, 6.4f, 0}), 1e-3f)
      << "a giant's flies higher";
  Pass(5);
  EXPECT_EQ(Count("Wig"), 2) << "this level keeps them";
  EXPECT_EQ(wigs[0]->LaunchedDebris()->Layer(), Layers::Named("Debris"));
}

TEST_F(DebrisTest, ARopeOverTheHeadKnocksOffHatsAndNothingElse) {
  const std::pair<std::string, std::string> cases[] = {
      {"Chef", "ChefHat_Debris"}, {"Robber", "Beanie_Debris"}, {"Punk", ""}, {"Hippie", ""}, {"Astronaut", ""}};
  for (const auto& [who, hat] : cases) {
    auto& wearer = *Instantiate(*Assets::Template("People/" + who), &level->Owner()).Get<RagdollBindable>();
    Pass(0.1f);
    for (int i = 0; i < 3; ++i) wearer.OnLoopOverHead();
    std::vector<Rigidbody*> bodies;
    FindAll(bodies);
    // Names are strung together, so a hat that flew at each of the three loops, or a second piece,
    // would make the text differ.
    std::string flying;
    for (const Rigidbody* body : bodies)
      if (const std::string& name = body->Owner().Name(); name.ends_with("_Debris")) flying += name;
    EXPECT_EQ(flying, hat) << who;
    // The old hat has to run out its lifetime before the next person is tried, or it would be
    // found again there.
    DestroyNow(&wearer.Owner());
    Pass(5);
  }
}

TEST_F(DebrisTest, ABakedMeshGoesWithTheDebris) {
  auto& hair = Wear<SkinnedMeshRenderer>("Hair");
  SceneObject* debris = RagdollDebrisLauncher::Launch(&person->Owner(), &hair, Zero, {.lifetime = 1});
  ASSERT_TRUE(debris);
  // Held weakly, to show that the baked mesh dies with its debris.
  const std::weak_ptr<Mesh> baked = debris->Get<MeshRenderer>()->mesh;
  EXPECT_NE(baked.lock(), hair.mesh);
  // The wearer's scale is baked into the mesh: a unit cube worn at 0.2 becomes 0.2 wide, and the
  // debris itself has scale 1.
  EXPECT_NEAR(baked.lock()->bounds.Size().x, 0.2f, 1e-3f);
  EXPECT_EQ(debris->Scale(), One);
  Pass(1.1f);
  EXPECT_TRUE(baked.expired());

  hair.mesh = nullptr;
  EXPECT_FALSE(RagdollDebrisLauncher::Launch(&person->Owner(), &hair, Zero, {}));
  EXPECT_FALSE(RagdollDebrisLauncher::Launch(&person->Owner(), nullptr, Zero, {}));
}

TEST_F(DebrisTest, WholeHeadsRollAwayWithoutHittingAnybody) {
  RagdollBindable& neighbour = AddTarget({1, 0, 0});
  neighbour.Owner().SetParent(&level->Owner());
  auto& crate = *new SceneObject("Crate");
  crate.SetPosition({0, 1.4f, 0});
  crate.Add<Rigidbody>();
  auto& wood = crate.Add<BoxCollider>();
  wood.SetSize(Vec3(0.3f));
  Pass(0.04f);
  SceneObject &head = Wear("Head1").Owner(), &hat = Wear("Hat").Owner();
  const std::vector<Ref<SceneObject>> nodes{&head, nullptr, &hat};
  SceneObject* ball = RagdollDebrisLauncher::LaunchDetached(&person->Owner(), nodes, 0.2f, {0, 5, 3},
                                                            {.popForwardSpeed = 2, .bolaHittable = true});
  ASSERT_TRUE(ball);
  EXPECT_EQ(ball->Parent(), &level->Owner()) << "it outlives its owner";
  EXPECT_EQ(head.Parent(), ball);
  EXPECT_EQ(hat.Parent(), ball);
  // The spin equals 2 / 0.2 = 10 radians a second about x, that of a ball rolling along +z at
  // popForwardSpeed without slipping.
  EXPECT_LT(Distance(ball->Get<Rigidbody>()->AngularVelocity(), {10, 0, 0}), 1e-3f);
  const Collider& own = *ball->Get<Collider>();
  for (const RagdollBindable* other : {person, &neighbour})
    EXPECT_TRUE(Physics::IsPairIgnored(own, *Part(*other, PartId::Torso).body->Owner().Get<Collider>()));
  EXPECT_TRUE(Physics::IsPairIgnored(own, wood));

  // Neither a size of 0 nor an empty list makes a ball; both give null.
  EXPECT_FALSE(RagdollDebrisLauncher::LaunchDetached(&person->Owner(), nodes, 0, Zero, {}));
  EXPECT_FALSE(RagdollDebrisLauncher::LaunchDetached(&person->Owner(), {}, 1, Zero, {}));
}

TEST_F(DebrisTest, LayersBySwitch) {
  struct Case {
    const char* requested;
    bool keep, hittable;
    const char* layer;
  };
  // A requested layer is returned as it is, even with hittable on. In the two rows that keep
  // debris, hittable decides between Default and Debris.
  for (const Case& one : {Case{"Debris", false, true, "Debris"},
                          {"", true, true, "Default"},
                          {"", true, false, "Debris"},
                          {"", false, false, ""}})
    EXPECT_EQ(RagdollDebrisLauncher::ResolveDebrisLayerName(one.requested, one.keep, one.hittable), one.layer);
}

// ---- Stars over the head -----------------------------------------------------------------------

struct StunRingTest : DebrisTest {
  StunRingTest() {
    config.downedForfeitStunFx = Assets::TemplateFromText(R"({ "name": "Stars", "scale": 2 })", "Stars");
    World::Frame(Step);
  }
  StunRing* Attach() { return StunRing::Attach(person, &config, &level->Owner()); }
  BolaConfig config;
};

TEST_F(StunRingTest, FollowsTheHeadAndGoesAtTheBind) {
  // A Ref turns false once its object is destroyed, which is how these tests see the ring go.
  const Ref<StunRing> ring = Attach();
  EXPECT_NEAR(ring->Owner().LocalScale().x, 0.9f, 1e-5f);
  person->controller->EnsureDynamicMode();
  person->controller->Relax();
  person->SuppressStandingSupport();
  const Rigidbody& head = *Part(*person, PartId::Head).body;
  Pass(1.5f, [&] {
    // The offset of −0.13 turns with the head, but the 0.3 goes along the world's Up, so the ring
    // stays above a head that lies on its side.
    EXPECT_LT(Distance(ring->Owner().Position(), head.Owner().PointToWorld({-0.13f, 0, 0}) + Up * 0.3f), 0.01f);
  });
  // Proves that he really fell; otherwise the checks above would have seen nothing but a standing
  // person.
  EXPECT_LT(head.Position().y, 0.6f);
  person->MarkBoundExternally();
  World::Frame(Step);
  EXPECT_FALSE(ring);
}

TEST_F(StunRingTest, GoesWithThePerson) {
  const Ref<StunRing> ring = Attach();
  DestroyNow(&person->Owner());
  Pass(0.04f);
  EXPECT_FALSE(ring);
  EXPECT_FALSE(StunRing::Attach(nullptr, &config, nullptr));
}

TEST_F(StunRingTest, FloatsOverWhoeverHasNoHead) {
  auto& object = *new SceneObject("Scarecrow");
  person = &object.Add<RagdollBindable>();
  // Without a controller there is no head to follow, so the ring takes the top of the hit cylinder
  // instead: its base plus the axis times the height.
  person->controller = nullptr;
  const StunRing* ring = Attach();
  const Sim::CylinderSurface body = person->GetHitSurface();
  EXPECT_LT(Distance(ring->Owner().Position(), body.basePoint + body.axis * body.height), 1e-4f);
}

}  // namespace
}  // namespace Doduva::Bola
