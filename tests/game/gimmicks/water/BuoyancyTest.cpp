/*
 * Binds and drops a bystander in water half a metre deep, pushes him over, and after six simulated
 * seconds checks that his torso is at the surface and his chest points up.
 */
#include "game/gimmicks/water/Buoyancy.h"

#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct BuoyancyTest : GimmickStage {
  BuoyancyTest() {
    water.Add<Buoyancy>();
    water.Get<WaterBody>()->boxCenter = {0, 0.25f, 0};
    water.Get<WaterBody>()->boxSize = {6, 0.5f, 6};
    water.Get<WaterBody>()->waterSurfaceY = 0.5f;
  }
  SceneObject& water = AddObject("Water");
};

TEST_F(BuoyancyTest, InShallowWaterTheBoundLieOnTopWithTheirFacesUp) {
  Bola::RagdollBindable& person = AddBystander({0, 0, 0});
  Pass(0.1f);
  Bind(person, 0.7f, 1.1f);
  GimmickRagdoll::Drop(&person);
  const auto at = [&](ActiveRagdoll::RagdollPartId id) { return person.controller->Part(id)->body->Position(); };
  using Id = ActiveRagdoll::RagdollPartId;
  person.controller->Part(Id::Torso)->body->AddForce({0, 0, 4}, Push::VelocityChange);  // onto his face
  Pass(6);
  EXPECT_GT(at(Id::Torso).y, 0.45f);
  // Shoulder line crossed with spine points out of the chest: right arm towards +x and head
  // towards +y give +z. A y above 0.5 puts it within 60° of straight up.
  const Vec3 front = Cross(at(Id::RightUpperArm) - at(Id::LeftUpperArm), at(Id::Head) - at(Id::Torso));
  EXPECT_GT(Normalize(front).y, 0.5f);
}

}  // namespace
}  // namespace Doduva
