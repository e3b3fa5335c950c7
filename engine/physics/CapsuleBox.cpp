/*
 * Finds where a capsule touches a box by treating the capsule as a line with a radius. That line
 * is brought into the box's own space, and the point on it nearest the box gives the contact by
 * plain arithmetic. When the line enters the box or nearly does, Bullet's general search takes
 * over. Maker decides for a pair whether this algorithm or the general one is built.
 */
#include "engine/physics/CapsuleBox.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>

#include "engine/physics/Bullet.h"

namespace Engine {

namespace {
// How far a point of a line lies outside a box, on each axis.
Vec3 Outside(Vec3 point, Vec3 half) { return point - glm::clamp(point, -half, half); }

// How far along a line from −reach to reach it comes closest to a box round the origin. The square of the distance
// is a curve of few pieces, each a parabola.
float ClosestAlong(Vec3 middle, Vec3 direction, float reach, Vec3 half) {
  // Half the derivative of the squared distance. It never falls along the line, so its sign at the
  // two ends tells whether the closest point is an end.
  const auto slope = [&](float at) { return Dot(Outside(middle + direction * at, half), direction); };
  float low = -reach, high = reach;
  if (slope(low) >= 0) return low;
  if (slope(high) <= 0) return high;
  float at = 0;
  for (int round = 0; round < 12; ++round) {
    const Vec3 outside = Outside(middle + direction * at, half);
    const float rise = Dot(outside, direction);
    if (std::abs(rise) < 1e-7f) break;
    (rise > 0 ? high : low) = at;
    // Axes on which the point is within the box add nothing. It can't be zero here, since a rise
    // needs an axis that has both an outside part and a direction.
    float bend = 0;
    for (int axis = 0; axis < 3; ++axis)
      if (outside[axis] != 0) bend += direction[axis] * direction[axis];
    // Goes to the lowest point of the present parabola, or halves the bracket if that leads out of
    // it. With half 1, middle 3 and reach 5 along x, the rise at 0 is 2 and the bend 1, so next is
    // −2, where the point lies on the face.
    const float next = at - rise / bend;
    at = next > low && next < high ? next : (low + high) / 2;
  }
  return at;
}
}  // namespace

CapsuleBox::~CapsuleBox() {
  // One that was passed in belongs to its giver.
  if (owns_) m_dispatcher->releaseManifold(manifold_);
}

btCollisionAlgorithm* CapsuleBox::Maker::CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                                  const btCollisionObjectWrapper* a,
                                                                  const btCollisionObjectWrapper* b) {
  if (general.m_numPerturbationIterations > 0) return general.CreateCollisionAlgorithm(info, a, b);
  return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(CapsuleBox))) CapsuleBox(info.m_manifold, info);
}

// Adds at most one point a call; the manifold keeps earlier ones, so a lying capsule gathers its
// support over several steps.
void CapsuleBox::processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                                  const btDispatcherInfo&, btManifoldResult* result) {
  if (!manifold_) {
    manifold_ = m_dispatcher->getNewManifold(a->getCollisionObject(), b->getCollisionObject());
    owns_ = true;
  }
  result->setPersistentManifold(manifold_);

  const bool boxFirst = a->getCollisionShape()->getShapeType() == BOX_SHAPE_PROXYTYPE;
  const btCollisionObjectWrapper &capsuleObject = boxFirst ? *b : *a, &boxObject = boxFirst ? *a : *b;
  const auto& capsule = static_cast<const btCapsuleShape&>(*capsuleObject.getCollisionShape());
  const auto& box = static_cast<const btBoxShape&>(*boxObject.getCollisionShape());
  const btTransform &at = boxObject.getWorldTransform(), &capsuleAt = capsuleObject.getWorldTransform();
  // A vector times a basis turns it by the inverse, here from the world into the box.
  const Vec3 middle = FromBullet(at.invXform(capsuleAt.getOrigin())),
             direction = FromBullet(capsuleAt.getBasis().getColumn(capsule.getUpAxis()) * at.getBasis()),
             half = FromBullet(box.getHalfExtentsWithoutMargin());  // its corners are a little round
  const float radius = capsule.getRadius(), margin = box.getMargin(), deep = margin * 0.1f;
  const Vec3 on = middle + direction * ClosestAlong(middle, direction, capsule.getHalfHeight(), half),
             outside = Outside(on, half);
  const float distance = Length(outside);

  if (distance > deep) {
    // With distance 0.12, radius 0.1 and margin 0.04 it is −0.02: 2 cm deep.
    const float gap = distance - radius - margin;
    if (gap < manifold_->getContactBreakingThreshold()) {
      const Vec3 normal = outside / distance;  // toward the capsule
      // Bullet wants the normal toward the first object and the point on the second, so both
      // depend on which of them is the box.
      const btVector3 away = at.getBasis() * ToBullet(normal);
      if (boxFirst)
        result->addContactPoint(-away, at * ToBullet(on - normal * radius), gap);
      else
        result->addContactPoint(away, at * ToBullet(on - outside + normal * margin), gap);
    }
  } else {
    // So close to the inner box, the offset is too short to give a direction, and at zero it
    // couldn't be divided by.
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    const auto shape = [](const btCollisionObjectWrapper* object) {
      return static_cast<const btConvexShape*>(object->getCollisionShape());
    };
    btGjkPairDetector detector(shape(a), shape(b), &simplex, &depth);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = a->getWorldTransform();
    input.m_transformB = b->getWorldTransform();
    detector.getClosestPoints(input, *result, nullptr);
  }
  if (owns_) result->refreshContactPoints();
}

}  // namespace Engine
