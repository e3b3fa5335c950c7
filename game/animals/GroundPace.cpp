/*
 * Measures the level distance covered in each physics step and passes the smoothed speed to an
 * Animator among the owner's children, if there is one.
 */
#include "game/animals/GroundPace.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(GroundPace);

void GroundPace::OnStart() {
  animator_ = Owner().InChildren<Animator>();
  // Else the first step would measure the way from the world's origin.
  last_ = Owner().Position();
}

void GroundPace::OnPhysicsStep() {
  constexpr float followShare = 0.25f;  // of a change, in every step
  const Vec3 here = Owner().Position();
  // From rest at a steady 4 m/s, the steps give 1, 1.75 and 2.31.
  speed_ = Lerp(speed_, Length(Flat(here - std::exchange(last_, here))) / Time::Step(), followShare);
  if (animator_) animator_->SetFloat("speed", speed_);
}

}  // namespace Doduva
