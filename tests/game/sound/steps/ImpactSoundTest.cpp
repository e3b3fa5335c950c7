// What is heard when people hit the floor and each other.
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/sound/steps/EnemyImpactSeConfig.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva {
namespace {

struct ImpactSoundTest : testing::Test, ActiveRagdoll::Stage {
  // The tests hear through the log: lines with the sound's tag are kept without it, the tag and
  // its space being 16 characters long.
  ImpactSoundTest() {
    Log::Listen([this](const Log::Line& line) {
      if (line.text.starts_with("[EnemyImpactSe] ")) heard.push_back(line.text.substr(16));
    });
    // Long enough to cover the bounces after a first impact, so one fall gives one line.
    config->enemyCooldownSeconds = 2;
    Assets::Put("EnemyImpactSeConfig", config);
    level.levelFeatureKeys = {std::string(LevelFeatureKeys::EnemyImpactSe)};
  }
  Bola::RagdollBindable& Add(const char* name, Vec3 position) {
    SceneObject& person = Instantiate(*Assets::Template("People/Mannequin"), position, Quat(), &level.Owner());
    person.SetName(name);
    return person.GetOrAdd<Bola::RagdollBindable>();
  }
  Level& level = (new SceneObject("Level"))->Add<Level>();
  std::shared_ptr<EnemyImpactSeConfig> config = std::make_shared<EnemyImpactSeConfig>();
  std::vector<std::string> heard;
};

TEST_F(ImpactSoundTest, FallsSoundOnceAndStandingDoesNot) {
  auto& person = Add("Faller", {});
  auto& plain = Instantiate(*Assets::Template("People/Mannequin"), {4, 0, 0}, Quat())
                    .GetOrAdd<Bola::RagdollBindable>();  // no such level
  // Both people settle on their feet first, which must make no sound.
  Pass(1.5f);
  EXPECT_TRUE(heard.empty());
  GimmickRagdoll::Launch(&plain, {0, 7, 0}, 0);
  GimmickRagdoll::Launch(&person, {0, 7, 0}, 0);
  Pass(2.4f);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_TRUE(heard[0].starts_with("Faller Floor Floor speed=")) << heard[0];
}

TEST_F(ImpactSoundTest, AKnockIsHeardInPlaceOfTheFallAfterIt) {
  auto& person = Add("Person", {});
  Pass(1);
  const auto Knock = [&](float speed) { person.Owner().Get<EnemyImpactSeVoice>()->ReportKnock({0, speed, 0}); };
  // Too slow to count as a knock.
  Knock(1.5f);
  EXPECT_TRUE(heard.empty());
  // Without a cooldown, it must be the knock itself that keeps the fall after it silent.
  config->enemyCooldownSeconds = 0;
  GimmickRagdoll::Launch(&person, {0, 6, 0}, 0);
  Knock(6);
  Pass(1.9f);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_TRUE(heard[0].starts_with("Person Knock knock speed=6.0 vol=0.57")) << heard[0];
}

TEST_F(ImpactSoundTest, TwoPeopleWhoCollideSoundLikeOne) {
  // They stand 1.6 m apart and are thrown at each other, so both bodies feel the same collision.
  // One line must come of it, and it must name the other person rather than the floor. Their later
  // falls lie within the 2 s cooldown.
  auto &left = Add("Left", {-0.8f, 0, 0}), &right = Add("Right", {0.8f, 0, 0});
  Pass(1);
  GimmickRagdoll::Launch(&left, {5, 2, 0}, 0);
  GimmickRagdoll::Launch(&right, {-5, 2, 0}, 0);
  Pass(1.5f);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_NE(heard[0].find(" Enemy "), std::string::npos) << heard[0];
}

}  // namespace
}  // namespace Doduva
