// Whether an advert is on the screen: gimmicks that must hold still meanwhile ask here.
#pragma once

namespace Doduva {

class AdPauseGate {
 public:
  static bool Active();
};

}  // namespace Doduva
