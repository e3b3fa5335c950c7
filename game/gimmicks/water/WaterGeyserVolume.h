// Beside a WaterBody: where a wind bola lands in the water or binds there, a column of it shoots up and throws off
// whoever stands near.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Doduva::Bola {
class RagdollBindable;
}
namespace Doduva::Emotion {
class EmotionHazardSource;
}

namespace Doduva {

class WaterGeyserVolume : public Component, public Bola::IElementFieldListener {
 public:
  using Companions = With<WaterBody>;
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  float strikeVerticalMargin = 1;             // m above the water: a bola's middle lies higher than its rope
  float eruptRadius = 3.2f;                   // m; the farther from the column, the weaker the throw
  float reEruptCooldown = 0.8f;               // s
  float outwardSpeed = 1.2f, upSpeed = 5.5f;  // m/s
  Ref<SceneObject> columnFxPrefab;            // must end by itself
  float columnFxLifetime = 3;                 // s
  float columnFxScale = 2.6f;
  FIELDS(strikeVerticalMargin, eruptRadius, reEruptCooldown, outwardSpeed, upSpeed, columnFxPrefab, columnFxLifetime,
         columnFxScale)

  int LastLaunchedCount() const { return lastLaunchedCount_; }  // by the last column
  static bool ShouldLaunch(const Person& person);  // water throws neither the bound nor sleepers, riders and the like

  void OnElementReached(Vec3 point, const Element& element) override { Erupt(point, element.get()); }

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Erupt(Vec3 point, const Bola::BolaElementDefinition* element);
  int LaunchPeople(Vec3 foot) const;
  void Frighten(Vec3 foot);

  float nextEruptTime_ = 0, calmAt_ = 0;  // s of game time
  Ref<Emotion::EmotionHazardSource> hazard_;
  int lastLaunchedCount_ = 0;
};

}  // namespace Doduva
