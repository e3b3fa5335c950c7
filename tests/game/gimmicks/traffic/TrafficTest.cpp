/*
 * Sends cars down a street and checks how they obey the signal, run people over, blow up and set
 * off what stands near. The fixture builds a car from a plain box and either puts it straight on a
 * lane with Begin or leaves it to a spawner or to a signal phase. Most checks let time pass and
 * then read the car's counters, its place and the height of people's heads. One test wires a fuse
 * box, a signal and a policeman together, and the last two work through the blast formulas with
 * plain numbers, without a stage.
 */
#include "game/gimmicks/traffic/TrafficSpawner.h"

#include "game/gimmicks/traffic/CarBlastConfig.h"
#include "game/gimmicks/traffic/CarBlastMath.h"
#include "game/gimmicks/traffic/RunawayCar.h"
#include "game/gimmicks/traffic/SignalBreakerFeature.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/things/explosive/BindExplosive.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct TrafficTest : GimmickStage {
  // Cars on this lane drive towards +z and meet their stop line halfway.
  static constexpr TrafficLane Lane{.x = 1, .direction = 1, .spawnZ = -12, .despawnZ = 12, .stopLineZ = 0};

  // The box is centred half its height above the origin, so the car stands on its position. It
  // reaches 0.85 m to either side and 1.7 m to the front and back.
  template <class Car>
  Car& AddCar(Vec3 at) {
    SceneObject& object = AddObject("Car", at);
    auto& box = object.Add<BoxCollider>();
    box.SetSize({1.7f, 1, 3.4f});
    box.SetCenter({0, 0.5f, 0});
    return object.Add<Car>();
  }
  // Puts a car on the lane without a spawner; the flag is the signal phase it begins with.
  TrafficCar& Drive(Vec3 at, bool isGreen = true) {
    auto& car = AddCar<TrafficCar>(at);
    car.Begin(Lane, level, nullptr, isGreen);
    return car;
  }
  static Bola::IBolaObstacleHitReceiver::Strike StrikeAt(const Component& car,
                                                         Bola::BolaElementDefinition* element = {}) {
    return {.point = car.Owner().Position() + Up * 0.5f, .direction = Forward, .element = element};
  }
  static bool Lies(const Bola::RagdollBindable& person) { return HeightOf(person, Bola::PartId::Head) < 0.7f; }
};

TEST_F(TrafficTest, CarsComeAtGreenAndStopAtTheLineAtRed) {
  auto& model = AddCar<TrafficCar>({50, 0, 0});
  model.Owner().SetActive(false);
  SceneObject& street = AddObject("Street");
  // Lanes and templates are filled in while the street is inactive, so the spawner has them when
  // it starts.
  street.SetActive(false);
  auto& traffic = street.Add<TrafficSpawner>();
  traffic.lanes = {Lane, {.x = -1, .direction = -1, .spawnZ = 12, .despawnZ = -12, .stopLineZ = 0}};
  traffic.templates = {&model};
  street.SetActive(true);
  Pass(1);
  EXPECT_EQ(traffic.SpawnedCount(), 0);
  traffic.OnSignalPhase(true);
  Pass(0.1f);
  EXPECT_EQ(traffic.SpawnedCount(), 1);
  Pass(1.3f);
  EXPECT_EQ(traffic.SpawnedCount(), 2) << "each lane begins after the one before";
  Pass(1);  // the first is beyond its line, the second isn't
  traffic.OnSignalPhase(false);
  Pass(3);
  ASSERT_EQ(traffic.DrivingCount(), 1) << "the first has left at the end of its lane";
  const TrafficCar* waiting = street.InChildren<TrafficCar>();
  // This lane runs towards -z, so a car waiting before the line at 0 has a positive z, equal to
  // its margin.
  EXPECT_NEAR(waiting->LanePosition().z, waiting->stopLineMargin, 0.1f);
  EXPECT_NEAR(waiting->LanePosition().x, -1, 0.05f);
}

TEST_F(TrafficTest, ACarRunsOverWhoeverStandsInTheStreetAndDrivesOn) {
  Bola::RagdollBindable &standing = AddBystander({1, 0, -4}), &bound = AddBystander({1.2f, 0, -1}),
                        &onThePavement = AddBystander({2.2f, 0, 1});
  Bind(bound, 0.7f, 1.1f);
  const float before = GimmickRagdoll::BodyPoint(&bound).z;
  // The car's sides run along x = 0.15 and 1.85. The two people at 1 and 1.2 are in its way, the
  // one at 2.2 isn't.
  TrafficCar& car = Drive({1, 0, -9});
  Pass(1.8f);
  EXPECT_EQ(car.ToppledCount(), 1);
  EXPECT_NEAR(car.LanePosition().z, -9 + 1.8f * car.runSpeed, 0.5f) << "nobody has held it up";
  EXPECT_NEAR(GimmickRagdoll::BodyPoint(&bound).z, before, 1);
  Pass(1);
  EXPECT_TRUE(Lies(standing));
  EXPECT_FALSE(Lies(onThePavement));
}

TEST_F(TrafficTest, WhoIsWeakEnoughIsDrivenOverAsHeIs) {
  for (const bool isWeak : {false, true}) {
    Bola::RagdollBindable& person = AddBystander({1, 0, -4});
    Pass(0.1f);
    person.controller->EnsureDynamicMode();
    TrafficCar& car = Drive({1, 0, -9});
    // Raising this value to 1 makes the same person pass as weak enough, so the car adds no topple
    // of its own. With the value left alone it adds one.
    if (isWeak) car.relaxedMuscleWeight = 1;
    Pass(1);
    EXPECT_EQ(car.ToppledCount(), isWeak ? 0 : 1);
    // The next round uses the same spots, so both have to be gone first.
    for (SceneObject* gone : {&person.Owner(), &car.Owner()}) DestroyNow(gone);
  }
}

TEST_F(TrafficTest, AStruckCarBlowsUpWhereItComesDown) {
  for (const bool isComputed : {false, true}) {
    if (isComputed) rules.levelFeatureKeys = {"CarBlastAnyBola"};
    TrafficCar& car = Drive({1, 0, -4});
    Pass(0.1f);
    Ref<SceneObject> object = &car.Owner();
    float burstAt = -1, time = 0, highest = 0;
    car.Exploded().Add(&car, [&](Vec3 center) { burstAt = center.y; });
    car.OnBolaObstacleHit(StrikeAt(car));
    // The reference turns empty once the car is destroyed, which ends the loop. The height is read
    // before the frame because the object may be gone after it. The limit of 3 s makes a car that
    // stays whole fail the checks instead of hanging the test.
    for (; object && time < 3; time += Step) {
      highest = std::max(highest, object->Position().y);
      World::Frame(Step);
    }
    EXPECT_GT(highest, 0.7f);
    EXPECT_GT(time, 0.5f);
    EXPECT_LT(time, 2.5f);
    EXPECT_LT(burstAt, 1.8f) << "at the road";
  }
}

TEST_F(TrafficTest, FireSetsACarOffWithAllWhoStandNearIt) {
  rules.levelFeatureKeys = {"FireDetonate"};
  // Seen from the car at x = 1 they stand 2 m and 8 m away, so the edge of the blast has to lie
  // between these.
  Bola::RagdollBindable &near = AddBystander({3, 0, -4}), &far = AddBystander({9, 0, -4});
  TrafficCar& car = Drive({1, 0, -4}, false);
  Ref<SceneObject> object = &car.Owner();
  car.OnBolaObstacleHit(StrikeAt(car, ElementOf(Kind::Fire).get()));
  Pass(2);
  EXPECT_FALSE(object);
  EXPECT_TRUE(Lies(near));
  EXPECT_FALSE(Lies(far));
}

TEST_F(TrafficTest, ACarThatBlowsUpLightsTheBarrelBesideIt) {
  auto& barrel = Instantiate(*Assets::Template("Props/ExplosiveBarrel"), {2.2f, 0, 0}, Quat(), &level);
  // Held as a Ref because the explosion destroys the car, and this can still be asked afterwards.
  const Ref<SceneObject> car = &AddCar<RunawayCar>({0, 0, 0}).Owner();
  car->Get<RunawayCar>()->Explode();
  Pass(2);
  EXPECT_FALSE(car);
  EXPECT_TRUE(barrel.Get<Bola::BindExplosive>()->HasExploded());
}

TEST_F(TrafficTest, AParkedCarLeavesAtGreenAndStopsForGood) {
  auto& car = AddCar<RunawayCar>({0, 0, -9});
  // Starting at -9, a stop after 10 m lies at z = 1.
  car.stopDistance = 10;
  const Bola::RagdollBindable& person = AddBystander({0.2f, 0, -4});
  car.OnSignalPhase(false);
  Pass(0.5f);
  EXPECT_FALSE(car.Driving());
  car.OnSignalPhase(true);
  Pass(3);
  EXPECT_TRUE(car.Stopped());
  EXPECT_NEAR(car.Owner().Position().z, 1, 0.4f);
  EXPECT_TRUE(Lies(person));
  car.OnSignalPhase(true);
  EXPECT_FALSE(car.Driving());
}

TEST_F(TrafficTest, AFuseBoxPowersTheLightsAndACarTakesThePolicemanAlong) {
  // The first round leaves out the breaker's key and shows that the signal, the bin and the
  // policeman are then left alone.
  for (const bool isOn : {false, true}) {
    rules.levelFeatureKeys = {"PoliceStreetV2"};
    if (isOn) rules.levelFeatureKeys.push_back("SignalBreakerA");
    Bola::RagdollBindable &police = AddBystander({1, 0, -4}), &other = AddBystander({1, 0, 0});
    auto& game = AddObject("Game").Add<Bola::BolaGameController>();
    SceneObject &root = AddObject("Power"), &bin = AddObject("Bin"), &street = AddObject("Police street");
    root.SetActive(false);
    street.SetActive(false);
    auto& breaker = root.Add<BreakerPanel>();
    auto& post = *new SceneObject("Post", &root);
    // The post belongs to the fuse box and stands in the lane between the car, whose nose starts
    // at -7.3, and the policeman at -4.
    post.SetPosition({1, 0, -6.5f});
    post.Add<BoxCollider>().SetSize({0.2f, 2, 0.2f});
    auto& signal = AddObject("Signal").Add<TrafficSignal>();
    auto& wire = root.Add<LineRenderer>();
    wire.points = {Zero, {6, 0, 0}};
    auto& feature = street.Add<SignalBreakerFeature>();
    feature.breakerRoot = &root;
    feature.breaker = &breaker;
    feature.signal = &signal;
    feature.wire = &wire;
    feature.electricDef = ElementOf();
    feature.removeOnOn = {&bin};
    feature.policeBody = &police;
    // Switched on last, because the feature acts on its keys and fields at this moment: it shows
    // the root and removes the bin, or leaves both as they were.
    street.SetActive(true);
    EXPECT_EQ(root.IsActive(), isOn);
    EXPECT_EQ(bin.IsActive(), !isOn);

    breaker.Tripped();
    // The current takes 6 / 8 = 0.75 s along the wire, so it is still under way at 0.7 s and has
    // arrived at 0.8 s.
    Pass(0.7f);
    EXPECT_FALSE(signal.Energizing());
    Pass(0.1f);
    EXPECT_EQ(signal.Energizing(), isOn) << "6 m at 8 m/s";

    Drive({1, 0, -9});
    Pass(1.4f);
    EXPECT_EQ(feature.PoliceLaunched(), isOn) << "nothing of the fuse box stops the car";
    Pass(1.5f);
    // Both people stand in the car's lane, but the one set as policeBody is the one who is
    // forfeited.
    EXPECT_EQ(game.IsForfeited(&police), isOn);
    EXPECT_FALSE(game.IsForfeited(&other));
    EXPECT_EQ(game.ForfeitReasonList(), isOn ? std::vector<std::string>{"car"} : std::vector<std::string>{});
    for (SceneObject* gone : {&police.Owner(), &other.Owner(), &game.Owner(), &street, &root, &bin}) DestroyNow(gone);
  }
}

TEST(CarBlastMathTest, AThrownCarStaysInThePicture) {
  const CarBlastConfig config;
  // Speed along the ground is capped as a whole: (9, 12) is 15 long and shrinks to 11, which gives
  // (6.6, 8.8) in the same direction. The climb is cut separately from 9 to 7, and the spin from
  // 20 to 14.
  const CarLaunch capped = CarBlastMath::Cap({{9, 9, 12}, {0, 20, 0}}, config);
  EXPECT_TRUE(SamePoint(capped.velocity, {6.6f, 7, 8.8f}));
  EXPECT_TRUE(SamePoint(capped.angularVelocity, {0, 14, 0}));

  // At a depth of 10 m the picture reaches 10 * 0.3 = 3 m aside, and the margin of 1 m leaves 2 m.
  // In 1.2 s a speed of 8 would cover 9.6 m, so it is cut to 2 / 1.2 = 1.67, while 0.5 covers 0.6
  // m and stays as it is. The camera's tilt doesn't count towards the depth.
  const CarBlastMath::View view{.position = {0, 4, -10}, .forward = {0, -0.2f, 1}, .halfWidthPerDepth = 0.3f};
  const Vec3 slow{0.5f, 4, 0}, kept = CarBlastMath::KeepInView(Zero, {8, 4, 0}, 1.2f, view, 1);
  EXPECT_EQ(CarBlastMath::KeepInView(Zero, slow, 1.2f, view, 1), slow);
  EXPECT_NEAR(kept.x * 1.2f, 2, 1e-4f) << "1 m from the edge";
  EXPECT_EQ(kept.y, 4);
}

TEST(CarBlastMathTest, WhereItIsHitTellsHowItFlies) {
  const CarBlastMath::Box car{.halfExtents = {0.8f, 0.6f, 1.7f}};
  const CarBlastConfig config;
  const auto throwA = [&](Vec3 at) { return CarBlastMath::ArmA(car, at, Forward, config, {}).velocity; };
  const auto throwB = [&](Vec3 at) { return CarBlastMath::ArmB(Zero, at, Forward, {.mass = 250}, config); };
  EXPECT_LT(throwA({0.8f, 0, -1.7f}).x, -2.9f) << "away from its right";
  EXPECT_GT(throwA({0, -0.5f, -1.7f}).y, throwA({0, 0.5f, -1.7f}).y) << "hit low it pops up";
  // A hit at the centre has no lever arm, hence no spin.
  EXPECT_EQ(throwB(Zero).angularVelocity, Zero);
  EXPECT_EQ(throwB(Zero).velocity, Vec3(0, 4, 8));
}

}  // namespace
}  // namespace Doduva
