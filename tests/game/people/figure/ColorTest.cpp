/*
 * Checks how a body color spreads over a person and which material slots a color effect may touch.
 * Choosing a color changes the body's material and tints the eyelids to match, while eyeballs and
 * mouth keep theirs. Slots are told apart by material names alone, so those rules are tested on
 * bare names too.
 */
#include <gtest/gtest.h>

#include "engine/picture/Renderer.h"
#include "game/people/figure/RagdollBodyColor.h"
#include "game/people/figure/RagdollBodyColorSet.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

using Targets = RagdollColorEffectTargets;

struct ColorTest : testing::Test, Stage {};

TEST_F(ColorTest, EyelidsMatchTheBodyAndEyesAndMouthStay) {
  SceneObject& person = Instantiate(*Assets::Template("People/Colorful"));
  auto& color = *person.Get<RagdollBodyColor>();
  EXPECT_GE(color.AppliedIndex(), 0);
  // Numbers below zero are still a choice: -4 settles on index 3.
  color.SelectColor(-4);
  EXPECT_EQ(color.AppliedIndex(), 3);
  const auto& material = color.AppliedMaterial();
  EXPECT_EQ(person.Child("Physics")->Get<Renderer>()->FirstMaterial(), material);
  EXPECT_EQ(person.Descendant("Mouth")->Get<Renderer>()->FirstMaterial()->name, "Mouth");

  // The lids get their color through a property block: the body's color times the tint scale, with
  // alpha set to 1. The eyeball's block has to stay empty, or it would be tinted as well.
  const Color body = material->GetColor("_BaseColor") * color.eyelidTintScale;
  const auto lids = Targets::CollectEyelidRenderers(&color);
  EXPECT_EQ(lids.size(), 4u);
  for (const Renderer* lid : lids) EXPECT_TRUE(SameColor(lid->Block().GetColor("_BaseColor"), body.WithAlpha(1)));
  EXPECT_TRUE(person.Descendant("LeftEye_Ball")->Get<Renderer>()->Block().IsEmpty());

  color.colorSet = std::make_shared<RagdollBodyColorSet>();
  // A set whose only entry is null offers nothing to put on, which shows as index -1.
  color.colorSet->variants = {nullptr};
  color.Apply();
  EXPECT_EQ(color.AppliedIndex(), -1);
}

TEST_F(ColorTest, SlotsAreToldByTheirMaterials) {
  SceneObject& person = Instantiate(*Assets::Template("People/Man"));
  const auto* context = person.Get<ActiveRagdollController>();
  int skins = 0, lids = 0;
  for (const Targets::SlotTarget& target : Targets::CollectSlots(context, nullptr, Targets::InactivePolicy::Exclude)) {
    // A comparison counts as 1 or 0, so these lines count the slots of each sort: one skin, and an
    // upper and a lower lid for each eye.
    skins += target.part == Targets::Part::Skin;
    lids += target.part == Targets::Part::Eyelid;
    EXPECT_NE(target.material->name, "Eye_White");
  }
  EXPECT_EQ(skins, 1);
  EXPECT_EQ(lids, 4);

  SceneObject& face = *person.Descendant("StickMan_Face");
  // The second argument names a branch to leave out. The lids are under the face, so none may turn
  // up even though inactive objects are included.
  for (const Targets::SlotTarget& target : Targets::CollectSlots(context, &face, Targets::InactivePolicy::Include))
    EXPECT_NE(target.part, Targets::Part::Eyelid);
  // With the whole person switched off, one policy still finds the four lids and the other finds
  // nothing.
  person.SetActive(false);
  EXPECT_EQ(Targets::CollectSlots(context, nullptr, Targets::InactivePolicy::EyelidsOnly).size(), 4u);
  EXPECT_TRUE(Targets::CollectSlots(context, nullptr, Targets::InactivePolicy::Exclude).empty());
}

TEST(ColorEffectNamesTest, EachNameIsOneOfThem) {
  struct Case {
    const char* name;
    bool eyelid, eye, skin;
  };
  // Numbered endings and "(Instance)" don't matter, nor do capitals in "Tall Man SKIN". A bare
  // "Skin" is no skin, though, and "Eye_Lids" counts as an eye, so a lid isn't told by how its
  // name begins.
  for (const Case& one :
       {Case{"Eye_Lid.001 (Instance)", true, false, false}, Case{"Eye_Behind", true, false, false},
        Case{"Eye_White", false, true, false}, Case{"gradient3_URP.002", false, false, true},
        Case{"Tall Man SKIN", false, false, true}, Case{"SuitManFaceSkin.004", false, false, true},
        Case{"Skin", false, false, false}, Case{"Eye_Lids", false, true, false}, Case{"", false, false, false}}) {
    EXPECT_EQ(Targets::IsEyelidMaterial(one.name), one.eyelid) << one.name;
    EXPECT_EQ(Targets::IsEyeMaterial(one.name), one.eye) << one.name;
    EXPECT_EQ(Targets::IsSkinMaterial(one.name), one.skin) << one.name;
  }
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
