// Puts a cartoon face on the front of a thing, as large as suits the thing.
#pragma once

#include <memory>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class PropFaceSet;
struct PropFaceEntry;

class PropFaceRig : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr float MaxFacePushMeters = 0.6f;

  std::shared_ptr<PropFaceSet> set;
  Ref<SceneObject> entryKey;   // the modelPrefab of its entry in the set
  Ref<SceneObject> modelRoot;  // on whose front the face sits
  Ref<SceneObject> faceRoot;
  Vec3 bakedFaceBaseLocalPos{};  // the face before it is fitted
  Vec3 bakedFaceBaseLocalScale{1, 1, 1};
  bool faceBaseBaked = false;       // the face stays as it is without
  float bakedItemMaxDimension = 1;  // m, the model's longest side
  FIELDS(set, entryKey, modelRoot, faceRoot, bakedFaceBaseLocalPos, bakedFaceBaseLocalScale, faceBaseBaked,
         bakedItemMaxDimension)

  SceneObject* FaceRoot() const { return faceRoot.get(); }
  const PropFaceEntry* ResolveEntry() const;  // null when the set doesn't have it

  void OnCreate() override;

 private:
  void Warn(std::string_view text) const;
};

}  // namespace Doduva::Bola
