// A coil on a body that bends and rolls.
#include <gtest/gtest.h>

#include "game/throw/bola/CoilFollower.h"

namespace Doduva::Bola {
namespace {

// Five points up a body of 1.6 m, bent forward at the hips and turned about its length.
struct Bending : ICoilFollowSource {
  int count = 5;
  float bend = 0, roll = 0;  // degrees
  bool isHeadFirst = false;

  Quat Roll() const { return AngleAxis(roll, Up); }
  // Nodes lie 0.4 m apart, so five reach from 0 to 1.6 m, and index 2 is the hips at 0.8 m in
  // either order.
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override {
    for (int i = 0; i < count; ++i) {
      const float height = 0.4f * static_cast<float>(isHeadFirst ? count - 1 - i : i);
      nodes[static_cast<std::size_t>(i)] = Place({0, height, 0});
    }
    return {count, 2};
  }
  Vec3 Place(Vec3 rest) const {  // where a point of the upright body has gone
    const Vec3 hips{0, 0.8f, 0};
    // The bend comes before the roll, so its direction turns with the body. At a bend of 90
    // degrees the head, 0.8 m above the hips, ends 0.8 m beside them; what is below the hips only
    // rolls.
    return Roll() * (rest.y <= hips.y ? rest : hips + AngleAxis(bend, Right) * (rest - hips));
  }
  bool CoilFollowEnabled() const override { return true; }
  Quat CoilRollReference() const override { return Roll(); }
  float CoilRecenterWeight() const override { return 0; }
  float CoilRecenterBlendTime() const override { return 0; }
};

const Sim::CylinderSurface Upright({0, 0, 0}, Up, 0.25f, 1.6f);

// Steps of 15 degrees make 24 points a turn: just under five turns, from 0.3 m up to 1.49 m, 2 cm
// outside the body's radius of 0.25 m.
std::vector<Vec3> Helix(float radius = 0.27f) {
  std::vector<Vec3> coil;
  for (int i = 0; i < 120; ++i) {
    const float turn = static_cast<float>(i) * 15 * DegToRad;
    coil.push_back({radius * std::cos(turn), 0.3f + 0.01f * static_cast<float>(i), radius * std::sin(turn)});
  }
  return coil;
}

struct CoilFollowerTest : testing::Test {
  bool Bake(Vec3 axis = Up) {
    return follower.TryBake(body, {{0, 0, 0}, axis, 0.25f, 1.6f}, coil, {coil.front(), coil.back()});
  }
  float DistanceToBody(Vec3 point) const {  // to the bones' line
    float least = Infinity;
    // Steps of 1 cm are fine enough: at 0.27 m from the line, a sample 5 mm off along it adds only
    // about 0.05 mm.
    for (float y = 0; y <= 1.6f; y += 0.01f) least = std::min(least, Distance(point, body->Place({0, y, 0})));
    return least;
  }
  // Shared with the follower, so a change of bend, roll or count after Bake is what the next
  // TryUpdate reads.
  std::shared_ptr<Bending> body = std::make_shared<Bending>();
  std::vector<Vec3> coil = Helix();
  CoilFollower follower;
};

TEST_F(CoilFollowerTest, StaysOnABodyThatBendsAndTurns) {
  ASSERT_TRUE(Bake());
  ASSERT_TRUE(follower.TryUpdate(0));
  for (std::size_t i = 0; i < coil.size(); ++i) ASSERT_LT(Distance(follower.Positions()[i], coil[i]), 1e-3f) << i;

  for (int i = 0; i < 80; ++i) {
    body->bend = static_cast<float>(i);
    body->roll = static_cast<float>(5 * i);
    const auto ends = follower.TryUpdate(0);
    ASSERT_TRUE(ends);
    for (const Vec3& point : follower.Positions()) {
      // The coil was wound at 0.27 m, and the bend may shift it by 0.1 m either way.
      ASSERT_GT(DistanceToBody(point), 0.17f) << i;
      ASSERT_LT(DistanceToBody(point), 0.37f) << i;
    }
    EXPECT_LT(Distance(ends->a, follower.Positions().front()), 1e-4f);
  }
  // Turned with it, not only wound round it.
  body->bend = 0;
  body->roll = 90;
  follower.TryUpdate(0);
  // Point 60 lies at 900 degrees, that is 180, at (-0.27, 0.9, 0). Left unturned it would be 0.38
  // m off.
  EXPECT_LT(Distance(follower.Positions()[60], body->Roll() * coil[60]), 0.01f);
}

TEST_F(CoilFollowerTest, RefusesBodiesThatItCantBendWith) {
  EXPECT_FALSE(Bake(Forward)) << "lies across the wrap";
  body->count = 2;
  EXPECT_FALSE(Bake());
  body->count = 5;
  // The head then hangs at 0.8 + 0.8 * cos 120 = 0.4 m, below the hips.
  body->bend = 120;
  EXPECT_FALSE(Bake()) << "folded up";
  body->bend = 0;
  body->isHeadFirst = true;
  EXPECT_TRUE(Bake());
  body->count = 4;
  EXPECT_FALSE(follower.TryUpdate(0)) << "another body";
}

TEST_F(CoilFollowerTest, DrawsInTowardTheBodyButNotPastIt) {
  ASSERT_TRUE(Bake());
  follower.TryUpdate(0, 0.03f);
  EXPECT_NEAR(Length(Flat(follower.Positions()[60])), 0.24f, 1e-3f);
  // Drawing in by 1 m is more than the 0.27 m there is, so the point stops on the line instead of
  // coming out 0.73 m beyond it.
  follower.TryUpdate(0, 1);
  EXPECT_NEAR(Length(Flat(follower.Positions()[60])), 0, 1e-3f);
}

TEST_F(CoilFollowerTest, StraightensACoilThatWasWoundBeside) {
  // The body's line stays at x = 0, so point 60 is now 0.17 m from it, and the 0.27 m expected
  // below shows that the coil was centred.
  for (Vec3& point : coil) point.x += 0.1f;
  const Sim::CylinderSurface beside({0.1f, 0, 0}, Up, 0.25f, 1.6f);
  ASSERT_TRUE(follower.TryBake(body, beside, coil, {}));
  follower.TryUpdate(1);
  EXPECT_NEAR(Length(Flat(follower.Positions()[60])), 0.27f, 1e-3f);
}

TEST_F(CoilFollowerTest, TiesPointsToBones) {
  ASSERT_TRUE(Bake());
  Pose arm{{1, 1, 1}, {}};
  bool isThere = true;
  const auto pose = [&](int bone) { return bone == 3 && isThere ? std::optional(arm) : std::nullopt; };
  std::vector<int> boneOf(coil.size(), -1);
  std::vector<Vec3> targets = coil;
  boneOf[5] = 3;
  boneOf[6] = 7;  // isn't there
  // Level with the arm at y = 1, so raising the arm by 2 m has to lift the point to 3.
  targets[5] = {0, 1, 0};
  EXPECT_EQ(follower.AttachVertices(pose, boneOf, coil, targets), 1);
  EXPECT_EQ(follower.AttachedBoneOf(5), 3);
  EXPECT_EQ(follower.AttachedBoneOf(6), -1);

  follower.attachBlend = 0;
  follower.TryUpdate(0);
  EXPECT_LT(Distance(follower.Positions()[5], coil[5]), 1e-5f);
  follower.attachBlend = 1;
  arm.position.y += 2;
  follower.TryUpdate(0);
  EXPECT_LT(Distance(follower.Positions()[5], {0, 3, 0}), 1e-5f);

  const std::vector<int> bones(coil.size(), 3);
  const std::vector<float> weights(coil.size(), 1);
  EXPECT_EQ(follower.SkinVertices(pose, bones, weights, 1, coil), static_cast<int>(coil.size()));
  // The points were skinned with the arm already at y = 3, so only this further metre counts.
  arm.position.y += 1;
  follower.TryUpdate(0);
  EXPECT_LT(Distance(follower.Positions()[60], coil[60] + Up), 1e-5f);
  isThere = false;
  follower.TryUpdate(0);
  EXPECT_LT(Distance(follower.Positions()[60], coil[60]), 1e-3f) << "back on the body's line";
}

}  // namespace
}  // namespace Doduva::Bola
