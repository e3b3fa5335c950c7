/*
 * Goes through the people, figures and garments stored as assets and checks that they load, fit
 * together and stand. Folders are listed at run time, so a newly added file is tested without a
 * change here. A listener collects logged warnings and errors, which lets the tests demand silence
 * from good data and one clear message from bad data.
 */
#include <filesystem>

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/people/figure/DressedFigure.h"
#include "game/people/figure/FigureSkin.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

// Returns asset paths without their ending, such as "People/Man", and doesn't enter subfolders. A
// directory is listed in no particular order, so sorting keeps the order of the tests the same
// everywhere.
std::vector<std::string> FilesIn(const std::string& folder) {
  std::vector<std::string> paths;
  for (const auto& entry : std::filesystem::directory_iterator(Assets::Root() + "/" + folder))
    if (entry.path().extension() == ".json") paths.push_back(folder + "/" + entry.path().stem().string());
  std::sort(paths.begin(), paths.end());
  return paths;
}

struct PeopleTest : testing::Test, Stage {
  // Must stay above the listener, whose callback writes into it.
  std::vector<std::string> complaints;
  const int listener = Log::Listen([this](const Log::Line& line) {
    if (line.level >= Log::Level::Warning) complaints.push_back(line.text);
  });
  // The callback holds this fixture's address, so it has to be withdrawn before the fixture is
  // gone.
  ~PeopleTest() override { Log::StopListening(listener); }
};

// All whom a level may place: read without a complaint, with a skin on its bones and a face that can be moved.
TEST_F(PeopleTest, EverybodyIsWhole) {
  int count = 0;
  for (const std::string& path : FilesIn("People")) {
    // Looks at the raw text first, so that files of another kind are never loaded as templates.
    if (Assets::Text(path + ".json").find("\"template\"") == std::string::npos) continue;
    const Ref<SceneObject> stored = Assets::Template(path);
    if (!stored || !stored->Get<ActiveRagdollController>() || !stored->Descendant("StickMan_Face"))
      continue;  // parts of people
    ++count;
    SceneObject& person = Instantiate(*stored);
    Pass(0.1f);
    for (SkinnedMeshRenderer* renderer : person.AllInChildren<SkinnedMeshRenderer>()) {
      ASSERT_TRUE(renderer->mesh) << path;
      for (const Ref<SceneObject>& bone : renderer->Bones()) EXPECT_TRUE(bone) << path;
    }
    SceneObject* face = person.Descendant("StickMan_Face");
    for (const char* part :
         {"EyeBrows/LeftBrow", "EyeBrows/RightBrow", "Eyes/LeftEye/LeftEye_Ball/LeftEye_Iris",
          "Eyes/RightEye/RightEye_Ball/RightEye_Iris", "Eyes/LeftEye/LeftEye_UpperLid",
          "Eyes/RightEye/RightEye_UpperLid", "Eyes/LeftEye/LeftEye_LowerLid", "Eyes/RightEye/RightEye_LowerLid"})
      EXPECT_TRUE(face->AtPath(part)) << path << " lacks " << part;
    const auto* mouth = face->Child("Mouth")->Get<SkinnedMeshRenderer>();
    for (const char* shape : {"viseme_a", "viseme_i", "viseme_u", "viseme_e", "viseme_o", "viseme_sil"})
      EXPECT_GE(mouth->mesh->BlendShapeIndex(shape), 0);
    // Above 0.9 means that the face points less than about 26 degrees away from where the person
    // does.
    EXPECT_GT(Dot(face->Forward(), person.Forward()), 0.9f) << path << " looks elsewhere";
    EXPECT_GT(face->Position().y, person.Descendant("Head")->Position().y) << path;
    // The frame lets this person go before the next one is placed on the same spot.
    Destroy(&person);
    World::Frame(Step);
  }
  // Guards against the filters above skipping everyone, which would leave nothing tested.
  EXPECT_GE(count, 20);
  // The message is only put together when the check fails, so front() isn't called on an empty
  // list.
  EXPECT_TRUE(complaints.empty()) << complaints.front();
}

TEST_F(PeopleTest, TellsWhatAFigureLacks) {
  // The figures lack a skeleton, lack limbs, or name a bone that the skeleton doesn't have.
  for (const auto& [figure, problem] :
       {std::pair(R"("limbs": [ { "bones": ["Hips"] } ])", "a figure needs a skeleton and limbs"),
        std::pair(R"("skeleton": "@People/Skeleton")", "a figure needs a skeleton and limbs"),
        std::pair(R"("skeleton": "@People/Skeleton", "limbs": [ { "bones": ["Hip"] } ])", "there is no bone 'Hip'")}) {
    complaints.clear();
    Assets::TemplateFromText(
        fmt::format(R"({{ "MeshRenderer": {{ "mesh": {{ "maker": "Figure", "figure": {{ {} }} }} }} }})", figure),
        "Wrong");
    World::Frame(Step);
    // Exactly one complaint: a faulty figure must neither pass unnoticed nor set off a string of
    // further messages.
    ASSERT_EQ(complaints.size(), 1u) << figure;
    EXPECT_NE(complaints[0].find(problem), std::string::npos) << complaints[0];
  }
}

TEST_F(PeopleTest, EveryGarmentFitsEveryFigure) {
  for (const std::string& figurePath : FilesIn("People/Figures")) {
    DressedFigure dressed;
    dressed.figure = Assets::Load<Figure>(figurePath);
    ASSERT_TRUE(dressed.figure) << figurePath;
    const Bounds body = dressed.figure->Skin().mesh.bounds;
    // Only the suit's skeleton has a bone called "spine", which is how the two sorts of figure are
    // told apart.
    const bool isSuit = dressed.figure->skeleton->Descendant("spine") != nullptr;
    for (const std::string& path : FilesIn("People/Clothes")) {
      const auto cut = Assets::Load<Garment>(path);
      ASSERT_TRUE(cut) << path;
      if (!cut->limbs.empty() && !isSuit) continue;  // what hangs knows only a suit's bones
      dressed.wears = {{cut}};
      Mesh mesh = dressed.BuildMesh();
      // The bounds are compared below and have to cover the garment as well as the body.
      mesh.RecomputeBounds();
      // The first part is the body and the second the garment, which must be more than a few stray
      // triangles.
      ASSERT_EQ(mesh.parts.size(), 2u) << figurePath << " in " << path;
      EXPECT_GT(mesh.parts[1].count, 100) << figurePath << " in " << path;
      // The half sizes may differ by less than 0.1 in all, so a garment can't stand far off the
      // body.
      EXPECT_LT(Length(mesh.bounds.extents - body.extents), 0.1f) << figurePath << " in " << path;
      for (const Mesh::BoneWeights& on : mesh.boneWeights)
        ASSERT_NEAR(on.weights[0] + on.weights[1] + on.weights[2] + on.weights[3], 1, 1e-3f);
    }
  }
}

TEST_F(PeopleTest, StandCalmlyOnTheirOwnFeet) {
  for (const char* name : {"People/Stickman", "People/Builder", "People/Girl"}) {
    auto& person = *Instantiate(*Assets::Template(name)).Get<ActiveRagdollController>();
    Pass(0.5f);
    // From here on physics carries the body. Two seconds let it settle before the twenty that are
    // judged.
    person.EnsureDynamicMode();
    Pass(2);
    Pass(20, [&] {
      // A failed assertion leaves only this callback, so the remaining steps still run and may
      // report again.
      ASSERT_LT(person.AverageJointErrorDeg(), 10) << name;
      ASSERT_LT(WorstStretch(person), 0.03f) << name;
      ASSERT_LT(FastestPart(person), 0.3f) << name;
    });
    // The next person is placed on the same spot, so this one has to be gone at once.
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
