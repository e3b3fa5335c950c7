// The skin of a figure in the pose that it is shaped in, and which limbs and bones each place of it belongs to.
#pragma once

#include <array>
#include <mutex>
#include <unordered_map>

#include "engine/picture/Solid.h"
#include "game/people/figure/Figure.h"

namespace Doduva::ActiveRagdoll {

class FigureSkin {
 public:
  explicit FigureSkin(const Figure& figure);

  // What a place on the skin belongs to: the strongest limbs, with shares that add up to 1.
  struct Touch {
    int limb = 0;
    float share = 0;
    float along = 0, length = 0;  // m from the limb's beginning, m of the whole limb
    Vec3 offset{};                // from its beginning, as the person stands; x counts outward, or to the left
  };
  using Touches = std::array<Touch, 3>;

  Mesh mesh;                     // positions, normals, weights, bones
  std::vector<Touches> touches;  // of each vertex
  int LimbCount() const { return static_cast<int>(body_.limbs.size()); }
  const std::string& LimbName(int limb) const { return body_.limbs[static_cast<std::size_t>(limb)].name; }
  bool HasSole(int limb) const { return body_.limbs[static_cast<std::size_t>(limb)].sole > -Infinity; }

  Mesh MeshOf(const std::vector<FigureLimb>& limbs) const;  // more limbs on the same bones, as a skin of their own

 private:
  struct Near {
    float distance;
    Vec3 slope;
  };  // m to a skin, and the way off it
  struct Bone {
    std::string name;
    int parent = -1;
    Vec3 rest{}, place{};  // its origin, standing and in the pose
    Quat facing;           // standing
    Quat turn;             // from standing to the pose
  };
  struct Joint {  // of a limb, where one bone takes over from the one before
    int bone = 0;
    float share = 0, width = 1;  // of the limb's length
  };
  struct Limb {
    std::string name;
    bool isOtherSide = false;
    int owner = -1;  // the limb that clothes take it for
    std::vector<Joint> joints;
    glm::mat3 toOwn{1.0f};              // into the first bone's axes as the person stands
    Vec3 from{}, way{}, size{1, 1, 1};  // way: to the other end, in its own axes over the size
    float wayLength = 0;                // squared
    float length = 0;                   // m
    std::vector<float> radii;
    float melt = 0, sole = -Infinity, softness = 0;
    Bounds reach;  // of its surface

    Vec3 Own(Vec3 point) const { return toOwn * (point - from); }
    float ShareOf(Vec3 own) const {
      return wayLength > 0 ? Dot(own / size, way) / wayLength : 0.0f;
    }  // 0..1 along it, or beyond
    float RadiusAt(float share) const;
    Near To(Vec3 point) const;
    bool IsBeyond(Vec3 point, float metres) const;
  };

  // Limbs with an index: which of them matter in each part of space.
  class Body {
   public:
    std::vector<Limb> limbs;
    Body() = default;
    Body(const Body& other) : limbs(other.limbs) {}
    float Distance(Vec3 point, Vec3& slope) const;  // m from the melted skin, and the way off it
    Shapes::Solid Solid(const Bounds& box, float cell) const;
    const std::vector<int>& Near(Vec3 point) const;  // all that reach within some cm of what is nearest there

   private:
    static constexpr float Block = 0.1f;  // m
    mutable std::unordered_map<std::uint64_t, std::vector<int>> blocks_;
    mutable std::uint64_t last_ = ~std::uint64_t{0};
    mutable const std::vector<int>* lastLimbs_ = nullptr;
  };

  void AddBones(const SceneObject& object, int parent, Vec3 position, Quat rotation);
  void Pose(const std::map<std::string, Vec3>& turns);
  void AddLimbs(const std::vector<FigureLimb>& limbs, std::vector<Limb>& into) const;
  void FindOwners(const std::vector<FigureLimb>& limbs);
  Limb MakeLimb(const FigureLimb& limb, bool otherSide) const;
  int BoneNamed(const std::string& name) const;
  Vec3 PlaceOf(int bone, Vec3 offset) const;

  static void MeltInto(Near& skin, const Near& other, float melt);
  static Mesh Surface(const Body& body, float cell);
  void Shape(const Figure& figure);
  void Hang(Mesh& on) const;  // on the bones

  struct Close {
    int limb;
    float distance;
  };
  using Closest = std::vector<Close>;  // the nearest first
  Closest ClosestTo(Vec3 point) const;
  Mesh::BoneWeights Weights(Vec3 point, const Closest& limbs) const;
  Touches TouchesAt(Vec3 point, const Closest& limbs) const;

  std::vector<Bone> bones_;
  Body body_;
  float cell_ = 0.028f;
  mutable std::mutex hanging_;  // clothes of several people are made at the same time; the body's index isn't
};

}  // namespace Doduva::ActiveRagdoll
