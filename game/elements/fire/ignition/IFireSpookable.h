// An animal that shies from fire.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class IFireSpookable {
 public:
  virtual ~IFireSpookable() = default;
  virtual bool CanBeSpooked() const = 0;  // at present
  virtual void OnFireSpook(Vec3 firePoint) = 0;
};

}  // namespace Doduva::Bola
