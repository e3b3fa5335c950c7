// Something explosive that fire can light.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IExternallyIgnitable {
 public:
  virtual ~IExternallyIgnitable() = default;
  virtual bool CanIgnite() const = 0;
  virtual Vec3 IgnitePoint() const = 0;
  virtual bool TryIgniteExternally(
      const std::shared_ptr<BolaElementDefinition>& element) = 0;  // false: it didn't catch
};

}  // namespace Doduva::Bola
