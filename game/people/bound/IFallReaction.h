// Flails and screams as a person falls. It moves the same muscles as the bind and so takes its turn after it.
#pragma once

namespace Doduva::Bola {

class IFallReaction {
 public:
  virtual ~IFallReaction() = default;
  virtual void Step(float seconds) = 0;  // every physics step while its component is enabled
};

}  // namespace Doduva::Bola
