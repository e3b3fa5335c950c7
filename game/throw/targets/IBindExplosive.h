// Something on a target that may blow up when the target is bound.
#pragma once

namespace Doduva::Bola {

class IBindExplosive {
 public:
  virtual ~IBindExplosive() = default;
  virtual bool WillExplodeOnBind() const = 0;
};

}  // namespace Doduva::Bola
