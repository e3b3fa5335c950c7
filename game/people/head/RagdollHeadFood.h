// Gives a person a fruit, a vegetable or a bomb in place of its head, with the face on the front.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll {

class RagdollHeadFoodSet;
struct HeadFoodEntry;

class RagdollHeadFood : public Component {
 public:
  using Companions = With<ActiveRagdollController>;
  static constexpr bool Single = true;
  static constexpr std::string_view FoodNodeName = "HeadFood";
  static constexpr std::string_view FaceRootName = "StickMan_Face";
  static constexpr float MaxFacePushMeters = 0.6f;  // further than this something is wrong with the item

  enum class SelectMode : int { Random = 0, Index = 1 };

  std::shared_ptr<RagdollHeadFoodSet> foodSet;
  SelectMode selectMode = SelectMode::Random;
  int foodIndex = 0;               // counts round from both ends
  float targetHeight = 0.5f;       // m, of the item's largest side; heads are half as large
  float foodBottomOffset = 0.02f;  // m from the head bone up to the item; below 0 it hides the neck
  float yawJitterDeg = 20;         // ±, by chance
  float tiltDegMax = 6;
  float bakedHeadColliderRadius = 0;   // m, so that a rope lies on the item; 0: the head's own
  float bakedHeadColliderCenterX = 0;  // m; −x points up
  bool showHeadItem = true;
  bool showFace = true;
  float faceClearance = 0.012f;  // m between item and face
  float faceHeightBias = 0;      // m from the item's middle
  float faceSizeRatio = 0.5f;    // 1: as large on the item as on a head
  Vec3 bakedFaceBaseLocalPos{};  // where the face is on a head
  Vec3 bakedFaceBaseLocalScale{1, 1, 1};
  bool faceBaseBaked = false;  // else the face stays as it is
  FIELDS(foodSet, selectMode, foodIndex, targetHeight, foodBottomOffset, yawJitterDeg, tiltDegMax,
         bakedHeadColliderRadius, bakedHeadColliderCenterX, showHeadItem, showFace, faceClearance, faceHeightBias,
         faceSizeRatio, bakedFaceBaseLocalPos, bakedFaceBaseLocalScale, faceBaseBaked)

  RagdollHeadFoodSet* FoodSet() const { return foodSet.get(); }
  int SpawnedIndex() const { return spawnedIndex_; }  // −1 without an item
  SceneObject* SpawnedFood() const { return spawnedFood_.get(); }

  void Spawn(bool immediate);  // anew; immediately, the old item is gone when this returns
  void SelectFood(int index);
  void SelectFood(std::string_view name);
  void SetHeadItemVisible(bool visible);
  void SetFaceVisible(bool visible);
  void ApplyVisibility();
  void OverrideHeadCollider();

  static Quat PitchRotation(float pitchDeg) { return AngleAxis(pitchDeg, Right); }
  static std::optional<Bounds> TryMeasureUnscaledBounds(const SceneObject* item);  // of its meshes, in its own space
  static Bounds RotateBoundsByPitch(const Bounds& bounds, float pitchDeg);
  static float MaxDimension(Vec3 size) { return std::max({size.x, size.y, size.z}); }
  static Vec3 BottomAnchorLocal(const Bounds& bounds, float pitchDeg);
  static SceneObject* FindFaceRoot(const SceneObject* head);

  void OnCreate() override { Spawn(false); }
  void OnStart() override { OverrideHeadCollider(); }

 private:
  void PutItem(SceneObject& head, bool immediate);
  void Place(SceneObject& item, const HeadFoodEntry& entry, const SceneObject& head);
  Quat ItemRotation(const HeadFoodEntry& entry) const;
  void PlaceFace(const SceneObject& head);
  float ThicknessOfItem() const;  // m, in the head's space
  void Warn(std::string_view text) const;

  bool spawned_ = false;
  int spawnedIndex_ = -1;
  Ref<SceneObject> spawnedFood_;
};

}  // namespace Doduva::ActiveRagdoll
