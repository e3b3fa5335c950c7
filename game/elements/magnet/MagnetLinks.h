// To which of a magnet's targets lines are drawn: as many at once as there is room for. They stay a moment after the
// magnet has let go.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class MagnetAttractor;

class MagnetLinks {
 public:
  struct Link {
    int entry = -1;   // among the magnet's targets; −1: free
    Vec3 target{};    // where it was last pulled
    float age = 0;    // s
    float faded = 0;  // 0..1
    bool IsUsed() const { return entry >= 0; }
  };

  void SetCapacity(int count) { links_.resize(static_cast<std::size_t>(std::max(count, 0))); }
  // A frame of so many seconds. A link that isn't in use any more keeps its place.
  const std::vector<Link>& Update(const MagnetAttractor& magnet, float seconds, float fadeSeconds);

 private:
  void TakeNew(const MagnetAttractor& magnet);

  std::vector<Link> links_;
};

}  // namespace Doduva::Bola
