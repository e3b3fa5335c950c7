/*
 * Checks the plain arithmetic behind feelings, without a scene. A mood and a character are
 * classified into a kind of feeling, an event is turned into a change of mood, and a fright into a
 * place to retreat to and a direction to turn.
 */
#include <gtest/gtest.h>

#include "engine/core/EnumNames.h"
#include "game/people/feelings/EmotionMath.h"

namespace Doduva::Emotion {
namespace {

using enum EmotionKind;

TEST(EmotionMathTest, MoodsAndCharactersMakeFeelings) {
  // Each row gives a mood, a character and the kind expected in three situations: neither flag
  // set, watching, having survived. The rows sit close to the borders: {-0.2, 0.5} is Scared at
  // bravery 0 and Angry at 0.2, and a composed person holds out at 0.9 but panics at 0.96.
  const struct {
    Vec2 va;
    float bravery, sensitivity;
    EmotionKind kind, watching, survived;
  } people[] = {{{0, 0}, 0, 0, Neutral, Neutral, Neutral},
                {{0.3f, 0}, 0, 0, Happy, Happy, Smug},
                {{-0.4f, 0.1f}, 0, 0, Sad, Sad, Sad},
                {{0.3f, 0.7f}, 0, 0, Excited, Excited, Smug},
                {{0.1f, 0.5f}, 0, 0, Neutral, Curious, Neutral},
                {{-0.2f, 0.4f}, 0, 0, Anxious, Anxious, Anxious},
                {{-0.2f, 0.5f}, 0, 0, Scared, Scared, Scared},
                {{-0.2f, 0.5f}, 0.2f, 0, Angry, Angry, Angry},
                {{-0.2f, 0.9f}, 0.2f, 0, Panic, Panic, Panic},
                {{-0.2f, 0.9f}, 0.7f, -0.7f, Composed, Composed, Composed},
                {{-0.2f, 0.96f}, 0.7f, -0.7f, Panic, Panic, Panic}};
  for (const auto& one : people) {
    const auto feeling = [&](bool watches, bool survived) {
      return ToText(EmotionMath::Classify(one.va, one.bravery, one.sensitivity, watches, survived));
    };
    const std::string who = fmt::format("{} {} brave {}", one.va.x, one.va.y, one.bravery);
    EXPECT_EQ(feeling(false, false), ToText(one.kind)) << who;
    EXPECT_EQ(feeling(true, false), ToText(one.watching)) << who;
    EXPECT_EQ(feeling(false, true), ToText(one.survived)) << who;
  }
}

TEST(EmotionMathTest, TheSameThingMovesEverybodyDifferently) {
  const Vec2 brave{0.2f, 0.4f}, timid{-0.6f, 0.8f};
  const auto change = [&](float bravery, float sensitivity, float near) {
    return EmotionMath::Appraise(brave, timid, bravery, sensitivity, near);
  };
  // Bravery blends between the two reactions: 1 gives the brave one, -1 the timid one, and 0 the
  // middle, {-0.2, 0.6}. Sensitivity -1 silences the timid reaction entirely but leaves the brave
  // one whole.
  EXPECT_LT(Distance(change(1, 0, 1), brave), 1e-6f);
  EXPECT_LT(Distance(change(-1, 1, 0.5f), timid * 0.75f), 1e-6f);
  EXPECT_LT(Distance(change(0, 0, 1), {-0.2f, 0.6f}), 1e-6f);
  EXPECT_EQ(change(-1, -1, 1), Vec2(0));
  EXPECT_LT(Distance(change(1, -1, 1), brave), 1e-6f) << "composed people mind as much as others";
  EXPECT_EQ(EmotionMath::EffectiveDeadzone(1, -1), 0);
  EXPECT_FLOAT_EQ(EmotionMath::EffectiveDeadzone(0, -0.5f), 0.04f);
}

TEST(EmotionMathTest, RetreatsLeadBackAndInward) {
  const auto retreat = [](float walked) {
    // The goal is half the way walked, kept between 1 and 6: 10 gives 5, 20 is cut to 6, and 1.5
    // is raised from 0.75 to 1. After 0.6 the start itself is the limit, but after only 0.3 the
    // full 1 is gone.
    const Vec3 self{0, 1, walked}, goal = EmotionMath::SolveRetreatGoal(self, Zero, {0, 0, -1}, 0, {0.5f, 1, 6});
    EXPECT_EQ(goal.y, 1);
    return walked - goal.z;
  };
  EXPECT_NEAR(retreat(10), 5, 1e-5f);
  EXPECT_NEAR(retreat(20), 6, 1e-5f);
  EXPECT_NEAR(retreat(1.5f), 1, 1e-5f);
  EXPECT_NEAR(retreat(0.6f), 0.6f, 1e-5f) << "never beyond where it came from";
  EXPECT_NEAR(retreat(0.3f), 1, 1e-5f);

  for (const float side : {1.0f, -1.0f}) {
    const Vec3 back{0, 0, 1}, inward{side, 0, 0};
    const auto turned = [&](float drawn) {
      // Multiplying by side makes inward positive for both sides. A draw of 1 turns 35 degrees
      // inward and 0 turns 5 degrees outward.
      return (AngleAxis(EmotionMath::PickInwardBiasedYaw(back, inward, 35, 5, drawn), Up) * back).x * side;
    };
    EXPECT_NEAR(turned(1), std::sin(35 * DegToRad), 1e-5f);
    EXPECT_NEAR(turned(0), -std::sin(5 * DegToRad), 1e-5f);
  }
}

}  // namespace
}  // namespace Doduva::Emotion
