/*
 * Three presets from slight to strong; speed and posture widen, while phase and mirror chance stay
 * the same.
 */
#include "game/people/moves/MotionJitterProfile.h"

namespace Doduva::ActiveRagdoll {

ASSET(MotionJitterProfile);

const MotionJitterProfile::Widths MotionJitterProfile::Subtle{0.08f, 1, 0.5f, 3, 2, 6};
const MotionJitterProfile::Widths MotionJitterProfile::Medium{0.12f, 1, 0.5f, 5, 3, 10};
const MotionJitterProfile::Widths MotionJitterProfile::Strong{0.15f, 1, 0.5f, 8, 4, 15};

}  // namespace Doduva::ActiveRagdoll
