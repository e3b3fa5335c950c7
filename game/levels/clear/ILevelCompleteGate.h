// A sequence that has to play out before the level may end. The level's game controller finds it by itself.
#pragma once

namespace Doduva::Bola {

class ILevelCompleteGate {
 public:
  virtual ~ILevelCompleteGate() = default;
  virtual bool IsGateOpen() const = 0;           // false: wait for me
  virtual float GateTimeoutSeconds() const = 0;  // but no longer than this; 0: never
};

}  // namespace Doduva::Bola
