// A director that clears its level itself: nobody in it has to be bound.
#pragma once

namespace Doduva::Bola {

class IEndsLevel {
 public:
  virtual ~IEndsLevel() = default;
};

}  // namespace Doduva::Bola
