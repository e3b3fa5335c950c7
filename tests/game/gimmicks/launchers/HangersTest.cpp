// Who hangs by his hands: on a zipline, from a trapeze.
#include "game/gimmicks/launchers/TrapezeHanger.h"
#include "game/gimmicks/launchers/ZiplineRide.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

struct HangersTest : GimmickStage {
  // The hands are read from the twin that the body follows, not from the physical parts, so this
  // tells where the pose puts them.
  static Vec3 HandsOf(const RagdollBindable& person) {
    const SceneObject& twin = *person.controller->TargetRoot();
    return (twin.Descendant("Left_Hand")->Position() + twin.Descendant("Right_Hand")->Position()) * 0.5f;
  }
  // The length is measured along the ground and the drop is added at the start, so the wire itself
  // is longer: 30 along and 10.92 down make about 31.9 m.
  ZiplineRide& AddZipline(float length, float drop) {
    auto& ride = AddObject("Zipline").Add<ZiplineRide>();
    ride.wireStart = &AddObject("Start", {0, 4 + drop, 0});
    ride.wireEnd = &AddObject("End", {length, 4, 0});
    ride.rider = rider = &AddBystander({0, 2, 0});
    ride.startDelay = 0;
    return ride;
  }
  RagdollBindable* rider = nullptr;
  Bola::BolaGameController& game = level.Add<Bola::BolaGameController>();
};

TEST_F(HangersTest, ARiderComesDownTheWireAndSwingsAtItsEnd) {
  ZiplineRide& ride = AddZipline(30, 10.92f);  // falls by 20°
  Pass(4);
  EXPECT_NEAR(ride.Speed(), 3.66f, 0.05f);
  // At 3.66 m/s the wire takes about 9 s, so after 14 s in all he has arrived. Arriving doesn't
  // end the ride: he goes on hanging there.
  Pass(10);
  EXPECT_TRUE(ride.HasArrived());
  EXPECT_TRUE(ride.IsRiding());
  const Vec3 end = ride.wireEnd->Position();
  EXPECT_LT(Distance(HandsOf(*rider), end), 1.2f);
}

TEST_F(HangersTest, ARopeHasHimLetGoAtTheSpeedOfHisTrolley) {
  ZiplineRide& ride = AddZipline(20, 7);
  Pass(2);
  // The speed is taken before the rope hits, since he leaves the trolley then. He must keep more
  // than 0.6 of it 0.3 s later.
  const float speed = ride.Speed();
  rider->OnBindStarted(GimmickRagdoll::BodyPoint(rider), {0, 0, 6});
  Pass(0.3f);
  EXPECT_FALSE(ride.IsRiding());
  EXPECT_GT(rider->shape.AverageVelocity().x, speed * 0.6f);
  Pass(2);
  EXPECT_LT(GimmickRagdoll::BodyPoint(rider).y, 0.7f);
  // Falling in a rope costs no forfeit, unlike being blown off by a gust.
  EXPECT_FALSE(game.IsForfeited(rider));
}

TEST_F(HangersTest, AStrongGustBlowsHimOffAndHeIsOut) {
  ZiplineRide& ride = AddZipline(10, 2);
  Pass(1);
  const Vec3 body = GimmickRagdoll::BodyPoint(rider);
  // The strength of a gust depends on its distance from his body: 2.4 m away it is weak, 0.3 m
  // away it tears him off. Both come from +z, so he falls toward -z.
  ride.Gust(body + Vec3(0, 0, 2.4f));
  Pass(2.5f);
  EXPECT_TRUE(ride.IsRiding()) << "a weak one only has him swing";
  EXPECT_EQ(ride.Speed(), 0);
  ride.Gust(GimmickRagdoll::BodyPoint(rider) + Vec3(0, 0, 0.3f));
  Pass(3);
  EXPECT_TRUE(ride.BlownOff());
  EXPECT_LT(GimmickRagdoll::BodyPoint(rider).z, -1) << "away from the wind";
  EXPECT_EQ(game.ForfeitReasonList(), std::vector<std::string>{"zipline"});
}

TEST_F(HangersTest, SparksRunAlongTheWireToHim) {
  ZiplineRide& ride = AddZipline(12, 1);
  ride.sparkSpacing = 0;
  Pass(0.1f);
  EXPECT_TRUE(ride.StartZap({12, 1, 0}, ElementOf()));
  // While one current is on its way, a second is refused.
  EXPECT_FALSE(ride.StartZap({12, 1, 0}, ElementOf()));
  Pass(1);
  // The strike lies 3 m below the wire's end, so the spark climbs first and then runs the 12 m to
  // him. It is still running after 1 s and holds him at 2.1 s, and he is down by 4.1 s.
  EXPECT_EQ(ride.Zap(), ZiplineRide::ZapPhase::Running) << "up the pole first";
  Pass(1.1f);
  EXPECT_EQ(ride.Zap(), ZiplineRide::ZapPhase::Holding);
  EXPECT_TRUE(ride.IsRiding());
  Pass(2);
  EXPECT_EQ(ride.Zap(), ZiplineRide::ZapPhase::Done);
  EXPECT_LT(GimmickRagdoll::BodyPoint(rider).y, 0.7f);
}

TEST_F(HangersTest, HandsStayOnATrapezeUntilARopeComes) {
  auto& pivot = AddObject("Swing", {0, 5, 0});
  auto& bar = *new SceneObject("Bar", &pivot);
  bar.SetLocalPosition({0, -2, 0});
  RagdollBindable& artist = AddBystander({0, 1, 0});
  auto& hanger = artist.Owner().Add<TrapezeHanger>();
  hanger.bar = &bar;
  // This is the argument of the sine, not degrees. The swing itself goes 30° to either side, which
  // moves a bar 2 m below the pivot by up to 1 m.
  float angle = 0;
  Pass(1, [&] {
    // The hands are compared before the pivot is turned again; the other way round they would be
    // measured against a bar they haven't had a step to follow.
    EXPECT_LT(Distance(HandsOf(artist), bar.Position()), 0.15f);
    pivot.SetRotation(AngleAxis(30 * std::sin(angle += 0.1f), Forward));
  });
  // The rope makes him let go, and he has to end up on the floor and not hang on below the bar.
  artist.OnBindStarted(GimmickRagdoll::BodyPoint(&artist), {0, 0, 6});
  Pass(2);
  EXPECT_FALSE(hanger.IsHanging());
  EXPECT_LT(GimmickRagdoll::BodyPoint(&artist).y, 0.7f);
}

}  // namespace
}  // namespace Doduva
