// Bicycles ride, lose their riders and fall apart; and nothing keeps the level waiting.
#include "game/animals/bicycles/BicycleRideB.h"
#include "game/animals/bicycles/BicycleRidePoseDriver.h"
#include "game/animals/bicycles/BicycleShatter.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelTable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/held/HeldItemHandIk.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::BindableCurveRegion;
using Bola::PartId;
using Bola::RagdollBindable;
using Phase = BicycleRunner::Phase;

// Common ground for all bicycle tests: bikes are added with a rider each and remembered in the
// order of adding, which tests use as an index.
struct Bicycles : GimmickStage {
  std::vector<BicycleRunner*> bikes;

  // Puts a person and a bicycle from the named template at the same place and links them: the seat
  // follows the bicycle, and the runner knows its rider. The bike starts 0.01 above the floor so
  // that it does not begin inside it.
  BicycleRunner& Add(const char* name, Vec3 at, float yaw = 0) {
    RagdollBindable& rider = AddBystander(at);
    SceneObject& bike = Instantiate(*Assets::Template(std::string("Props/Bicycles/") + name), at + Up * 0.01f,
                                    AngleAxis(yaw, Up), &level);
    auto& seat = rider.Owner().Add<RagdollMountRider>();
    seat.saddleAnchor = bike.Descendant("Seat");
    seat.yawSource = &bike;
    seat.mountLocalOffset = {0, -0.8f, 0};
    auto& runner = *bike.Get<BicycleRunner>();
    // The rider is assigned while the runner is off, so that it is enabled with him already in
    // place.
    runner.SetEnabled(false);
    runner.riderBindable = &rider;
    runner.SetEnabled(true);
    return *bikes.emplace_back(&runner);
  }
  static BindableCurveRegion& Region(const BicycleRunner& bike) { return *bike.Owner().Get<BindableCurveRegion>(); }

  // Seconds until the level needn't wait for it any more.
  float UntilGateOpens(const BicycleRunner& bike) {
    // Steps the world itself, so the bike moves on during the call. An open gate gives 0; one that
    // stays shut ends the count at about the bike's own timeout, which then fails the comparisons
    // with the crash time.
    float seconds = 0;
    for (; !bike.IsGateOpen() && seconds < bike.gateTimeoutSeconds; seconds += Step) World::Frame(Step);
    return seconds;
  }
};

// ---- Falling apart -----------------------------------------------------------------------------

TEST_F(Bicycles, BreakAtWhateverStopsThem) {
  // One speed on either side of what a bike withstands. They also set the place, x = 6 and x =
  // 9.6, so that the second run is clear of the first.
  for (const float speed : {2.0f, 3.2f}) {
    BicycleRunner& bike = Add("RacingBicycle", {speed * 3, 0, 0});
    auto& wall = AddObject("Wall", {speed * 3, 1, 2});
    wall.Add<BoxCollider>().SetSize({2, 2, 0.2f});
    // With the runner off, nothing steers or drives the bike but the velocity set below.
    bike.SetEnabled(false);
    Pass(1.5f, [&] {
      // Set anew at each step, so friction cannot slow the bike before the wall. Once broken it is
      // left alone.
      if (!bike.Shatter()->IsBroken()) bike.Owner().Get<Rigidbody>()->SetVelocity({0, 0, speed});
    });
    EXPECT_EQ(bike.Shatter()->IsBroken(), speed > 2.5f) << "the floor alone never does it";
  }
}

TEST_F(Bicycles, FallApartAtTheirOwnSpeedAndOnce) {
  BicycleRunner& bike = Add("ShoppingBicycle", {});
  BicycleShatter& shatter = *bike.Shatter();
  int times = 0;
  shatter.BrokenEvent.Add(&shatter, [&] { ++times; });
  Pass(0.5f);
  bike.Owner().Get<Rigidbody>()->SetVelocity({0, 0, 2});
  // Without a blast the parts have just the speed the bike had, so 2 can be expected of each.
  shatter.explosionForce = 0;
  shatter.BreakAt(Zero);
  // The second call must do nothing: the event has fired once.
  shatter.BreakAt(Zero);
  EXPECT_EQ(times, 1);
  // Has to stop the test here, since the loop below would prove nothing with no parts.
  ASSERT_GT(shatter.PartBodies().size(), 6u);
  for (const Ref<Rigidbody>& part : shatter.PartBodies()) EXPECT_NEAR(part->Velocity().z, 2, 0.01f);
  shatter.explosionForce = 900;
  // From below the floor the blast drives the parts upward. Three seconds later they must lie
  // between 0 and 0.6, neither fallen through nor still in the air.
  shatter.AddExplosiveForceByAttack(Up * -0.3f);
  Pass(3);
  for (const Ref<Rigidbody>& part : shatter.PartBodies()) EXPECT_NEAR(part->WorldCenterOfMass().y, 0.3f, 0.3f);
}

// ---- Round the oval ----------------------------------------------------------------------------

struct OvalRace : Bicycles {
  // Declared before the rider, whose reference is read from it. The bike starts on the oval at z =
  // 3.9, facing positive x.
  BicycleRunner& bike = Add("ShoppingBicycle", {0, 0, 3.9f}, 90);
  RagdollBindable& rider = *bike.riderBindable;
  // The near face of the fence is at z = 6, outside the course, so a bike that keeps to its oval
  // does not reach it.
  OvalRace() { AddObject("Fence", {0, 1, 6.1f}).Add<BoxCollider>().SetSize({12, 2, 0.2f}); }
};

TEST_F(OvalRace, KeepsToItsCourse) {
  Pass(1);
  Pass(10, [&] {
    const Vec3 at = bike.Owner().Position();
    // Dividing by the radii turns the oval into a circle of radius 1, so the result is 1 on the
    // course, whatever the side; a quarter either way is allowed.
    EXPECT_NEAR(std::hypot(at.x / bike.courseRadiusX, at.z / bike.courseRadiusZ), 1, 0.25f);
  });
  EXPECT_FALSE(bike.IsGateOpen());
}

TEST_F(OvalRace, RunsAwayToTheFenceWithoutItsRider) {
  Pass(1);
  Bind(rider, 1.5f, 2);
  Pass(0.1f);
  EXPECT_TRUE(bike.IsRunaway());
  Vec3 last{};
  // The place is stored before each frame, so what remains is where the bike was just before it
  // broke. Ending the run without breaking also leaves the loop.
  while (!bike.Shatter()->IsBroken() && bike.IsRunaway()) {
    last = bike.Owner().Position();
    World::Frame(Step);
  }
  EXPECT_GT(last.z, 4) << "not toward the open side";
  // From the crash on, the gate stays shut just long enough to show it.
  EXPECT_NEAR(UntilGateOpens(bike), bike.crashShowSeconds, 0.1f);
}

TEST_F(OvalRace, FallsApartUnderItsRiderWhenItIsTied) {
  Pass(1);
  // Reports the rope to the bike's region directly, with no bola thrown. What is checked up to the
  // gate happens within this call, before another frame.
  Region(bike).OnBound(Zero, Zero, Up);
  EXPECT_EQ(bike.CurrentPhase(), Phase::ShatterEject);
  EXPECT_TRUE(bike.Shatter()->IsBroken() && rider.IsBound());
  EXPECT_FALSE(Region(bike).AcceptsWrap());
  EXPECT_GT(Part(rider, PartId::Hips).body->Velocity().y, 1);
  EXPECT_NEAR(UntilGateOpens(bike), bike.crashShowSeconds, 0.1f);
}

TEST_F(OvalRace, GoesOnRoundWhoLiesThere) {
  // Starts on the opposite side facing negative x, so both go round the same way and the second
  // comes upon the wreck and the rider from behind.
  const BicycleRunner& next = Add("RacingBicycle", {0, 0, -3.9f}, -90);
  Pass(1);
  Region(bike).OnBound(Zero, Zero, Up);
  Pass(14);
  EXPECT_FALSE(next.Shatter()->IsBroken());
  EXPECT_FALSE(next.riderBindable->IsBound());
}

TEST_F(OvalRace, WaitsForNobodyWhoWasThrownOffOrDroppedOut) {
  Pass(1);
  // Thrown off without a rope: the bike has lost its rider just as if he had been bound.
  GimmickRagdoll::Launch(&rider, {0, 3, 0}, 0);
  Pass(0.1f);
  EXPECT_TRUE(bike.IsRunaway());
  // Raised by hand. It opens the gate immediately, with no frame and no crash needed.
  rider.DroppedOutEvent(rider);
  EXPECT_TRUE(bike.IsGateOpen());
}

// ---- Anywhere in the picture -------------------------------------------------------------------

struct FreeRace : Bicycles, testing::WithParamInterface<const char*> {
  FreeRace() {
    // Free riding needs both the level's name and one of the keys, and both are set before the
    // first bike is added.
    level.SetName(std::string(BicycleRide::LevelName));
    rules.levelFeatureKeys = {GetParam()};
    Add("ShoppingBicycle", {-1, 0, -3});
    Add("RacingBicycle", {1, 0, -3}, 180);
    Add("HighWheeler", {0, 0, 1}, 90);
  }
  static BicycleRide& Ride(const BicycleRunner& bike) { return *bike.Owner().Get<BicycleRide>(); }
};
// Runs each FreeRace test twice, once with either way of riding.
INSTANTIATE_TEST_SUITE_P(Both, FreeRace, testing::Values("BicycleRideA", "BicycleRideB"));

TEST_P(FreeRace, StaysInThePictureAndComesNear) {
  const GroundFrame frame = GroundFrame::Current();
  std::vector<float> away(bikes.size());
  float longestAway = 0;
  Pass(60, [&] {
    for (std::size_t i = 0; i < bikes.size(); ++i) {
      const Vec3 at = bikes[i]->Owner().Position();
      // The picture widens with depth, so the limit is taken at the bike's own depth, with a tenth
      // to spare.
      EXPECT_LT(std::abs(frame.Lateral(at)), frame.HalfWidth(frame.Depth(at)) * 1.1f);
      // Counts how long each bike has been at a depth of 7.5 or more, and starts again from 0 when
      // it comes nearer. The longest such stretch over all bikes has to stay under 16 s.
      away[i] = frame.Depth(at) < 7.5f ? 0 : away[i] + Step;
      longestAway = std::max(longestAway, away[i]);
    }
  });
  EXPECT_LT(longestAway, 16);
  for (const BicycleRunner* bike : bikes) EXPECT_TRUE(Ride(*bike).IsRidden()) << "they don't break each other";
}

TEST_P(FreeRace, FallsOverAndBreaksWithoutItsRider) {
  Pass(3);
  BicycleRunner& bike = *bikes[0];
  Bind(*bike.riderBindable, 1.5f, 2);
  Pass(0.1f);
  // In between there is a bike that has lost its rider but still rolls in one piece.
  EXPECT_FALSE(Ride(bike).IsRidden() || bike.Shatter()->IsBroken());
  float tilt = 0, seconds = 0;
  for (; !bike.Shatter()->IsBroken(); seconds += Step) {
    // Measured before the frame, so the last value is the lean just before it broke: it must have
    // toppled, not burst upright.
    tilt = Angle(bike.Owner().Up(), Up);
    World::Frame(Step);
  }
  EXPECT_GT(tilt, 60);
  EXPECT_LT(seconds, 3);
  EXPECT_NEAR(UntilGateOpens(bike), bike.crashShowSeconds, 0.1f);
}

TEST_P(FreeRace, FliesWhenABolaHitsItAndBreaksWhereItLands) {
  Pass(3);
  BicycleRunner& bike = *bikes[2];
  const Vec3 from = bike.Owner().Position();
  const Vec3 across = Cross(Up, Ride(bike).Heading()) * 8.0f;  // lengthwise it would soon touch the ground with a wheel
  // The start of the binding is enough: the rider is bound and the bike flies before a frame has
  // passed.
  Region(bike).OnBindStarted(from + Up * 0.5f, across);
  EXPECT_TRUE(bike.riderBindable->IsBound());
  EXPECT_EQ(Ride(bike).CurrentMode(), BicycleRide::Mode::Flying);
  float highest = 0, seconds = 0;
  for (; !bike.Shatter()->IsBroken() && seconds < 5; seconds += Step) {
    highest = std::max(highest, bike.Owner().Get<Rigidbody>()->WorldCenterOfMass().y);
    World::Frame(Step);
  }
  EXPECT_GT(highest, 1);
  EXPECT_NEAR(seconds, 0.9f, 0.4f);
  // By now the bike is in pieces, and the late report must neither restart nor prolong the wait
  // for the gate.
  Region(bike).OnBound(from, across, Up);  // the rope is tied later
  EXPECT_NEAR(UntilGateOpens(bike), bike.crashShowSeconds, 0.1f);
}

TEST_F(Bicycles, OnPlannedWaysFlyToTheEndWhateverTheyMeet) {
  level.SetName(std::string(BicycleRide::LevelName));
  rules.levelFeatureKeys = {"BicycleRideB"};
  BicycleRunner& bike = Add("ShoppingBicycle", {});
  Pass(0.1f);
  // Its near face is at z = 0.65, right in the way of a bike sent along z at 8.
  auto& barrel = AddObject("Barrel", {0, 0.5f, 0.9f});
  barrel.Add<BoxCollider>().SetSize({0.5f, 1, 0.5f});
  barrel.Add<Rigidbody>().SetMass(20);
  Region(bike).OnBindStarted(Up * 0.5f, {0, 0, 8});
  // At 0.8 s the bike is past the barrel's place in time but still whole; it breaks by 1.0 s, at
  // the end of the planned flight and not at the obstacle.
  Pass(0.8f);
  EXPECT_FALSE(bike.Shatter()->IsBroken());
  Pass(0.2f);
  EXPECT_TRUE(bike.Shatter()->IsBroken());
}

TEST_F(Bicycles, OnPlannedWaysCrashWhileTheyAreRiddenOnlyIfWanted) {
  level.SetName(std::string(BicycleRide::LevelName));
  rules.levelFeatureKeys = {"BicycleRideB"};
  // The rides read this same loaded object, so a change here reaches them at once.
  const auto tuning = Assets::Load<BicycleRideBTuning>(BicycleRideB::TuningResourcePath);
  // Half a metre apart, the two are close enough to crash from the start, so the setting alone
  // decides.
  const BicycleRunner &one = Add("ShoppingBicycle", {}), &other = Add("RacingBicycle", {0.5f, 0, 0});
  Pass(0.1f);
  EXPECT_FALSE(one.Shatter()->IsBroken() || other.Shatter()->IsBroken());
  tuning->crashWhileRiding = true;
  Pass(0.1f);
  // Put back before the check, since the object is shared and later tests expect it to be off.
  tuning->crashWhileRiding = false;
  EXPECT_TRUE(one.Shatter()->IsBroken() && other.Shatter()->IsBroken());
}

TEST_F(Bicycles, RideFreelyInOneLevelAloneAndByItsOwnKeyFirst) {
  rules.levelFeatureKeys = {"BicycleRideB"};
  BicycleRunner& bike = Add("RacingBicycle", {});
  Pass(0.1f);
  // The key is there but the level has not been given the name, so the bike keeps its ordinary
  // ride.
  EXPECT_FALSE(bike.HasRideOverride());

  LevelTable table;
  table.levelFeatureKeys = {"BicycleRideA"};
  // The rules are asked before the table: their B wins over the table's A, which counts once the
  // rules name no key.
  EXPECT_EQ(ResolveFeatureArm("BicycleRideA", "BicycleRideB", &rules, &table), FeatureArm::B);
  rules.levelFeatureKeys = {};
  EXPECT_EQ(ResolveFeatureArm("BicycleRideA", "BicycleRideB", &rules, &table), FeatureArm::A);
}

// ---- In the saddle -----------------------------------------------------------------------------

TEST_F(Bicycles, AreHeldByTheGripsAndDrivenByThePedals) {
  auto& driver = AddObject("Poses").Add<BicycleRidePoseDriver>();
  for (const char* name : {"ShoppingBicycle", "RacingBicycle", "HighWheeler"}) {
    // The count before adding gives places at x = 0, 3 and 6, so the bikes do not touch.
    BicycleRunner& bike = Add(name, {static_cast<float>(bikes.size()) * 3, 0, 0});
    bike.courseCenter = &AddObject("Centre", bike.Owner().Position() + Forward * 3.0f);
    driver.entries.push_back({&bike.riderBindable->Owner(), &bike.Owner()});
  }
  float handsOff = 0, feetOff = 0;  // m at worst
  // Keeps the worst distance over all riders and all calls, so a single bad moment is enough to
  // fail. It measures the animated bones, not the physics bodies.
  const auto look = [&] {
    for (const BicycleRunner* bike : bikes) {
      const auto bone = [&](PartId part) { return Part(*bike->riderBindable, part).animBone; };
      const auto off = [&](Vec3 place, const char* point) {
        return Distance(place, bike->Owner().Descendant(point)->Position());
      };
      // The hand has no part of its own here; it is the first child of the lower arm's bone.
      const SceneObject& hand = *bone(PartId::LeftLowerArm)->Children().front();
      handsOff = std::max(handsOff, off(Bola::HeldItemHandIk::PalmCenter(hand), "HandPoint_L"));
      feetOff = std::max(feetOff, off(bone(PartId::RightFoot)->Position(), "Pedal_R"));
    }
  };
  Pass(0.5f);
  // Checked before measuring, since distances mean something only when all three riders are posed.
  ASSERT_EQ(driver.ReadyRiders(), 3);
  Pass(2, look);
  Wind(*bikes[0]->riderBindable, 0.8f, 1.2f);
  look();  // also while a rope winds round somebody
  EXPECT_LT(handsOff, 0.03f);
  EXPECT_LT(feetOff, 0.1f) << "an ankle's height";
}

}  // namespace
}  // namespace Doduva
