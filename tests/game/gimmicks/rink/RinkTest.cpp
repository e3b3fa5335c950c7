// A rink: people slip, fire melts holes that swallow them, and the ice grows back.
#include "engine/physics/Collider.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/rink/IceMeltHole.h"
#include "game/gimmicks/rink/RinkFloor.h"
#include "game/gimmicks/rink/RinkIceLook.h"
#include "game/gimmicks/rink/RinkIceMath.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using ActiveRagdoll::RagdollWalker;
using Bola::BolaElementKind;
using Bola::RagdollBindable;

// Checks an ice rink whose parts work on the same tiles and people: the floor makes skaters fall,
// fire sinks tiles into holes that drop people into the water and later close, and a look swaps
// the tiles' material. Rinks builds the rink from its template 3 m up, sets the water 0.3 m below
// the ice and puts rink and skaters under one level. Tests call Melt, let time pass and read the
// outcome from tiles, counters and body heights. The optics of the ice are checked apart, without
// a scene.
struct Rinks : Bola::BindStage {
  static constexpr float Top = 3;  // m above the stage's floor
  SceneObject& level = *new SceneObject("Level");
  SceneObject* rink = nullptr;
  Bola::BolaElementDefinition fire;

  Rinks() {
    fire.kind = BolaElementKind::Fire;
    rink = &Instantiate(*Assets::Template("Props/IceRink"), Vec3(0, Top, 0), Quat(), &level);
    Holes().water->SetSurfaceY(Top - 0.3f);
  }
  RinkFloor& Floor() { return *rink->Get<RinkFloor>(); }
  IceMeltHole& Holes() { return *rink->Get<IceMeltHole>(); }
  const std::vector<SceneObject*>& Tiles() { return rink->Child("Tiles")->Children(); }
  // The one next to a place on the ice.
  SceneObject& TileAt(float x, float z) {
    // Flat leaves height out, so a tile that has sunk is still found by its place. There must be
    // at least one tile, as the result is dereferenced.
    return **std::min_element(Tiles().begin(), Tiles().end(), [&](const SceneObject* a, const SceneObject* b) {
      const Vec3 at{x, 0, z};
      return Distance(Flat(a->Position()), at) < Distance(Flat(b->Position()), at);
    });
  }
  int Missing() {
    // A melted tile is switched off and not destroyed, so the inactive ones give the size of the
    // holes.
    return static_cast<int>(
        std::count_if(Tiles().begin(), Tiles().end(), [](auto* tile) { return !tile->IsActive(); }));
  }
  RagdollBindable& AddSkater(float x, float above = 0) {
    RagdollBindable& person = AddTarget({x, Top + above, 0});
    person.Owner().SetParent(&level);
    person.Owner().Add<RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    return person;
  }
};

TEST_F(Rinks, WhoeverStandsOnItFallsNowAndThen) {
  AddSkater(0);
  Pass(0.95f);
  EXPECT_EQ(Floor().ArmedCount(), 1);
  EXPECT_EQ(Floor().TrippedCount(), 0);
  Pass(2.2f);
  EXPECT_EQ(Floor().TrippedCount(), 1);
  // The first fall came after 0.95 s. With at least 1.8 + 2 = 3.8 s between falls, a third can't
  // come before 8.55 s, so at 6.75 s there are two at most.
  Pass(3.6f);
  EXPECT_LE(Floor().TrippedCount(), 2) << "1.8 s down and at least 2 s on their feet";
  Pass(2.4f);
  EXPECT_GE(Floor().TrippedCount(), 2);
}

TEST_F(Rinks, OnlyFeetOnTheIceSlip) {
  const Bounds box = Floor().WorldBounds();
  const struct {
    Vec3 foot;
    bool onRink;
  } cases[] = {
      {{3.5f, Top + 0.3f, -5}, true}, {{0, Top - 0.3f, 0}, true}, {{0, Top + 0.4f, 0}, false}, {{3.6f, Top, 0}, false}};
  // A foot may be up to 0.35 m above or below the ice, so 0.3 passes and 0.4 doesn't. Sideways the
  // edge lies between 3.5 and 3.6 m.
  for (const auto& one : cases) EXPECT_EQ(RinkFloor::IsFootOnRink(box, 0.35f, one.foot), one.onRink) << one.foot.y;

  // Limits given the wrong way round are put in order: 1 + 0.25 * (3 - 1) = 1.5. A share of 7
  // counts as 1 and gives the upper limit, and a delay below 0 becomes 0.
  EXPECT_FLOAT_EQ(RinkFloor::NextTripDelay(3, 1, 0.25f), 1.5f);
  EXPECT_FLOAT_EQ(RinkFloor::NextTripDelay(1, 3, 7), 3);
  EXPECT_FLOAT_EQ(RinkFloor::NextTripDelay(-1, -0.5f, 1), 0);

  RagdollBindable& skater = AddSkater(0);
  Pass(0.3f);
  Bind(skater, Top + 0.3f, Top + 0.8f);
  Pass(0.2f);
  EXPECT_EQ(Floor().ArmedCount(), 0) << "bound";
}

TEST_F(Rinks, WhoIsBoundComesUpInTheHoleAndShivers) {
  RagdollBindable& skater = AddSkater(0);
  Pass(0.3f);
  Bind(skater, Top + 0.3f, Top + 0.8f);
  Holes().Melt({0, Top, 0}, &fire);
  // Followed through 4 s in steps of 0.1 s, because he goes under and comes up again; a look at
  // the end alone would miss the dive.
  float deepest = Top;
  for (int i = 0; i < 40; ++i) {
    Pass(0.1f);
    deepest = std::min(deepest, skater.GetHitSurface().basePoint.y);
  }
  const float surface = Holes().water->SurfaceY(), head = HeightOf(skater, Bola::PartId::Head);
  EXPECT_LT(deepest, surface - 0.3f) << "went in";
  EXPECT_GT(head, surface);
  EXPECT_LT(head, surface + 1) << "swims, and stands on nothing";
  EXPECT_TRUE(skater.ZapConvulsionActive());

  Pass(8);
  EXPECT_GT(Missing(), 0) << "the ice doesn't close over anybody's head";
  // The hole is no longer counted, though tiles above him are still away. That leftover gap must
  // not act as a hole, so the newcomer at the same place isn't dropped and the count stays at 1.
  EXPECT_EQ(Holes().HoleCount(), 0);
  AddSkater(0);
  Pass(1);
  EXPECT_EQ(Holes().DroppedCount(), 1) << "who comes by later walks on";
}

TEST_F(Rinks, AHoleOpensUnderFireAndGrowsBack) {
  Bola::BolaElementDefinition ice;
  ice.kind = BolaElementKind::Ice;
  EXPECT_EQ(Holes().Melt({0, Top, 0}, &ice), 0);
  EXPECT_EQ(Holes().Melt({0, Top + 1.6f, 0}, &fire), 0) << "too high above it";

  Pass(0.1f);
  const int first = Holes().Melt({0, Top + 0.8f, 0}, &fire);
  EXPECT_GT(first, 15);
  // A melt straight after another is refused, while the one 0.32 s later is taken.
  EXPECT_EQ(Holes().Melt({2, Top, 0}, &fire), 0) << "right after the first";
  Pass(0.32f);
  // Tiles sink before they are switched off: 0.32 s after the melt this one is 0.1 to 0.2 m down
  // and still there.
  const float sunk = Top - TileAt(0, 0).Position().y;
  EXPECT_GT(sunk, 0.1f);
  EXPECT_LT(sunk, 0.2f);
  // Melt returns the tiles it newly opens and leaves out those already sinking, so first + second
  // is the exact number missing later on.
  const int second = Holes().Melt({1, Top, 0}, &fire);
  EXPECT_GT(second, 0);
  EXPECT_LT(second, first) << "they overlap";
  Pass(0.8f);
  EXPECT_EQ(Missing(), first + second);

  Pass(6.95f);  // the first closes, and its part under the second stays open
  // 8.07 s after the first melt but 7.75 s after the second: each hole closes by its own clock,
  // and 1.2 s later the second has closed too.
  EXPECT_EQ(Holes().HoleCount(), 1);
  EXPECT_TRUE(TileAt(-1, 0).IsActive());
  EXPECT_FALSE(TileAt(0.9f, 0).IsActive());
  Pass(1.2f);
  EXPECT_EQ(Missing(), 0);
  // Height and scale must come back exactly, or repeated melting would leave the ice uneven.
  EXPECT_NEAR(TileAt(0, 0).Position().y, Top, 1e-4f);
  EXPECT_NEAR(TileAt(0, 0).LocalScale().x, 0.3f, 1e-4f);
  EXPECT_EQ(Holes().RefrozenCount(), 2);
}

TEST_F(Rinks, AHoleSwallowsWhoeverStandsThere) {
  // One at the centre, one bound 0.9 m from it, and one at 2.5 m, beyond the hole's edge.
  RagdollBindable &near = AddSkater(0), &far = AddSkater(2.5f), &bound = AddSkater(0.9f);
  Pass(0.1f);
  Bind(bound, Top + 0.3f, Top + 0.8f);
  Holes().Melt({0, Top, 0}, &fire);
  Pass(2);
  EXPECT_EQ(Holes().DroppedCount(), 2);
  EXPECT_EQ(Holes().SplashCount(), 2);
  EXPECT_LT(HeightOf(near, Bola::PartId::Hips), Top - 0.5f);
  EXPECT_LT(HeightOf(bound, Bola::PartId::Hips), Top - 0.5f);
  EXPECT_GT(HeightOf(far, Bola::PartId::Hips), Top);
  Pass(9);
  EXPECT_LT(HeightOf(near, Bola::PartId::Hips), Top - 0.5f) << "nobody climbs out through the ice";
  // 11 s after the melt, the two under the ice haven't been counted a second time.
  EXPECT_EQ(Holes().DroppedCount(), 2);
}

TEST_F(Rinks, TilesWearTheIceWhileItsLookIsOn) {
  auto& look = *rink->Child("Tiles")->Get<RinkIceLook>();
  const auto* renderer = Tiles().front()->Get<Renderer>();
  EXPECT_EQ(look.SwappedCount(), static_cast<int>(Tiles().size()));
  EXPECT_EQ(renderer->FirstMaterial(), look.iceMaterial);
  // False while the rink is where it was, true after it has been moved.
  EXPECT_FALSE(look.PushRinkSpace());
  rink->SetPosition({1, Top, 0});
  EXPECT_TRUE(look.PushRinkSpace());
  look.SetEnabled(false);
  EXPECT_NE(renderer->FirstMaterial(), look.iceMaterial);
}

TEST(RinkIceMath, BendsLightAsIceDoes) {
  EXPECT_LT(glm::length(RinkIceMath::RefractedLineOffset(Up, RinkIceMath::IceIor, 1)), 1e-6f);
  // Snell's law divides the sine of 45 degrees by the index, and the shift is depth times tangent,
  // here 2 * sine / sqrt(1 - sine * sine), against the slant. The vector isn't of unit length, yet
  // the expected sine is that of the unit vector.
  const Vec2 slant = RinkIceMath::RefractedLineOffset({1, 1, 0}, RinkIceMath::IceIor, 2);
  const float sine = std::sqrt(0.5f) / RinkIceMath::IceIor;
  EXPECT_NEAR(slant.x, -2 * sine / std::sqrt(1 - sine * sine), 1e-4f);
  EXPECT_NEAR(RinkIceMath::LineCoverage(0.1f, 0.1f, 0.02f), 0.5f, 1e-4f);
  EXPECT_NEAR(RinkIceMath::Fresnel(1, 0.02f, 5, 1), 0.02f, 1e-5f);
  // A cosine below 0 must not push the reflection past the limit of 0.6.
  EXPECT_NEAR(RinkIceMath::Fresnel(-1, 0.02f, 5, 0.6f), 0.6f, 1e-5f);
}

}  // namespace
}  // namespace Doduva
