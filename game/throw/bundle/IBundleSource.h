// A target that hands those who stand in it to a bundle of their own, and is wound up with them: tall grass.
#pragma once

#include <vector>

#include "game/Names.h"

namespace Doduva::Bola {

class IClusterBindMember;
namespace Sim {
struct WrapSurfaceQuery;
}

class IBundleSource {
 public:
  virtual ~IBundleSource() = default;
  // Asked once, at the hit. None: it binds alone, or whoever is in it itself.
  virtual std::vector<IClusterBindMember*> HandOver(const Sim::WrapSurfaceQuery& query) = 0;
};

}  // namespace Doduva::Bola
