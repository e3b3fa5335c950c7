/*
 * Poses a two-bone body by hand, lets one frame run so that SuitVisualRetarget carries the pose
 * over to the suit's bones, and then probes its lookups.
 */
#include <gtest/gtest.h>

#include "engine/core/World.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::ActiveRagdoll {
namespace {

TEST(SuitVisualRetarget, WearsThePoseOfTheBody) {
  World::Reset();
  SceneObject& person = *new SceneObject("Person");
  SceneObject &hips = *new SceneObject("Hips", &person), &arm = *new SceneObject("Arm", &hips);
  SceneObject &pelvis = *new SceneObject("Pelvis", &person), &sleeve = *new SceneObject("Sleeve", &pelvis);
  hips.SetPose({1, 2, 3}, AngleAxis(90, Forward));
  arm.SetPose({1, 3, 3}, Euler(10, 20, 30));
  sleeve.SetLocalPosition({0, 0.7f, 0});

  auto& suit = person.Add<SuitVisualRetarget>();
  const Quat offset = AngleAxis(180, Up);
  suit.physBones = {&hips, &arm};
  suit.suitBones = {&pelvis, &sleeve};
  suit.rotOffsets = {Quat(), offset};
  suit.pelvisPosOffset = {0, 0.1f, 0};
  World::Frame(0.02f);
  // The pelvis offset turns with the hips: 90 degrees about Forward takes Up to −x, so x is 1 −
  // 0.1 = 0.9 and y stays 2.
  EXPECT_LT(Distance(pelvis.Position(), {0.9f, 2, 3}), 1e-5f);  // beside the lying hips, not above them
  EXPECT_LT(Angle(sleeve.Rotation(), arm.Rotation() * offset), 0.1f);
  // The sleeve takes over rotation alone, so the suit keeps its own bone length.
  EXPECT_EQ(sleeve.LocalPosition(), Vec3(0, 0.7f, 0));

  EXPECT_EQ(suit.FindSuitBoneFor(&arm), &sleeve);
  EXPECT_EQ(suit.FindSuitBoneFor(&person), nullptr);
  EXPECT_EQ(suit.FindSuitBoneFor(nullptr), nullptr);
  EXPECT_EQ(SuitVisualRetarget::FindBodyRetarget(&suit), &suit);
  EXPECT_EQ(SuitVisualRetarget::FindBodyRetarget(nullptr), nullptr);
  // Two body bones now face one suit bone. Lists of unequal length must switch the lookup off,
  // even for the hips, whose partner is still there.
  suit.suitBones.pop_back();
  suit.Apply();
  EXPECT_EQ(suit.FindSuitBoneFor(&hips), nullptr);
  World::Reset();
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
