// The faces that everybody can make. Further ones have ids in a FaceExpressionLibrary.
#pragma once

#include "game/Names.h"

namespace Doduva {

enum class ExpressionType : int {
  Normal = 0,
  Shocked = 1,
  Sad = 2,
  Angry = 3,
  Smile = 4,
  Dameged = 5,
  Gorbun_Uhyo = 9,
  buchigire = 10,
  Ombrel = 11,
  tuffa = 12,
  Anxious = 13,
  Terrified = 14,
  Curious = 15,
  Smug = 16
};

}  // namespace Doduva
