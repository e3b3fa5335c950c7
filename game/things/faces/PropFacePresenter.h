// The face of a thing as it lives: it looks at the player, shows what the thing feels, is shocked when a rope hits and
// keeps the face it makes when it is bound.
#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/feelings/IEmotionFaceOutput.h"
#include "game/things/BindableProp.h"

namespace Doduva {
class Face;
}

namespace Doduva::Bola {

class PropFacePresenter : public Component, public Emotion::IEmotionFaceOutput {
 public:
  using Companions = With<BindableProp>;
  static constexpr int Order = 1500;  // after whatever turns its head

  Ref<Face> face;  // the first one below unless set
  ExpressionType approachExpression = ExpressionType::Normal;
  ExpressionType hitExpression = ExpressionType::Shocked;
  ExpressionType boundExpression = ExpressionType::Sad;
  bool enableEyeTracking = true;  // its eyes meet the player's until a rope hits it
  float maxEyeTrackAngle = 60;    // degrees from straight ahead, so that they never show only their white
  FIELDS(face, approachExpression, hitExpression, boundExpression, enableEyeTracking, maxEyeTrackAngle)

  bool SetEmotionExpression(ExpressionType type) override;
  bool SetEmotionExpression(Emotion::EmotionKind, ExpressionType legacyType) override {
    return SetEmotionExpression(legacyType);
  }
  void SetEmotionGazePoint(Vec3 worldPoint) override { emotionGazePoint_ = worldPoint; }
  void ClearEmotionGaze() override { emotionGazePoint_.reset(); }

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void HandleHit();
  void HandleBound();
  void ShowForGood(ExpressionType type);

  Ref<BindableProp> prop_;
  bool trackingCut_ = false;  // the rope has its face from now on
  std::optional<Vec3> emotionGazePoint_;
};

}  // namespace Doduva::Bola
