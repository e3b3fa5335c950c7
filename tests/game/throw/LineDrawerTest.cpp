// The finger on the glass, through the whole game.
#include <fstream>

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/flow/GameManager.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/levels/Level.h"
#include "game/levels/TableGates.h"
#include "game/throw/stroke/LineDrawer.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

using Input::Pointer;

// The base classes are built before the constructor body, so the temporary folder and the screen
// size are there when the level file is written and played. Each test gets a game and a folder of
// its own.
struct LineDrawerTest : testing::Test, WholeGame {
  LineDrawerTest() {
    const std::string file = path + "/Meadow.json";
    // With maxLiveBolas at 0 an earlier bola stays when the next is thrown, and tests that count
    // up to 2 rely on that.
    std::ofstream(file) << R"({ "Level": {}, "BolaLauncher": { "config": { "maxLiveBolas": 0 } }, "LineDrawer": {} })";
    LevelRun::PlayLevel(file);
    Pass(0.2f);
  }
  // One frame of 0.02 s follows each event, so an expectation right after a touch sees what that
  // single event did. A whole Draw takes three frames, 0.06 s, and leaves the finger up.
  static void Touch(Pointer what, Vec2 point) {
    Input::Feed(what, point);
    World::Frame(Yard::Step);
  }
  static void Draw(Vec2 from, Vec2 to) {
    Touch(Pointer::Press, from);
    Touch(Pointer::Drag, to);
    Touch(Pointer::Release, to);
  }
  // The reference is to the live points of the renderer, so it must be asked for again after each
  // touch. The preview object has to outlive the stroke: tests call this after a release and
  // expect an empty line, not a missing object.
  static const std::vector<Vec3>& Line() { return FindObject("DrawPreview")->Get<LineRenderer>()->points; }
  static int Bolas() {
    std::vector<BolaView*> bolas;
    FindAll(bolas);
    return static_cast<int>(bolas.size());
  }
};

TEST_F(LineDrawerTest, TheLineIsUnderTheFingerAndTheBolaLeavesInTheSameFrame) {
  Touch(Pointer::Press, {300, 800});
  for (const Vec2 finger : {Vec2(400, 850), Vec2(700, 900)}) {
    Touch(Pointer::Drag, finger);
    // The line is replaced, not lengthened: after the second drag there are still two points, the
    // press and the latest place of the finger.
    ASSERT_EQ(Line().size(), 2u);
    // The points are in the world and the finger is in pixels, so they are projected back before
    // they are compared, to a tenth of a pixel.
    const Vec3 start = Camera::Main()->WorldToScreen(Line()[0]), end = Camera::Main()->WorldToScreen(Line()[1]);
    EXPECT_LT(Distance(Vec2(start), Vec2(300, 800)), 0.1f);
    EXPECT_LT(Distance(Vec2(end), finger), 0.1f);
  }
  EXPECT_EQ(Bolas(), 0);
  Touch(Pointer::Release, {700, 900});
  EXPECT_EQ(Bolas(), 1);
  EXPECT_TRUE(Line().empty());
}

TEST_F(LineDrawerTest, ThrowsOnlyStrokes) {
  // None of these is a stroke: one without length, one of 30 pixels, one that ends and one that
  // starts at something that is not a number, and a release with no valid press before it.
  Draw({500, 800}, {500, 800});
  Draw({500, 800}, {530, 800});
  Draw({500, 800}, {NaN, 800});
  Draw({NaN, NaN}, {700, 800});
  Touch(Pointer::Release, {900, 900});
  EXPECT_EQ(Bolas(), 0);

  Draw({500, 800}, {800, 800});
  // This release has no press of its own, so the count must stay at 1.
  Touch(Pointer::Release, {100, 100});
  EXPECT_EQ(Bolas(), 1) << "released twice";
  // The finger ends at x = -60 and y = 2000, outside the 1080 by 1920 screen, and the stroke still
  // counts.
  Draw({500, 800}, {-60, 2000});
  EXPECT_EQ(Bolas(), 2) << "over the edge of the screen";
}

TEST_F(LineDrawerTest, AStrokeEndsWithItsLevel) {
  Touch(Pointer::Press, {300, 800});
  // The level is replaced while the finger is down. The release below then reaches a level that
  // never saw the press, and must throw nothing there.
  Main::GameManager()->retry = true;
  Touch(Pointer::Drag, {700, 900});
  Pass(0.2f);
  Touch(Pointer::Release, {700, 900});
  EXPECT_EQ(Bolas(), 0);
  Draw({300, 800}, {700, 900});
  EXPECT_EQ(Bolas(), 1) << "the new level has a line of its own";
}

TEST_F(LineDrawerTest, AStrokeEndsWhenTheGameIsPutAway) {
  // Lambdas without captures turn into plain function pointers, so both ways of leaving fit one
  // table.
  const struct {
    const char* what;
    void (*leave)();
  } ways[] = {{"another window", [] { World::Focus(false); }}, {"minimised", [] { World::Pause(true); }}};
  int thrown = 0;
  for (const auto& [what, leave] : ways) {
    Touch(Pointer::Press, {300, 800});
    Touch(Pointer::Drag, {700, 900});
    leave();
    Input::LetGo();
    // No frame has run since the finger was let go, so the line must be cleared by that call
    // itself and not by the next update.
    EXPECT_TRUE(Line().empty()) << what;
    World::Frame(Yard::Step);
    EXPECT_FALSE(Input::IsPointerDown()) << what;
    EXPECT_EQ(Bolas(), thrown) << what;
    Draw({300, 800}, {700, 900});  // nobody has seen that finger go up
    // The count is raised before it is compared: 1 bola after the first way of leaving, 2 after
    // the second.
    EXPECT_EQ(Bolas(), ++thrown) << what;
  }
}

TEST_F(LineDrawerTest, NobodyDrawsDuringTheCelebration) {
  Touch(Pointer::Press, {300, 800});
  Touch(Pointer::Drag, {700, 900});
  // Completing the level must drop the stroke at once, as no frame runs before the line is
  // checked. Afterwards neither the old finger nor a whole new stroke may throw.
  Main::GameManager()->currentLevel->ForceComplete();
  EXPECT_TRUE(Line().empty());
  Touch(Pointer::Release, {700, 900});
  Draw({300, 800}, {700, 900});
  EXPECT_EQ(Bolas(), 0);
}

TEST_F(LineDrawerTest, SpecialBolasUseUpAmmunition) {
  const auto fire = std::make_shared<BolaElementDefinition>();
  fire->kind = BolaElementKind::Fire;
  auto& launcher = *FindFirst<BolaLauncher>();
  TableGates::Current->equip = false;
  launcher.config->bolaElements = {fire};
  PlayData& progress = *Main::PlayData();
  progress.unlockedElementKinds = {2};
  // One shot of kind 2, which the first launch below uses up; the second launch finds 0 and leaves
  // without an element.
  progress.bolaAmmo = {{2, 1}};
  BolaAmmoRuntime::SetArmedKind(BolaElementKind::Fire);
  // Unlocked, armed and in stock is not enough: the level's own switch is still off, so the
  // launcher offers nothing until it is turned on in the next line.
  EXPECT_EQ(launcher.CurrentElement(), nullptr) << "this level has none of that";
  launcher.config->bolaAmmoEnabled = true;
  const std::array<Vec2, 2> stroke{Vec2(300, 800), Vec2(700, 900)};
  EXPECT_EQ(launcher.Launch(stroke)->Element(), fire);
  EXPECT_EQ(launcher.Launch(stroke)->Element(), nullptr) << "a plain one when there is none left";
  // Running out does not disarm the kind.
  EXPECT_EQ(BolaAmmoRuntime::ArmedKind(), BolaElementKind::Fire);
}

TEST_F(LineDrawerTest, TheNewerLookHasAWeightAtEachEnd) {
  Main::GameManager()->currentLevel->levelFeatureKeys = {"PlainBolaLook"};
  Touch(Pointer::Press, {300, 800});
  Touch(Pointer::Drag, {700, 900});
  ASSERT_TRUE(FindObject("DrawPreviewBallB"));
  // The ball must sit exactly on the end of the line, so both have to be moved in the same frame.
  EXPECT_EQ(FindObject("DrawPreviewBallB")->Position(), Line()[1]);
  Touch(Pointer::Release, {700, 900});
  EXPECT_FALSE(FindObject("DrawPreviewBallB"));
}

// One sees what the next bola carries.
TEST_F(LineDrawerTest, TheLineShowsItsElement) {
  auto fire = std::make_shared<BolaElementDefinition>(), electric = std::make_shared<BolaElementDefinition>();
  fire->fireLookV2 = std::make_shared<BolaFireLookProfile>();
  fire->fireLookV2->flameMaterial = std::make_shared<Material>("Line");
  electric->electricLookV2 = std::make_shared<BolaElectricLookProfile>();
  electric->electricLookV2->arcMaterial = std::make_shared<Material>("Line");
  Main::GameManager()->currentLevel->levelFeatureKeys = {"FireBolaLook", "ElectricBolaLook"};
  for (const auto& [element, part] : {std::pair(fire, "DrawPreviewFlame"), std::pair(electric, "DrawPreviewArcs")}) {
    // The element is forced before the press, so the preview has it from the start of the stroke.
    // Each round sets its own, and the release must take the part away in the same frame.
    BolaLauncher::SetForcedShotElement(element);
    Touch(Pointer::Press, {300, 800});
    Touch(Pointer::Drag, {700, 900});
    ASSERT_TRUE(FindObject(part)) << part;
    // Only the ends are compared, as an effect may have more points between them than the line's
    // two.
    const std::vector<Vec3>& points = FindObject(part)->InChildren<LineRenderer>()->points;
    EXPECT_EQ(points.front(), Line().front()) << part;
    EXPECT_EQ(points.back(), Line().back()) << part;
    Touch(Pointer::Release, {700, 900});
    EXPECT_FALSE(FindObject(part)) << part;
  }
}

TEST_F(LineDrawerTest, EffectsWaitForAFingerThatStays) {
  Touch(Pointer::Press, {300, 800});
  Touch(Pointer::Drag, {700, 900});
  // Press and drag have taken 0.04 s so far, too short for the slowdown. Held for another 0.3 s,
  // the same finger slows time, and 0.3 s after the release the scale must be exactly 1 again.
  EXPECT_EQ(Time::Scale(), 1) << "a swipe";
  Pass(0.3f);
  EXPECT_LT(Time::Scale(), 1);
  Touch(Pointer::Release, {700, 900});
  Pass(0.3f);
  EXPECT_EQ(Time::Scale(), 1);
}

}  // namespace
}  // namespace Doduva::Bola
