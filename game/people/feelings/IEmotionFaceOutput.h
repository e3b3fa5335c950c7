// A face that shows what somebody feels: that of a person, or the one painted on a thing.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/feelings/EmotionKind.h"

namespace Doduva::Emotion {

class IEmotionFaceOutput {
 public:
  virtual ~IEmotionFaceOutput() = default;
  // False when the face has something else to show. The type is the pose for faces that know only those.
  virtual bool SetEmotionExpression(ExpressionType type) = 0;
  virtual bool SetEmotionExpression(EmotionKind kind, ExpressionType legacyType) = 0;
  virtual void SetEmotionGazePoint(Vec3 worldPoint) = 0;  // its eyes follow it
  virtual void ClearEmotionGaze() = 0;
};

}  // namespace Doduva::Emotion
