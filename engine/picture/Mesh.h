// Shapes. A triangle (a, b, c) shows the side that (b − a) × (c − a) points to.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/picture/DeviceCopy.h"

namespace Engine {

// Owned by whoever refers to it. Packaged ones are recipes of simple shapes: docs/meshes.md.
class Mesh : public Asset {
 public:
  struct BoneWeights {
    int bones[4] = {0, 0, 0, 0};
    float weights[4] = {1, 0, 0, 0};
  };
  struct BlendShape {
    std::string name;
    std::vector<Vec3> moves;    // of every vertex at weight 100
    std::vector<Vec3> normals;  // changes; may be empty
  };
  struct Part {  // indices of one material slot
    int first = 0, count = 0;
    std::string name;
  };

  // Vertices; all but the positions may be empty. Colours are linear and may pass 1.
  std::vector<Vec3> positions;
  std::vector<Vec3> normals;
  std::vector<Vec2> uvs;
  std::vector<Color> colors;
  std::vector<BoneWeights> boneWeights;
  std::vector<std::uint32_t> triangles;
  std::vector<Part> parts;             // none: one of all triangles
  std::vector<std::string> boneNames;  // of a skinned mesh
  std::vector<Mat4> bindPoses;         // from mesh space to each bone's
  std::vector<BlendShape> blendShapes;
  Bounds bounds;  // local; grown by hand where a shader bends it

  void Read(std::string_view text) override;

  void Clear();
  void Changed();  // after its lists were written: it is sent to the graphics again
  void RecomputeBounds();
  void RecomputeNormals();                                        // smooth over shared vertices
  void Append(const Mesh& other, const Mat4& pose = Mat4(1.0f));  // into the last part
  // Cut along a plane of its own space, both halves closed again; the cut faces are the last part, named "Cut".
  // A half may come out empty. Skins and blend shapes are left behind.
  void Cut(Vec3 point, Vec3 normal, Mesh& above, Mesh& below) const;
  int PartCount() const { return parts.empty() ? 1 : static_cast<int>(parts.size()); }
  int BlendShapeIndex(std::string_view name) const;  // −1 when there is none

  // Ready-made, shared: a sphere, cube and cylinder of diameter 1 (the cylinder 2 high), a quad of 1 × 1 that is
  // seen from −z, a plane of 10 × 10 that lies flat.
  static std::shared_ptr<Mesh> Sphere();
  static std::shared_ptr<Mesh> Cube();
  static std::shared_ptr<Mesh> Cylinder();
  static std::shared_ptr<Mesh> Capsule();
  static std::shared_ptr<Mesh> Quad();
  static std::shared_ptr<Mesh> Plane();

  struct OnDevice;
  mutable DeviceCopy<OnDevice> device;
  struct Reach;
  mutable DeviceCopy<Reach> reach;  // what follows each bone, for the bounds of any pose
  int version = 0;                  // counts changes
};

}  // namespace Engine
