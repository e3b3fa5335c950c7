/*
 * Binds a person who stands wedged in a narrow shaft and checks that after a second he is still
 * up, and that he later comes down unless a hidden hold keeps him.
 */
#include "engine/physics/Collider.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct TipsOverTest : BindStage {
  // Up to the knees in a shaft that keeps him upright.
  void AddShaft(float height) {
    for (const Vec3 side : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)}) {
      auto& wall = *new SceneObject("Wall");
      // Walls 0.5 m thick and centred 0.5 m out leave an opening 0.5 m wide.
      wall.SetPosition(side * 0.5f + Up * (height / 2));
      wall.Add<BoxCollider>().SetSize({0.5f, height, 0.5f});
    }
  }
};

TEST_F(TipsOverTest, WhoIsWedgedInUprightHopsOutAndFallsUnlessHeIsInACage) {
  AddShaft(0.5f);
  for (const bool isInCage : {true, false}) {
    RagdollBindable& person = AddTarget();
    // Without this the jolt of binding might lift him out before the first check.
    person.SuppressBindPopOnce();
    Bind(person, 0.6f, 0.9f);
    if (isInCage) person.Hold(*person.controller, BodyHold::Hidden());
    Pass(1);
    EXPECT_GT(HeightOf(person, PartId::Head), 1) << "stands there";
    Pass(10);
    EXPECT_EQ(HeightOf(person, PartId::Head) > 1, isInCage);
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::Bola
