// How gimmicks that turn dangerous frighten people, in levels with the key HazardPerception.
//
//   if (!HazardPerceptionFeature::ResolveOn(this)) return;
//   if (hazard_) HazardPerceptionFeature::Burst(at);           // once more
//   else hazard_ = HazardPerceptionFeature::Arm(&Owner(), at); // and Disarm(hazard_) when it has cooled down
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Engine {
class Component;
class SceneObject;
}  // namespace Engine

namespace Doduva::Emotion {

class EmotionHazardSource;

class HazardPerceptionFeature : public Feature<LevelFeatureKeys::HazardPerception> {
 public:
  // Puts a fused hazard on it, with a burst; null without a host.
  static EmotionHazardSource* Arm(SceneObject* host, Vec3 burstAt);
  static void Burst(Vec3 at);
  static void Disarm(Ref<EmotionHazardSource>& hazard);
  static void NotifyHarm(const Component* target, Vec3 point);  // it was struck by lightning, or set on fire
};

}  // namespace Doduva::Emotion
