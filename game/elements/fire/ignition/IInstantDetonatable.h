// Something explosive that a bola of fire sets off without a fuse.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IInstantDetonatable {
 public:
  virtual ~IInstantDetonatable() = default;
  virtual bool TryDetonateNow(const std::shared_ptr<BolaElementDefinition>& element) = 0;  // false: not any more
};

}  // namespace Doduva::Bola
