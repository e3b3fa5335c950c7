// Something explosive that a bola of fire sets off once it is bound.
#pragma once

namespace Doduva::Bola {

class IDetonateOnBound {
 public:
  virtual ~IDetonateOnBound() = default;
  virtual void ArmDetonateOnBound() = 0;
};

}  // namespace Doduva::Bola
