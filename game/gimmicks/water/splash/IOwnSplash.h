// Makes its own splashes, or none: fish on a line, whales and sharks with whoever they carry.
#pragma once

#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {

class IOwnSplash {
 public:
  virtual ~IOwnSplash() = default;
  virtual bool SplashesFor(const Rigidbody& body) const = 0;
};

}  // namespace Doduva
