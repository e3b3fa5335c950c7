// Ice and glass show what lies behind them, which costs the camera a copy of its picture: only while somebody needs it.
#pragma once

#include "game/Names.h"

namespace Doduva::Bola {

class IceRefraction {
 public:
  static void Acquire();
  static void Release();  // once for each Acquire; any more are ignored
  static int RefCount();
  static bool Active() { return RefCount() > 0; }
};

}  // namespace Doduva::Bola
