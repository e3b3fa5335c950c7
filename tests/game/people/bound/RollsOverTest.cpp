/*
 * Throws the same bound person forward twice, first without RollsOver for comparison and then with
 * it, and only the second may end with the front upwards.
 */
#include "game/people/bound/RollsOver.h"

#include "engine/picture/Camera.h"
#include "game/people/bound/FaceUp.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct RollsOverTest : BindStage {};

TEST_F(RollsOverTest, WhoWasThrownOnHisFaceShowsItInTheEnd) {
  (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({0, 2.5f, 7});
  for (const bool rolls : {false, true}) {
    RagdollBindable& person = AddTarget();
    Bind(person, 0.6f, 0.9f);
    if (rolls) person.Owner().Add<RollsOver>();
    person.SuppressStandingSupport();
    person.ApplyClusterRigidField({0, 2, 0}, {4, 0, 0}, person.ClusterCenterOfMass());  // forward, as it looks
    Pass(6);
    const float front = FaceUp::Of(person).front.y;
    // A positive y means that the front faces the sky; without the component he has to stay on his
    // face.
    EXPECT_EQ(front > 0, rolls) << front;
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
