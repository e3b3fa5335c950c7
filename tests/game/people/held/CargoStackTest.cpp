// Stacks that are carried in both hands.
#include <algorithm>

#include "engine/picture/Mesh.h"
#include "engine/picture/Renderer.h"
#include "game/people/held/CargoStack.h"
#include "game/people/held/HeldItem.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct CargoStackTest : BindStage {
  std::shared_ptr<CargoStackRecipe> recipe = std::make_shared<CargoStackRecipe>();

  CargoStackTest() {
    auto& crate = *new SceneObject("Crate");
    crate.SetActive(false);
    auto mesh = std::make_shared<Mesh>();
    // With its origin in a corner, the crate shows whether a tier is centred by what is seen and
    // not by origins.
    mesh->bounds = Bounds::FromMinMax({0, 0, 0}, {2, 1, 1});  // m, its origin in a corner
    crate.Add<MeshRenderer>().mesh = mesh;
    recipe->tiers = {{.prefabPool = {&crate}, .count = 2, .spreadX = 0.33f, .massPerPiece = 6},
                     {.prefabPool = {&crate}, .count = 1, .footprint = 0.2f, .massPerPiece = 9}};
  }
};

TEST_F(CargoStackTest, PilesTierUponTierAndNeverTooHeavy) {
  const auto pieces = recipe->Pile();
  ASSERT_EQ(pieces.size(), 3u);
  // 0.15 makes the crate, 2 m wide, 0.3 m wide and 0.15 m high. The upper tier therefore begins at
  // 0.15 plus the clearance.
  EXPECT_NEAR(pieces[0].scale, 0.15f, 0.001f);
  EXPECT_NEAR(pieces[0].at.y, 0, 0.001f);
  EXPECT_NEAR(pieces[2].at.y, 0.15f + recipe->clearance, 0.001f);
  EXPECT_NEAR(pieces[1].at.x - pieces[0].at.x, 0.33f, 0.05f);
  float total = 0, middle = 0;
  for (const auto& piece : pieces) total += piece.mass;
  // The crate's middle lies at (1, 0.5, 0.5) from its origin. It is turned and scaled with the
  // piece, and the height is left out because only x is read.
  for (int i : {0, 1}) middle += (pieces[i].at + AngleAxis(pieces[i].yaw, Up) * Vec3{1, 0, 0.5f} * pieces[i].scale).x;
  // The recipe asks for 6 + 6 + 9 = 21, which is brought down to 14 in all.
  EXPECT_NEAR(total, 14, 0.01f);
  EXPECT_NEAR(middle, 0, 0.03f);
  EXPECT_EQ(recipe->Pile()[2].yaw, pieces[2].yaw) << "always the same stack";
}

TEST_F(CargoStackTest, ComesDownWhenHeIsWrappedUp) {
  RagdollBindable& person = AddTarget();
  auto& hands = *new SceneObject("Stack", Part(person, PartId::RightLowerArm).physBone.get());
  auto& stack = hands.Add<CargoStack>();
  stack.recipe = recipe;
  stack.gripBoneA = Part(person, PartId::LeftLowerArm).physBone;
  stack.gripBoneB = Part(person, PartId::RightLowerArm).physBone;
  // The pieces must have been spawned before they can be collected.
  Pass(0.1f);
  const auto items = hands.AllInChildren<HeldItem>();
  ASSERT_EQ(items.size(), 3u);
  // Items come in the order of the pile, so the last one belongs to the upper tier.
  EXPECT_GT(items[2]->Owner().Position().y, items[0]->Owner().Position().y + 0.1f);
  Bind(person, 0.8f, 1.2f);
  Pass(2);
  // Each piece has to let go and come down by itself, not just the stack as a whole.
  for (const HeldItem* item : items) {
    EXPECT_FALSE(item->IsHeld());
    EXPECT_LT(item->Owner().Position().y, 0.6f);
  }
}

}  // namespace
}  // namespace Doduva::Bola
