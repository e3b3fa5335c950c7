// Fits a cartoon face to the front of whatever stands in for a head: fruits, vegetables, props.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::ActiveRagdoll {

class HeadFaceLayout {
 public:
  static constexpr float ReferenceHeadSize = 0.234f;  // m; faces are drawn for heads of this size

  // How far something reaches from an origin, m.
  struct Span {
    float upMin = Infinity, upMax = -Infinity, fwdMax = -Infinity;
    float UpCenter() const { return (upMin + upMax) / 2; }
  };
  struct Offsets {
    float dUp, push;  // m to move the face up and forward
  };

  static float FaceScaleFactor(float itemMaxDimension, float faceSizeRatio, float entryFaceScale);

  // Of all meshes at and below root; up and forward are unit vectors. None without a mesh.
  static std::optional<Span> TryMeasureItem(const SceneObject* root, Vec3 origin, Vec3 up, Vec3 forward) {
    return TryMeasure(root, origin, up, forward, true);
  }
  static std::optional<Span> TryMeasureFace(const SceneObject* root, Vec3 origin, Vec3 up, Vec3 forward) {
    return TryMeasure(root, origin, up, forward, false);
  }
  static std::optional<Span> TryMeasure(const SceneObject* root, Vec3 origin, Vec3 up, Vec3 forward,
                                        bool ellipsoidFront);

  // Puts the middle of the face heightBias above the item's, and its front forwardOffset before the item's.
  static Offsets SolveOffsets(const Span& item, const Span& face, float heightBias, float forwardOffset) {
    return {heightBias + item.UpCenter() - face.UpCenter(), item.fwdMax + forwardOffset - face.fwdMax};
  }

  // How far the ellipsoid inside a placed box reaches.
  static float EllipsoidSupport(const Bounds& bounds, const Mat4& matrix, Vec3 origin, Vec3 direction);
};

}  // namespace Doduva::ActiveRagdoll
