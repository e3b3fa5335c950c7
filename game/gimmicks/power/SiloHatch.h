// The hatch through which a missile rises. Its doors turn open about their own z axes; where SiloDoorB is on they are
// heavy ones, flung up, that crash to the ground beside it.
#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva {

using SiloDoorFeature = ExclusiveKeys<LevelFeatureKeys::SiloDoorA, LevelFeatureKeys::SiloDoorB>;

class SiloHatch : public Component {
 public:
  std::vector<Ref<SceneObject>> doorPivots;  // at the hinges; doors lie along their +x
  float openDeg = 180;                       // 90 stands upright, 180 lies flat outward
  float openSeconds = 0.4f;
  Ref<SceneObject> dustFxPrefab;  // where a heavy door hits the ground
  float dustFxScale = 0.5f;
  FIELDS(doorPivots, openDeg, openSeconds, dustFxPrefab, dustFxScale)

  void Open();                // once
  float OpenSeconds() const;  // until something may rise through it
  void ThrowOff() const;      // whoever is on it

  void OnCreate() override;

 private:
  bool IsHeavy() const { return SiloDoorFeature::ResolveArm(this) == FeatureArm::B; }
  Routine OpenSlowly();
  Routine FlingOpen();
  void Turn(float degrees);
  float LandingDeg() const;
  void RaiseDust() const;

  std::vector<Quat> closed_;  // their rotations
  bool opening_ = false;
};

}  // namespace Doduva
