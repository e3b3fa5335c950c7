// Lets a flower grow out of a person's head.
#pragma once

#include <memory>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll {

class RagdollHeadFlowerSet;
struct HeadFlowerEntry;

class RagdollHeadFlower : public Component {
 public:
  using Companions = With<ActiveRagdollController>;
  static constexpr bool Single = true;
  static constexpr std::string_view FlowerNodeName = "HeadFlower";

  enum class SelectMode : int { Random = 0, Index = 1 };
  enum class ColorMode : int { Keep = 0, Random = 1, Index = 2 };

  std::shared_ptr<RagdollHeadFlowerSet> flowerSet;
  SelectMode selectMode = SelectMode::Random;
  int flowerIndex = 0;  // counts round from both ends, as does the colour's
  ColorMode colorMode = ColorMode::Random;
  int colorIndex = 0;
  float targetHeight = 0.6f;   // m that it shows, whatever its kind
  float headTopOffset = 0.2f;  // m from the head bone up to its foot
  bool randomYaw = true;
  float tiltDegMax = 12;      // ±
  float scaleJitter = 0.15f;  // ± share of its size, 0..0.5
  FIELDS(flowerSet, selectMode, flowerIndex, colorMode, colorIndex, targetHeight, headTopOffset, randomYaw, tiltDegMax,
         scaleJitter)

  RagdollHeadFlowerSet* FlowerSet() const { return flowerSet.get(); }
  int SpawnedIndex() const { return spawnedIndex_; }            // −1 without a flower
  int SpawnedColorIndex() const { return spawnedColorIndex_; }  // −1 in its own colours
  SceneObject* SpawnedFlower() const { return spawnedFlower_.get(); }

  void Spawn(bool immediate);  // anew; immediately, the old flower is gone when this returns
  void SelectFlower(int index);
  void SelectFlower(std::string_view name);
  void SelectColor(int index);
  static float MeasureUnscaledHeight(const SceneObject& flower);  // m, in its own space

  void OnEnable() override {
    if (!spawned_) Spawn(false);
  }

 private:
  void Place(SceneObject& flower, const HeadFlowerEntry& entry, const SceneObject& head) const;
  void Paint(const SceneObject& flower);
  void Warn(std::string_view text) const;

  bool spawned_ = false;
  int spawnedIndex_ = -1, spawnedColorIndex_ = -1;
  Ref<SceneObject> spawnedFlower_;
};

}  // namespace Doduva::ActiveRagdoll
