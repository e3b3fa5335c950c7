// A portable generator. Every electric bola has it shake, smoke and spark more, and the machines that it feeds learn of
// each new stage. Where GeneratorTwoHitA or B is on, two bolas take the generator of treadmills to the top.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/gimmicks/power/ElementDevice.h"
#include "game/gimmicks/power/IPowerLoad.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva::Emotion {
class EmotionHazardSource;
}

namespace Doduva {

using GeneratorTwoHitFeature = ExclusiveKeys<LevelFeatureKeys::GeneratorTwoHitA, LevelFeatureKeys::GeneratorTwoHitB>;

class GeneratorDevice : public ElementDevice {
 public:
  Ref<SceneObject> visual;                    // what trembles; the whole of it when unset
  Ref<SceneObject> exhaust;                   // where smoke comes out
  std::vector<float> trembleDeg{1.5f, 3, 5};  // for each stage, from the first
  float trembleHz = 22;
  std::vector<float> jitterM{0, 0, 0.01f};  // m
  float idleTrembleDeg = 0;                 // before the first bola, as it idles
  std::vector<Ref<SceneObject>> smokePrefabs;
  std::vector<float> smokeScale{0.35f, 0.6f, 0.8f};
  float smokeLingerSeconds = 2.5f;  // that the smoke of a stage has once the next has come
  Ref<SceneObject> sparkFxPrefab;
  float sparkFxScale = 1;
  float sparkFxLifetime = 2;            // s
  std::vector<int> sparkOnStage{1, 3};  // and on any that follows a skipped one
  std::vector<Ref<IPowerLoad>> loads;
  FIELDS_AFTER(ElementDevice, visual, exhaust, trembleDeg, trembleHz, jitterM, idleTrembleDeg, smokePrefabs, smokeScale,
               smokeLingerSeconds, sparkFxPrefab, sparkFxScale, sparkFxLifetime, sparkOnStage, loads)

  // What a table says of a stage, from the first on; the nearest entry beyond its ends.
  static float ValueForStage(std::span<const float> table, int stage, float fallback);

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override;

 protected:
  void BeforeStrikeAdvance() override;
  int StagesForStrike(int stage) const override;
  void OnStageChanged(int stage, const Element& element, Vec3 point) override;
  void OnStageCapped(const Element& element, Vec3 point) override { Spark(element, point); }

 private:
  FeatureArm TwoHitArm() const;
  void ShowSmoke(int stage);
  void Spark(const Element& element, Vec3 point);
  void Frighten();

  Quat restRotation_;
  Vec3 restPosition_{};
  float phase_ = 0;                          // radians
  FeatureArm twoHitArm_ = FeatureArm::None;  // as the last bola found it
  RoutineHandle chain_;                      // to the second stage
  Element chainElement_;
  Vec3 chainPoint_{};
  int stageBefore_ = 0;
  Ref<SceneObject> smoke_;
  Ref<Emotion::EmotionHazardSource> hazard_;
};

}  // namespace Doduva
