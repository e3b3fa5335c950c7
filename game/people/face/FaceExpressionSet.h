// The faces that people can make, each under its type.
#pragma once

#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/FaceExpression.h"

namespace Doduva {

class FaceExpressionSet : public Asset {
 public:
  std::vector<FaceExpression> expressions;
  FIELDS(expressions)

  const FaceExpression* Find(ExpressionType type) const;  // the last of its type; null without one
};

}  // namespace Doduva
