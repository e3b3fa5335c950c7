/*
 * Checks how far a point lies above or below the clothes, first on a made-up sleeve of points and
 * then on a whole person. The distance is positive outside and negative underneath.
 */
#include "game/people/shape/ClothesMap.h"

#include <gtest/gtest.h>

#include "game/people/shape/SeenBody.h"
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

// A sleeve along x, wider on its upper side.
std::vector<Vec3> Sleeve() {
  std::vector<Vec3> points;
  for (int i = 0; i <= 20; ++i)
    for (int turn = 0; turn < 360; turn += 15) {
      const float angle = static_cast<float>(turn) * DegToRad, radius = std::sin(angle) > 0.1f ? 0.08f : 0.05f;
      points.emplace_back(static_cast<float>(i) * 0.02f, std::sin(angle) * radius, std::cos(angle) * radius);
    }
  return points;
}

// Passes if the constructor returns at all: comparisons with NaN are false, which can keep a
// search from ending.
TEST(ClothesMapTest, EndsWithoutAnyMeasure) { ClothesMap(std::vector(9, Vec3(NaN))); }

TEST(ClothesMapTest, TellsHowFarClothesReachOnEachSide) {
  const ClothesMap sleeve(Sleeve());
  // The point is 0.1 from the axis. That leaves 0.02 above the wide side of 0.08, and 0.05 over
  // the narrow side below.
  EXPECT_NEAR(sleeve.Find({0.2f, 0.1f, 0}).above, 0.02f, 0.01f);
  EXPECT_NEAR(sleeve.Find({0.2f, -0.1f, 0}).above, 0.05f, 0.01f);
  const ClothesMap::Place hidden = sleeve.Find({0.2f, 0.05f, 0});
  EXPECT_LT(hidden.above, -0.02f);
  EXPECT_GT(hidden.out.y, 0.99f);
  // The sleeve ends at 20 * 0.02 = 0.4.
  EXPECT_GT(sleeve.Find({0.6f, 0, 0}).above, 0.1f) << "beyond its end";
  EXPECT_TRUE(ClothesMap(std::vector<Vec3>()).IsEmpty());
}

struct SeenBodyTest : BodyStage {};

TEST_F(SeenBodyTest, GoesWithTheBody) {
  const RagdollBindable& person = AddPosed({}, Quat(), "People/Granny");
  SeenBody seen(person);
  SceneObject& hips = *person.Owner().Descendant("spine");
  // Follow has to come first, so that the body is measured where its bones are now.
  const auto aboveHips = [&](float side) {
    seen.Follow();
    return seen.Nearest(hips.Position() + Right * side, {}).above;
  };
  const float inside = aboveHips(0);
  EXPECT_LT(inside, -0.03f);
  EXPECT_GT(aboveHips(1), 0.3f);
  hips.SetPosition(hips.Position() + Vec3(3, 0, 0));
  EXPECT_NEAR(aboveHips(0), inside, 0.01f);
}

}  // namespace
}  // namespace Doduva::Bola
