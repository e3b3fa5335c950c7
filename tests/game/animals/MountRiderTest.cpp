/*
 * Seats a person on a mount and checks when he follows it and what makes him fall. While seated,
 * he takes his position from the saddle and his heading from the mount. A tied rope, a captured
 * cluster or a throw ends that and leaves him to physics. Tests first let 0.1 s pass, so that he
 * is seated before anything happens to him.
 */
#include "game/animals/riding/RagdollMountRider.h"
#include "game/animals/riding/RiderEjection.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

struct MountRiderTest : Bola::BindStage {
  Bola::RagdollBindable& rider = AddTarget();
  SceneObject &mount = *new SceneObject("Mount"), &saddle = *new SceneObject("Saddle", &mount);
  RagdollMountRider& seat = rider.Owner().Add<RagdollMountRider>();

  MountRiderTest() {
    // A yaw of 90 makes the mount face positive x, which is the direction the throw is measured
    // along below.
    mount.SetPose({2, 1, 0}, Euler(0, 90, 0));
    saddle.SetLocalRotation(Euler(20, 0, 0));  // as in a gallop
    seat.saddleAnchor = &saddle;
    seat.yawSource = &mount;
    seat.mountLocalOffset = {0, -0.5f, 0};
  }
};

TEST_F(MountRiderTest, SitsUprightInAPitchingSaddle) {
  Pass(0.1f);
  // The offset goes through the pitched saddle, but the rider's rotation follows the mount alone
  // and so stays upright.
  EXPECT_LT(Distance(rider.Owner().Position(), saddle.PointToWorld({0, -0.5f, 0})), 1e-4f);
  EXPECT_LT(Angle(rider.Owner().Rotation(), mount.Rotation()), 0.1f);
  // Facing straight up leaves no level direction to take a yaw from. The rider keeps his last one,
  // 90, while his position still follows the saddle.
  mount.SetRotation(Euler(-90, 0, 0));  // heads nowhere
  mount.SetPosition({3, 1, 0});
  Pass(0.1f);
  EXPECT_LT(Angle(rider.Owner().Rotation(), Euler(0, 90, 0)), 0.1f);
  EXPECT_LT(Distance(rider.Owner().Position(), saddle.PointToWorld({0, -0.5f, 0})), 1e-4f);
}

TEST_F(MountRiderTest, KeepsTheSeatUntilTheRopeIsTied) {
  Pass(0.1f);
  Wind(rider, 1.6f, 2);
  // Winding alone does not unseat him; the end of the binding does.
  EXPECT_TRUE(seat.IsFollowing());
  EndBind(rider, 1.6f);
  Pass(0.1f);
  EXPECT_FALSE(seat.IsFollowing());
  EXPECT_TRUE(rider.StandingSupportSuppressed());
}

TEST_F(MountRiderTest, FallsAtTheHitWithSomebodyElseInTheRope) {
  Pass(0.1f);
  rider.OnClusterCaptured();
  Pass(0.02f);
  EXPECT_FALSE(seat.IsFollowing());
  // Enabling the seat again must not pull a fallen rider back: the mount goes to x = 9 and he
  // stays near 2.
  seat.SetEnabled(true);
  mount.SetPosition({9, 1, 0});
  Pass(0.1f);
  EXPECT_LT(rider.Owner().Position().x, 3);
}

TEST_F(MountRiderTest, IsThrownOverTheHeadAndCountsAsBound) {
  Pass(0.1f);
  RiderEjection().Eject(&seat, mount.Forward());
  // No rope is involved; being thrown is itself enough to count as bound.
  EXPECT_TRUE(rider.IsBound());
  // The centre of mass shows the flight of the whole body, whatever the limbs do.
  const Vec3 from = rider.shape.CenterOfMass();
  Pass(0.3f);
  const Vec3 way = rider.shape.CenterOfMass() - from;
  EXPECT_GT(way.x, 0.5f);
  EXPECT_GT(way.y, 0.2f);
  EXPECT_LT(std::abs(way.z), way.x * 0.45f);
}

TEST_F(MountRiderTest, FallsWhereARopeHasCaughtHim) {
  Pass(0.1f);
  Wind(rider, 1.6f, 2);
  seat.ThrowOff({5, 5, 0}, 300);
  // Unlike the ejection above, a throw during winding leaves him unbound, because the rope is
  // still to finish that.
  EXPECT_FALSE(rider.IsBound()) << "the rope will bind him";
  EXPECT_TRUE(rider.StandingSupportSuppressed());
}

}  // namespace
}  // namespace Doduva
