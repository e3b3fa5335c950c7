// The whole game with one small level that has special bolas, a bare try-out range, and adverts as the test wants them.
#pragma once

#include <fstream>

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/GameManager.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/levels/Level.h"
#include "game/ui/hud/SpecialBolaHud.h"
#include "game/ui/range/ShootingRangeConfig.h"
#include "game/ui/range/ShootingRangeController.h"
#include "game/ui/range/ShootingRangeStage.h"
#include "tests/game/services/HubTest.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
// Makes the test's Post known by name, so the level texts below can ask for one with "Post".
COMPONENT(Post);
}

namespace Doduva {

using Kind = Bola::BolaElementKind;
using HudState = UI::SpecialBolaHudState;
using Pelko::HyperCasual::FakeAdverts;
using Pelko::HyperCasual::IAdvertSdk;

class SpecialBolaGame : public testing::Test, protected Bola::WholeGame {
 protected:
  // The switches are the level's.
  explicit SpecialBolaGame(const std::string& switches) {
    // The advert keys and the fake adverts must be in place before PlayLevel, so that the game
    // finds them when it starts.
    auto keys = std::make_shared<Pelko::AdKeys>();
    keys->rewardedAdUnitId = "rewarded";
    Assets::Put("Pelko/AdKeys", keys);
    Pelko::HyperCasual::PhoneSdks::Current().adverts = adverts;

    const std::string file = path + "/Meadow.json";
    // The switches are pasted as they are between the braces of "Level", so they must be JSON
    // members separated by commas, without braces of their own.
    std::ofstream(file) << R"({ "Level": { )" << switches << R"( }, "children": [
      { "name": "Thrower", "LineDrawer": {}, "BolaGameController": {}, "BolaLauncher": { "config": {
        "bolaElements": [{ "kind": "Electric" }, { "kind": "Fire", "unlockCost": 40, "unlimitedCost": 100 }, { "kind": "Ice", "unlockCost": 5 }],
        "bolaOfferSchedule": { "entries": [{ "kind": "Fire", "intervalLevels": 2 }, { "kind": "Wind" }, { "kind": "Ice", "intervalLevels": 1 }] } } } },
      { "name": "Post", "position": [0, 0, 4], "Post": {} } ] })";
    LevelRun::PlayLevel(file);
    // The controller can be found only once the game is running, so the range gets its level after
    // PlayLevel and before any test enters it. The inactive posts are templates to copy, and with
    // no depth jitter the targets keep to z = 4. The ice set replaces the two common places with a
    // single one in the middle.
    range().rangeLevelPrefab = Assets::TemplateFromText(
        R"({ "Level": { "consumesBolaAmmo": false, "countsTowardProgress": false }, "children": [
      { "name": "Thrower", "LineDrawer": {}, "BolaLauncher": {}, "ShootingRangeStage": { "rangeConfig": { "respawnDepthJitterM": 0 } } },
      { "name": "Targets", "children": [ { "name": "Left", "position": [-1, 0, 4], "children": [ { "name": "TemplatePost", "active": false, "Post": {} } ] },
                                         { "name": "Right", "position": [1, 0, 4], "children": [ { "name": "TemplatePost", "active": false, "Post": {} } ] } ] },
      { "name": "Targets_Ice", "ShootingRangeElementSet": { "replacesCommon": true }, "children": [
        { "name": "Only", "position": [0, 0, 4], "children": [ { "name": "TemplatePost", "active": false, "Post": {} } ] } ] } ] })",
        "Range");
    Pass(0.3f);
  }

  // These look things up at each call, so they follow a change of level. A reference kept across
  // such a change may be left dangling. There is no check for null: what is asked for must exist.
  static UI::SpecialBolaHud& hud() { return *FindFirst<UI::SpecialBolaHud>(); }
  static ShootingRangeController& range() { return *FindFirst<ShootingRangeController>(); }
  static PlayData& progress() { return *Main::PlayData(); }
  static Level& level() { return *Main::GameManager()->currentLevel; }

  // In the middle of the visible object of that name; in the next frame its effect is there.
  static void Tap(std::string_view name, Vec2 beside = {}) {
    const SceneObject* target = FindObject(name);
    // A failed assertion leaves only Tap; the test that called it goes on.
    ASSERT_TRUE(target) << name;
    const UiRect& area = *target->Get<UiRect>();
    // The offset is counted from the middle of the area in its own units, and moves and scales
    // with it.
    const Vec2 point(target->PointToWorld({area.Local().Center() + beside, 0}));
    Input::Feed(Input::Pointer::Press, point);
    // Press and release each get a frame, so the button sees a finger go down and then up.
    World::Frame(0.01f);
    Input::Feed(Input::Pointer::Release, point);
    World::Frame(0.01f);
  }
  static Bola::BolaView* Throw() {
    // Goes straight to the launcher, without a finger, so the HUD and the line drawer have no say
    // in it.
    const std::array<Vec2, 2> stroke{Vec2(300, 800), Vec2(700, 900)};
    return FindFirst<Bola::BolaLauncher>()->Launch(stroke);
  }
  static void EnterShop() {
    Tap("Chip");
    // The chip opens the drawer, and the store button can be tapped only after it has had time to
    // come out.
    Pass(0.3f);
    Tap("StoreButton");
    Pass(0.1f);
    ASSERT_EQ(hud().CurrentState(), HudState::RangeSession);
  }

  // Shared with the game's services, so a test can change how adverts behave while the game runs.
  // It is declared last but still built before the constructor's body uses it.
  std::shared_ptr<FakeAdverts> adverts = std::make_shared<FakeAdverts>();
};

}  // namespace Doduva
