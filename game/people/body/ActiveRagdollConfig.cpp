/*
 * Maps a body group or an effector to its tuning values. The gains come back as references into
 * the asset, so they show later changes to it and must not outlive it.
 */
#include "game/people/body/ActiveRagdollConfig.h"

namespace Doduva::ActiveRagdoll {

ASSET(ActiveRagdollConfig);

const PidGains& ActiveRagdollConfig::GainsFor(RagdollGroup group) const {
  switch (group) {
    case RagdollGroup::Hips:
      return hips;
    case RagdollGroup::Head:
      return head;
    case RagdollGroup::Arm:
      return arm;
    case RagdollGroup::Leg:
      return leg;
    case RagdollGroup::Foot:
      return foot;
    case RagdollGroup::Spine:
      // Leaves the switch so that the return below serves the spine and any value outside the enum
      // alike.
      break;
  }
  return spine;
}

const PidGains& ActiveRagdollConfig::GainsForEffector(RagdollEffectorId id) const {
  switch (id) {
    case RagdollEffectorId::Head:
      return effectorHead;
    case RagdollEffectorId::LeftFoot:
    case RagdollEffectorId::RightFoot:
      return effectorFoot;
    case RagdollEffectorId::LeftHand:
    case RagdollEffectorId::RightHand:
      // Hands share the fallback return in the same way.
      break;
  }
  return effectorHand;
}

float ActiveRagdollConfig::InertiaFloorFor(RagdollGroup group) const {
  switch (group) {
    case RagdollGroup::Hips:
      return inertiaFloorHips;
    case RagdollGroup::Spine:
      return inertiaFloorSpine;
    case RagdollGroup::Head:
      return inertiaFloorHead;
    case RagdollGroup::Arm:
      return inertiaFloorArm;
    case RagdollGroup::Leg:
      return inertiaFloorLeg;
    case RagdollGroup::Foot:
      return inertiaFloorFoot;
  }
  // Reached only by a value outside the enum; a floor of 0 raises nothing.
  return 0;
}

}  // namespace Doduva::ActiveRagdoll
