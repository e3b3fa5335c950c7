// A target that may be bound but isn't needed to clear the level.
#pragma once

namespace Doduva::Bola {

class IClearCountExempt {
 public:
  virtual ~IClearCountExempt() = default;
  virtual bool IsClearCountExempt() const = 0;
};

}  // namespace Doduva::Bola
