// What other subsystems do about people and their binding. Whoever does it puts itself in once, when the program loads;
// what nobody does stays undone.
//
//   static const bool hooked = [] { return BindingHooks::Get().bodyBigHead = &BodyBigHeadFeature::ApplyIfOn, true; }();
#pragma once

#include <functional>

#include "game/Names.h"

namespace Engine {
class Renderer;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class RagdollBindable;

struct BindingHooks {
  // ---- game/enemies: what levels change about people by feature key. Each sees every person as it starts and decides
  // for itself, in this order.
  using Feature = std::function<void(RagdollBindable& person)>;
  Feature bodyBigHead, enemyCandyPalette, dogParkPoliceLaunch, poolSwimmerUprightAxis, fallReact, soccerHeadIdle, keeperKo,
      boxingCrowdThrash, officeBindJump, enemyImpactSe, mouthFit;

  std::function<Renderer*(SceneObject& person)> mouthOf;  // game/faces; null without a face

  // ---- game/presentation
  std::function<bool()> areEnemiesReskinned;  // the level's style dresses them in a material of its own

  static BindingHooks& Get();
  void ApplyFeatures(RagdollBindable& person) const;
};

}  // namespace Doduva::Bola
