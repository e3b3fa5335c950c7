#pragma once

#include "game/throw/targets/IWrapTargetGate.h"

namespace Doduva::Bola {

class IBindable;

class WrapTargetGate {
 public:
  static bool Accepts(const IBindable& target);  // true for targets without a gate
};

}  // namespace Doduva::Bola
