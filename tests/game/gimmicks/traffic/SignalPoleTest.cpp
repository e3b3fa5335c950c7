/*
 * Throws electric bolas at a traffic signal and checks when its pole gains a green light and when
 * a hit on its lamps counts as a strike. Both tests build a camera, a launcher and a signal, force
 * the electric element, let 0.1 s pass and then launch along a level line on the screen. The level
 * root and the forced element are static and outlive a test, so both tests reset them at the end.
 */
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/gimmicks/power/ElementDevicePart.h"
#include "game/gimmicks/traffic/TrafficSignal.h"
#include "game/levels/LevelFx.h"
#include "game/things/BindableCylinder.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

TEST_F(GimmickStage, WhoeverIsTiedToTheirPoleTurnsTheLightsGreen) {
  Graphics::SetScreenSize(1080, 1920);
  AddObject("Camera", {0, 1.2f, -5}).Add<Camera>();
  LevelFx::SetLevelRoot(&level);
  auto& launcher = level.Add<Bola::BolaLauncher>();
  launcher.config = std::make_shared<Bola::BolaConfig>();
  Bola::BolaLauncher::SetForcedShotElement(Assets::Load<Bola::BolaElementDefinition>("Elements/Electric"));
  for (const bool isOn : {false, true}) {
    if (isOn) rules.levelFeatureKeys = {"SignalClusterZap"};
    Bola::RagdollBindable& person = AddBystander({-0.3f, 0, -0.5f});
    auto& signal = *Instantiate(*Assets::Template("Props/TrafficSignal"), &level).Get<TrafficSignal>();
    // With its height of 0.6 m the box spans 1.9 to 2.5 m. The throw goes through the middle of
    // the screen, at about the camera's 1.2 m, so it passes below the box.
    signal.boxCenter.y = 2.2f;  // m: the pole's middle lies in the box, the rope below it
    signal.boxSize.y = 0.6f;
    launcher.SetTargets({&person, signal.Owner().Get<Bola::BindableCylinder>()});
    Pass(0.1f);
    launcher.Launch(std::vector<Vec2>{{340, 960}, {740, 960}});
    Pass(3);
    EXPECT_TRUE(person.IsBound());
    EXPECT_EQ(signal.GreenCount(), isOn ? 1 : 0);
    DestroyNow(&signal.Owner());
    DestroyNow(&person.Owner());
  }
  Bola::BolaLauncher::ClearForcedShotElement();
  LevelFx::SetLevelRoot(nullptr);
}

TEST_F(GimmickStage, TheLightsOverTheStreetCountAsTheirPole) {
  Graphics::SetScreenSize(1080, 1920);
  auto& signal = *Instantiate(*Assets::Template("Props/TrafficSignal"), &level).Get<TrafficSignal>();
  // Five metres straight in front of the part puts it at the middle of the screen, (540, 960),
  // which the swipe from x = 340 to 740 crosses.
  AddObject("Camera", signal.Owner().InChildren<ElementDevicePart>()->Owner().Position() - Forward * 5.0f)
      .Add<Camera>();
  LevelFx::SetLevelRoot(&level);
  auto& launcher = level.Add<Bola::BolaLauncher>();
  launcher.config = std::make_shared<Bola::BolaConfig>();
  Bola::BolaLauncher::SetForcedShotElement(Assets::Load<Bola::BolaElementDefinition>("Elements/Electric"));
  Pass(0.1f);
  launcher.Launch(std::vector<Vec2>{{340, 960}, {740, 960}});
  Pass(2);
  EXPECT_EQ(signal.StrikeCount(), 1);
  Bola::BolaLauncher::ClearForcedShotElement();
  LevelFx::SetLevelRoot(nullptr);
}

}  // namespace
}  // namespace Doduva
