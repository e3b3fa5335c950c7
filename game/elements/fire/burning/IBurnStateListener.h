// On a person's object: told when the person catches fire and when that is over.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IBurnStateListener {
 public:
  virtual ~IBurnStateListener() = default;
  virtual void OnBurnStarted(const std::shared_ptr<BolaElementDefinition>& element) = 0;
  virtual void OnBurnEnded() = 0;
};

}  // namespace Doduva::Bola
