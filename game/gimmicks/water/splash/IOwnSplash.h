// Splashes by itself when it leaps: fish, whales, sharks with whoever they carry.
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
