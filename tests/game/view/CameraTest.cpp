/*
 * Puts a rig, a camera and a level together by hand and checks where the camera ends up and how
 * wide it sees. Starting a level picks a base pose and, if the level asks for it, widens the field
 * of view until the targets fit. Frames then add shakes, the zoom of slow motion and the lean
 * toward the finger, and report the finished pose. Tests change settings first and call Begin
 * afterwards, as many of them take effect only when a level starts.
 */
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/services/screen/CameraController.h"
#include "game/view/aiming/DrawCameraLeanFx.h"
#include "game/view/aiming/SlowMoEmphasisFx.h"
#include "game/view/aiming/TimeFxController.h"
#include "game/view/camera/CameraControl.h"
#include "game/view/camera/CameraFramingHint.h"
#include "game/view/camera/LevelCameraOverride.h"
#include "game/view/camera/LevelCameraPoseSet.h"
#include "game/view/camera/LevelFovFitter.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Bola::Post;

struct CameraTest : testing::Test, NewWorld {
  CameraTest() {
    Graphics::SetScreenSize(1080, 1920);
    rig = &(new SceneObject("Rig"))->Add<CameraControl>();
    rig->Owner().SetPosition({0, 2, -10});
    camera = &(new SceneObject("Camera", &rig->Owner()))->Add<Camera>();
    camera->Owner().SetLocalPosition({0, 0, 0});
    rig->mainCamera = camera;
    // The name matters: pose sets look for "Level_001_Yard", so the "(Clone)" at its end has to be
    // ignored when they are compared.
    level = &(new SceneObject("Level_001_Yard(Clone)"))->Add<Level>();
    level->cameraShakeEnabled = true;
  }
  // The rig is initialized once, but the level may be started any number of times. Tests use that
  // to apply changed settings and to clear away shakes and leans.
  void Begin(const LevelTable* table = nullptr) {
    if (!CameraControl::Instance()) rig->Initialize();
    rig->StartLevel(level, table);
  }
  template <class T = Post>
  T& AddTarget(Vec3 position) {
    // Targets hang below the level, as the fitter is to find them there. The position is given in
    // world coordinates.
    auto& object = *new SceneObject("Target", &level->Owner());
    object.SetPosition(position);
    return object.Add<T>();
  }
  static void Pass(float seconds) { NewWorld::Pass(seconds, 0.01f); }
  // Angles are folded into -180 to 180, so a lean to the left reads as -6 and not as 354.
  float Yaw() const { return std::remainder(EulerAngles(camera->Owner().Rotation()).y, 360.0f); }

  CameraControl* rig;
  Camera* camera;
  Level* level;
};

struct Onlooker : Component {  // as eyes are, that follow the camera
  float seenAt = 0;
  void OnLateFrame() override { seenAt = Camera::Main()->Owner().Position().x; }
};
COMPONENT(Onlooker);

// ---- Framing -------------------------------------------------------------------------------------

TEST_F(CameraTest, EveryScreenShowsAllTargets) {
  // One target stands far behind the others and two stand near and to the sides, so that narrow
  // screens have to widen the view.
  std::vector<Post*> targets{&AddTarget({-1.2f, 0, -3}), &AddTarget({1.3f, 0, -4}), &AddTarget({2, 0, 3})};
  level->testAutoFovFit = true;
  level->autoFovFitMaxFov = 90;
  float before = 0;
  // The screens go from wide to narrow. The field of view is measured from top to bottom, so it
  // may only grow from one to the next, and never falls below the base of 60.
  for (const Vec2 screen : {Vec2(1920, 1080), Vec2(1536, 2048), Vec2(1080, 1920), Vec2(1080, 2340)}) {
    Graphics::SetScreenSize(static_cast<int>(screen.x), static_cast<int>(screen.y));
    Begin();
    EXPECT_GE(camera->fieldOfView, std::max(before, 60.0f)) << screen.y;
    before = camera->fieldOfView;
    for (Post* target : targets) EXPECT_EQ(LevelFovFitter::ComputeVisibility01(camera, target), 1) << screen.y;
  }
  EXPECT_GT(before, 62);

  // Without fitting, a screen of 1080 x 2520 still gets a wider view than the fitted one before
  // it. At 1080 x 1920 the view is the plain 60.
  level->testAutoFovFit = false;  // but narrower than levels are made for
  Graphics::SetScreenSize(1080, 2520);
  Begin();
  EXPECT_GT(camera->fieldOfView, before);
  Graphics::SetScreenSize(1080, 1920);
  Begin();
  EXPECT_EQ(camera->fieldOfView, 60);
}

TEST_F(CameraTest, WalkersAreShownWhereTheyStop) {
  SceneObject& person = Instantiate(*Assets::Template("People/Mannequin"), {0, 0, 2}, Quat(), &level->Owner());
  Post& target = person.Add<Post>();
  auto& walker = person.Add<ActiveRagdoll::RagdollWalker>();
  SceneObject& aim = *new SceneObject("Aim");
  aim.SetPosition({4, 0, -2});
  walker.SetTarget(&aim);
  // From (0, 0, 2) to the aim it is about 5.66 m. A straight walk that stops 1 m short ends near
  // (3.29, 0, -1.29), far outside the view of 60 degrees.
  walker.SetStopDistance(1);
  level->testAutoFovFit = true;
  level->autoFovFitMaxFov = 90;
  Begin();
  const auto offset = walker.TryPredictStopOffset();
  ASSERT_TRUE(offset);
  // Nobody walks here. He is put where he would stop, and the view that was fitted at the start
  // must already show him there.
  person.SetPosition(person.Position() + *offset);
  EXPECT_GT(camera->fieldOfView, 65);
  EXPECT_EQ(LevelFovFitter::ComputeVisibility01(camera, &target), 1);
}

TEST_F(CameraTest, HintsSayWhatIsFitted) {
  level->testAutoFovFit = true;
  auto& hint = AddTarget({2.4f, 0, -4}).Owner().Add<CameraFramingHint>();
  auto& bonus = AddTarget<Bola::BonusPost>({2, 0, -4}).Owner().Add<CameraFramingHint>();
  // Each call starts the level again, because the modes are read when the view is fitted.
  const auto Fov = [&](FramingMode first, FramingMode second) {
    hint.mode = first;
    bonus.mode = second;
    Begin();
    return camera->fieldOfView;
  };
  // In the Auto mode a bonus post is not fitted, so with the other post excluded the view stays at
  // 60.
  EXPECT_EQ(Fov(FramingMode::Exclude, FramingMode::Auto), 60);
  const float forBonus = Fov(FramingMode::Exclude, FramingMode::ForceInclude);
  EXPECT_GT(forBonus, 61);
  EXPECT_LT(forBonus, 75);
  std::vector<std::string> log;
  // Listening begins after the earlier fits, so only the last one can be in the log.
  Log::Listen([&](const Log::Line& line) { log.push_back(line.text); });
  // The cap is left at 75 here. Six metres ahead that shows tan(37.5) * 6 * 0.5625 = 2.59 m to
  // each side, too little for a post whose middle is at 2.4.
  EXPECT_EQ(Fov(FramingMode::Auto, FramingMode::Auto), 75);  // and still not enough
  // The visibility and the warning are there only after a frame, even one of no length.
  World::Frame(0);
  EXPECT_LT(hint.lastFitVisibility01, 1);
  ASSERT_EQ(log.size(), 1u);
  EXPECT_TRUE(log[0].find("[LevelFovFitter] FOV上限クランプ後も画面内に収まらない対象: Target (可視度 ") !=
              std::string::npos)
      << log[0];
}

TEST_F(CameraTest, AllWhoStandBehindItAreNamed) {
  // Both stand behind the camera at z = -10, so no field of view could show them. The fitter must
  // leave it at 60 and give each its own line, though they share a name.
  AddTarget({-1, 0, -30});
  AddTarget({1, 0, -30});
  level->testAutoFovFit = true;
  int named = 0;
  Log::Listen([&](const Log::Line& line) { named += line.text.find("Target (可視度 0%") != line.text.npos; });
  Begin();
  World::Frame(0);
  EXPECT_EQ(camera->fieldOfView, 60);
  EXPECT_EQ(named, 2);
}

TEST_F(CameraTest, ThePoseIsTheTablesThenTheLevelsThenTheRigs) {
  const auto table = std::make_shared<LevelTable>(), other = std::make_shared<LevelTable>();
  const auto byDefault = std::make_shared<LevelCameraPoseSet>(), byEntry = std::make_shared<LevelCameraPoseSet>();
  byDefault->tables = {table, other};
  byDefault->hasTableDefault = true;
  byDefault->defaultPosition = {0, 3, -11};
  byEntry->tables = {table};
  // The same level is entered twice, and the later entry counts: (0, 5, -13) with its angles and
  // 50 degrees.
  byEntry->entries = {{"Level_001_Yard", {0, 4, -12}, 0, 0, NaN}, {"Level_001_Yard", {0, 5, -13}, 20, 30, 50}};
  const auto later = std::make_shared<LevelCameraPoseSet>(*byEntry);
  later->entries.back().position = {0, 6, -14};
  // Stored first but last by name, so the order of storing can't decide. CamPose_A comes before
  // both, but has only a default, and an entry for the level beats a default.
  Assets::Put("LevelCameraPoses/CamPose_C", later);  // the first by name has the say
  Assets::Put("LevelCameraPoses/CamPose_A", byDefault);
  Assets::Put("LevelCameraPoses/CamPose_B", byEntry);

  Begin();
  EXPECT_EQ(rig->Owner().Position(), Vec3(0, 2, -10));
  auto& own = (new SceneObject("Framing", &level->Owner()))->Add<LevelCameraOverride>();
  own.cameraPosition = {1, 2, -9};
  // Beyond the limit, so 80 becomes 75. A field of view of NaN means that none is given, and the
  // rig's 60 is kept.
  own.pitchDeg = 80;
  own.fovDeg = NaN;
  // The override is found even on an inactive object.
  own.Owner().SetActive(false);
  Begin();
  EXPECT_EQ(rig->CurrentBasePose().ToString(), "pos(1.00,2.00,-9.00) pitch75.0 yaw0.0 fov60.0");
  // This table has no entry for the level, only a default, and even that goes before the level's
  // own override.
  Begin(other.get());
  EXPECT_EQ(rig->CurrentBasePose().position, Vec3(0, 3, -11));
  Begin(table.get());
  EXPECT_EQ(rig->CurrentBasePose().ToString(), "pos(0.00,5.00,-13.00) pitch20.0 yaw30.0 fov50.0");
  // Begin settles the base pose. The camera itself is compared after a frame.
  World::Frame(0.02f);
  EXPECT_LT(Distance(camera->Owner().Forward(), Euler(20, 30, 0) * Forward), 1e-4f);
  EXPECT_NEAR(camera->fieldOfView, 50, 1e-4f);

  // The table moves into a set of its own that takes the default along, and the old set gives it
  // up. With one table left the old set is no longer shared.
  const auto split = LevelCameraPoseSet::SplitOff(byDefault.get(), other);
  EXPECT_TRUE(split->Covers(other.get()) && split->hasTableDefault && !split->Covers(table.get()));
  EXPECT_FALSE(byDefault->Covers(other.get()) || byDefault->IsShared());
}

TEST_F(CameraTest, ThePoseOfALook) {
  // One down for each one forward is a pitch of 45 degrees, so looking down is positive.
  const CameraPose down = CameraPose::FromLook({}, {0, -1, 1}, 60);
  EXPECT_NEAR(down.pitchDeg, 45, 1e-4f);
  EXPECT_LT(Distance(down.Rotation() * Forward, Normalize({0, -1, 1})), 1e-5f);
  // Straight down, the view is parallel to the world's up, and the right side can't be found from
  // these two. It has to come from the yaw of 30.
  const auto rig = LevelCameraOverride::ResolveRig({{}, 90, 30, 60});  // straight down
  EXPECT_LT(Distance(rig.right, Euler(0, 30, 0) * Right), 1e-5f);
  EXPECT_GT(LevelCameraOverride::ScreenY01({}, {0, 3, 0}), 0);
}

// The view that a camera backs off to has the outermost points on its edges.
TEST_F(CameraTest, FitsPointsByBackingOff) {
  const std::vector<Vec3> points{{-2, 0, 1}, {3, 0, 4}, {0, 2.5f, 2}, {1, -1, 0}};
  Pelko::CameraController controller(*camera, rig->Owner(), true);
  // The field of view stays as it is, and only the distance changes. A tenth is kept free at the
  // top, so points may reach 0.9 there but 1 at the right.
  controller.FitByMove(Forward, {.top = 0.1f}, points);
  controller.Converge();
  float most = 0;
  for (const Vec3& point : points) {
    const Vec3 seen = camera->WorldToViewport(point);
    EXPECT_TRUE(seen.x > -1e-4f && seen.x < 1.0001f && seen.y > -1e-4f && seen.y < 0.9001f) << seen.x << " " << seen.y;
    most = std::max(most, seen.x);
  }
  // Being inside would also be true from far too far away. That a point touches the right edge
  // shows that the camera backed off no further than needed.
  EXPECT_NEAR(most, 1, 1e-3f);
}

// ---- Shakes --------------------------------------------------------------------------------------

TEST_F(CameraTest, ShakesDieInRealTime) {
  Begin();
  // The game runs at a fifth of its speed from here on, yet the shake has to end after the same
  // real time.
  TimeFxController::Instance().SetDrawSlow(true, 0.2f, 0);
  Pass(0.05f);
  // A shake swings through its middle, where one frame alone could see no tilt. So the largest
  // tilt over the whole time is taken.
  const auto Swing = [&](float seconds) {
    float most = 0;
    for (int i = 0; i < RoundToInt(seconds * 100); ++i) {
      World::Frame(0.01f);
      most = std::max(most, Angle(camera->Owner().Forward(), Forward));
    }
    return most;
  };
  rig->Shake(1);
  EXPECT_GT(Swing(0.05f), 0.5f);
  rig->Shake(0.5f);  // too weak yet
  // The values fit a falloff of the square of what is left of 0.32 s: after 0.05 s it is (1 - 0.05
  // / 0.32)^2 = 0.712. A shake of 0.5 is weaker than that and is dropped.
  EXPECT_NEAR(rig->RemainingFalloff01(), 0.712f, 0.01f);
  Swing(0.05f);
  // After 0.1 s the falloff is (1 - 0.1 / 0.32)^2 = 0.47, so now 0.5 is the stronger one and
  // starts from the beginning.
  rig->Shake(0.5f);
  EXPECT_EQ(rig->RemainingFalloff01(), 1);
  Swing(0.31f);
  EXPECT_TRUE(rig->IsShaking());
  Swing(0.02f);
  EXPECT_FALSE(rig->IsShaking());
  EXPECT_LT(Swing(0.1f), 0.01f);

  level->cameraShakeEnabled = false;
  Begin();
  rig->Shake(1);
  rig->ShakeOnBolaHit();
  EXPECT_FALSE(rig->IsShaking());
  // The level's switch silences the ordinary shakes and those of hits, but not the ones that
  // gimmicks ask for. Starting the level ends these too.
  rig->ShakeForGimmick(1, 1);
  Swing(0.9f);
  EXPECT_TRUE(rig->IsShaking());
  Begin();
  EXPECT_FALSE(rig->IsShaking());
}

// ---- While the player draws ----------------------------------------------------------------------

// The drag line draws its preview from the camera as it is told of it.
TEST_F(CameraTest, LeanEmphasisAndRigWriteInThisOrder) {
  Begin();
  struct Seen {
    Mat4 view{};
    float fov = 0;
  } told;
  // The view is copied at the moment of the event and compared after the frame. Equality without a
  // tolerance means that nothing may move the camera after the event.
  CameraControl::CameraPoseFinalized->Add([&] { told = {camera->View(), camera->fieldOfView}; });
  SlowMoEmphasisFx::Instance().SetDrawEmphasis(8, 0.5f, 0.1f, 0.1f);
  DrawCameraLeanFx::Instance().SetDrawLean(DrawCameraFxMode::RealtimeTrack, {.drawTrackMaxOffset = 1});
  // The first aim only sets the point from which the finger's way is measured. The second is 108
  // pixels further, and 108 / 540 = 0.2.
  DrawCameraLeanFx::Instance().UpdateAim({540, 900});
  DrawCameraLeanFx::Instance().UpdateAim({648, 900});  // a fifth of the way to the edge
  rig->Shake(1);
  const auto& onlooker = (new SceneObject("Onlooker"))->Add<Onlooker>();
  // The 1.2 s are longer than the shake and let lean and zoom settle, so the values after the loop
  // are the final ones.
  for (int i = 0; i < 60; ++i) {
    World::Frame(0.02f);
    ASSERT_NEAR(onlooker.seenAt, camera->Owner().Position().x, 0.07f);  // a frame's slide
    ASSERT_EQ(told.fov, camera->fieldOfView);
    ASSERT_EQ(told.view, camera->View());
  }
  // The emphasis of 8 is taken from the base: 60 - 8 = 52. Half of that is the 26 in the line
  // about the slide.
  EXPECT_NEAR(camera->fieldOfView, 52, 1e-3f);
  // What is ten metres away stays below the finger.
  EXPECT_NEAR(camera->Owner().Position().x, 0.2f * 10 * std::tan(26 * DegToRad) * 0.5625f, 0.02f);

  // When both effects are cleared, the camera must return exactly to its base. A remainder would
  // add up from one throw to the next.
  DrawCameraLeanFx::SafeClear();
  SlowMoEmphasisFx::SafeClear();
  Pass(2);
  EXPECT_NEAR(camera->fieldOfView, 60, 1e-3f);
  EXPECT_EQ(camera->Owner().Position(), Vec3(0, 2, -10));
}

TEST_F(CameraTest, TheViewLeansTowardTheEdgeThatTheFingerGoesTo) {
  Begin();
  auto& lean = DrawCameraLeanFx::Instance();
  // Takes the finger's place from -1 at the left edge to 1 at the right: 0.9 is pixel 1026.
  const auto AimAt = [&](float nx) { lean.UpdateAim({(nx + 1) * 540, 900}); };
  lean.SetDrawLean(DrawCameraFxMode::Lean, {});
  // A finger that starts near the edge doesn't lean the view yet. It has to go further out first,
  // as it does with 0.97.
  AimAt(0.9f);  // begins at the edge
  Pass(0.2f);
  EXPECT_EQ(Yaw(), 0);
  AimAt(0.97f);
  Pass(0.25f);
  EXPECT_NEAR(Yaw(), 3, 0.2f);
  Pass(0.5f);
  EXPECT_NEAR(Yaw(), 6, 1e-3f);
  // Away from the edge the lean fades by a factor of e in 0.2 s, so 6 degrees become about 2.2.
  AimAt(-0.5f);
  Pass(0.2f);
  EXPECT_NEAR(Yaw(), 6 / std::exp(1.0f), 0.05f);
  AimAt(-0.8f);
  Pass(1.5f);
  EXPECT_NEAR(Yaw(), -6, 1e-3f);
  // A new start drops the lean at once, without fading and without a frame in between.
  Begin();
  EXPECT_EQ(Yaw(), 0);
}

}  // namespace
}  // namespace Doduva
