// People who wear the colours of what lies behind them: where they hide, and how a rope shows them.
#include "engine/picture/Renderer.h"
#include "game/elements/ice/IceRefraction.h"
#include "game/gimmicks/hiding/CamoBackgroundMath.h"
#include "game/gimmicks/hiding/CamoCityDirector.h"
#include "game/gimmicks/hiding/CamoConcealment.h"
#include "game/gimmicks/hiding/CamoRevealOnBind.h"
#include "game/gimmicks/hiding/CamoSlotMath.h"
#include "game/gimmicks/hiding/CamoSlotSelector.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/view/aiming/DrawDimFx.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

// ---- Where they hide -------------------------------------------------------------------------------------

std::vector<CamoSlot> Places() {
  // Five places that the tests share. 0 is the hero's, in front; 1 is right behind him; 2 and 3
  // are to the left and right; 4 is 3.5 m up. Each label is the place's index, so a layout can be
  // read from a string.
  std::vector<CamoSlot> places(5);
  const std::array<Vec3, 5> feet{Vec3(0, 0, -3), {0.2f, 0, -2}, {-1.5f, 0, -2}, {1.5f, 0, -2}, {0, 3.5f, -2}};
  for (std::size_t i = 0; i < feet.size(); ++i) {
    places[i].footPosition = feet[i];
    places[i].label = std::to_string(i);
  }
  places[0].kind = CamoSlotKind::Hero;
  // Works out from the positions which places go together, so these must be set first.
  CamoSlotMath::FillIn(places);
  return places;
}

TEST(CamoSlots, GoTogetherWhereNobodyHidesAnother) {
  std::vector<CamoSlot> places = Places();
  // Bit i stands for place i: 2, 3 and 4 go with the hero, while 1 doesn't, and no place counts
  // itself.
  EXPECT_EQ(places[0].compatibilityMask, 0b11100u) << "1 stands behind the hero";
  EXPECT_EQ(places[4].compatibilityMask, 0b01111u) << "on the roof there's room";

  RandomStream random(3);
  for (int i = 0; i < 20; ++i) {
    // As 0 must be in and rules out 1, four people can only get 0, 2, 3 and 4, whatever the random
    // numbers are.
    const auto chosen = CamoSlotSelector::TrySelect(places, 4, random);
    ASSERT_TRUE(chosen && chosen->size() == 4);
    EXPECT_EQ(chosen->front(), 0);
    EXPECT_EQ(std::count(chosen->begin(), chosen->end(), 1), 0);
  }
  EXPECT_FALSE(CamoSlotSelector::TrySelect(places, 5, random)) << "five can't";
  places[0].kind = CamoSlotKind::Street;
  EXPECT_FALSE(CamoSlotSelector::TrySelect(places, 1, random)) << "no hero";
}

TEST(CamoSlots, MeasureBodiesAndWalls) {
  using Math = CamoSlotMath;
  // Centre and half sizes: the wall reaches from -1 to 1 in x, from 0 to 2 in y and from -0.1 to
  // 0.1 in z.
  const Bounds wall{{0, 1, 0}, {1, 1, 0.1f}};
  EXPECT_TRUE(Math::SegmentIntersectsAabb({0, 1, -1}, {0, 1, 1}, wall));
  EXPECT_FALSE(Math::SegmentIntersectsAabb({0, 1, -1}, {0, 1, -0.5f}, wall)) << "it ends before";
  EXPECT_FALSE(Math::SegmentIntersectsAabb({1.2f, 0, 0}, {1.2f, 2, 0}, wall));
  // The same line at x 1.2 that missed the wall touches it with a radius of 0.3, which reaches to
  // 0.9.
  EXPECT_TRUE(Math::CapsuleIntersectsAabb({1.2f, 0, 0}, {1.2f, 2, 0}, 0.3f, wall));
  // What is behind the camera can't be projected and counts as filling the screen. The order is
  // least x, greatest x, least y, greatest y.
  EXPECT_EQ(Math::PointScreenRect({0, 0, -11}, 1), Vec4(-1, 1, -1, 1)) << "behind the camera";
  // The front face is nearer to the camera and looks larger than the back, so its corner at x 1
  // gives the wall's outermost edges.
  const Vec4 rect = Math::BoundsScreenRect(wall), near = Math::PointScreenRect({1, 2, -0.1f}, 0);
  EXPECT_FLOAT_EQ(rect.y, near.x);
  EXPECT_FLOAT_EQ(rect.x, -near.x);
}

struct Cities : testing::Test, NewWorld {
  // Builds a city from nothing, lets it run one frame and returns who stands where, such as "a0c3"
  // for a at place 0 and c at place 3.
  std::string Play(int seed, int people) {
    World::Reset();
    auto& city = *new SceneObject("City");
    // The director must find its table, seed and bodies complete when it wakes.
    city.SetActive(false);
    auto& table = city.Add<CamoSlotTable>();
    table.slots = Places();
    // With empty masks no two places go together, so the director has to work them out itself
    // before it chooses.
    for (CamoSlot& slot : table.slots) slot.compatibilityMask = 0;
    auto& director = city.Add<CamoCityDirector>();
    director.table = &table;
    director.fixedSeed = seed;
    for (int i = 0; i < people; ++i) {
      director.bodies.emplace_back(new SceneObject(std::string(1, static_cast<char>('a' + i)), &city));
      director.bodies.back()->SetActive(false);
    }
    city.SetActive(true);
    World::Frame(0.02f);
    std::string who;
    for (const SceneObject* body : city.Children())
      for (const CamoSlot& slot : table.slots)
        if (body->IsActive() && body->LocalPosition() == slot.footPosition) who += body->Name() + slot.label;
    // Two characters for each child that is left: someone without a place may not remain, not even
    // inactive.
    EXPECT_EQ(who.size(), city.Children().size() * 2) << "the others have gone";
    return who;
  }
};

TEST_F(Cities, HideTheSamePeopleForTheSameSeed) {
  std::set<std::string> layouts;
  for (int seed = 1; seed <= 8; ++seed) {
    const std::string layout = Play(seed, 5);
    EXPECT_EQ(Play(seed, 5), layout);
    // At least three of the five find a place, at two characters each.
    EXPECT_GE(layout.size(), 3 * 2u);
    layouts.insert(layout);
  }
  EXPECT_GT(layouts.size(), 4u);
  EXPECT_EQ(Play(1, 2).size(), 2 * 2u) << "no more than there are";
}

// ---- How a rope shows them -------------------------------------------------------------------------------

struct Hidden : Bola::BindStage {
  // The members are made in this order: the coat hangs below the person, who must exist before it.
  RagdollBindable& person = AddTarget();
  MeshRenderer& coat = (new SceneObject("Coat", &person.Owner()))->Add<MeshRenderer>();
  std::shared_ptr<Material> cloth = std::make_shared<Material>("Lit");
  Hidden() {
    coat.materials = {cloth};
    // The bit is set beforehand, so that a test can see it taken away while he hides and given
    // back later.
    coat.renderLayers |= DrawDimFx::BindableRenderingLayer;
    person.Owner().Add<CamoRevealOnBind>();
    person.Owner().Add<CamoConcealment>();
    Pass(0.1f);
  }
  // The fixture doesn't add the driver itself; it is there once the components above are.
  float Strength() const { return person.Owner().Get<CamoSurfaceDriver>()->CamoStrength(); }
  bool IsPainted() const { return coat.FirstMaterial()->shader == CamoSurfaceDriver::CamoShaderName; }
  bool Shines() const { return (coat.renderLayers & DrawDimFx::BindableRenderingLayer) != 0; }
};

TEST_F(Hidden, AppearUnderTheRope) {
  EXPECT_TRUE(IsPainted() && Bola::IceRefraction::Active());
  EXPECT_FALSE(Shines());
  person.OnBindStarted(Zero, Forward);
  person.OnBindProgress(0.5f);
  // Strength is what the rope has left over: 1 less the progress.
  EXPECT_NEAR(Strength(), 0.5f, 1e-3f);
  person.OnBindReactionCue();
  EXPECT_TRUE(Shines());
  Pass(0.1f);
  // By the progress alone the strength would go back up to 0.9.
  person.OnBindProgress(0.1f);
  EXPECT_LT(Strength(), 0.5f) << "what is off stays off";
  Pass(0.3f);
  EXPECT_EQ(Strength(), 0);
  // The very same material must return, not a copy that looks like it.
  EXPECT_EQ(coat.FirstMaterial(), cloth) << "his own again";
  EXPECT_FALSE(Bola::IceRefraction::Active());
}

TEST_F(Hidden, AppearWhenTheyAreThrown) {
  // No rope is involved here; being thrown is enough to end the disguise.
  GimmickRagdoll::Launch(&person, {0, 3, 2}, 0);
  Pass(0.4f);
  EXPECT_EQ(Strength(), 0);
}

// ---- What lies behind them -------------------------------------------------------------------------------

TEST(CamoBackground, IsTheNearestSurface) {
  using Math = CamoBackgroundMath;
  // Distances to the back plane and the ground go in, with 50 as the farthest that counts. -1
  // means that the ray doesn't meet the surface, and on a tie the back plane wins.
  const auto layer = [](float back, float ground) { return Math::SelectLayer(back, ground, 50).layer; };
  EXPECT_EQ(layer(3, 5), Math::Layer::BackPlane);
  EXPECT_EQ(layer(5, 5), Math::Layer::BackPlane);
  EXPECT_EQ(layer(6, 5), Math::Layer::Ground);
  EXPECT_EQ(layer(-1, 5), Math::Layer::Ground);
  EXPECT_EQ(layer(60, -1), Math::Layer::Sky);
  // The back plane is nearer, but the ray misses its rectangle, so the ground at 5 counts.
  EXPECT_EQ(Math::SelectLayerBounded(3, false, 5, 50).t, 5);
  EXPECT_EQ(Math::RayPlaneT(Zero, Forward, {0, 0, 4}, -Forward), 4);
  // A plane behind the start gives -1, and so does one that the ray runs along.
  EXPECT_EQ(Math::RayPlaneT(Zero, Forward, {0, 0, -4}, -Forward), -1);
  EXPECT_EQ(Math::RayPlaneT(Zero, Right, {0, 0, 4}, -Forward), -1);
  // A rectangle without any size sets no bounds; the next one ends at a height of 2.
  EXPECT_TRUE(Math::PointInBackRect({9, 9, 0}, {}));
  EXPECT_FALSE(Math::PointInBackRect({0, 3, 0}, {-1, 1, 0, 2}));
}

TEST(CamoBackground, HasColoursAndTextures) {
  using Math = CamoBackgroundMath;
  const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
  const std::array colors{red, blue};
  // (3 * 1 + 1 * 0) / 4 is 0.75.
  EXPECT_NEAR(Math::AreaWeightedAverage(colors, std::array{3.0f, 1.0f}, blue).r, 0.75f, 1e-5f);
  // Areas of zero or less have no weight, and with none left the fallback, blue, is returned.
  EXPECT_EQ(Math::AreaWeightedAverage(colors, std::array{-3.0f, 0.0f}, blue).b, 1);
  // It is measured from the given red: red itself adds 0 and blue 1 + 1, which over two equal
  // areas makes 1.
  EXPECT_NEAR(Math::AreaWeightedVariance(colors, std::array{1.0f, 1.0f}, red), 1, 1e-5f);
  // Nothing to measure gives a huge value, so it can't pass for an even surface.
  EXPECT_GE(Math::AreaWeightedVariance({}, {}, red), 1e6f);
  EXPECT_NEAR(Math::EvaluateSkyGradient(Forward, Up, red, blue, 1, 2).b, 1, 1e-5f);
  EXPECT_NEAR(Math::LambertLit(red, Up, {0, 1, 1}, Color::White, Color::Black, 1).r, std::sqrt(0.5f), 1e-5f);

  EXPECT_NEAR(Math::TriangleArea(Zero, Right * 2.0f, Up), 1, 1e-5f);
  // Even the limit of -1, which lets any direction through, doesn't let a flat triangle pass,
  // since it has no normal.
  EXPECT_FALSE(Math::TriangleFacesDirection(Zero, Right, Right * 2.0f, Up, -1)) << "it has no area";
  EXPECT_TRUE(Math::TriangleFacesDirection(Zero, Forward, Right, Up, 0.9f));
  EXPECT_NEAR(Math::BandOverlapFraction(0, 4, 3, 9), 0.25f, 1e-5f);
  EXPECT_EQ(Math::BandOverlapFraction(2, 2, 3, 9), 0);

  // The corners give u = (x - 1) / 2 and v = (z - 1) / 2; height plays no part. At x 2, z 3 that
  // is 0.5 and 1.
  const auto map = Math::SolvePlanarUvTransform({{1, 0, 1}, {3, 5, 1}, {1, 0, 5}}, {{0, 0}, {1, 0}, {0, 2}});
  ASSERT_TRUE(map);
  EXPECT_LT(Distance(map->At({2, 7, 3}), Vec2(0.5f, 1)), 1e-5f);
  // Scale and offset are worked in: 0.5 * 2 + 0.1 is 1.1, and 1 * 3 is 3.
  EXPECT_LT(Distance(Math::FoldScaleOffset(*map, {2, 3, 0.1f, 0}).At({2, 7, 3}), Vec2(1.1f, 3)), 1e-5f);
  EXPECT_FALSE(Math::SolvePlanarUvTransform({Zero, Right, Right * 2.0f}, {{0, 0}, {1, 0}, {2, 0}}));
  // 10 * 0.5 * 0.5 * 0.8 is 2, less 0.4 leaves 1.6. With 1 in place of 10 it would be 0.2 - 0.4,
  // and the result stops at 0.
  EXPECT_NEAR(Math::MaxSafeAbsX(10, 0.5f, 0.5f, 0.8f, 0.4f), 1.6f, 1e-5f);
  EXPECT_EQ(Math::MaxSafeAbsX(1, 0.5f, 0.5f, 0.8f, 0.4f), 0);
}

}  // namespace
}  // namespace Doduva
