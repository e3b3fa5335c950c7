/*
 * Counts how long a target has been pulled, one physics step for each call; without a positive
 * limit it never tires.
 */
#include "game/elements/magnet/MagnetTarget.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/MagnetTuning.h"

namespace Doduva::Bola {

bool MagnetTarget::Tire(const MagnetPull& pull) {
  elapsed_ += Time::Step();
  const float most = pull.element->magnet.magnetFlightTimeout;
  return most > 0 && elapsed_ >= most;
}

}  // namespace Doduva::Bola
