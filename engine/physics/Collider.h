// What a body or a piece of scenery is to the touch.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Engine {

class Mesh;
class Rigidbody;

// Of two colliders that touch, the rule of higher precedence counts: average, minimum, multiply, maximum.
enum class Combine : int { Average, Minimum, Multiply, Maximum };

// Shared by colliders; a change shows in all of them.
class PhysicsMaterial : public Asset {
 public:
  float friction = 0.6f;        // while sliding
  float staticFriction = 0.6f;  // while at rest
  float bounce = 0;
  Combine frictionCombine = Combine::Average;
  Combine bounceCombine = Combine::Average;
  FIELDS(friction, staticFriction, bounce, frictionCombine, bounceCombine)
};

// Belongs to the nearest body at or above it; without one it is scenery.
class Collider : public Component {
 public:
  static constexpr int Order = -9000;
  Collider();
  ~Collider() override;

  Rigidbody* Body() const;
  bool IsTrigger() const { return isTrigger; }  // touches nothing
  void SetTrigger(bool trigger);
  const std::shared_ptr<PhysicsMaterial>& Material() const { return material; }
  void SetMaterial(std::shared_ptr<PhysicsMaterial> material);
  unsigned ExcludedLayers() const { return excludedLayers; }  // no contacts with them; queries still find it
  void SetExcludedLayers(unsigned layers);
  Bounds WorldBounds() const;                // of the true shape
  Vec3 ClosestPoint(Vec3 worldPoint) const;  // the point itself when it lies inside
  bool Overlaps(const Collider& other) const;

  void OnEnable() override;
  void OnDisable() override;
  void OnHierarchyChange() override;

  struct Inside;
  Inside& Internals() const { return *inside_; }

  bool isTrigger = false;
  std::shared_ptr<PhysicsMaterial> material;
  LayerMask excludedLayers{0};
  FIELDS(isTrigger, material, excludedLayers)

 protected:
  void ShapeChanged();

 private:
  std::unique_ptr<Inside> inside_;
};

// Each one added without a size fits its object's mesh. Sizes are in the object's space and scale with it.
class BoxCollider final : public Collider {
 public:
  Vec3 Center() const { return center; }
  Vec3 Size() const { return size; }
  void SetCenter(Vec3 center);
  void SetSize(Vec3 size);
  void OnCreate() override;

  Vec3 center{};
  Vec3 size{0, 0, 0};  // 0: as large as the mesh, or 1 m without one
  FIELDS_AFTER(Collider, center, size)
};

class SphereCollider final : public Collider {
 public:
  Vec3 Center() const { return center; }
  float Radius() const { return radius; }
  float WorldRadius() const;  // times the largest scale
  void SetCenter(Vec3 center);
  void SetRadius(float radius);
  void OnCreate() override;

  Vec3 center{};
  float radius = 0;  // 0: round the mesh, or 0.5 m without one
  FIELDS_AFTER(Collider, center, radius)
};

class CapsuleCollider final : public Collider {
 public:
  Vec3 Center() const { return center; }
  float Radius() const { return radius; }
  float Height() const { return height; }  // with both caps
  int Axis() const { return axis; }        // 0 x, 1 y, 2 z
  float WorldRadius() const;               // times the larger scale across
  float WorldHeight() const;               // never under two radii
  void SetCenter(Vec3 center);
  void SetRadius(float radius);
  void SetHeight(float height);
  void SetAxis(int axis);
  void OnCreate() override;

  Vec3 center{};
  float radius = 0;  // 0: fits the mesh, or 0.5 m
  float height = 0;  // 0: fits the mesh, or 2 m
  int axis = 1;
  FIELDS_AFTER(Collider, center, radius, height, axis)
};

class MeshCollider final : public Collider {
 public:
  void SetMesh(std::shared_ptr<Mesh> mesh, bool convex);
  const std::shared_ptr<Mesh>& SharedMesh() const { return mesh; }
  void OnCreate() override;

  std::shared_ptr<Mesh> mesh;  // the object's own when unset
  bool convex = false;         // only convex ones can move as dynamic bodies
  FIELDS_AFTER(Collider, mesh, convex)
};

}  // namespace Engine
