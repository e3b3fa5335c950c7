// People in fixed poses, and a level that decides how finely they are measured.
#pragma once

#include "engine/animation/Animator.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {

struct BodyStage : BindStage {
  // A throw into the void, with which the level's wishes reach the people.
  void MeasureFinely(bool withArms = false) {
    Graphics::SetScreenSize(1080, 1920);
    const Ref<SceneObject> scenery = new SceneObject("Level"), eye = new SceneObject("Camera");
    eye->Add<Camera>();
    auto& level = scenery->Add<Level>();
    level.wrapFxV2 = true;
    if (withArms) level.levelFeatureKeys = {std::string(LevelFeatureKeys::SingleWrapBand)};
    auto& launcher = scenery->Add<BolaLauncher>();
    launcher.config = std::make_shared<BolaConfig>();
    ASSERT_TRUE(launcher.Launch(std::vector<Vec2>{{340, 960}, {740, 960}}));
    DestroyNow(scenery.get());
    DestroyNow(eye.get());
  }

  // Degrees by which bones bend forward. The person keeps that pose until it is bound.
  using Bends = std::vector<std::pair<const char*, float>>;
  RagdollBindable& AddPosed(const Bends& bends = {}, Quat rotation = Quat(), const char* look = "People/Mannequin") {
    SceneObject& object = Instantiate(*Assets::Template(look), Zero, rotation);
    auto& controller = *object.Get<ActiveRagdoll::ActiveRagdollController>();
    controller.TargetRoot()->InChildren<Animator>()->SetEnabled(false);
    for (const auto& [name, degrees] : bends) {
      SceneObject& bone = *controller.TargetRoot()->Descendant(name);
      bone.SetLocalRotation(bone.LocalRotation() * AngleAxis(degrees, Forward));
    }
    auto& person = object.Add<RagdollBindable>();
    World::Frame(Step);
    return person;
  }
  inline static const Bends Curled{{"Spine", 35},           {"Ribcage", 60},
                                   {"Left_Upper_Leg", 120}, {"Right_Upper_Leg", 120},
                                   {"Left_Lower_Leg", 140}, {"Right_Lower_Leg", 140}};
  inline static const Bends Bowing{{"Spine", 80}, {"Ribcage", 20}};
};

}  // namespace Doduva::Bola
