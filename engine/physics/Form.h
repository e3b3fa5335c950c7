// The true shape of a collider at world scale. Bounds, closest points, queries and masses are measured on it;
// the solver's copy, which has a margin, is made from it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Maths.h"

class btCollisionShape;
class btConvexShape;
class btStridingMeshInterface;
struct btTriangleInfoMap;

namespace Engine {

class Form {
 public:
  static Form Sphere(float radius);
  static Form Capsule(float radius, float height, int axis);  // with both caps
  static Form Box(Vec3 halfSize);
  static Form Hull(const std::vector<Vec3>& points);
  static Form Triangles(std::vector<Vec3> vertices, std::vector<std::uint32_t> triangles);
  Form();
  Form(Form&&) noexcept;
  Form& operator=(Form&&) noexcept;
  ~Form();

  bool IsConvex() const { return kind_ != Kind::Triangles; }
  Bounds BoundsAt(const Pose& pose) const;

  // Where something that moves first meets a shape. Directions are unit vectors.
  struct Meeting {
    float distance = 0;
    Vec3 point{}, normal{};
  };

  // In the form's own space. What starts inside meets nothing.
  Vec3 ClosestPoint(Vec3 point) const;  // the point itself when it lies inside
  bool TouchesSphere(Vec3 centre, float radius) const;
  std::optional<Meeting> Ray(Vec3 from, Vec3 direction, float length) const;
  std::optional<Meeting> SphereCast(Vec3 from, float radius, Vec3 direction, float length) const;

  struct Weight {  // for a density of 1
    float volume = 0;
    Vec3 centre{};
    glm::mat3 inertia{0.0f};  // about the centre
  };
  Weight WeightOf() const;
  struct Core {
    Vec3 centre{};
    float radius = 0;
  };
  const std::vector<Core>& Cores() const {
    return cores_;
  }  // spheres inside, the largest first, out to the ends and corners; none for triangles

  btCollisionShape& Solid() const;  // the solver's, made on first use

  // Whether two shapes touch, and where a convex one that doesn't turn meets another on its way.
  static bool Touch(const Form& a, const Pose& atA, const Form& b, const Pose& atB);
  static std::optional<Meeting> Sweep(const Form& moving, const Pose& from, Vec3 direction, float length,
                                      const Form& still, const Pose& at);

 private:
  enum class Kind { Sphere, Capsule, Box, Hull, Triangles };
  struct Plane {
    Vec3 normal{};
    float distance = 0;
    std::size_t from = 0, to = 0;  // its triangles' corners
  };

  const btConvexShape& Exact() const;  // without a visible margin; of convex forms only
  template <class Action>
  void ForTriangles(const Bounds& near, Action&& action) const;  // until it returns false
  std::optional<Meeting> RayToBox(Vec3 from, Vec3 direction, float length) const;
  std::optional<Meeting> RayToCapsule(Vec3 from, Vec3 direction, float length) const;
  std::optional<Meeting> RayToHull(Vec3 from, Vec3 direction, float length) const;
  std::optional<Meeting> RayToTriangles(Vec3 from, Vec3 direction, float length) const;
  Weight WeightOfTriangles() const;
  void ClosestOnTriangles(Vec3 point, std::size_t from, std::size_t to, Vec3& best) const;  // if closer than the best

  Kind kind_ = Kind::Sphere;
  Vec3 half_{};       // of a box
  float radius_ = 0;  // of a sphere or capsule
  Vec3 core_{};       // of a capsule: from the middle to the centre of a cap
  int axis_ = 1;
  std::vector<Vec3> vertices_;
  std::vector<std::uint32_t> triangles_;
  std::vector<Plane> planes_;  // of a hull; normals point outward
  std::vector<Core> cores_;
  mutable std::unique_ptr<btStridingMeshInterface> meshData_;
  mutable std::unique_ptr<btTriangleInfoMap> edges_;  // of triangles: what slides over them doesn't catch on inner ones
  mutable std::unique_ptr<btCollisionShape> solid_, exact_;
};

}  // namespace Engine
