// People who take a rope like nobody else, known by their names.
#include "game/people/kinds/BoxingCrowdThrash.h"
#include "game/people/kinds/DogParkPoliceLaunchFeature.h"
#include "game/people/kinds/OfficeBindJump.h"
#include "game/people/kinds/PoolSwimmerUprightAxisFeature.h"
#include "game/people/kinds/TravelLimit.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva::Bola {
namespace {

// The level's name and feature key are set before the person is added, his own name only
// afterwards. Tests therefore let some time pass before they look at what the name has brought
// about.
struct NamedKindsTest : GimmickStage {
  RagdollBindable& Add(const char* levelName, const char* name, std::string_view key, Vec3 at = {}) {
    level.SetName(levelName);
    // Replaces the whole list, so one feature is on at a time, and a second call in the same test
    // must pass the same key to keep it.
    rules.levelFeatureKeys = {std::string(key)};
    auto& person = AddBystander(at);
    person.Owner().SetName(name);
    return person;
  }
};

TEST_F(NamedKindsTest, BothNamesHaveToFit) {
  // A star at the end stands for whatever follows; without it the name has to fit exactly, and
  // capitals count in both.
  constexpr NamedPeople one{"Level_003_DogPark", "Enemy_Observer"}, many{"Level_010_PoolParty", "Swimmer_*"};
  EXPECT_TRUE(one.Match("Level_003_DogPark", "Enemy_Observer"));
  EXPECT_FALSE(one.Match("Level_003_DogPark", "Enemy_Observer2"));
  EXPECT_FALSE(one.Match("Level_004_DogPark", "Enemy_Observer"));
  EXPECT_TRUE(many.Match("Level_010_PoolParty", "Swimmer_Left"));
  EXPECT_FALSE(many.Match("Level_010_PoolParty", "swimmer_Left"));
}

TEST_F(NamedKindsTest, OnlyThePolicemanLeaps) {
  auto& police = Add("Level_003_DogPark(Clone)", "Enemy_Observer", LevelFeatureKeys::DogParkPoliceLaunch);
  // Same level and same key as the policeman, so nothing but the name can make the difference. The
  // "(Clone)" on the level's name doesn't get in the way.
  auto& other = Add("Level_003_DogPark(Clone)", "Somebody", LevelFeatureKeys::DogParkPoliceLaunch, {3, 0, 0});
  Pass(0.1f);
  EXPECT_FLOAT_EQ(police.bindPopTumbleDeg, 900);
  EXPECT_LT(other.bindPopTumbleDeg, 900);
}

TEST_F(NamedKindsTest, SwimmersWhoLeanAreHitUpright) {
  auto& swimmer = Add("Level_010_PoolParty", "Swimmer_1", LevelFeatureKeys::PoolSwimmerUprightAxis);
  Pass(0.1f);
  EXPECT_FLOAT_EQ(swimmer.shape.uprightHitBelowTiltDeg, 45);
}

TEST_F(NamedKindsTest, TheOfficeJumpsWithPaperAndStaysInThePicture) {
  auto& worker = Add("Level_Office", "EnemyRagdoll_Face", LevelFeatureKeys::OfficeBindJumpB);
  auto& sheet = *new SceneObject("Sheet", &AddObject("Env_PaperV2", {5, 0.1f, 0}));
  sheet.Add<BoxCollider>().SetSize({0.2f, 0.01f, 0.3f});
  sheet.Add<Rigidbody>().SetMass(0.02f);
  const auto addBox = [&](Vec3 at, float mass) -> Rigidbody& {
    auto& box = AddObject("Box", at);
    box.Add<BoxCollider>().SetSize(Vec3(0.2f));
    auto& body = box.Add<Rigidbody>();
    body.SetMass(mass);
    return body;
  };
  // Two boxes of one size, equally far away on either side: only the mass decides that 5 is thrown
  // up and 15 stays down.
  Rigidbody &monitor = addBox({1, 0.1f, 0}, 5), &chair = addBox({-1, 0.1f, 0}, 15);
  Pass(0.2f);
  Bind(worker, 0.8f, 1.2f);
  // Only the height is taken from him, so the point lies above the origin, where he was put. Flat
  // drops the height again below, which leaves his distance from where he stood.
  const Vec3 boundAt = HeightOf(worker, PartId::Hips) * Up;
  Pass(0.1f);
  EXPECT_EQ(worker.Owner().Get<OfficeBindJump>()->SheetsSpawned(), 6);
  EXPECT_GT(monitor.Velocity().y, 0.5f);
  EXPECT_LT(std::abs(chair.Velocity().y), 0.1f);
  Pass(4);
  EXPECT_LT(Length(Flat(Part(worker, PartId::Hips).body->Position() - boundAt)), 1.5f);
}

TEST_F(NamedKindsTest, SpectatorsBounceAndKickThemselvesAbout) {
  auto tuning = std::make_shared<BoxingCrowdThrashTuning>();
  tuning->armB = true;
  // The tuning has to be stored before the fan is added, so that it is there when his feature
  // starts.
  Assets::Put("BoxingCrowdThrashTuning", tuning);
  auto& fan = Add("Level_Boxing", "EnemyRagdoll_Suit7", LevelFeatureKeys::BoxingCrowdThrash);
  Pass(0.1f);
  Bind(fan, 0.8f, 1.2f);
  Pass(0.3f);
  EXPECT_GT(HeightOf(fan, PartId::Hips), 1.8f) << "blown away";
  Pass(7);
  // By 7.3 s after the binding he has used up his kicks and come to rest, and must still be within
  // 6 m of where he stood.
  EXPECT_EQ(fan.Owner().Get<BoxingCrowdThrash>()->Kicks(), 6);
  EXPECT_EQ(fan.Owner().Get<BoxingCrowdThrash>()->CurrentPhase(), BoxingCrowdThrash::Phase::Settled);
  EXPECT_LT(Length(Flat(Part(fan, PartId::Hips).body->Position())), 6);
}

TEST_F(NamedKindsTest, ALimitEndsOnlyTheWayOut) {
  // He is 6 m out where 5 are allowed, so the outward part of his velocity, 4 along x, is halved
  // to 2. Neither his height of 3 nor his movement up and sideways plays a part.
  const Vec3 velocity{4, 1, 2}, stopped = TravelLimit::LimitOutward(velocity, {6, 3, 0}, 5, 0.5f);
  EXPECT_EQ(stopped, Vec3(2, 1, 2));
  // Beyond the limit on the other side the same velocity leads back to the middle, so it stays
  // whole.
  EXPECT_EQ(TravelLimit::LimitOutward(velocity, {-6, 0, 0}, 5, 0.5f), velocity) << "he comes back";
  // At 4 m he is still within the limit of 5.
  EXPECT_EQ(TravelLimit::LimitOutward(velocity, {4, 0, 0}, 5, 0.5f), velocity);
}

}  // namespace
}  // namespace Doduva::Bola
