// Mouths lie on the curve of an ordinary head, and sink into others and into what people wear in their place. This one
// comes out again: it is moved, or drawn nearer to the viewer.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Engine {
class Material;
class Mesh;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class Face;

class MouthFitTuning : public Asset {
 public:
  // m on a face at 100 % of its size
  float marginPer100 = 0.003f;       // before what hides it
  float maxPushPer100 = 0.08f;       // never further off the face
  float releasePer100PerSec = 0.2f;  // m/s back, once it fits again
  float rayLengthPer100 = 0.15f;     // what stands out further is no head
  float skinRadiusPer100 = 0.09f;    // round the mouth
  float viewBiasPer100 = 0.04f;      // that it is drawn nearer: more would show through the back of the head
  FIELDS(marginPer100, maxPushPer100, releasePer100PerSec, rayLengthPer100, skinRadiusPer100, viewBiasPer100)
};

class MouthFit : public Component, public ExclusiveKeys<LevelFeatureKeys::MouthFitA, LevelFeatureKeys::MouthFitB> {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 3000;  // the face has its expression
  struct Triangle {
    Vec3 a, b, c;
  };

  static void ApplyIfOn(Bola::RagdollBindable& person);
  void Init(Face& face, FeatureArm arm, std::shared_ptr<const MouthFitTuning> tuning);
  float CurrentPush() const { return push_; }  // m

  // How far a point lies behind the outermost surface in front of it; 0 in the open. The front is +z.
  static float DepthOf(Vec3 point, const std::vector<Triangle>& surface, float reach);

  void OnFrame() override { TakeBack(); }
  void OnLateFrame() override;
  void OnDisable() override { TakeBack(); }

 private:
  void CopyMaterials();
  void DrawNearer() const;
  void FindSurface();
  void AddSurface(const Mesh& mesh, const Mat4& toFace, Vec3 around);
  float MeasureDepth() const;
  void TakeBack();

  Ref<Face> face_;
  std::shared_ptr<const MouthFitTuning> tuning_;
  std::vector<std::pair<std::shared_ptr<Material>, float>> nearer_;  // the mouth's own, and how near they were, m
  std::vector<Triangle> surface_;  // skin and head round the mouth, in the face's space: they move as one
  std::vector<float> shapes_;      // of the mouth, as it was measured
  Vec3 place_{NaN};                // and where it sat
  float depth_ = 0, push_ = 0;     // m
  Vec3 pushedTo_{};
  bool isPushed_ = false;
};

}  // namespace Doduva
