// Something on the street that goes by the lights.
#pragma once

namespace Doduva {

class ITrafficSignalListener {
 public:
  virtual ~ITrafficSignalListener() = default;
  virtual void OnSignalPhase(bool green) = 0;  // it has just turned green, or red
};

}  // namespace Doduva
