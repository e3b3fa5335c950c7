// How a level wants the people that one throw binds together.
#pragma once

namespace Doduva::Bola {

struct ClusterWishes {
  bool legCinch = false;        // wrapped below the hips they draw the legs together
  bool convergeBind = false;    // bound once the bodies have gathered,
  bool boundAtWrapEnd = false;  // or at once, and they gather afterwards
};

}  // namespace Doduva::Bola
