// Which part of a body is nearest to a point. The part that was nearest to the last point is asked first: it likely is
// again for the rope's next one, and rules out the others.
#pragma once

#include <cstddef>

#include "game/Names.h"

namespace Doduva::Bola {

class NearestPart {
 public:
  template <class Ask>
  void Find(std::size_t count, const Ask& isNearest) {  // isNearest(i): nearer than all that were asked before
    const std::size_t first = last_;
    const auto ask = [&](std::size_t i) {
      if (isNearest(i)) last_ = i;
    };
    if (first < count) ask(first);
    for (std::size_t i = 0; i < count; ++i)
      if (i != first) ask(i);
  }

 private:
  std::size_t last_ = 0;
};

}  // namespace Doduva::Bola
