// A pillar or a beam to which one throw ties people.
#pragma once

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola {

class IStaticBindAnchor {
 public:
  virtual ~IStaticBindAnchor() = default;
  virtual bool IsStaticAnchor() const = 0;              // it stands firm at present
  virtual Sim::CylinderSurface GetAnchorSurface() = 0;  // its axis runs from the base point for its height
};

}  // namespace Doduva::Bola
