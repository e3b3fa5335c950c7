// Water that an ice bola freezes from where it binds or lands. Who wades there is stuck until it thaws.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva {

class FreezableWater : public Component, public Bola::IElementFieldListener {
 public:
  using Companions = With<WaterBody>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  float strikeVerticalMargin = 1;   // m above the water: a bola's middle lies higher than its rope
  float spreadSeconds = 0.45f;      // until all of it is ice
  float frozenSeconds = 4.5f;       // until it thaws
  float reFreezeCooldown = 0.5f;    // s from there until it can freeze again
  Ref<SceneObject> sheetNode;       // a plane of 10 × 10 m without a collider, inactive at first
  float sheetLift = 0.02f;          // m above the water
  Ref<SceneObject> freezeFxPrefab;  // must end by itself
  float freezeFxLifetime = 2.5f;    // s
  float freezeFxScale = 1.4f;
  FIELDS(strikeVerticalMargin, spreadSeconds, frozenSeconds, reFreezeCooldown, sheetNode, sheetLift, freezeFxPrefab,
         freezeFxLifetime, freezeFxScale)

  bool IsFrozen() const { return freezeStartTime_ >= 0; }
  int LastTrappedCount() const { return lastTrappedCount_; }  // by this ice, or by the last
  Bounds WorldBounds() const { return water_ ? water_->WorldBounds() : Bounds(); }
  Bounds StrikeBounds() const { return WaterBody::ExpandUpward(WorldBounds(), strikeVerticalMargin); }

  static bool ShouldFreeze(const Bola::BolaElementDefinition* element, const Bounds& strikeBox, Vec3 point);
  static float FullCoverRadius(const Bounds& box) { return 2 * Length(Flat(box.extents)); }
  static float SpreadRadiusAt(float elapsed, float seconds, float fullRadius) {
    return seconds <= 0 ? fullRadius : Clamp01(elapsed / seconds) * fullRadius;
  }
  // A square round the strike, as far as there is water.
  struct Sheet {
    Vec2 center{}, size{};  // m along x and z
  };
  static std::optional<Sheet> TrySheetRect(const Bounds& box, Vec3 strike, float radius);
  static bool IsCoveredBySheet(const Sheet& sheet, Vec3 bodyCenter);

  void OnElementReached(Vec3 point, const Element& element) override { Freeze(point, element.get()); }

  void OnCreate() override { water_ = Owner().Get<WaterBody>(); }
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Freeze(Vec3 point, const Bola::BolaElementDefinition* element);
  void Thaw();
  void UpdateSheet(float elapsed);
  void ShowSheet(const Sheet& sheet, float radius);
  void ShowThaw(float elapsed);
  void Trap(const Sheet& sheet);

  Ref<WaterBody> water_;
  std::vector<Ref<ActiveRagdoll::RagdollWalker>> trapped_;
  float freezeStartTime_ = -1;  // s of game time; below 0: it is water
  float nextFreezeTime_ = 0;
  Vec3 freezeOrigin_{};
  int lastTrappedCount_ = 0;
};

}  // namespace Doduva
