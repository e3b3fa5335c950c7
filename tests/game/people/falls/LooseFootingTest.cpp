/*
 * Stands a person on a crate, moves the crate 3 m aside and checks that the hips sink by just the
 * crate's height, which neither hanging in the air nor lying on the floor would give.
 */
#include "game/things/BindableProp.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct LooseFootingTest : BindStage {};

TEST_F(LooseFootingTest, WhoStoodOnACrateComesDownWhenItIsGone) {
  constexpr float high = 0.8f;  // m
  auto& crate = *new SceneObject("Crate");
  // The box is centred on its position, so its top is at 0.8, where the person is put.
  crate.SetPosition({0, high / 2, 0});
  crate.Add<BoxCollider>().SetSize(Vec3(high));
  auto& body = crate.Add<Rigidbody>();
  crate.Add<BindableProp>();
  const RagdollBindable& person = AddTarget({0, high, 0});
  Pass(1);
  const float before = HeightOf(person, PartId::Hips);
  EXPECT_GT(before, high + 0.5f);
  body.SetPosition({3, high / 2, 0});
  Pass(1);
  EXPECT_NEAR(HeightOf(person, PartId::Hips), before - high, 0.05f) << "he stands where it stood";
}

}  // namespace
}  // namespace Doduva::Bola
