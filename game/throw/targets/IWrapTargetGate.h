// Some targets can be out of the rope's reach for a while: hidden in a box, inside a mouth.
#pragma once

namespace Doduva::Bola {

class IWrapTargetGate {
 public:
  virtual ~IWrapTargetGate() = default;
  virtual bool AcceptsWrap() const = 0;
};

}  // namespace Doduva::Bola
