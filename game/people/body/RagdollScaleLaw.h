// How masses, speeds and gains of a body change with its size, so that small and large people move alike.
#pragma once

#include "game/Names.h"
#include "game/people/body/PidGains.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::ActiveRagdoll {

struct RagdollScaleLaw {
  float s = 1;        // the size itself
  float mass = 1;     // s³
  float inertia = 1;  // s⁵
  float length = 1;   // s
  float speed = 1;    // √s
  float angVel = 1;   // 1/√s, also of angular damping
  float angKp = 1;    // 1/s, also of limits of angular acceleration
  float angKd = 1;    // 1/√s

  RagdollScaleLaw() = default;  // of a person of normal size
  static RagdollScaleLaw Identity() { return {}; }
  explicit RagdollScaleLaw(float s);
  static RagdollScaleLaw FromTransform(const SceneObject* object);  // by the largest part of its world scale

  bool IsScaled() const;
  PidGains ScaleAngular(const PidGains& gains) const;
  PidGains ScalePosition(const PidGains& gains) const;  // a linear acceleration's limit doesn't change with size
};

}  // namespace Doduva::ActiveRagdoll
