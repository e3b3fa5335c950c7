// What ice does to people: they stop dead in a crystal that fits them, and fly off with it.
#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalMeshMath.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceImpactKnockSensor.h"
#include "game/elements/ice/IceRefraction.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/sound/Heard.h"

namespace Doduva::Bola {
namespace {

using Math = IceCrystalMeshMath;

// ---- The crystal's shape ---------------------------------------------------------------------------

TEST(IceCrystalMeshTest, IsClosedUnitHighAndFacesOutward) {
  Mesh mesh;
  const std::vector<float> profile(Math::ProfileRings, 0.6f);
  // Seed 0 is included so that it too yields a whole crystal. Each seed is built both without a
  // profile and with an even one of 0.6.
  for (const std::uint32_t seed : {101u, 202u, 303u, 404u, 0u})
    for (const std::span<const float> rings : {std::span<const float>(), std::span<const float>(profile)}) {
      Math::BuildCrystal(seed, rings, mesh);
      EXPECT_NEAR(mesh.bounds.Max().y, 1, 1e-5f);
      EXPECT_GE(mesh.bounds.Min().y, -Math::MaxSmallCrystalSink - 1e-5f);
      // The body takes 34 triangles without rings and 118 with them. What remains must be three,
      // four or five small crystals of 18 triangles each.
      const std::size_t small = mesh.triangles.size() / 3 - (rings.empty() ? 34 : 118);
      EXPECT_TRUE(small == 3 * 18 || small == 4 * 18 || small == 5 * 18);
      float volume = 0;  // a closed surface that faces outward holds some; any missing or turned face shows as a drift
      Vec3 area{};
      // Corners aren't shared between faces: every three positions in a row form one triangle, so
      // the index list isn't needed here.
      for (std::size_t i = 0; i < mesh.positions.size(); i += 3) {
        const Vec3 a = mesh.positions[i], b = mesh.positions[i + 1], c = mesh.positions[i + 2];
        volume += Dot(a, Cross(b, c)) / 6;
        area += Cross(b - a, c - a);
      }
      EXPECT_GT(volume, 0.2f);
      // The area vectors of a closed surface cancel out. A hole would leave the vector of the
      // missing face, and a turned face would leave twice its own.
      EXPECT_LT(Length(area), 1e-4f);
    }
}

TEST(IceCrystalMeshTest, RingsCoverTheBodyBetweenThem) {
  std::vector<float> bands(Math::ProfileBands);
  // The widths rise by 0.05 from band to band, so the value of a ring tells which band it was
  // taken from.
  for (std::size_t i = 0; i < bands.size(); ++i) bands[i] = 0.4f + 0.05f * static_cast<float>(i);
  const std::vector<float> rings = Math::ResampleProfileForRings(bands, 0.15f, Math::ProfileRings);
  // The highest band each ring has to cover. As the widths rise, that is also the widest: ring 0
  // takes band 1, 0.45, and the last three rings share band 11, 0.95.
  const std::array<std::size_t, 9> last{1, 3, 5, 6, 8, 10, 11, 11, 11};
  ASSERT_EQ(rings.size(), last.size());
  for (std::size_t i = 0; i < last.size(); ++i) EXPECT_FLOAT_EQ(rings[i], bands[last[i]]);
  EXPECT_TRUE(Math::ResampleProfileForRings({}, 0.15f, 9).empty());

  // Zero means that nothing was measured in the band. Band 2 lies right beside the 0.5 and yet
  // takes the 0.8 from further up, so a gap isn't simply filled from its nearest neighbour. The
  // bottom and top bands have a filled band on one side only and take that.
  std::array<float, 6> gaps{0, 0.5f, 0, 0, 0.8f, 0};
  Math::FillEmptyBands(gaps);
  EXPECT_EQ(gaps, (std::array<float, 6>{0.5f, 0.5f, 0.8f, 0.8f, 0.8f, 0.8f}));
}

TEST(IceCrystalMeshTest, HoldsTheWholeBody) {
  std::vector<Vec3> skin;
  // An oval column around x = 3, 0.3 m by 0.15 m in half-widths, rising from y = 1 to 2.8. The
  // angle advances by a radian per point, which spreads the points all around it.
  for (int i = 0; i < 400; ++i) {
    const float angle = static_cast<float>(i), height = static_cast<float>(i) / 400 * 1.8f;
    skin.push_back({3 + 0.3f * std::cos(angle), 1 + height, 0.15f * std::sin(angle)});
  }
  for (const Vec3 up : {Up, Normalize(Vec3(0.4f, 1, 0))}) {
    const CrystalFit fit = Math::FitOverSilhouette(skin, up);
    for (const Vec3 point : skin) {
      // Splits the way from the base to the point into a part along the axis, which must lie
      // within the height, and the rest, which must lie within the radius. The fit's own axis is
      // used, because it has to hold for a tilted up as well.
      const float along = Dot(point - fit.basePoint, fit.AxisUp());
      EXPECT_LE(Distance(point, fit.basePoint + fit.AxisUp() * along), fit.radius + 1e-3f);
      EXPECT_TRUE(along > -1e-3f && along < fit.height + 1e-3f);
    }
  }
  const CrystalFit upright = Math::FitOverSilhouette(skin, Up);
  EXPECT_NEAR(upright.radius, 0.3f, 0.01f);
  EXPECT_NEAR(Distance(upright.basePoint, {3, 1, 0}), 0, 0.02f);

  // Swapping x and y leaves a body 1.8 m long and 0.6 m high. Stretching it fourfold below makes
  // it 2.4 m high over the same length, which calls for a tall crystal.
  for (Vec3& point : skin) point = {point.y, point.x - 3, point.z};  // lies down
  const CrystalFit lying = Math::FitOverSilhouette(skin, Up);
  EXPECT_LT(lying.height, lying.radius) << "a dome";
  for (Vec3& point : skin) point.y *= 4;  // sits
  const CrystalFit sitting = Math::FitOverSilhouette(skin, Up);
  EXPECT_GE(sitting.height, 2.2f * sitting.radius);
  // Presses the sitting body down by 5% a step. The crystal may lose less than 15% of its height
  // in a step, so there is no sudden jump between tall and flat. At first the height may stay at
  // the sitting value; once it is below that and stops falling, the loop ends.
  for (float last = sitting.height; last > lying.height + 0.01f;) {  // never a wall over one who lies a little higher
    for (Vec3& point : skin) point.y *= 0.95f;
    const float height = Math::FitOverSilhouette(skin, Up).height;
    EXPECT_GT(height, last * 0.85f);
    if (height >= last && height < sitting.height) break;
    last = height;
  }
}

TEST(IceCrystalMeshTest, LeansAwayFromTheMiddleOfABundle) {
  // A largest lean of zero degrees keeps the crystal upright, however far out it stands.
  EXPECT_EQ(Math::RadialUpAxis({1, 0, 0}, Zero, 0, 0.35f), Up);
  // Straight above the middle there is no sideways direction to lean in, so the result must be
  // plain up.
  EXPECT_EQ(Math::RadialUpAxis({0, 5, 0}, Zero, 26, 0.35f), Up);
  // The lean grows with the distance from the middle: 0.175 is half of 0.35 and gives half of 26
  // degrees. From 0.35 on it stays at 26, as the point 2 m away shows.
  EXPECT_NEAR(Angle(Math::RadialUpAxis({0.175f, 0, 0}, Zero, 26, 0.35f), Up), 13, 0.01f);
  const Vec3 far = Math::RadialUpAxis({0, 0, -2}, Zero, 26, 0.35f);
  EXPECT_NEAR(Angle(far, Up), 26, 0.01f);
  EXPECT_LT(far.z, 0);
}

// ---- Freezing --------------------------------------------------------------------------------------

struct Ices : BindStage {
  // Shared by all strikes of a test, so a test that wants other ice changes it before the first
  // strike.
  std::shared_ptr<BolaElementDefinition> ice = std::make_shared<BolaElementDefinition>();
  Ices() {
    ice->kind = BolaElementKind::Ice;
    ice->ice.iceFreezeEnabled = ice->ice.iceKnockbackEnabled = true;
    ice->ice.iceFreezeSe = MakeClip("Ice");
    auto* crystal = new SceneObject("Crystal");
    crystal->Add<MeshRenderer>();
    ice->ice.iceCrystalPrefab = crystal;
  }
  // Delivers the ice only. While the rope is still winding, the reaction keeps it and the person
  // doesn't freeze yet. The shot number tells one throw from another.
  RagdollIceFreezeReaction& Strike(RagdollBindable& person, int shot) {
    auto& reaction = *ElementReactionApplier::AttachIce(&person, true, shot, std::nullopt);
    reaction.OnElementBindReaction(ice, Zero);
    return reaction;
  }
  // The order matters: the ice has to arrive while the rope winds, because it is the end of the
  // bind that sets off the freezing.
  RagdollIceFreezeReaction& Freeze(RagdollBindable& person) {
    Wind(person, 0.7f, 1.1f);
    auto& reaction = Strike(person, 1);
    EndBind(person, 0.7f);
    return reaction;
  }
};

TEST_F(Ices, StopDeadAndStaySo) {
  RagdollBindable& person = AddTarget();
  Wind(person, 0.7f, 1.1f);
  auto& reaction = Strike(person, 1);
  EXPECT_FALSE(reaction.IsFrozen()) << "waits for the bind";
  EndBind(person, 0.7f);
  ASSERT_TRUE(reaction.IsFrozen());
  EXPECT_FALSE(person.AcceptsWrap());
  std::vector<Rigidbody*> bodies;
  reaction.CollectFrozenBodies(bodies);
  EXPECT_EQ(bodies.size(), 13u);
  std::vector<Vec3> places;
  for (const Rigidbody* body : bodies) places.push_back(body->Position());
  IceCrystalPresenter* crystal = IceCrystalPresenter::TryGetForOwner(&person.Owner());
  ASSERT_TRUE(crystal);
  // The crystal object is there at once, but its physics body comes only when it has grown. Tests
  // that need the body or the knockback therefore wait first.
  EXPECT_FALSE(crystal->Body()) << "still grows";

  Pass(1);
  for (std::size_t i = 0; i < bodies.size(); ++i) EXPECT_LT(Distance(bodies[i]->Position(), places[i]), 1e-4f);
  EXPECT_TRUE(crystal->Body() && crystal->Body()->IsKinematic());
  // A second throw at someone already frozen must neither replace the crystal nor play the sound
  // again.
  Strike(person, 2);
  EXPECT_EQ(IceCrystalPresenter::TryGetForOwner(&person.Owner()), crystal);
  EXPECT_EQ(Heard().size(), 1u) << "one crystal, one sound";

  EXPECT_TRUE(IceRefraction::Active());
  // Destruction isn't immediate, hence the short wait before the refraction is checked.
  Destroy(&person.Owner());
  Pass(0.1f);
  EXPECT_FALSE(IceRefraction::Active()) << "the ice goes with them";
}

TEST_F(Ices, PushOthersOutWhereThereIsRoom) {
  // The other one stands 0.15 m away, right where the crystal will grow.
  RagdollBindable &person = AddTarget(), &other = AddTarget({0, 0, 0.15f});
  // Walls to the left, to the right and at +z have their inner faces 0.5 m from the middle. Only
  // the way toward −z is open, so pushing has to find it.
  for (const Vec3 place : {Vec3(-0.8f, 0, 0), Vec3(0.8f, 0, 0), Vec3(0, 0, 0.8f)}) {
    auto& wall = *new SceneObject("Wall");
    wall.SetPosition(place);
    wall.Add<BoxCollider>().SetSize(place.x != 0 ? Vec3(0.6f, 8, 3) : Vec3(3, 8, 0.6f));
  }
  Freeze(person);
  Pass(3);
  const Collider* crystal = IceCrystalPresenter::TryGetForOwner(&person.Owner())->BodyCollider();
  const Vec3 hips = other.ClusterAnchorBody()->Position();
  // ClosestPoint returns the point itself when it lies inside the collider, so any distance above
  // zero means that the hips are out.
  EXPECT_GT(Distance(crystal->ClosestPoint(hips), hips), 0);
}

TEST_F(Ices, KeepNobodyInsideWhileTheySlideOrWhoIsBoundWithoutRope) {
  for (const bool slides : {true, false}) {
    const float x = slides ? 0 : 20;
    RagdollBindable &person = AddTarget({x, 0, 0}), &other = AddTarget({x, 0, 0.15f});
    Freeze(person);
    // Bound without a rope, the other one still has to be freed from the crystal.
    if (!slides) other.MarkBoundExternally();
    const IceCrystalPresenter& crystal = *IceCrystalPresenter::TryGetForOwner(&person.Owner());
    float inside = 0, longest = 0;  // s
    Pass(3, [&] {
      if (!crystal.BodyCollider()) return;
      // Thrown anew each frame at the other's own ground speed plus 1.5 m/s to the right, so the
      // crystal keeps sliding after whoever it pushes out.
      if (slides) crystal.Knockback()->Throw(Flat(other.ClusterAnchorBody()->Velocity()) + Right * 1.5f, Zero);
      const Vec3 hips = other.ClusterAnchorBody()->Position();
      // Counts the time inside without a break and starts again from zero once the hips are out.
      // Brief contact is allowed, a full second of it isn't.
      inside = SamePoint(crystal.BodyCollider()->ClosestPoint(hips), hips) ? inside + Time::Delta() : 0;
      longest = std::max(longest, inside);
    });
    EXPECT_LT(longest, 1) << (slides ? "slides" : "bound");
  }
}

TEST_F(Ices, HoldNobodyByHisHead) {
  RagdollBindable& person = AddTarget();
  CrystalFit fit;
  // Starts at 1.35 m, so it encloses the head and leaves the rest of the body below. It belongs to
  // another object, so the person counts as a bystander and not as its frozen owner.
  fit.basePoint = {0, 1.35f, 0};
  fit.height = 1, fit.radius = 0.4f;
  const auto& crystal = *IceCrystalPresenter::Spawn(ice, fit, new SceneObject("Lamp"));
  const auto isInside = [&] {
    const Vec3 head = Part(person, PartId::Head).body->Position();
    return SamePoint(crystal.BodyCollider()->ClosestPoint(head), head);
  };
  Pass(0.3f);
  // Makes sure that the head really was caught; without this the last check could pass on a
  // crystal that never touched it.
  EXPECT_TRUE(isInside());
  Pass(2);
  EXPECT_FALSE(isInside());
}

TEST_F(Ices, PutOutWhoeverBurns) {
  RagdollBindable& person = AddTarget();
  auto fire = std::make_shared<BolaElementDefinition>();
  fire->kind = BolaElementKind::Fire;
  // Far longer than the test runs, so the fire can't end by itself and only the ice can have put
  // it out.
  fire->burn.burnDuration = 9;
  Wind(person, 0.7f, 1.1f);
  ElementReactionApplier::AttachBurn(&person, true, 1)->OnElementBindReaction(fire, Zero);
  ASSERT_TRUE(person.Owner().Get<RagdollBurnReaction>()->IsBurning());
  Strike(person, 2);
  EndBind(person, 0.7f);
  const auto* burn = person.Owner().Get<RagdollBurnReaction>();
  // The burn reaction may be gone or merely stopped; both count as put out.
  EXPECT_FALSE(burn && burn->IsBurning());
}

TEST_F(Ices, OnlyIceThatFreezesDoes) {
  RagdollBindable& person = AddTarget();
  ice->ice.iceFreezeEnabled = false;
  EXPECT_FALSE(Freeze(person).IsFrozen());
  EXPECT_TRUE(person.AcceptsWrap());
}

TEST_F(Ices, WhoeverIsEatenTakesTheIceAlong) {
  RagdollBindable& person = AddTarget();
  // Whoever eats the person takes the crystal over first and then starts its devouring. After that
  // it has no body and can't be found through its former owner.
  IceCrystalPresenter* crystal = Freeze(person).TakeCrystalForDevour();
  ASSERT_TRUE(crystal);
  crystal->BeginDevour();
  Pass(1);
  EXPECT_FALSE(crystal->Body());
  EXPECT_FALSE(IceCrystalPresenter::TryGetForOwner(&person.Owner()));
}

// ---- Knocked away ----------------------------------------------------------------------------------

TEST_F(Ices, FlyOffWithTheirCrystal) {
  RagdollBindable& person = AddTarget();
  auto& reaction = Freeze(person);
  Pass(0.5f);
  IceCrystalPresenter& crystal = *IceCrystalPresenter::TryGetForOwner(&person.Owner());
  std::vector<Rigidbody*> bodies;
  reaction.CollectFrozenBodies(bodies);
  // The place of a body as seen from the crystal. It stays the same while both move and turn as
  // one piece, however far they fly.
  const auto placeInside = [&](const Rigidbody* body) {
    return Inverse(crystal.Owner().Rotation()) * (body->Owner().Position() - crystal.Owner().Position());
  };
  std::vector<Vec3> inside;
  for (const Rigidbody* body : bodies) inside.push_back(placeInside(body));

  crystal.Knockback()->OnBolaObstacleHit(crystal.Body()->WorldCenterOfMass(), -Forward);
  EXPECT_TRUE(crystal.Knockback()->Launched());
  float worst = 0;
  // Checked in every frame, so a body that lags for a moment and catches up again would still be
  // noticed.
  Pass(0.4f, [&] {
    for (std::size_t i = 0; i < bodies.size(); ++i)
      worst = std::max(worst, Distance(placeInside(bodies[i]), inside[i]));
  });
  EXPECT_LT(worst, 0.01f);
  // More than 3 m in 0.4 s, so on average faster than 7.5 m/s.
  EXPECT_LT(crystal.Owner().Position().z, -3);
  EXPECT_FALSE(crystal.Knockback()->CanLaunch()) << "once";
  // The layer changes some time after the launch: not yet after 0.4 s, but by 1.6 s.
  EXPECT_NE(crystal.Owner().Layer(), Layers::Named("Debris"));
  Pass(1.2f);
  EXPECT_EQ(crystal.Owner().Layer(), Layers::Named("Debris")) << "bolas reach whoever stands in it or behind";
}

TEST_F(Ices, LetBolasPassWhereTheWaterFreezes) {
  // Both rounds use the same place and differ only in whether the water can freeze. With it, the
  // crystal is on the layer before any launch and can still be knocked away.
  for (const bool freezes : {false, true}) {
    SceneObject& pool = *new SceneObject("Pool");
    pool.Add<WaterBody>();
    if (freezes) pool.Add<FreezableWater>();
    RagdollBindable& person = AddTarget();
    Freeze(person);
    Pass(0.7f);
    IceCrystalPresenter& crystal = *IceCrystalPresenter::TryGetForOwner(&person.Owner());
    EXPECT_EQ(crystal.Owner().Layer() == Layers::Named("Debris"), freezes);
    EXPECT_TRUE(crystal.Knockback()->CanLaunch());
    // Both rounds happen at the same spot, so crystal, person and pool have to be gone at once,
    // before the next round builds its own.
    DestroyNow(&crystal.Owner());
    DestroyNow(&person.Owner());
    DestroyNow(&pool);
  }
}

TEST_F(Ices, TurnWithAFloorOnWhichTheyHaveComeToRest) {
  SceneObject& disc = *new SceneObject("Disc");
  disc.SetPosition({1, 0, 0});
  disc.Add<MovingFloorCarrier>();
  RagdollBindable& person = AddTarget();
  Freeze(person);
  Pass(0.5f);
  IceCrystalPresenter& crystal = *IceCrystalPresenter::TryGetForOwner(&person.Owner());
  // A gentle toss sets the crystal loose. Four seconds are then enough for it to land on the disc
  // and come to rest, which it must do before the disc carries it.
  crystal.Knockback()->Throw(Up, Zero);
  Pass(4);
  const Vec3 rest = crystal.Owner().Position();
  disc.SetRotation(Euler(0, 180, 0));
  Pass(Step);
  // Half a turn about the disc's centre at x = 1 takes x to 2 − x, so a crystal resting at 0.1
  // ends at 1.9. The person's hips needn't be at the crystal's origin, hence the wider tolerance
  // in the next check.
  EXPECT_NEAR(crystal.Owner().Position().x, 2 - rest.x, 0.05f);
  EXPECT_NEAR(person.ClusterAnchorBody()->Owner().Position().x, 2 - rest.x, 0.5f);
  // At 4 m/s under ordinary gravity it has risen by 1.2 − 0.44 = 0.76 m after 0.3 s. If the disc
  // still held it, it would stay down.
  crystal.Knockback()->Throw(Up * 4.0f, Zero);
  Pass(0.3f);
  EXPECT_GT(crystal.Owner().Position().y, rest.y + 0.5f) << "the next blast takes it off";
}

TEST_F(Ices, GrowIntoLooseOnesWithoutPushingThemAway) {
  RagdollBindable& first = AddTarget();
  Freeze(first);
  Pass(0.5f);
  IceCrystalPresenter& loose = *IceCrystalPresenter::TryGetForOwner(&first.Owner());
  loose.Knockback()->Drop();
  Pass(0.5f);
  const Vec3 place = loose.Owner().Position();
  // The new crystal grows 0.3 m from the loose one, so the two overlap. Solid contact would shove
  // the loose one aside.
  Freeze(AddTarget({0.3f, 0, 0}));
  Pass(1);
  EXPECT_LT(Distance(loose.Owner().Position(), place), 0.05f);
}

TEST_F(Ices, ABundleFliesInOnePieceWhenAllOfItIsFrozen) {
  for (const bool isWhole : {true, false}) {
    const float z = isWhole ? 0 : 20;
    const std::array<RagdollBindable*, 3> people{&AddTarget({-0.6f, 0, z}), &AddTarget({0, 0, z}),
                                                 &AddTarget({0.6f, 0, z})};
    auto& bundle =
        BindCluster::Create({.config = std::make_shared<BolaConfig>(), .members = {people[0], people[1], people[2]}});
    // Being listed as a member isn't enough; the registry must also lead from each person to the
    // bundle.
    for (RagdollBindable* person : people) BindClusterRegistry::RegisterBoundMember(person, &bundle);
    // He is bound in both rounds, so he freezes along with the first one and there are always two
    // crystals to compare. Only the third person decides whether the bundle is whole.
    Bind(*people[1], 0.7f, 1.1f);
    if (isWhole) Bind(*people[2], 0.7f, 1.1f);  // else the rope has still to reach him
    Freeze(*people[0]);                         // and with him whoever is tied to him
    Pass(0.5f);
    const auto crystal = [&](int i) {
      return IceCrystalPresenter::TryGetForOwner(&people[static_cast<std::size_t>(i)]->Owner());
    };
    const float apart = Distance(crystal(0)->Owner().Position(), crystal(1)->Owner().Position());
    // Only the first crystal is hit. Whether the second flies too depends on the bundle alone.
    crystal(0)->Knockback()->OnBolaObstacleHit(crystal(0)->Body()->WorldCenterOfMass(), -Forward);
    Pass(0.3f);
    EXPECT_EQ(crystal(1)->Knockback()->Launched(), isWhole);
    EXPECT_EQ(bundle.Members().size(), isWhole ? 3u : 2u) << "who flies off alone leaves it";
    // In one piece they keep their distance to within 5 cm. Otherwise the first must have gained
    // more than a metre in 0.3 s.
    const float now = Distance(crystal(0)->Owner().Position(), crystal(1)->Owner().Position());
    if (isWhole)
      EXPECT_NEAR(now, apart, 0.05f);
    else
      EXPECT_GT(now, apart + 1);
  }
}

TEST_F(Ices, ABundleThatStillFreezesLosesNobody) {
  const std::array<RagdollBindable*, 2> people{&AddTarget({-0.3f, 0, 0}), &AddTarget({0.3f, 0, 0})};
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .members = {people[0], people[1]}});
  for (RagdollBindable* person : people) BindClusterRegistry::RegisterBoundMember(person, &bundle);
  people[1]->SetClusterScreamOrder(1);
  Bind(*people[1], 0.7f, 1.1f);
  Freeze(*people[0]);
  Pass(0.3f);
  const auto crystal = [&](std::size_t i) { return IceCrystalPresenter::TryGetForOwner(&people[i]->Owner()); };
  ASSERT_TRUE(crystal(0)->Knockback());
  // The test needs this gap in time: the first crystal can be knocked already, while the second
  // isn't there yet or has no knockback.
  ASSERT_FALSE(crystal(1) && crystal(1)->Knockback());
  crystal(0)->Knockback()->OnBolaObstacleHit(crystal(0)->Body()->WorldCenterOfMass(), -Forward);
  // A hit on a bundle that is still freezing is held back, not lost. Once the second crystal is
  // ready both fly off, and after 0.8 s both are more than a metre away.
  EXPECT_FALSE(crystal(0)->Knockback()->Launched());
  Pass(0.8f);
  for (const std::size_t i : {0, 1}) EXPECT_LT(crystal(i)->Owner().Position().z, -1) << i;
  EXPECT_EQ(bundle.Members().size(), 2u);
}

TEST_F(Ices, HeavyThingsKnockFromTheSideAlone) {
  auto& cart = *new SceneObject("Cart");
  auto& body = cart.Add<Rigidbody>();
  body.SetMass(2);
  EXPECT_TRUE(IceImpactKnockSensor::IsImpactor(&body, nullptr, 1));
  // The second argument is the frozen one's own object. The same body that counted a line earlier
  // is left out when it belongs to it.
  EXPECT_FALSE(IceImpactKnockSensor::IsImpactor(&body, &cart, 1)) << "part of whoever is frozen";
  body.SetMass(0.2f);
  EXPECT_FALSE(IceImpactKnockSensor::IsImpactor(&body, nullptr, 1)) << "sunglasses";
  EXPECT_TRUE(IceImpactKnockSensor::IsStrongEnough({1.5f, 0, 0}, 1.2f));
  // Only the sideways part counts: 1.5 is above the limit of 1.2, while a straight fall at 6 has
  // no sideways part at all.
  EXPECT_FALSE(IceImpactKnockSensor::IsStrongEnough({0, -6, 0}, 1.2f));
}

}  // namespace
}  // namespace Doduva::Bola
