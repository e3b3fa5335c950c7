// One part of a person's physics body while it lives.
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/body/PidController3.h"
#include "game/people/body/RagdollGroup.h"
#include "game/people/body/RagdollPartId.h"

namespace Engine {
class ConfigurableJoint;
class Rigidbody;
class SceneObject;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

struct RagdollPart {
  RagdollPartId id = RagdollPartId::Hips;
  RagdollGroup group = RagdollGroup::Hips;
  Ref<Rigidbody> body;
  Ref<ConfigurableJoint> joint;     // to the parent part; none for the hips
  RagdollPart* parent = nullptr;    // in the same list; null for the hips
  Ref<SceneObject> physBone;        // of the visible twin, carries the body
  Ref<SceneObject> animBone;        // of the animated twin, by the same name
  Ref<SceneObject> animParentBone;  // the parent part's animBone
  Ref<SceneObject> animRefBone;     // whose rotation it follows: its animBone, for the torso the rib cage
  Quat refToOwnBindOffset;          // from animRefBone to animBone in the pose at creation
  Quat worldTargetPreRot;           // turns its target further, in the world

  bool freezeAnimTarget = false;  // follows the frozen rotation instead of the animation
  Quat frozenAnimRotation;

  Quat prevTargetWorld;  // of the last step
  bool targetInitialized = false;
  PidController3 pid;      // its muscle
  float lastErrorDeg = 0;  // between body and target in the last dynamic step
};

}  // namespace Doduva::ActiveRagdoll
