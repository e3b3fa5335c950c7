// Something other than a person that feels the current of the metal under it.
#pragma once

#include <memory>
#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IConductiveVictim {
 public:
  struct Contact {
    Vec3 point{};      // where it touches the ground
    float radius = 0;  // m
  };
  virtual ~IConductiveVictim() = default;
  virtual std::optional<Contact> ConductContact() const = 0;  // none: it touches nothing at present
  virtual void OnConducted(const std::shared_ptr<BolaElementDefinition>& element, Vec3 strikePoint, float stunSeconds,
                           int eventId) = 0;
};

}  // namespace Doduva::Bola
