// Large heads, and people of sugar.
#include "engine/picture/Renderer.h"
#include "game/people/face/Face.h"
#include "game/people/figure/EnemyCandyPalette.h"
#include "game/people/head/BodyBigHeadFeature.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva::Bola {
namespace {

struct BigHeadTest : GimmickStage {
  SceneObject& Add(const char* person, std::vector<std::string> keys) {
    // The keys must stand before the person is made under the level, and each call replaces them,
    // so one test can hold a plain person beside a changed one.
    rules.levelFeatureKeys = std::move(keys);
    SceneObject& added = Instantiate(*Assets::Template(person), {}, Quat(), &level);
    Pass(0.1f);
    return added;
  }
};

TEST_F(BigHeadTest, TheRopeAndTheFloorMeetWhatIsSeen) {
  auto tuning = std::make_shared<BodyBigHeadTuning>();
  Assets::Put("BodyBigHeadTuning", tuning);
  // Three sizes that must grow alike: the bone that is seen, the collider, and the radius that the
  // person reports for the head.
  const auto sizes = [](const SceneObject& person) {
    const auto& someone = *person.Get<RagdollBindable>();
    return std::array{person.Descendant("spine.005")->Scale().x,
                      Part(someone, PartId::Head).body->Owner().Get<SphereCollider>()->WorldRadius(),
                      someone.SphereHeadRadiusEff()};
  };
  SceneObject &usual = Add("People/Man", {}), &large = Add("People/Man", {"BodyBigHead"});
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(sizes(large)[i] / sizes(usual)[i], 2.6f, 0.01f) << i;
  // The face grows a little less than the head, 2.49 times against 2.6.
  EXPECT_NEAR(large.InChildren<Face>()->Owner().Scale().x / usual.InChildren<Face>()->Owner().Scale().x, 2.49f, 0.01f);
  EXPECT_EQ(BodyBigHeadFeature::BodyTypeOf(large), "NormalMan");
}

TEST_F(BigHeadTest, SugarTakesThePlaceOfSkinAndLeavesTheClothes) {
  const auto skinOf = [](const SceneObject& person) {
    return person.Child("Visual_NormalMan")->Get<SkinnedMeshRenderer>()->materials;
  };
  // Each list is a copy taken from a person of its own. Slot 0 holds the skin and has to be
  // another material, while slot 1, the clothes, must still be the same one.
  const auto usual = skinOf(Add("People/Man", {})), sweet = skinOf(Add("People/Man", {"EnemyCandyPalette"}));
  ASSERT_EQ(usual.size(), sweet.size());
  EXPECT_NE(usual[0], sweet[0]);
  EXPECT_EQ(usual[1], sweet[1]);
  EXPECT_TRUE(sweet[0]->name.ends_with(" skin")) << "so that they blush";
}

}  // namespace
}  // namespace Doduva::Bola
