// A dinosaur runs round, eats whom it is served, and is stopped by ropes and ice.
#include "engine/animation/Animator.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/animals/hunters/DinoChaseDirector.h"
#include "game/animals/hunters/DinoChaseMath.h"
#include "game/levels/Level.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/sound/Heard.h"

namespace Doduva {
namespace {

using Bola::BindRegionKind;
using Bola::PartId;
using Bola::RagdollBindable;

// Drives a DinoRunner from the HungryDinosaur template through its phases: it circles, takes a
// request to eat, bends down, devours and circles again, unless a bound region stops it. Request
// and Tie call the dinosaur directly, so these tests need neither a director nor a thrown bola,
// while the counters record its events. Chases adds a DinoChaseDirector, which makes the requests
// itself and holds the level's gate. The last tests check the places of people in a built level
// and the arithmetic behind them.
struct Dinosaurs : Bola::BindStage {
  Level& level = (new SceneObject("Level"))->Add<Level>();
  // The level has to be declared before the dinosaur, because members are initialised in that
  // order and this one is created below it.
  DinoRunner& dino =
      *Instantiate(*Assets::Template("Props/HungryDinosaur"), {2.4f, 0, 0}, Quat(), &level.Owner()).Get<DinoRunner>();
  int eaten = 0, stopped = 0;

  Dinosaurs() {
    dino.EatFinished.Add([this](BoundEnemyDevour*) { ++eaten; });
    dino.IncapacitatedEvent.Add([this] { ++stopped; });
  }
  RagdollBindable& Serve(Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().Parent()->SetParent(&level.Owner());
    person.Owner().Add<BoundEnemyDevour>();
    return person;
  }
  bool Request(const RagdollBindable& person) {
    return dino.RequestEat(person.Owner().Get<BoundEnemyDevour>(), &Part(person, PartId::Hips).body->Owner());
  }
  void Tie(BindRegionKind kind) {
    // Binds the matching regions straight away, with no rope and no frame in between.
    for (auto* region : dino.Owner().GetAll<Bola::BindableCurveRegion>())
      if (region->Kind() == kind) region->OnBound(Zero, Zero, Up);
  }
  // The tilt in degrees between the dinosaur's own up and the world's: 0 on its feet, 90 on its
  // side.
  float Turned() const { return Angle(dino.Owner().Up(), Up); }
};

TEST_F(Dinosaurs, RunRoundAndEat) {
  const RagdollBindable& person = Serve({-2.4f, 0, 0});
  const BoundEnemyDevour& devour = *person.Owner().Get<BoundEnemyDevour>();
  // The circle lies round the origin, and the distance is checked on every frame, so a short cut
  // in between would show.
  Pass(2, [&] { EXPECT_NEAR(Length(Flat(dino.Owner().Position())), dino.circleRadius, 0.35f); });
  EXPECT_GT(dino.AngularSpeedRad(), 0.7f);
  EXPECT_LT(Turned(), 2) << "on its feet";

  // There is no meal to finish while it circles, so the call has to refuse.
  EXPECT_FALSE(dino.ForceFinishEat());
  ASSERT_TRUE(Request(person));
  EXPECT_FALSE(Request(person)) << "busy";
  // The wait is capped at 150 frames, and the assertion after it reports a dinosaur that never
  // arrived.
  for (int i = 0; i < 150 && dino.Phase() != DinoPhase::Eating; ++i) World::Frame(Step);
  ASSERT_EQ(dino.Phase(), DinoPhase::Eating);
  // The mouth takes hold between 0.8 s and 1 s after the eating phase began; before that the
  // person must be left alone.
  Pass(0.8f);
  EXPECT_FALSE(devour.IsDevourStarted()) << "its mouth isn't down yet";
  Pass(0.2f);
  EXPECT_TRUE(devour.IsDevourStarted());
  Pass(0.5f);
  EXPECT_FALSE(Heard().empty()) << "it snaps and gulps";
  Pass(0.8f);
  EXPECT_TRUE(devour.IsDevoured());
  EXPECT_EQ(eaten, 1);
  EXPECT_EQ(dino.Phase(), DinoPhase::Circling);
}

TEST_F(Dinosaurs, FallOverTheirLegsAndStruggleElsewhere) {
  const RagdollBindable& person = Serve({-2.4f, 0, 0});
  Pass(0.5f);
  ASSERT_TRUE(Request(person));
  // The request is already accepted, so the neck has to interrupt a running hunt and not just a
  // round.
  Tie(BindRegionKind::Neck);
  Pass(0.6f);
  EXPECT_EQ(dino.Phase(), DinoPhase::HardStopStruggle);
  EXPECT_LT(Length(Flat(dino.Owner().Get<Rigidbody>()->Velocity())), 0.1f);
  // A struggling dinosaur takes no new meal and does not celebrate either.
  EXPECT_FALSE(Request(person) || dino.CelebrateVictory());
  // Bound legs still count after the neck: the struggle gives way to a fall, which tilts it by
  // more than 60 degrees.
  Tie(BindRegionKind::Legs);
  Pass(1.3f);
  EXPECT_EQ(dino.Phase(), DinoPhase::Done);
  EXPECT_GT(Turned(), 60);
  Tie(BindRegionKind::Tail);
  EXPECT_EQ(dino.Phase(), DinoPhase::Done) << "it can't fall any deeper";
  // Three regions were tied, yet the event is raised once.
  EXPECT_EQ(stopped, 1);
  EXPECT_EQ(eaten, 0) << "the meal was cut off";
}

// ---- The chase -------------------------------------------------------------------------------------------

struct Chases : Dinosaurs {
  // Both stand 2.4 from the middle, as far out as the dinosaur starts. The base class is complete
  // by now, so Serve can use its level.
  std::array<RagdollBindable*, 2> people{&Serve({0, 0, 2.4f}), &Serve({-2.4f, 0, 0})};
  DinoChaseDirector& chase = (new SceneObject("Chase", &level.Owner()))->Add<DinoChaseDirector>();

  Chases() {
    chase.dino = &dino;
    // The director gets its dinosaur and its people before the first frame runs. The order of
    // enemyRoots is also the order of the binding below.
    for (const RagdollBindable* person : people) {
      person->Owner().Add<ActiveRagdoll::RagdollWalker>();
      chase.enemyRoots.emplace_back(&person->Owner());
    }
    Pass(0.2f);
  }
};

TEST_F(Chases, ServeWhoeverIsBoundInTurn) {
  EXPECT_TRUE(chase.IsGateOpen());
  for (RagdollBindable* person : people) Bind(*person, 0.7f, 1.1f);
  const auto isEaten = [&](int i) {
    return people[static_cast<std::size_t>(i)]->Owner().Get<BoundEnemyDevour>()->IsDevoured();
  };
  EXPECT_FALSE(chase.IsGateOpen()) << "the level waits for dinner";
  // Each meal has up to 500 frames. The first wait stops as soon as person 0 is eaten, so the next
  // line can prove that person 1 is still waiting.
  for (int i = 0; i < 500 && !isEaten(0); ++i) World::Frame(Step);
  EXPECT_TRUE(isEaten(0) && !isEaten(1));
  for (int i = 0; i < 500 && !isEaten(1); ++i) World::Frame(Step);
  ASSERT_TRUE(isEaten(1));
  EXPECT_TRUE(chase.IsGateOpen());
  Pass(2);
  EXPECT_EQ(dino.Phase(), DinoPhase::Victory);
}

TEST_F(Chases, EndWithTheDinosaur) {
  Bind(*people[0], 0.7f, 1.1f);
  Tie(BindRegionKind::Legs);
  // With the dinosaur down nobody can be eaten any more, so the gate opens although one person is
  // bound and uneaten.
  EXPECT_TRUE(chase.IsGateOpen());
  Pass(1.4f);
  EXPECT_TRUE(level.IsPlaying()) << "it is still falling";
  // The level ends between 1.4 s and 1.6 s after the legs were tied.
  Pass(0.2f);
  EXPECT_EQ(level.CurrentState(), Level::State::Completed);
  EXPECT_FALSE(people[0]->Owner().Get<BoundEnemyDevour>()->IsDevourStarted());
}

TEST(DinoChases, KeepEverybodyInHisPlace) {
  const NewWorld world;
  Random::Seed(1);
  const SceneObject& level = Instantiate(*Assets::Template("Levels/Dev/DinoChase"));
  const auto& chase = *level.InChildren<DinoChaseDirector>();
  const auto measure = [&] {
    for (std::size_t i = 0; i < chase.enemyRoots.size(); ++i) {
      const Vec3 place = GimmickRagdoll::BodyPoint(chase.enemyRoots[i]->Get<RagdollBindable>());
      const float ahead = AnimalMotion::AngleRound(Zero, place) - chase.dino->CurrentAngleRad();
      // Both angles may lie on different sides of the seam at half a turn, so the difference is
      // wrapped before it is compared. The offsets are in degrees and the rest in radians; 0.35 is
      // about 20 degrees.
      EXPECT_LT(std::abs(DinoChaseMath::WrapRad(ahead - chase.slotOffsetsDeg[i] * DegToRad)), 0.35f) << i;
      EXPECT_NEAR(Length(Flat(place)), chase.dino->circleRadius, 0.5f) << i;
    }
  };
  for (int second = 0; second < 14; ++second) {
    for (int i = 0; i < 50; ++i) World::Frame(0.02f);
    // The first five seconds are left for settling in. After that the places are measured once a
    // second, nine times in all.
    if (second >= 5) measure();
  }
}

TEST(DinoChaseMathTest, KeepsPeopleInTheirPlaces) {
  using Math = DinoChaseMath;
  for (const bool clockwise : {false, true}) {
    // 3 + 0.5 = 3.5 lies beyond Pi and wraps to about -2.78. Clockwise is the mirror image, so one
    // sign serves both ways.
    const float way = clockwise ? -1.0f : 1.0f, place = Math::SlotAngle(3 * way, 0.5f, clockwise);
    EXPECT_NEAR(place, (3.5f - 2 * Pi) * way, 1e-4f);
    // From 3.1 to 3.5 are 0.4 radians, which on a radius of 2 make an arc of 0.8. Without wrapping
    // the difference would be nearly a full turn.
    EXPECT_NEAR(Math::SlotErrorArcMeters(place, 3.1f * way, 2, clockwise), 0.8f, 1e-4f) << "he lags, across the seam";
    // An arc of 1 on a radius of 2 is half a radian, so z is 2 * sin(0.5), about 0.96.
    const Vec3 carrot = Math::CarrotPosition({1, 0, 0}, 2, 0, 1, clockwise);
    EXPECT_NEAR(carrot.z, 2 * std::sin(0.5f) * way, 1e-4f) << "ahead of him";
  }
  EXPECT_FLOAT_EQ(Math::SpeedServoMultiplier(1, 2, 2, 1, 0.25f, 0.6f, 1.5f), 1.25f);
  EXPECT_FLOAT_EQ(Math::SpeedServoMultiplier(0, 2, 2, 1, 0.25f, 0.6f, 1.5f), 0.6f);
  // 1.8 is 0.2 short of 2, and 1.5 times that is added: 2.3. At 2.5 the radius stays 2, so nothing
  // is taken off on the outside.
  EXPECT_FLOAT_EQ(Math::CorrectedCarrotRadius(2, 1.8f, 1.5f, 0.8f), 2.3f);
  EXPECT_FLOAT_EQ(Math::CorrectedCarrotRadius(2, 2.5f, 1.5f, 0.8f), 2);
}

}  // namespace
}  // namespace Doduva
