// A carousel and tea cups under too much power.
#include "game/gimmicks/rides/CupBreakerRunaway.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Checks what too much power does to a ride and the people on it. Strikes, or OnPower by way of a
// cable, raise the ride's stage; a runaway speeds the deck up twelvefold and then bursts the cups.
// Riders follow a seat through RagdollMountRider, and seats hang from the deck or a cup and so
// turn with it. The fixture joins deck, riders and ride by hand, and AddRider and AddCup also
// enter what they build in the lists of riders and cups.
struct Rides : GimmickStage {
  SceneObject& place = AddObject("Ride");
  RideSpinner& deck = (new SceneObject("Deck", &place))->Add<RideSpinner>();
  RideRiders& riders = place.Add<RideRiders>();
  RideElectricBoost& ride = place.Add<RideElectricBoost>();

  Rides() {
    ride.spinners = {&deck};
    ride.riders = &riders;
  }
  Bola::RagdollBindable& AddRider(SceneObject& seat) {
    auto& person = AddBystander(seat.Position());
    auto& mount = person.Owner().Add<RagdollMountRider>();
    mount.saddleAnchor = &seat;
    riders.mounts.emplace_back(&mount);
    return person;
  }
  SceneObject& AddSeat(Vec3 at, SceneObject* on = nullptr) {
    auto& seat = *new SceneObject("Seat", on ? on : &deck.Owner());
    // Set after parenting and in world space, so a seat lands at the given place whatever it hangs
    // from.
    seat.SetPosition(at);
    return seat;
  }
  Rigidbody& AddCup(Vec3 at) {
    auto& cup = AddSeat(at).Add<Rigidbody>();
    // Kinematic, so that it is carried by the deck until a burst lets it go.
    cup.SetKinematic(true);
    cup.Owner().Add<BoxCollider>().SetSize({1, 0.8f, 1});
    cup.Owner().Get<BoxCollider>()->SetEnabled(false);
    ride.cups.emplace_back(&cup);
    return cup;
  }
};

TEST_F(Rides, GondolasStayUprightWhileHorsesBob) {
  auto& wheel = AddObject("Wheel").Add<RideSpinner>();
  wheel.localAxis = Forward;
  wheel.degPerSecond = 90;
  auto &gondola = *new SceneObject("Gondola", &wheel.Owner()), &horse = *new SceneObject("Horse", &wheel.Owner());
  gondola.SetLocalPosition({0, 2, 0});
  wheel.uprightChildren = {&gondola};
  wheel.swingAmplitudeDeg = 0;
  wheel.bobbers = {&horse};
  // Run by hand now that the axis, the children and the bobbers are set.
  wheel.OnCreate();
  Pass(1);
  // A quarter turn about Forward takes it from (0, 2) to (-2, 0). With the swing at 0 it must
  // point straight up.
  EXPECT_NEAR(gondola.Position().x, -2, 0.05f);
  EXPECT_NEAR(Angle(gondola.Up(), Up), 0, 0.1f);
  // A sine is at its lowest there, so 0.25 m is the full height of the bob.
  EXPECT_NEAR(horse.LocalPosition().y, -0.25f, 0.01f) << "three quarters of a cycle";
  EXPECT_NEAR(wheel.WorldAngularVelocity().z, Pi / 2, 0.01f);
}

TEST_F(Rides, ThreeElectricBolasThrowEverybodyOff) {
  auto &front = AddRider(AddSeat({0, 1, -1})), &side = AddRider(AddSeat({1, 1, 0}));
  for (int stage = 1; stage <= 3; ++stage) {
    Land({0, 1, 0});
    Pass(0.5f);
    EXPECT_EQ(ride.Stage(), stage);
  }
  EXPECT_GT(deck.CurrentDegPerSecond(), 50);
  EXPECT_FALSE(front.IsBound());
  // Measured before the throw, which comes between 0.5 and 1.1 s after the third strike; the rise
  // is judged against it.
  const float height = Part(front, Bola::PartId::Hips).body->Position().y;
  Pass(0.6f);
  EXPECT_TRUE(front.IsBound() && side.IsBound()) << "it counts";
  EXPECT_GT(Part(front, Bola::PartId::Hips).body->Position().y, height + 0.5f);
  EXPECT_FALSE(front.Owner().Get<RagdollMountRider>()->IsFollowing());
}

TEST_F(Rides, PowerArrivesThroughTheCableAndMayPassSeveralStages) {
  auto& cable = AddObject("Cable").Add<LineRenderer>();
  cable.points = {{0, 0, -10}, {0, 0, -3}};
  // With direct strikes off, the bola that lands on the ride leaves it at stage 0, and power has
  // to come down the cable.
  ride.acceptDirectStrikes = false;
  ride.surge = &cable.Owner().Add<CableSurge>();
  ride.surge->cables = {&cable};
  Land({0, 1, 0});
  ride.OnPower(2);
  Pass(0.4f);
  EXPECT_EQ(ride.Stage(), 0) << "7 m at 14 m/s";
  Pass(0.2f);
  EXPECT_EQ(ride.Stage(), 2);
}

TEST_F(Rides, ARunawayBurstsItsCupsAndLeavesNobodyInThem) {
  const Rigidbody& cup = AddCup({1.2f, 0.5f, 0});
  auto& rider = AddRider(AddSeat({1.2f, 0.8f, 0}, &cup.Owner()));
  EXPECT_TRUE(ride.BeginRunaway());
  EXPECT_FALSE(ride.BeginRunaway());
  Pass(0.6f);
  // Halfway through the 1.2 s the factor is close to the square root of 12, about 3.46, where a
  // straight ramp would give 6.5. It grows by ratio, slowly at first.
  EXPECT_NEAR(ride.RunawayMultiplierNow(), 3.47f, 0.15f);
  Pass(2);
  // 2.6 s in: at full speed, but 0.1 s short of 1.2 + 1.5 = 2.7 s, when the cups burst.
  EXPECT_NEAR(deck.CurrentDegPerSecond(), 8 * 12, 0.01f);
  EXPECT_TRUE(cup.IsKinematic()) << "1.2 s up to full speed, 1.5 s at it";
  Pass(0.6f);
  EXPECT_FALSE(cup.IsKinematic());
  EXPECT_TRUE(rider.IsBound());
  EXPECT_GT(Part(rider, Bola::PartId::Hips).body->Position().y, cup.WorldCenterOfMass().y + 0.8f);
}

TEST_F(Rides, WhoeverIsBoundInHisCupHopsOutOfIt) {
  auto& rider = AddRider(AddSeat({0, 0.4f, -1}));
  Pass(0.1f);
  Bind(rider, 1, 1.4f);
  Pass(2);
  // He sat 1 m from the axis and is now more than 2 m from it, so he went outward.
  EXPECT_LT(Part(rider, Bola::PartId::Hips).body->Position().z, -2);
}

TEST_F(Rides, WhoeverFellOffBeforeStaysWhereHeIsBound) {
  auto& rider = AddRider(AddSeat({0, 0.4f, -1}));
  Pass(0.1f);
  // He no longer follows his seat, so being bound 5 m out must not set off the hop.
  rider.Owner().Get<RagdollMountRider>()->StopFollowing();
  rider.Owner().SetPosition({0, 0, -5});
  Pass(0.5f);
  Bind(rider, 1, 1.4f);
  Pass(2);
  EXPECT_NEAR(Part(rider, Bola::PartId::Hips).body->Position().z, -5, 1);
}

TEST_F(Rides, WhomARopeWindsRoundIsLeftToItAndFalls) {
  auto& rider = AddRider(AddSeat({0, 1, -1}));
  Pass(0.1f);
  Wind(rider, 1.6f, 2);
  // The rope winding round him doesn't make him bound yet, but it keeps him out of the throw: he
  // drops near z = -1 and isn't hurled outward.
  riders.FlingAll(72);
  EXPECT_FALSE(rider.IsBound());
  Pass(0.5f);
  EXPECT_LT(Part(rider, Bola::PartId::Hips).body->Position().y, 1.3f);
  EXPECT_NEAR(Part(rider, Bola::PartId::Hips).body->Position().z, -1, 0.5f);
}

TEST_F(Rides, WithTheKeyAFuseBoxTakesTheGeneratorsPlace) {
  // Both rounds share one ride, and a runaway begins only once, so the round without the key has
  // to go first.
  for (const bool on : {false, true}) {
    rules.levelFeatureKeys = {on ? "CupBreakerRunaway" : "FireDetonate"};
    auto &generator = AddObject("Generator", {5, 0, 0}), &box = AddObject("Breaker", {5, 0, 0});
    box.SetActive(false);
    auto& breaker = box.Add<BreakerPanel>();
    auto& switcher = AddObject("Runaway");
    switcher.SetActive(false);
    auto& runaway = switcher.Add<CupBreakerRunaway>();
    runaway.generator = &generator;
    runaway.breakerRoot = &box;
    runaway.breaker = &breaker;
    runaway.ride = &ride;
    // Waking it is what picks between generator and fuse box, so its fields must be set by now.
    switcher.SetActive(true);
    EXPECT_EQ(generator.IsActive(), !on);
    EXPECT_EQ(box.IsActive(), on);
    // Fire, to show that with the key the box answers to more than current.
    Bola::ElementFieldHub::NotifyFlightSweep(NewBola(), {5, 1, -1}, {5, 1, 1}, ElementOf(Kind::Fire));
    EXPECT_EQ(ride.RunawayBegun(), on);
  }
}

}  // namespace
}  // namespace Doduva
