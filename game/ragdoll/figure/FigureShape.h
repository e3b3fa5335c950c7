// A figure in the pose that it is shaped in: where its skin is and which bones it follows.
#pragma once

#include "engine/picture/Mesh.h"
#include "game/ragdoll/figure/Figure.h"

namespace Doduva::ActiveRagdoll {

class FigureShape {
 public:
  struct Near { float distance; Vec3 slope; };  // m to a skin, and the way off it

  explicit FigureShape(const Figure& figure);

  Mesh BuildMesh() const;
  float Distance(Vec3 point) const;  // m from the skin, below 0 inside
  Mesh::BoneWeights Weights(Vec3 point) const;

 private:
  struct Bone {
    std::string name;
    Vec3 rest{}, place{};  // its origin, standing and in the pose
    Quat facing;           // standing
    Quat turn;             // from standing to the pose
  };
  struct Joint {           // of a limb, where one bone takes over from the one before
    int bone = 0;
    float share = 0, width = 1;  // of the limb's length
  };
  struct Limb {
    std::vector<Joint> joints;
    glm::mat3 toOwn{1.0f};  // into the first bone's axes as the person stands
    Vec3 from{}, way{}, size{1, 1, 1};  // way: to the other end, in its own axes over the size
    float wayLength = 0;    // squared
    std::vector<float> radii;
    float melt = 0, sole = -Infinity, softness = 0;
    Bounds reach;           // of its surface

    float ShareOf(Vec3 at) const { return wayLength > 0 ? Clamp01(Dot(at, way) / wayLength) : 0.0f; }
    float RadiusAt(float share) const;
  };

  void AddBones(const SceneObject& object, int parent, Vec3 position, Quat rotation);
  void Pose();
  void AddLimb(const FigureLimb& limb, bool otherSide);
  int BoneNamed(const std::string& name) const;
  Vec3 PlaceOf(int bone, Vec3 offset) const;
  static Near NearTo(const Limb& limb, Vec3 point);

  const Figure& figure_;
  std::vector<Bone> bones_;
  std::vector<int> parents_;
  std::vector<Limb> limbs_;
};

}  // namespace Doduva::ActiveRagdoll
