// The game's levels, as phones and tablets show them.
#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/bola/BolaGameController.h"
#include "game/bola/IBindable.h"
#include "game/flow/GameManager.h"
#include "game/flow/Level.h"
#include "game/flow/LevelTable.h"
#include "game/presentation/CameraControl.h"
#include "game/presentation/CameraFramingHint.h"
#include "game/presentation/LevelFovFitter.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

// What is wrong with how this level begins; empty when all is well.
std::string FaultOf(SceneObject* level) {
  // Whatever the level before left behind must be gone before this one is built, for FindObject
  // and the main camera are looked up in the whole world.
  World::Reset();
  GameManager& game = *Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>();
  game.onlyLevel = level;
  // 20 frames of 0.02 s give the level 0.4 s to appear and the camera time to frame it.
  for (int i = 0; i < 20; ++i) World::Frame(0.02f);
  const Level* shown = CameraControl::Instance() ? CameraControl::Instance()->CurrentLevel() : nullptr;
  const Camera* camera = Camera::Main();
  if (!shown || !camera) return "isn't shown";

  // The button is laid out on the screen, so points of the level go through WorldToScreen before
  // they are compared with it.
  const auto* retry = FindObject("RetryButton")->Get<UiRect>();
  for (Bola::IBindable* target : shown->Owner().AllInChildren<Bola::IBindable>()) {
    // The owner is reached through Component, so whatever implements IBindable in a level must be
    // a Component as well.
    const SceneObject& object = dynamic_cast<Component*>(target)->Owner();
    const auto* hint = object.InParents<CameraFramingHint>();
    if (!Bola::BolaGameController::CountsForClear(*target) || (hint && hint->mode == FramingMode::Exclude)) continue;
    // Anything below 1 fails, so a target with only an edge off the screen counts as cut off.
    if (LevelFovFitter::ComputeVisibility01(camera, target) < 1) return object.Name() + " is cut off";
    std::vector<Vec3> outline;
    LevelFovFitter::AppendSurfaceSamples(target->GetHitSurface(), outline);
    for (const Vec3 point : outline)
      if (retry->ContainsScreen(Vec2(camera->WorldToScreen(point)))) return object.Name() + " stands under the retry button";
  }
  return "";
}

TEST(LevelViews, ShowAllTargetsOnEveryScreen) {
  Log::SetQuiet(true);
  const Engine::TempFolder folder;
  const auto table = Assets::Load<LevelTable>("LevelTables/LT_cpi");
  for (const auto& entry : table->levelMetaDataList)
    for (const glm::ivec2 screen : {glm::ivec2(1080, 2340), {1080, 1920}, {1536, 2048}, {1920, 1080}}) {
      // Set before FaultOf builds the game, so that the level is framed for this screen from its
      // first frame.
      Graphics::SetScreenSize(screen.x, screen.y);
      // Comparing the reason with an empty string makes a failure print what is wrong.
      EXPECT_EQ(FaultOf(Assets::Template(entry.loadPath)), "") << entry.loadPath << " at " << screen.x << "x" << screen.y;
    }
  World::Reset();
}

}  // namespace
}  // namespace Doduva
