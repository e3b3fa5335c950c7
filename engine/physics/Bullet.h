// Between the engine's numbers and Bullet's. Both use the plain component formulas, so nothing is mirrored.
#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/base/Maths.h"

namespace Engine {

inline btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(const Pose& pose) { return btTransform(ToBullet(pose.rotation), ToBullet(pose.position)); }
inline Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quat FromBullet(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }
inline Pose FromBullet(const btTransform& transform) {
  return {FromBullet(transform.getOrigin()), FromBullet(transform.getRotation())};
}

// A × B, B first, and the way back.
inline Pose Joined(const Pose& outer, const Pose& inner) {
  return {outer.ToWorld(inner.position), outer.rotation * inner.rotation};
}
inline Pose Inverse(const Pose& pose) {
  const Quat back = Inverse(pose.rotation);
  return {back * -pose.position, back};
}

}  // namespace Engine
