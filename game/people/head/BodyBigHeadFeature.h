// People with the large heads of a cartoon: what is seen of them, what the rope meets and what bumps into things. It
// works on all whose clothes hide their own body; stickmen stay as they are.
#pragma once

#include <string_view>

#include "engine/core/Assets.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class RagdollBindable;

class BodyBigHeadTuning : public Asset {
 public:
  float strength = 1;       // 0..1: 0 is their own size
  float boundPopRatio = 1;  // 0.5..1 of how far such a head swells when a rope startles it
  FIELDS(strength, boundPopRatio)
};

class BodyBigHeadFeature : public Feature<LevelFeatureKeys::BodyBigHead> {
 public:
  static void ApplyIfOn(RagdollBindable& person);

  static float HeadScaleFor(std::string_view bodyType);              // at full strength
  static std::string_view BodyTypeOf(const SceneObject& enemyRoot);  // "FatWoman"; empty: none
  static float Blend(float fullScale, float strength) { return LerpUnclamped(1, fullScale, Clamp01(strength)); }

 private:
  static void Enlarge(RagdollBindable& person, SceneObject& physHead, SceneObject& visualHead, float headScale,
                      float faceScale);
  static void ScaleHeadCollider(SceneObject& physHead, Vec3 up, float pivot, float headScale);
};

}  // namespace Doduva::Bola
