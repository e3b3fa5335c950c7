// The giant eater's face: what he is told becomes a mood, and a mood becomes shapes.
#include "engine/picture/Mesh.h"
#include "game/animals/eater/EatManFace.h"
#include "tests/engine/physics/Stage.h"

namespace Doduva {
namespace {

using enum EatManShape;
using Mood = EatManFace::Mood;

// A giant with nothing but a face: the mesh has no vertices, just the names of its shapes, which
// is enough to read their weights.
struct Faces : Engine::Stage {
  EatManFace* face = nullptr;

  void SetUp() override {
    Stage::SetUp();
    auto* root = new SceneObject("Giant");
    // Inactive until everything is wired up, so that the face doesn't start without its renderer
    // and pivot.
    root->SetActive(false);
    auto* pivot = new SceneObject("Pivot", root);
    auto& head = pivot->Add<SkinnedMeshRenderer>();
    head.mesh = std::make_shared<Mesh>();
    // The names get a prefix and a trailing blank, so the face has to find its shapes without an
    // exact match. Their order is that of RawNames, which is why a weight can be asked for by
    // index below.
    for (const std::string_view name : EatManShapeNames::RawNames)
      head.mesh->blendShapes.push_back({"Head." + std::string(name) + " ", {}, {}});
    face = &root->Add<EatManFace>();
    face->headRenderer = &head;
    face->headPivot = pivot;
    root->SetActive(true);
  }
  // Rounds to whole steps, as a quotient a hair below a whole number would otherwise lose one.
  static void Frames(float seconds) { Steps(RoundToInt(seconds / Step)); }
  static SceneObject* Food(float distance) {
    auto* food = new SceneObject("Food");
    food->SetPosition({0, 0, distance});
    return food;
  }
};

TEST_F(Faces, OpensForWhoeverComesAndChews) {
  SceneObject *near = Food(1), *far = Food(4);
  face->NotifyIncoming(far);
  face->NotifyIncoming(near);
  // Told twice, but it must count once: after one swallow and the cancelling of the far one nobody
  // may be left, or the mouth would stay open at the end.
  face->NotifyIncoming(near);
  Frames(1);
  EXPECT_EQ(face->CurrentMood(), Mood::OpenWide);
  EXPECT_GT(face->headRenderer->BlendWeight(1), 90);

  face->Swallow();
  Frames(0.1f);
  EXPECT_EQ(face->CurrentMood(), Mood::Chewing);
  Frames(1.3f);
  EXPECT_EQ(face->CurrentMood(), Mood::OpenWide) << "one more comes";
  face->CancelIncoming(far);
  Frames(0.1f);
  EXPECT_EQ(face->CurrentMood(), Mood::GrumpyIdle);
}

TEST_F(Faces, SulksToTheEndBeforeItCelebrates) {
  face->NotifyInedible(Food(3));
  Frames(0.5f);
  // Comes half a second into the sulk and has to wait: at 1 s he is still disappointed and his
  // head unscaled, at 2.2 s he is happy.
  face->Celebrate();
  Frames(0.5f);
  EXPECT_EQ(face->CurrentMood(), Mood::Disappointed);
  EXPECT_EQ(face->headPivot->LocalScale(), One);
  Frames(1.2f);
  EXPECT_EQ(face->CurrentMood(), Mood::Happy);
  EXPECT_GT(face->headPivot->LocalScale().x, 1.08f);

  face->NotifyInedible(Food(3));
  face->Swallow();
  EXPECT_EQ(face->CurrentMood(), Mood::Happy) << "nothing spoils it";
}

TEST_F(Faces, IsWhateverOthersMakeOfIt) {
  face->SetExternalDrive(true);
  // Above 1 on purpose: an overdriven shape must not be cut back to the usual range.
  face->SetBlendOverdrive(BrowRUp, 1.5f);
  // Opening is the reverse of the closed shape, so 0.25 open leaves MouthClosed at 0.75.
  face->SetMouthOpen01(0.25f);
  Frames(2);
  EXPECT_NEAR(face->GetBlend(BrowRUp), 1.5f, 0.01f);
  EXPECT_NEAR(face->GetBlend(MouthClosed), 0.75f, 0.01f);
  face->SetExternalDrive(false);
  // Shapes glide to their targets, hence the two seconds. Given back to his mood, he drops the
  // raised brow and frowns again.
  Frames(2);
  EXPECT_NEAR(face->GetBlend(BrowRUp), 0, 0.01f);
  EXPECT_NEAR(face->GetBlend(BrowLDown), 0.8f, 0.01f);
}

}  // namespace
}  // namespace Doduva
