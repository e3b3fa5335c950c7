/*
 * Throws bound people up with different spins, asks for the turn half a second into the flight and
 * checks how they lie 2.5 seconds later.
 */
#include "game/people/bound/FaceUp.h"

#include "engine/picture/Camera.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct FaceUpTest : BindStage {};

TEST_F(FaceUpTest, WhoFliesShowsHisFaceInTheEndHoweverHeTumbled) {
  constexpr Vec3 player{0, 2.5f, 7};
  (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition(player);
  for (const Vec3 tumble : {Vec3(4, 0, 0), Vec3(8, 3, 0), Vec3(-5, 0, 4), Vec3(0, 9, -7)}) {
    RagdollBindable& person = AddTarget();
    Bind(person, 0.6f, 0.9f);
    person.SuppressStandingSupport();
    person.ApplyClusterRigidField({0, 7, 0}, tumble, person.ClusterCenterOfMass());
    Pass(0.5f);
    FaceUp::Turn(person);
    Pass(2.5f);
    const FaceUp::Lie lie = FaceUp::Of(person);
    // For a front of length 1 this means less than about 78 degrees away from the camera.
    EXPECT_GT(Dot(lie.front, Normalize(player)), 0.2f) << tumble.x << " " << tumble.y << " " << tumble.z;
    // The spine may rise or dip by less than about 45 degrees, so nobody ends upright.
    EXPECT_LT(std::abs(lie.spine.y), 0.7f);
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
