// The turning part of a fairground ride: what it loses flies off with its spin.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class ISpinningRide {
 public:
  virtual ~ISpinningRide() = default;
  virtual Vec3 WorldAngularVelocity() const = 0;  // rad/s
};

}  // namespace Doduva
