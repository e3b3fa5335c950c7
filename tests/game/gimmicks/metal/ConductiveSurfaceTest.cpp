// Metal under current shocks whoever stands on it.
#include "game/gimmicks/metal/ConductiveSurface.h"

#include "game/elements/ground/ElementGroundField.h"
#include "game/gimmicks/metal/IConductiveVictim.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// A victim that isn't a person. It counts its shocks, and its contact is a spot at its own
// position with a radius of 0.5.
struct Horse : Component, Bola::IConductiveVictim {
  int shocks = 0;
  std::optional<Contact> ConductContact() const override { return Contact{Owner().Position(), 0.5f}; }
  void OnConducted(const std::shared_ptr<Bola::BolaElementDefinition>&, Vec3, float, int) override { ++shocks; }
};

struct ConductiveSurfaces : GimmickStage {
  // At -0.2 a box 0.4 high has its top on the floor, where the bystanders stand.
  ConductiveSurface& metal = AddObject("Metal", {0, -0.2f, 0}).Add<ConductiveSurface>();
  void Lay(Vec3 size, float yaw = 0, float ringInset = 0) {
    metal.boxSize = size;
    metal.boxYawDegrees = yaw;
    metal.ringInset = ringInset;
  }
};

TEST_F(ConductiveSurfaces, OneBolaShocksAllWhoStandOnIt) {
  // Turned by 90°, the long side reaches 6 m either way along x and the beam is 0.4 m wide in z.
  Lay({0.4f, 0.4f, 12}, 90);  // along x
  const auto &left = AddBystander({-5, 0, 0}), &right = AddBystander({5, 0, 0}), &beside = AddBystander({0, 0, 1});
  // The horse is as far from the beam's line as the bystander at z = 1, but it brings a contact
  // radius of 0.5 and is struck, while he isn't.
  auto& horse = AddObject("Horse", {2, 0, 1}).Add<Horse>();
  Land({0, 3, 0});
  Land({0, 0, 4});
  EXPECT_FALSE(IsShocked(left)) << "above it, beside it";
  Land({3, 1.5f, 0});
  // The same bola lands twice, and the horse must still have one shock. The three struck are left,
  // right and the horse.
  Land({3, 1.5f, 0});
  EXPECT_TRUE(IsShocked(left) && IsShocked(right));
  EXPECT_FALSE(IsShocked(beside));
  EXPECT_EQ(horse.shocks, 1);
  EXPECT_EQ(metal.LastStruckCount(), 3);
}

TEST_F(ConductiveSurfaces, AFrameIsHollow) {
  // An inset of 1 leaves a rim between 4 and 5 m from the middle. A landing at z = 3 falls into
  // the hollow, one at z = -4.5 on the rim, from where the current reaches the other sides too.
  Lay({10, 0.4f, 10}, 0, 1);
  const auto &edge = AddBystander({4.5f, 0, 0}), &middle = AddBystander({2, 0, 0});
  Land({0, 0, 3});
  EXPECT_FALSE(IsShocked(edge));
  Land({0, 0, -4.5f});
  EXPECT_TRUE(IsShocked(edge));
  EXPECT_FALSE(IsShocked(middle));
}

TEST_F(ConductiveSurfaces, SparksStayOnTop) {
  // The second value is half the size, so the beam is 39 m long. The number asked for is a
  // minimum: 5 become 7 on the beam and 12 on the floor, while 20 stay 20.
  const Bounds beam{{1, 0, 0}, {0.15f, 0.2f, 19.5f}}, floor{Zero, {5, 0.1f, 5}};
  EXPECT_EQ(ConductiveSurface::ResolveSparkCount(5, beam), 7);
  EXPECT_EQ(ConductiveSurface::ResolveSparkCount(5, floor), 12);
  EXPECT_EQ(ConductiveSurface::ResolveSparkCount(20, floor), 20);
  for (int i = 0; i < 7; ++i) {
    const Vec3 at = ConductiveSurface::SparkPosition(beam, i, 7);
    EXPECT_TRUE(beam.Contains(at - Up * 0.04f));
    // Seven sparks have six gaps of 6.45 m, so they run from -19.35 to 19.35 and keep 0.15 m from
    // either end.
    EXPECT_NEAR(at.z, -19.35f + static_cast<float>(i) * 6.45f, 0.01f);
  }
  // Spark 4 of 8 lies at a corner, 0.03 m above the top at 0.1.
  EXPECT_LT(Distance(ConductiveSurface::RingSparkPosition(floor, 4, 8), {5, 0.13f, 5}), 0.001f) << "half way round";
}

TEST_F(ConductiveSurfaces, IceLaysAStripOfItsWidth) {
  Lay({0.4f, 0.4f, 12});
  auto ice = ElementOf(Kind::Ice);
  ice->fieldEnabled = true;
  ice->fieldRadius = 1.5f;
  ice->fieldPrefab = Assets::Template("Effects/FrostPatch");
  metal.Strike({0, 0, 5.8f}, ice);
  EXPECT_EQ(Bola::ElementGroundField::LiveCount(), 0) << "not asked for";
  metal.freezeOnIce = true;
  metal.Strike({0, 0, 5.8f}, ice);
  auto* strip = FindFirst<Bola::ElementGroundField>();
  ASSERT_TRUE(strip);
  // The strike at 5.8 would let a patch of radius 1.5 stick out over the end at 6, so its centre
  // is moved back to 4.5. Across, it is kept to the beam's half width of 0.2.
  EXPECT_NEAR(strip->Owner().Position().z, 4.5f, 0.01f) << "ends with the beam";
  EXPECT_LT(strip->RadiusX(), 0.22f);
}

}  // namespace
}  // namespace Doduva
