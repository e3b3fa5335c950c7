/*
 * Builds collision shapes and measures them, in their own space or under a pose. The makers clamp
 * sizes and replace unusable input, so the queries can count on a radius, half sizes or planes
 * that work. Rays and closest points are worked out by hand on that data; meshes search through
 * the tree in the solver's shape, and Touch and Sweep measure gaps with Bullet's GJK on the shapes
 * from Exact. Casts advance in steps by the gap that is left. Solver shapes are made on first
 * request and kept, and a mesh's shape reads the form's own vertex and index arrays, so these must
 * stay unchanged from then on.
 */
#include "engine/physics/Form.h"

#include <algorithm>

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <LinearMath/btConvexHullComputer.h>

#include "engine/physics/Bullet.h"

namespace Engine {

namespace {
constexpr float Smallest = 0.0005f;     // m: flat and shrunken shapes keep so much
// Touch and Sweep count two shapes as meeting once the gap between them is no wider than this.
constexpr float ExactMargin = 0.0005f;  // m

// A segment without length gives its start, so a capsule whose core is zero works as a sphere.
Vec3 ClosestOnSegment(Vec3 point, Vec3 from, Vec3 to) {
  const Vec3 along = to - from;
  const float squared = LengthSquared(along);
  return squared > 0 ? from + along * Clamp01(Dot(point - from, along) / squared) : from;
}

// Drops the point onto the plane and keeps the result if it lies on the inner side of all three
// edges; otherwise the nearest point of the edges wins. The normal keeps its raw length, so
// dividing by its square does without a root. A triangle without area goes straight to its edges.
Vec3 ClosestOnTriangle(Vec3 p, Vec3 a, Vec3 b, Vec3 c) {
  const Vec3 normal = Cross(b - a, c - a);
  const float squared = LengthSquared(normal);
  if (squared > 0) {
    const Vec3 flat = p - normal * (Dot(p - a, normal) / squared);
    if (Dot(Cross(b - a, flat - a), normal) >= 0 && Dot(Cross(c - b, flat - b), normal) >= 0 &&
        Dot(Cross(a - c, flat - c), normal) >= 0)
      return flat;
  }
  Vec3 best = ClosestOnSegment(p, a, b);
  for (const Vec3 other : {ClosestOnSegment(p, b, c), ClosestOnSegment(p, c, a)})
    if (LengthSquared(other - p) < LengthSquared(best - p)) best = other;
  return best;
}

// Solves t² + 2bt + c = 0 for the nearer crossing, which holds for a unit direction only. From 5 m
// away, straight at a radius of 1: b = -5, c = 24, root = 1, so the hit is at 4. A negative c
// means a start inside, a positive b a ray that leads away.
std::optional<float> RayToSphere(Vec3 from, Vec3 direction, Vec3 centre, float radius) {
  const Vec3 offset = from - centre;
  const float b = Dot(offset, direction), c = LengthSquared(offset) - radius * radius;
  const float root = b * b - c;
  if (root < 0 || c < 0 || b > 0) return std::nullopt;
  return -b - std::sqrt(root);
}

// A sphere on its way to a convex shape. It can't touch the shape before it touches the plane through the shape's
// closest point, so each round goes as far as that plane.
template <class Closest>
std::optional<Form::Meeting> Approach(Vec3 from, float radius, Vec3 direction, float length, Closest&& closest) {
  constexpr float NearEnough = 1e-4f;
  float distance = 0;
  for (int round = 0; round < 64; ++round) {
    const Vec3 centre = from + direction * distance;
    const Vec3 point = closest(centre);
    const float gap = Distance(centre, point) - radius;
    const Vec3 normal = Normalize(centre - point);
    const float speed = -Dot(normal, direction);
    // Moving along the plane or away from it, the sphere can't reach a convex shape behind it. The
    // test for overlap counts in the first round alone, since later rounds may end slightly too
    // deep by rounding.
    if (speed <= 1e-6f || (round == 0 && gap <= 0)) return std::nullopt;
    if (gap <= NearEnough) return Form::Meeting{distance, point, normal};
    // Aims for the middle of the tolerance, so a flat target is met in the second round: with a
    // gap of 1 and speed 1 it goes 0.99995, and the 0.00005 left is near enough. The lower limit
    // keeps rounding from stalling it.
    distance += std::max((gap - NearEnough * 0.5f) / speed, NearEnough * 0.5f);
    if (distance > length) return std::nullopt;
  }
  return std::nullopt;
}

// Without a result the distance stays infinite and the normal zero, which Touch reads as apart and
// Sweep as no approach.
struct Gap {
  float distance = Infinity;
  Vec3 point{}, normal{};  // on the second shape, toward the first
};

// The distance takes in both shapes' margins and is negative where they overlap, which the
// penetration solver measures. Point and normal come in whatever space the two transforms share.
Gap GapBetween(const btConvexShape& a, const btTransform& atA, const btConvexShape& b, const btTransform& atB) {
  btVoronoiSimplexSolver simplex;
  btGjkEpaPenetrationDepthSolver depth;
  btGjkPairDetector detector(&a, &b, &simplex, &depth);
  btGjkPairDetector::ClosestPointInput input;
  input.m_transformA = atA;
  input.m_transformB = atB;
  btPointCollector found;
  detector.getClosestPoints(input, found, nullptr);
  if (!found.m_hasResult) return {};
  return {found.m_distance, FromBullet(found.m_pointInWorld), FromBullet(found.m_normalOnBInWorld)};
}
}  // namespace

// Defaulted here rather than in the header, where the types behind the unique pointers are only
// declared and couldn't be destroyed.
Form::Form() = default;
Form::Form(Form&&) noexcept = default;
Form& Form::operator=(Form&&) noexcept = default;
Form::~Form() = default;

Form Form::Sphere(float radius) {
  Form form;
  // Other makers return Sphere(0) for input that they can't use; this turns it into a tiny but
  // valid sphere.
  form.radius_ = std::max(radius, Smallest);
  form.cores_ = {{Zero, form.radius_}};
  return form;
}

Form Form::Capsule(float radius, float height, int axis) {
  Form form;
  form.kind_ = Kind::Capsule;
  form.radius_ = std::max(radius, Smallest);
  form.axis_ = Clamp(axis, 0, 2);
  // The height includes the caps: height 2 and radius 0.5 put the cap centres 0.5 from the middle.
  // A height of no more than twice the radius leaves zero, and the capsule is a sphere with a
  // single core.
  form.core_[form.axis_] = std::max(0.0f, height * 0.5f - form.radius_);
  form.cores_ = {{Zero, form.radius_}};
  if (form.core_ != Zero)
    form.cores_.insert(form.cores_.end(), {{form.core_, form.radius_}, {-form.core_, form.radius_}});
  return form;
}

Form Form::Box(Vec3 halfSize) {
  Form form;
  form.kind_ = Kind::Box;
  form.half_ = glm::max(halfSize, Vec3(Smallest));
  // The middle sphere touches the nearest faces, and a small one sits in each corner against its
  // three faces. Half sizes 1, 2, 3 give a radius of 1 and corner spheres of 0.3 at 0.7, 1.7, 2.7.
  const float radius = std::min({form.half_.x, form.half_.y, form.half_.z}), small = radius * 0.3f;
  form.cores_ = {{Zero, radius}};
  for (int corner = 0; corner < 8; ++corner)
    form.cores_.push_back(
        {(form.half_ - small) * Vec3(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1), small});
  return form;
}

Form Form::Hull(const std::vector<Vec3>& points) {
  constexpr float Farthest = 1e5f;  // m; beyond, floats are too coarse for a body
  // The comparison is negated so that a NaN fails it too; since max can pass over a NaN, IsFinite
  // looks again at the whole point.
  for (const Vec3 point : points)
    if (!(std::max({std::abs(point.x), std::abs(point.y), std::abs(point.z)}) < Farthest) || !IsFinite(point))
      return Sphere(0);
  btConvexHullComputer computer;
  // Three points or fewer span no volume; the computer then stays empty, no planes arise, and the
  // box below takes over.
  if (points.size() > 3) computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
  Form form;
  form.kind_ = Kind::Hull;
  for (int i = 0; i < computer.vertices.size(); ++i) form.vertices_.push_back(FromBullet(computer.vertices[i]));
  // The mean of the corners lies within the hull and serves to tell outward from inward.
  Vec3 middle{};
  for (const Vec3 vertex : form.vertices_) middle += vertex / static_cast<float>(form.vertices_.size());
  for (int i = 0; i < computer.faces.size(); ++i) {
    const auto* first = &computer.edges[computer.faces[i]];
    const auto corner = [](const btConvexHullComputer::Edge* edge) {
      return static_cast<std::uint32_t>(edge->getSourceVertex());
    };
    Vec3 normal{};
    const std::size_t from = form.triangles_.size();
    // Cuts the face into a fan round the first edge's corner, ending when the next edge is the
    // first again. A face with corners 0, 1, 2, 3 gives 0 1 2 and 0 2 3.
    for (const auto* edge = first->getNextEdgeOfFace(); edge->getNextEdgeOfFace() != first;
         edge = edge->getNextEdgeOfFace()) {
      const std::uint32_t a = corner(first), b = corner(edge), c = corner(edge->getNextEdgeOfFace());
      const Vec3 side = Cross(form.vertices_[b] - form.vertices_[a], form.vertices_[c] - form.vertices_[a]);
      // Swapping b and c where needed makes every triangle wind outward, on which the signs in
      // WeightOfTriangles depend.
      const bool outward = Dot(side, form.vertices_[a] - middle) >= 0;
      form.triangles_.insert(form.triangles_.end(), {a, outward ? b : c, outward ? c : b});
      normal += outward ? side : -side;
    }
    // The sum of the raw cross products weighs each triangle by its area, so slivers hardly tilt
    // the plane. A face whose sum is zero gets no plane.
    normal = glm::length(normal) > 0 ? glm::normalize(normal) : Zero;
    if (normal != Zero)
      form.planes_.push_back({normal, Dot(normal, form.vertices_[corner(first)]), from, form.triangles_.size()});
  }
  // A solid needs four sides, and the volume must exceed that of a cube of 1 mm.
  if (form.planes_.size() >= 4 && form.WeightOfTriangles().volume > 1e-9f) {
    // Starts infinite and shrinks to the nearest side, which gives the largest sphere round the
    // centre of mass that stays inside.
    Core core{form.WeightOfTriangles().centre, Infinity};
    for (const Plane& plane : form.planes_)
      core.radius = std::min(core.radius, plane.distance - Dot(plane.normal, core.centre));
    form.cores_ = {core};
    return form;
  }

  // Flat, or no more than a few points: the box round it will do.
  if (points.empty()) return Sphere(0);
  Vec3 low = points[0], high = points[0];
  for (const Vec3 point : points) low = glm::min(low, point), high = glm::max(high, point);
  // At least 2 mm to each side, plus a share that grows with the distance from the origin, where
  // floats are coarser: 1 cm more at 1000 m. Even the smallest such box has 64 times the volume
  // asked for above, so the call below doesn't come back here.
  const Vec3 centre = (low + high) * 0.5f,
             half = glm::max((high - low) * 0.5f, Vec3(Smallest * 4) + glm::abs(centre) * 1e-5f);
  std::vector<Vec3> corners;
  for (int i = 0; i < 8; ++i) corners.push_back(centre + half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
  return Hull(corners);
}

Form Form::Triangles(std::vector<Vec3> vertices, std::vector<std::uint32_t> triangles) {
  // Without a single whole triangle the result is a sphere, and IsConvex is then true for it.
  // Otherwise every three indices make a triangle, whose winding decides which side Ray and
  // SphereCast can meet.
  if (triangles.size() < 3) return Sphere(0);
  Form form;
  form.kind_ = Kind::Triangles;
  form.vertices_ = std::move(vertices);
  form.triangles_ = std::move(triangles);
  return form;
}

// ---- Measures --------------------------------------------------------------------------------

Bounds Form::BoundsAt(const Pose& pose) const {
  if (kind_ == Kind::Sphere) return {pose.position, Vec3(radius_)};
  // The two cap centres mirror each other, so the absolute value of one turned centre covers both.
  if (kind_ == Kind::Capsule) return {pose.position, glm::abs(pose.rotation * core_) + Vec3(radius_)};
  if (kind_ == Kind::Box) {
    // Each column is where one of the box's axes points; the absolute parts add up to its reach. A
    // square of half size 1, turned by 45°, reaches 0.71 + 0.71 = 1.41.
    const glm::mat3 turn(pose.rotation);
    return {pose.position, glm::abs(turn[0]) * half_.x + glm::abs(turn[1]) * half_.y + glm::abs(turn[2]) * half_.z};
  }
  const glm::mat3 turn(pose.rotation);
  Vec3 low(Infinity), high(-Infinity);
  for (const Vec3 vertex : vertices_) {
    const Vec3 turned = turn * vertex;
    low = glm::min(low, turned);
    high = glm::max(high, turned);
  }
  return Bounds::FromMinMax(low + pose.position, high + pose.position);
}

Vec3 Form::ClosestPoint(Vec3 point) const {
  switch (kind_) {
    case Kind::Sphere:
    case Kind::Capsule: {
      const Vec3 centre = kind_ == Kind::Sphere ? Zero : ClosestOnSegment(point, -core_, core_);
      const float distance = Distance(point, centre);
      // The division is reached only when the distance exceeds the radius, so it can't be by zero.
      return distance <= radius_ ? point : centre + (point - centre) * (radius_ / distance);
    }
    case Kind::Box:
      return Clamp(point.x, -half_.x, half_.x) * Right + Clamp(point.y, -half_.y, half_.y) * Up +
             Clamp(point.z, -half_.z, half_.z) * Forward;
    case Kind::Hull: {  // on one of the sides that look toward it
      // Infinity loses to the first candidate. If it is still there afterwards, no side had the
      // point in front of it, so the point lies inside and is its own answer.
      Vec3 best(Infinity);
      for (const Plane& plane : planes_)
        if (Dot(plane.normal, point) > plane.distance) ClosestOnTriangles(point, plane.from, plane.to, best);
      return best.x < Infinity ? best : point;
    }
    case Kind::Triangles:
      break;
  }
  // Goes through the whole mesh without the tree. There is no inside here: a point within a closed
  // mesh still gets the nearest place on its surface.
  Vec3 best(Infinity);
  ClosestOnTriangles(point, 0, triangles_.size(), best);
  return best;
}

// The best is both input and output, so that calls for several sides of a hull can share it. The
// range must cover whole triangles.
void Form::ClosestOnTriangles(Vec3 point, std::size_t from, std::size_t to, Vec3& best) const {
  for (std::size_t i = from; i < to; i += 3) {
    const Vec3 on =
        ClosestOnTriangle(point, vertices_[triangles_[i]], vertices_[triangles_[i + 1]], vertices_[triangles_[i + 2]]);
    if (LengthSquared(on - point) < LengthSquared(best - point)) best = on;
  }
}

// Bullet's callback has no way to end the search, so after a false the remaining triangles are
// merely passed over. The tree goes by boxes and may hand over triangles that miss the bounds; the
// action has to measure for itself.
template <class Action>
void Form::ForTriangles(const Bounds& near, Action&& action) const {
  struct Caller final : btTriangleCallback {
    Action& action;
    bool goOn = true;
    explicit Caller(Action& action) : action(action) {}
    void processTriangle(btVector3* corners, int, int) override {
      if (goOn) goOn = action(FromBullet(corners[0]), FromBullet(corners[1]), FromBullet(corners[2]));
    }
  } caller(action);
  static_cast<btBvhTriangleMeshShape&>(Solid()).processAllTriangles(&caller, ToBullet(near.Min()),
                                                                    ToBullet(near.Max()));
}

bool Form::TouchesSphere(Vec3 centre, float radius) const {
  // A centre inside a convex form is its own closest point, at distance zero, and so touches. In a
  // mesh only nearness to the surface counts.
  if (IsConvex()) return LengthSquared(ClosestPoint(centre) - centre) <= radius * radius;
  bool touches = false;
  ForTriangles({centre, Vec3(radius)}, [&](Vec3 a, Vec3 b, Vec3 c) {
    touches = LengthSquared(ClosestOnTriangle(centre, a, b, c) - centre) <= radius * radius;
    return !touches;
  });
  return touches;
}

// ---- Rays and casts --------------------------------------------------------------------------

std::optional<Form::Meeting> Form::Ray(Vec3 from, Vec3 direction, float length) const {
  switch (kind_) {
    case Kind::Sphere: {
      const auto distance = RayToSphere(from, direction, Zero, radius_);
      if (!distance || *distance > length) return std::nullopt;
      const Vec3 point = from + direction * *distance;
      return Meeting{*distance, point, Normalize(point)};
    }
    case Kind::Capsule:
      return RayToCapsule(from, direction, length);
    case Kind::Box:
      return RayToBox(from, direction, length);
    case Kind::Hull:
      return RayToHull(from, direction, length);
    case Kind::Triangles:
      return RayToTriangles(from, direction, length);
  }
  return std::nullopt;
}

std::optional<Form::Meeting> Form::RayToCapsule(Vec3 from, Vec3 direction, float length) const {
  if (LengthSquared(from - ClosestOnSegment(from, -core_, core_)) < radius_ * radius_) return std::nullopt;
  float distance = Infinity;
  for (const Vec3 cap : {-core_, core_})
    distance = std::min(distance, RayToSphere(from, direction, cap, radius_).value_or(Infinity));

  // The tube between the caps, seen along its axis.
  Vec3 across = from, way = direction;
  // Without the axis component the tube becomes a circle round the origin. The direction is then
  // no longer of unit length, which is why a stays in the equation.
  across[axis_] = way[axis_] = 0;
  const float a = LengthSquared(way), b = Dot(across, way), c = LengthSquared(across) - radius_ * radius_;
  const float root = b * b - a * c;
  // A ray along the axis has no sideways movement to divide by and can meet only the caps.
  if (a > 1e-12f && root >= 0) {
    const float hit = (-b - std::sqrt(root)) / a;
    // Beyond the cap centres the tube has ended and the spheres decide. Between them a sphere lies
    // within the tube, so taking the smaller distance never picks a hidden part of it.
    if (hit >= 0 && std::abs(from[axis_] + direction[axis_] * hit) <= core_[axis_]) distance = std::min(distance, hit);
  }
  if (distance > length) return std::nullopt;
  const Vec3 point = from + direction * distance;
  return Meeting{distance, point, Normalize(point - ClosestOnSegment(point, -core_, core_))};
}

std::optional<Form::Meeting> Form::RayToBox(Vec3 from, Vec3 direction, float length) const {
  // The ray is inside the box from the last entry into a pair of faces until the first exit. With
  // half size 1, from -3 along +x, it enters at 2 and leaves at 4. Starting the exit at the length
  // also rejects boxes out of reach.
  float enters = -Infinity, leaves = length;
  int face = 0;
  for (int axis = 0; axis < 3; ++axis) {
    // Parallel to this pair of faces the ray stays between them or outside for good, and there is
    // nothing to divide by.
    if (direction[axis] == 0) {
      if (std::abs(from[axis]) > half_[axis]) return std::nullopt;
      continue;
    }
    const float side = Sign(direction[axis]);
    const float in = (-side * half_[axis] - from[axis]) / direction[axis];
    if (in > enters) enters = in, face = axis;
    leaves = std::min(leaves, (side * half_[axis] - from[axis]) / direction[axis]);
  }
  // A negative entry means that the ray starts inside or has the box behind it.
  if (enters < 0 || enters > leaves) return std::nullopt;
  Vec3 normal{};
  normal[face] = -Sign(direction[face]);
  return Meeting{enters, from + direction * enters, normal};
}

std::optional<Form::Meeting> Form::RayToHull(Vec3 from, Vec3 direction, float length) const {
  float enters = -Infinity, leaves = length;
  Vec3 normal{};
  for (const Plane& plane : planes_) {
    // As with the box, but for any number of sides: a height of 2 and a slope of -0.5 meet the
    // plane at 4. Falling toward a side is an entry, rising from it an exit, and the last entry
    // gives the normal.
    const float height = Dot(plane.normal, from) - plane.distance, slope = Dot(plane.normal, direction);
    if (slope == 0) {
      if (height > 0) return std::nullopt;
    } else if (slope < 0) {
      if (-height / slope > enters) enters = -height / slope, normal = plane.normal;
    } else {
      leaves = std::min(leaves, -height / slope);
    }
  }
  if (enters < 0 || enters > leaves) return std::nullopt;
  return Meeting{enters, from + direction * enters, normal};
}

// Only from the side that a triangle shows: what starts inside a closed mesh leaves it unhindered.
std::optional<Form::Meeting> Form::RayToTriangles(Vec3 from, Vec3 direction, float length) const {
  struct Caller final : btTriangleCallback {
    Vec3 from, direction;
    Meeting best;
    void processTriangle(btVector3* corners, int, int) override {
      const Vec3 a = FromBullet(corners[0]), b = FromBullet(corners[1]), c = FromBullet(corners[2]);
      const Vec3 normal = Cross(b - a, c - a);
      const float slope = Dot(normal, direction);
      // Also drops triangles without area, whose normal and slope are zero.
      if (slope >= 0) return;
      const float distance = Dot(normal, a - from) / slope;
      // The best distance begins as the ray's length and shrinks with each hit, so the order in
      // which the tree delivers triangles doesn't matter.
      if (distance < 0 || distance > best.distance) return;
      const Vec3 point = from + direction * distance;
      if (Dot(Cross(b - a, point - a), normal) < 0 || Dot(Cross(c - b, point - b), normal) < 0 ||
          Dot(Cross(a - c, point - c), normal) < 0)
        return;
      best = {distance, point, glm::normalize(normal)};
    }
  } caller;
  caller.from = from;
  caller.direction = direction;
  caller.best.distance = length;
  static_cast<btBvhTriangleMeshShape&>(Solid()).performRaycast(&caller, ToBullet(from),
                                                               ToBullet(from + direction * length));
  // Only a hit writes a normal, so zero means that there was none.
  if (caller.best.normal == Zero) return std::nullopt;
  return caller.best;
}

std::optional<Form::Meeting> Form::SphereCast(Vec3 from, float radius, Vec3 direction, float length) const {
  if (radius < 0.001f) return Ray(from, direction, length);
  if (IsConvex()) return Approach(from, radius, direction, length, [this](Vec3 point) { return ClosestPoint(point); });
  // Must look at the whole surface first: Approach refuses just the triangle that it starts in,
  // and another one farther on could still be reported.
  if (TouchesSphere(from, radius)) return std::nullopt;
  Bounds way{from, Vec3(radius)};
  way.Include(Bounds{from + direction * length, Vec3(radius)});
  std::optional<Meeting> best;
  ForTriangles(way, [&](Vec3 a, Vec3 b, Vec3 c) {
    if (Dot(Cross(b - a, c - a), direction) >= 0) return true;
    // The best distance so far is the limit for the next triangle, so what comes back is no
    // farther and may replace it.
    const auto met = Approach(from, radius, direction, best ? best->distance : length,
                              [&](Vec3 point) { return ClosestOnTriangle(point, a, b, c); });
    if (met) best = met;
    return true;
  });
  return best;
}

bool Form::Touch(const Form& a, const Pose& atA, const Form& b, const Pose& atB) {
  // Puts the convex form first. Two meshes are never said to touch, and the check on b keeps the
  // swapped call from swapping again.
  if (!a.IsConvex()) return b.IsConvex() && Touch(b, atB, a, atA);
  const btTransform placeA = ToBullet(atA);
  if (b.IsConvex()) return GapBetween(a.Exact(), placeA, b.Exact(), ToBullet(atB)).distance <= ExactMargin;
  // The tree and its triangles are in b's space, so a is brought there and the triangles need no
  // transform.
  const Pose inB = {atB.ToLocal(atA.position), Inverse(atB.rotation) * atA.rotation};
  bool touches = false;
  b.ForTriangles(a.BoundsAt(inB), [&](Vec3 x, Vec3 y, Vec3 z) {
    btTriangleShape triangle(ToBullet(x), ToBullet(y), ToBullet(z));
    triangle.setMargin(ExactMargin);
    touches = GapBetween(a.Exact(), ToBullet(inB), triangle, btTransform::getIdentity()).distance <= ExactMargin;
    return !touches;
  });
  return touches;
}

std::optional<Form::Meeting> Form::Sweep(const Form& moving, const Pose& from, Vec3 direction, float length,
                                         const Form& still, const Pose& at) {
  const btConvexShape& shape = moving.Exact();
  // Steps forward like Approach, with GJK for the gap. Its own length hides the outer one, so that
  // each triangle can be given a shorter limit.
  const auto meet = [&](const btConvexShape& other, const btTransform& place, float length) -> std::optional<Meeting> {
    btTransform present = ToBullet(from);
    float distance = 0;
    for (int round = 0; round < 64; ++round) {
      present.setOrigin(ToBullet(from.position + direction * distance));
      const Gap gap = GapBetween(shape, present, other, place);
      // Shapes that touch from the start meet at distance 0, whereas SphereCast reports nothing
      // then.
      if (gap.distance <= ExactMargin) return Meeting{distance, gap.point, gap.normal};
      const float speed = -Dot(gap.normal, direction);
      if (speed <= 1e-6f) return std::nullopt;
      // The gap closes at the speed along the normal. With a gap of 1 and a speed of 0.5 it goes
      // 1.9995, which leaves 0.00025, within the margin.
      distance += std::max(gap.distance - ExactMargin * 0.5f, ExactMargin * 0.5f) / speed;
      if (distance > length) return std::nullopt;
    }
    return std::nullopt;
  };
  if (still.IsConvex()) return meet(still.Exact(), ToBullet(at), length);

  const btTransform place = ToBullet(at);
  // Serves to search the tree in the mesh's space; the gaps are measured in the world, so the
  // points and normals need no turning back.
  const Pose inStill = {at.ToLocal(from.position), Inverse(at.rotation) * from.rotation};
  Bounds way = moving.BoundsAt(inStill);
  const Vec3 step = Inverse(at.rotation) * direction * length;
  way.Include(Bounds{way.center + step, way.extents});
  std::optional<Meeting> best;
  still.ForTriangles(way, [&](Vec3 a, Vec3 b, Vec3 c) {
    btTriangleShape triangle(ToBullet(a), ToBullet(b), ToBullet(c));
    triangle.setMargin(ExactMargin);
    const auto met = meet(triangle, place, best ? best->distance : length);
    if (met) best = met;
    // Nothing can come sooner than distance 0, so the search may end there.
    return !best || best->distance > 0;
  });
  return best;
}

// ---- Mass ------------------------------------------------------------------------------------

Form::Weight Form::WeightOf() const {
  const auto diagonal = [](Vec3 v) { return glm::mat3(v.x, 0, 0, 0, v.y, 0, 0, 0, v.z); };
  Weight weight;
  switch (kind_) {
    case Kind::Sphere:
      weight.volume = 4.0f / 3.0f * Pi * radius_ * radius_ * radius_;
      weight.inertia = diagonal(Vec3(0.4f * weight.volume * radius_ * radius_));
      break;
    case Kind::Capsule: {
      // The length is that of the tube, without caps. Together the caps weigh as one sphere, moved
      // apart by half the length; a half ball's centre of mass lies 3/8 of the radius beyond its
      // flat side, hence the 0.375. With no length it comes to the sphere's 0.4 m r².
      const float r2 = radius_ * radius_, length = core_[axis_] * 2;
      const float tube = Pi * r2 * length, caps = 4.0f / 3.0f * Pi * r2 * radius_;
      weight.volume = tube + caps;
      const float across =
          tube * (length * length / 12 + r2 / 4) + caps * (0.4f * r2 + length * length / 4 + 0.375f * length * radius_);
      Vec3 moments(across);
      moments[axis_] = tube * r2 / 2 + caps * 0.4f * r2;
      weight.inertia = diagonal(moments);
      break;
    }
    case Kind::Box: {
      weight.volume = 8 * half_.x * half_.y * half_.z;
      const Vec3 s = half_ * half_;
      // A third rather than a twelfth, as these are half sizes: for 1, 1, 1 the volume is 8 and
      // each moment 2 · 8 / 3 = 5.33.
      weight.inertia = diagonal(Vec3(s.y + s.z, s.z + s.x, s.x + s.y) * (weight.volume / 3));
      break;
    }
    case Kind::Hull:
      return WeightOfTriangles();
    case Kind::Triangles: {  // the room it takes
      const Bounds bounds = BoundsAt({});
      weight = Box(bounds.extents).WeightOf();
      weight.centre = bounds.center;
      break;
    }
  }
  return weight;
}

// Sums the pyramids from one corner to every triangle.
Form::Weight Form::WeightOfTriangles() const {
  Weight weight;
  if (vertices_.empty()) return weight;
  // Measuring from a corner instead of the origin keeps the numbers small for a shape that lies
  // far out.
  const Vec3 tip = vertices_[0];
  Vec3 moment{};
  glm::mat3 squares(0.0f);  // of x·x, x·y, … over the volume, from the tip
  for (std::size_t i = 0; i < triangles_.size(); i += 3) {
    const Vec3 a = vertices_[triangles_[i]] - tip, b = vertices_[triangles_[i + 1]] - tip,
               c = vertices_[triangles_[i + 2]] - tip;
    // Signed: triangles that face the tip count negative and take away what others counted too
    // much. Those that contain the tip add nothing.
    const float volume = Dot(a, Cross(b, c)) / 6;
    const Vec3 sum = a + b + c;
    weight.volume += volume;
    // A pyramid's centre is the mean of its four corners, and the tip is zero here, so the sum is
    // divided by 4.
    moment += sum * (volume / 4);
    squares +=
        (glm::outerProduct(a, a) + glm::outerProduct(b, b) + glm::outerProduct(c, c) + glm::outerProduct(sum, sum)) *
        (volume / 20);
  }
  if (weight.volume <= 0) return {};
  const Vec3 centre = moment / weight.volume;
  // Moves the squares from the tip to the centre of mass; the inertia is then their trace on the
  // diagonal less the squares themselves.
  squares -= glm::outerProduct(centre, centre) * weight.volume;
  weight.centre = tip + centre;
  weight.inertia = glm::mat3(squares[0][0] + squares[1][1] + squares[2][2]) - squares;
  return weight;
}

// ---- The solver's shapes ---------------------------------------------------------------------

btCollisionShape& Form::Solid() const {
  if (solid_) return *solid_;
  switch (kind_) {
    case Kind::Sphere:
      solid_ = std::make_unique<btSphereShape>(radius_);
      break;
    case Kind::Capsule: {
      // Bullet wants the distance between the cap centres, not the whole height.
      const float length = core_[axis_] * 2;
      if (axis_ == 0)
        solid_ = std::make_unique<btCapsuleShapeX>(radius_, length);
      else if (axis_ == 1)
        solid_ = std::make_unique<btCapsuleShape>(radius_, length);
      else
        solid_ = std::make_unique<btCapsuleShapeZ>(radius_, length);
      break;
    }
    case Kind::Box:
      solid_ = std::make_unique<btBoxShape>(ToBullet(half_));
      break;
    case Kind::Hull: {  // drawn in by its margin, so that the outside stays where it is
      btConvexHullComputer inner;
      // A tenth of the inner sphere's radius, at most 1 cm, so that small hulls aren't shrunk
      // away: a radius of 0.05 gives 0.005.
      const float margin = std::min(0.01f, cores_[0].radius * 0.1f);
      inner.compute(&vertices_[0].x, sizeof(Vec3), static_cast<int>(vertices_.size()), margin, 0);
      auto hull = std::make_unique<btConvexHullShape>(&inner.vertices[0].x(), inner.vertices.size(), sizeof(btVector3));
      hull->setMargin(margin);
      solid_ = std::move(hull);
      break;
    }
    case Kind::Triangles: {
      // Bullet keeps these pointers and copies nothing. Moving the form is fine, as the vectors
      // hand over their storage, but resizing them would leave the shape reading freed memory.
      btIndexedMesh mesh;
      mesh.m_numTriangles = static_cast<int>(triangles_.size() / 3);
      mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles_.data());
      mesh.m_triangleIndexStride = 3 * sizeof(std::uint32_t);
      mesh.m_numVertices = static_cast<int>(vertices_.size());
      mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices_.data());
      mesh.m_vertexStride = sizeof(Vec3);
      auto data = std::make_unique<btTriangleIndexVertexArray>();
      data->addIndexedMesh(mesh);
      solid_ = std::make_unique<btBvhTriangleMeshShape>(data.get(), true);
      solid_->setMargin(0.002f);
      edges_ = std::make_unique<btTriangleInfoMap>();
      // Needs the finished shape, whose tree finds each triangle's neighbours. The shape keeps a
      // plain pointer to the map, so edges_ has to live as long.
      btGenerateInternalEdgeInfo(static_cast<btBvhTriangleMeshShape*>(solid_.get()), edges_.get());
      // The shape refers to this object by address; handing over the pointer leaves it where it
      // is.
      meshData_ = std::move(data);
      break;
    }
  }
  return *solid_;
}

const btConvexShape& Form::Exact() const {
  // For these two the margin is the radius itself, so the solver's shape is already exact.
  if (kind_ == Kind::Sphere || kind_ == Kind::Capsule) return static_cast<const btConvexShape&>(Solid());
  if (!exact_) {
    if (kind_ == Kind::Box)
      exact_ = std::make_unique<btBoxShape>(ToBullet(half_));
    else
      exact_ = std::make_unique<btConvexHullShape>(&vertices_[0].x, static_cast<int>(vertices_.size()),
                                                   static_cast<int>(sizeof(Vec3)));
    // A hull here has its full corners, so this margin lies outside them; the box takes it from
    // within and keeps its size.
    exact_->setMargin(ExactMargin);
  }
  return static_cast<const btConvexShape&>(*exact_);
}

}  // namespace Engine
