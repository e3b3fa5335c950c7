// A horse carries, drags and throws its rider; fire makes it bolt and current stops it.
#include "engine/app/TouchScript.h"
#include "game/animals/riding/HorseLegCincher.h"
#include "game/animals/riding/HorseRunner.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/flow/GameManager.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "game/levels/Level.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Bola::BindableCurveRegion;
using Bola::BindRegionKind;
using Bola::PartId;
using Bola::RagdollBindable;
using Phase = HorseRunner::Phase;

// Puts horses from templates into a physics stage and checks phase, speed and gate as time is
// stepped with Pass. Neck and legs are tied by reporting the region as bound, without a thrown
// rope. RiddenHorses joins a ragdoll to the saddle and the reins, so that its tests can follow
// what a bind of one does to the other. HorseLevel loads the whole game scene instead and runs it
// frame by frame, once with a scripted finger. Most expected moments are sums of the passes before
// them, so a changed Pass shifts the checks after it.
struct Horses : Bola::BindStage {
  HorseRunner& AddHorse(const char* name = "Horse") {
    // Two metres from the origin, which the tests take as the centre of the circle: they read the
    // distance from it as the radius.
    return *Instantiate(*Assets::Template(std::string("Props/Animals/") + name), {2, 0, 0}, Quat()).Get<HorseRunner>();
  }
  static BindableCurveRegion& Region(const HorseRunner& horse, BindRegionKind kind) {
    for (auto* region : horse.Owner().GetAll<BindableCurveRegion>())
      if (region->Kind() == kind) return *region;
    throw std::logic_error("no such region");
  }
  // Takes effect within the call: tests read the new phase straight afterwards, with no Pass
  // between.
  static void Tie(const HorseRunner& horse, BindRegionKind kind) { Region(horse, kind).OnBound(Zero, Zero, Up); }
  static float SpeedOf(const HorseRunner& horse) { return Length(Flat(horse.Owner().Get<Rigidbody>()->Velocity())); }
};

struct RiddenHorses : Horses {
  // Members are made in the order of declaration, so the horse exists before its rider, and the
  // constructor body joins the two.
  HorseRunner& horse = AddHorse("SaddleHorse");
  RagdollBindable& rider = AddTarget({2, 0.4f, 0});

  RiddenHorses() {
    rider.Owner().Add<RagdollRopeTension>();
    new SceneObject("LeashGrip", &Part(rider, PartId::LeftLowerArm).body->Owner());
    auto& seat = rider.Owner().Add<RagdollMountRider>();
    seat.saddleAnchor = horse.Owner().Descendant("Saddle");
    seat.yawSource = &horse.Owner();
    seat.mountLocalOffset = {0, -0.9f, 0};
    horse.riderBindable = &rider;
    // The horse was instantiated before it had a rider. Switching it off and on runs its enabling
    // once more, now with riderBindable and the seat set.
    horse.SetEnabled(false);
    horse.SetEnabled(true);
    Pass(1);
  }
  // The straight distance between the two pins, so both ends must be pinned; the drag test asserts
  // this for EndA before it measures.
  float ReinSpan() const { return Distance(horse.reinRope->EndA().PinWorld(), horse.reinRope->EndB().PinWorld()); }
};

TEST_F(RiddenHorses, DragTheirRiderByTheReins) {
  EXPECT_FALSE(horse.IsGateOpen());
  Bind(rider, 1.5f, 2);
  EXPECT_EQ(horse.CurrentPhase(), Phase::DraggingRider);
  // The gate is still shut 1.7 s after the bind and open at 1.9 s, so the delay must end between
  // the two.
  Pass(1.7f);
  EXPECT_FALSE(horse.IsGateOpen());
  Pass(0.2f);
  EXPECT_TRUE(horse.IsGateOpen());
  ASSERT_TRUE(horse.reinRope->EndA().HasPin());
  float longest = 0, way = 0;
  Vec3 last = rider.shape.CenterOfMass();
  Pass(4, [&] {
    longest = std::max(longest, ReinSpan());
    const Vec3 before = std::exchange(last, rider.shape.CenterOfMass());
    // Adds up the path from sample to sample, not the distance from the start. Somebody dragged
    // once round the circle ends where he began and still has a long way behind him.
    way += Distance(before, last);
  });
  EXPECT_LT(longest, horse.dragReinLength * 2);
  EXPECT_GT(way, 3) << "through the dust";
  EXPECT_LT(last.y, 0.7f);
  // A tied neck ends the drag too: one second later the horse has to be all but standing.
  Tie(horse, BindRegionKind::Neck);
  Pass(1);
  EXPECT_LT(SpeedOf(horse), 0.2f);
}

TEST_F(RiddenHorses, ThrowHimWhenTheirLegsAreTied) {
  Tie(horse, BindRegionKind::Legs);
  // Tying the legs binds the rider and unpins the rein in the same call; no time has passed yet.
  EXPECT_TRUE(rider.IsBound());
  EXPECT_FALSE(horse.reinRope->EndA().HasPin());
  EXPECT_EQ(horse.CurrentPhase(), Phase::LegsFall);
  Pass(1.1f);
  EXPECT_FALSE(horse.IsGateOpen());
  Pass(0.2f);
  EXPECT_TRUE(horse.IsGateOpen());
  // 0 degrees would be upright and 90 flat on its side.
  EXPECT_GT(Angle(horse.Owner().Up(), Up), 60);
  Tie(horse, BindRegionKind::Neck);
  EXPECT_EQ(horse.CurrentPhase(), Phase::Done) << "it can't fall any deeper";
}

TEST_F(RiddenHorses, DragHimOnceTheyHaveComeToAgain) {
  // A shock of 1 s. The rider is bound 0.2 s into it, so the horse is still stunned then and takes
  // up the drag only when the shock is over, which the next pass of 1 s covers.
  horse.OnConducted(nullptr, Zero, 1, 1);
  Pass(0.2f);
  Bind(rider, 1.5f, 2);
  EXPECT_EQ(horse.CurrentPhase(), Phase::ZapStun);
  Pass(1);
  EXPECT_EQ(horse.CurrentPhase(), Phase::DraggingRider);
  Pass(2);
  EXPECT_TRUE(horse.IsGateOpen());
}

TEST_F(RiddenHorses, KickHimAwayOnceTheyHaveLeftHisIce) {
  Bola::CrystalFit fit;
  // The crystal is set on the very spot where the horse is, so at first the horse stands in the
  // ice. That is why nothing may be launched after 1 s, but must be after 10.
  fit.basePoint = Flat(horse.Owner().Position());
  fit.height = 1.8f, fit.radius = 0.4f;
  auto& crystal =
      *Bola::IceCrystalPresenter::Spawn(Assets::Load<Bola::BolaElementDefinition>("Elements/Ice"), fit, &rider.Owner());
  Pass(1);
  EXPECT_FALSE(crystal.Knockback()->Launched());
  Pass(9);
  EXPECT_TRUE(crystal.Knockback()->Launched());
  EXPECT_GT(FlatDistance(crystal.Owner().Position(), fit.basePoint), 2);
}

TEST_F(RiddenHorses, WaitForNobodyWhoHasDroppedOut) {
  // Raises the event by hand; the gate has to open within the call.
  rider.DroppedOutEvent(rider);
  EXPECT_TRUE(horse.IsGateOpen());
}

TEST_F(Horses, BoltFromFireOnTheSameCircle) {
  HorseRunner& horse = AddHorse();
  Pass(2);
  EXPECT_TRUE(horse.IsGateOpen());
  // Taken before the fright, to show that twice the speed doesn't widen the circle by more than
  // half a metre.
  const float radius = Length(Flat(horse.Owner().Position()));
  EXPECT_NEAR(SpeedOf(horse), horse.runSpeed, 0.2f);
  horse.OnFireSpook(Zero);
  Pass(2.5f);
  EXPECT_NEAR(SpeedOf(horse), horse.runSpeed * 2, 0.4f);
  EXPECT_NEAR(Length(Flat(horse.Owner().Position())), radius, 0.5f);
  // The fright counts from the latest fire: 2.8 s after this second one it still holds, and 4 s
  // after it the speed is back to normal.
  horse.OnFireSpook(Zero);
  Pass(2.8f);
  EXPECT_TRUE(horse.IsSpooked()) << "frightened anew";
  Pass(1.2f);
  EXPECT_NEAR(SpeedOf(horse), horse.runSpeed, 0.4f);
}

TEST_F(Horses, StandStunnedUntilTheLastShockIsOver) {
  HorseRunner& horse = AddHorse();
  Pass(1);
  horse.OnConducted(nullptr, Zero, 1, 1);
  Pass(0.5f);
  // The first shock would end at 1 s; this one, given at 0.5 s, moves the end to 1.5 s. The short
  // one after it would end at 0.6 s and must not cut that down. So the horse is stunned at 1.3 s
  // and circling at 1.7 s.
  horse.OnConducted(nullptr, Zero, 1, 2);
  horse.OnConducted(nullptr, Zero, 0.1f, 3);
  Pass(0.8f);
  EXPECT_TRUE(horse.IsZapped() && horse.IsGateOpen());
  EXPECT_LT(SpeedOf(horse), 0.1f);
  Pass(0.4f);
  EXPECT_EQ(horse.CurrentPhase(), Phase::Circling);
  // Shocks that overlap count as one.
  EXPECT_EQ(horse.ZapCount(), 1);
}

TEST_F(Horses, LeapOverFallenOnes) {
  HorseRunner &fallen = AddHorse(), &next = AddHorse();
  // The opposite point of the same circle, so that this horse runs up to the fallen one from half
  // a round away.
  next.Owner().Get<Rigidbody>()->SetPosition({-2, 0, 0});
  Pass(0.5f);
  Tie(fallen, BindRegionKind::Legs);
  float highest = 0;
  Pass(4, [&] { highest = std::max(highest, next.Owner().Position().y); });
  EXPECT_GT(highest, 0.6f);
  EXPECT_EQ(next.CurrentPhase(), Phase::Circling);
}

TEST_F(Horses, LieOnTheirSideAlsoAfterAFallThatIsLeftToPhysics) {
  HorseRunner& horse = AddHorse();
  horse.physicalFall = true;
  Pass(1);
  Tie(horse, BindRegionKind::Legs);
  Pass(5);
  EXPECT_NEAR(Angle(horse.Owner().Up(), Up), horse.physFallStopAngle, 10);
}

TEST_F(Horses, HaveTheirLegsDrawnTogetherByTheRope) {
  HorseRunner& horse = AddHorse();
  // Without a gait the hooves keep their places, and what changes between them is the rope's
  // doing.
  horse.runSpeed = 0;
  BindableCurveRegion& legs = Region(horse, BindRegionKind::Legs);
  const SceneObject &left = *horse.Owner().Descendant("Left_ForeHoof"),
                    &right = *horse.Owner().Descendant("Right_HindHoof");
  Pass(0.5f);
  const float apart = Distance(left.Position(), right.Position());
  legs.RegionProgressEvent(legs, 0.5f);
  Pass(0.1f);
  const float half = Distance(left.Position(), right.Position());
  EXPECT_LT(half, apart * 0.8f);
  legs.RegionProgressEvent(legs, 1);
  // A lower progress after a higher one must not open the legs again. With hooves 1 m apart at
  // first, half the progress has to bring them under 0.8 m, and the end under 0.7 of that.
  legs.RegionProgressEvent(legs, 0.2f);
  Pass(0.1f);
  EXPECT_LT(Distance(left.Position(), right.Position()), half * 0.7f) << "never looser";
}

// Seen from the side: a hoof that stands on the ground doesn't slide over it.
TEST_F(Horses, KeepPaceWithTheGround) {
  for (const float speed : {2.2f, 5.0f}) {
    HorseRunner& horse = AddHorse();
    // On so wide a circle the path is nearly straight, and turning hardly adds to what the hoof
    // slides. The position below lies on this circle.
    horse.circleRadius = 60;
    horse.runSpeed = speed;
    horse.Owner().Get<Rigidbody>()->SetPosition({60, 0, 0});
    horse.Owner().Get<Rigidbody>()->SetUseGravity(false);  // there is no floor so far out
    const SceneObject& hoof = *horse.Owner().Descendant("Left_ForeHoof");
    Pass(2);
    Vec3 last = hoof.Position();
    float slid = 0;
    int standing = 0;
    Pass(2, [&] {
      const Vec3 now = hoof.Position(), before = std::exchange(last, now);
      // Both samples must be low; otherwise the steps in which the hoof lifts off or lands would
      // count as sliding.
      if (now.y > 0.115f || before.y > 0.115f) return;
      // Metres per step divided by Step are metres per second. The mean may reach 0.4 of the
      // running speed, thus 2 m/s at 5.
      slid += FlatDistance(now, before) / Step;
      ++standing;
    });
    ASSERT_GT(standing, 10) << speed;
    EXPECT_LT(slid / static_cast<float>(standing), speed * 0.4f) << speed;
    Destroy(&horse.Owner());
  }
}

// The whole level, from the stroke on: rider and trainer in one rope, which may be of ice.
struct HorseLevel : testing::Test, Bola::WholeGame {
  static Ref<HorseRunner> Begin() {
    World::Reset();
    // A fixed seed makes every run of the level the same.
    Random::Seed(6);
    Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>()->onlyLevel =
        Assets::Template("Levels/Dev/Horse");
    Pass(0.1f);
    return Ref<HorseRunner>(FindFirst<HorseRunner>());
  }
};

TEST_F(HorseLevel, GoesRoundOnTheNarrowestScreen) {
  // Set before Begin, so that the level already starts on the narrow screen.
  Graphics::SetScreenSize(1080, 2400);
  const Ref<HorseRunner> horse = Begin();
  float left = 0, right = 0;
  // 300 frames of 0.02 s are 6 s, in which the horse must pass 1.2 m on both sides of the middle.
  for (int i = 0; i < 300; ++i) {
    World::Frame(0.02f);
    left = std::min(left, horse->Owner().Position().x);
    right = std::max(right, horse->Owner().Position().x);
  }
  EXPECT_LT(left, -1.2f);
  EXPECT_GT(right, 1.2f);
  EXPECT_GT(Horses::SpeedOf(*horse), 1.8f);
}

TEST_F(HorseLevel, IsClearedWithTwoInOneRopeWhoseReinsHold) {
  for (const char* element : {"", "Elements/Ice"}) {
    const Ref<HorseRunner> horse = Begin();
    // Comes after Begin, which resets the world.
    if (*element) Bola::BolaLauncher::SetForcedShotElement(Assets::Load<Bola::BolaElementDefinition>(element));
    bool isCleared = false;
    // Kept with |=, so a later change of state can't take the success back.
    Level::StateChanged->Add([&](Level&, Level::State state) { isCleared |= state == Level::State::Completed; });
    // Each line gives a time, an action and a point. The loop feeds i * 0.02 s, so the press at
    // 1.46 s falls at about frame 73.
    TouchScript finger("1.46 press 0.02 0.36\n1.56 drag 0.8 0.36\n1.66 release 0.8 0.36\n");
    float longest = 0;
    for (int i = 0; i < 400 && !isCleared; ++i) {
      finger.Feed(static_cast<float>(i) * 0.02f);
      World::Frame(0.02f);
      // The rein is measured only while its end is pinned. The limit of 1 means that it may never
      // stretch by its whole rest length.
      if (horse->reinRope->EndA().HasPin())
        longest = std::max(longest, horse->reinRope->Stretch() / horse->reinRope->RestLength());
    }
    EXPECT_TRUE(isCleared) << element;
    EXPECT_LT(longest, 1) << element;
    EXPECT_LT(GimmickRagdoll::BodyPoint(horse->riderBindable.get()).y, 0.9f) << "nobody hangs in the air";
  }
}

}  // namespace
}  // namespace Doduva
