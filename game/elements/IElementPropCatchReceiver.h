// Something on a loose thing, or above it, that reacts when a tornado catches it.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IElementPropCatchReceiver {
 public:
  virtual ~IElementPropCatchReceiver() = default;
  virtual void OnElementCaught(const std::shared_ptr<BolaElementDefinition>& element) = 0;
};

}  // namespace Doduva::Bola
