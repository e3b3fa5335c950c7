// The game's levels, as phones and tablets show them.
#include <gtest/gtest.h>

#include "engine/app/TouchScript.h"
#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/flow/GameManager.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/throw/targets/IBindable.h"
#include "game/view/camera/CameraControl.h"
#include "game/view/camera/CameraFramingHint.h"
#include "game/view/camera/LevelFovFitter.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

// What else stands in a corner while people play: the count of binds below the retry button, the special bolas, and an
// advert at the lower edge. In units of which a phone is 1080 wide.
const char* PlaceAt(Vec2 point) {
  const Vec2 screen = Graphics::ScreenSize();
  // Narrow screens are 1080 units wide, others 1350 units high. Both agree at the limit, as 1080 /
  // 1350 is 0.8. A screen of 1920 x 1080 has a unit of 0.8 pixels and so is 2400 units wide.
  const float unit = screen.x < 0.8f * screen.y ? screen.x / 1080 : screen.y / 1350;
  const float x = point.x / unit, y = point.y / unit, top = screen.y / unit;
  // Heights count from the lower edge, so things at the top are measured down from there: on a
  // phone of 1080 x 2340 this one lies between 2057 and 2185.
  if (x < 370 && y > top - 283 && y < top - 155) return "the count of binds";
  if (x < 237 && y > 310 && y < 508) return "the special bolas";
  // The advert takes the whole width. Null means that nothing covers the point.
  return y < 138 ? "an advert" : nullptr;
}

// Starts the game anew with a single level and lets 0.4 s pass, so that the camera has found its
// place before anybody looks.
void Begin(SceneObject* level) {
  World::Reset();
  GameManager& game = *Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>();
  // Has to be set before the first frame runs, or the game would begin without knowing which level
  // is meant.
  game.onlyLevel = level;
  for (int i = 0; i < 20; ++i) World::Frame(0.02f);
}

// A target counts when the level can't be cleared without it and no framing hint above it excludes
// it. Without a hint it is wanted. The cast to a reference throws if a target isn't a component.
bool IsWanted(Bola::IBindable& target) {
  const auto* hint = dynamic_cast<Component&>(target).Owner().InParents<CameraFramingHint>();
  return Bola::BolaGameController::CountsForClear(target) && (!hint || hint->mode != FramingMode::Exclude);
}

// What is wrong with how this level begins; empty when all is well.
std::string FaultOf(SceneObject* level) {
  // Gives the first fault found, so a level with several shows them one at a time.
  Begin(level);
  const Level* shown = CameraControl::Instance() ? CameraControl::Instance()->CurrentLevel() : nullptr;
  const Camera* camera = Camera::Main();
  if (!shown || !camera) return "isn't shown";

  const auto* retry = FindObject("RetryButton")->Get<UiRect>();
  for (Bola::IBindable* target : shown->Owner().AllInChildren<Bola::IBindable>()) {
    if (!IsWanted(*target)) continue;
    const SceneObject& object = dynamic_cast<Component*>(target)->Owner();
    if (LevelFovFitter::ComputeVisibility01(camera, target) < 1) return object.Name() + " is cut off";
    const Bola::Sim::CylinderSurface body = target->GetHitSurface();
    std::vector<Vec3> outline;  // from the knees up: feet may stand at the edge of a button
    // The lowest 30 % are left out: of a body 1.8 m high, the samples cover the 1.26 m above 0.54
    // m.
    LevelFovFitter::AppendSurfaceSamples(
        {body.AxisPointAt(body.height * 0.3f), body.axis, body.radius, body.height * 0.7f}, outline);
    for (const Vec3 point : outline) {
      const Vec2 seen(camera->WorldToScreen(point));
      const char* place = retry->ContainsScreen(seen) ? "the retry button" : PlaceAt(seen);
      if (place) return object.Name() + " stands under " + place;
    }
  }
  return "";
}

TEST(LevelViews, ShowAllTargetsOnEveryScreen) {
  Log::SetQuiet(true);
  const Engine::TempFolder folder;
  const auto table = Assets::Load<LevelTable>("LevelTables/LT_cpi");
  // Each pair of level and screen starts a world of its own. The screen size is set before that,
  // because the view is fitted to it.
  for (const auto& entry : table->levelMetaDataList)
    for (const glm::ivec2 screen : {glm::ivec2(1080, 2340), {1080, 1920}, {1536, 2048}, {1920, 1080}}) {
      Graphics::SetScreenSize(screen.x, screen.y);
      EXPECT_EQ(FaultOf(Assets::Template(entry.loadPath)), "")
          << entry.loadPath << " at " << screen.x << "x" << screen.y;
    }
  World::Reset();
}

// While the finger is down the view narrows and slides along.
TEST(LevelViews, NobodyLeavesThePictureWhileAStrokeIsDrawn) {
  Log::SetQuiet(true);
  const Engine::TempFolder folder;
  const auto table = Assets::Load<LevelTable>("LevelTables/LT_cpi");
  for (const auto& entry : table->levelMetaDataList)
    for (const glm::ivec2 screen : {glm::ivec2(1080, 2340), {1080, 1920}, {1536, 2048}})
      for (const bool toTheRight : {true, false}) {
        Graphics::SetScreenSize(screen.x, screen.y);
        Begin(Assets::Template(entry.loadPath));
        // The stroke runs from 0.1 to 0.9 of the width, or back from 0.9 to 0.1.
        const float from = toTheRight ? 0.1f : 0.9f, to = 1 - from;
        // The script never lifts the finger. The stroke ends at 0.7 s and the frames go on to 1.4
        // s, so the view is judged while the finger is still down and has had time to settle.
        TouchScript finger(fmt::format("0 press {0} 0.4\n0.35 drag 0.5 0.41\n0.7 drag {1} 0.42\n", from, to));
        for (int i = 0; i < 70; ++i) {
          // Fed before the frame, so that the frame already sees the touch of its own moment.
          finger.Feed(static_cast<float>(i) * 0.02f);
          World::Frame(0.02f);
        }
        for (Bola::IBindable* target :
             CameraControl::Instance()->CurrentLevel()->Owner().AllInChildren<Bola::IBindable>())
          if (IsWanted(*target)) {
            // Half of a target is enough here, whereas at the start of a level it has to be seen
            // whole.
            EXPECT_GE(LevelFovFitter::ComputeVisibility01(Camera::Main(), target), 0.5f)
                << dynamic_cast<Component*>(target)->Owner().Name() << " in " << entry.loadPath << " at " << screen.x
                << "x" << screen.y << (toTheRight ? " drawn to the right" : " drawn to the left");
          }
      }
  World::Reset();
}

}  // namespace
}  // namespace Doduva
