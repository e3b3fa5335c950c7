// Something below a prop that wants to know when the prop freezes.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IPropFreezeReceiver {
 public:
  virtual ~IPropFreezeReceiver() = default;
  virtual void OnPropFrozen(const std::shared_ptr<BolaElementDefinition>& element) = 0;
};

}  // namespace Doduva::Bola
