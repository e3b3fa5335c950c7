// The face of a person as it lives: it looks at the player, is startled by the rope with a head that swells, pulls a face
// once it is bound, and looks somewhere when the scream is over.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/face/FaceReactionAnimator.h"
#include "game/people/face/GazeAfterReaction.h"
#include "game/people/feelings/IEmotionFaceOutput.h"

namespace Doduva {

class Face;
struct BindReactionDefinition;
struct FaceExpression;

class RagdollFaceExpression : public Component, public Emotion::IEmotionFaceOutput {
 public:
  static constexpr int Order = 1500;  // after the head has been posed
  using Companions = With<Bola::RagdollBindable>;

  Ref<Face> face;  // the first one below unless set
  ExpressionType approachExpression = ExpressionType::Normal;
  float hitExpressionProgress = 0.5f;  // 0..1 of the wrap at which it is startled
  ExpressionType hitExpression = ExpressionType::Shocked;
  ExpressionType boundExpression = ExpressionType::Sad;
  bool enableEyeTracking = true;       // its eyes meet the player's until then
  float maxEyeTrackAngle = 60;         // degrees from straight ahead
  bool keepEyeTrackingOnBind = false;
  float hitFaceScale = 2;              // to which the head swells when it is startled
  float faceScaleDuration = 0.15f;     // s
  float headWrappedThreshold = 0.05f;  // 0..1: a head that the rope holds more firmly doesn't swell
  Ref<SceneObject> headScaleTarget;    // what swells; what the face sits on unless set
  Vec3 rollUpWhitesEuler{-70, 0, 0};   // degrees of an eyeball that shows its white
  float rollUpWhitesDuration = 0.12f;  // s
  FIELDS(face, approachExpression, hitExpressionProgress, hitExpression, boundExpression, enableEyeTracking, maxEyeTrackAngle,
         keepEyeTrackingOnBind, hitFaceScale, faceScaleDuration, headWrappedThreshold, headScaleTarget, rollUpWhitesEuler,
         rollUpWhitesDuration)

  // ---- What the reaction to the bind wants
  void ApplyReaction(const BindReactionDefinition& reaction, std::span<const std::string_view> tags);  // kept for the bind
  void PlayReactionAnimation(const FaceReactionAnimation& animation, float seconds);
  // Faces with a personality, which prefer some reactions, are still to come.
  bool HasPersonality() const { return false; }
  float BoundTagWeight(std::span<const std::string_view> /*tags*/) const { return 0; }
  int PickWeightedIndex(std::span<const float> /*weights*/) const { return 0; }  // 0 when none is positive

  // ---- Faces that others put on it
  // Fire, electricity, a magnet, a fall: FaceEmotionTags names them. Of several the latest shows; whoever begins one ends it.
  int BeginEffectExpression(std::string_view damageTag, ExpressionType type);
  void EndEffectExpression(int request);
  void SetBindEffectExpression(ExpressionType type);  // for good, or until a rope winds round it
  void HoldPose(const FaceExpression& pose);          // face and eyes stand still meanwhile
  void ReleasePose();
  bool IsHoldingPose() const { return heldPose_ != nullptr; }
  static FaceExpression WidenLids(FaceExpression pose, float openDeg);  // the same with its eyes further open

  bool SetEmotionExpression(ExpressionType type) override;
  bool SetEmotionExpression(Emotion::EmotionKind kind, ExpressionType legacyType) override;
  void SetEmotionGazePoint(Vec3 worldPoint) override { emotionGazePoint_ = worldPoint; }
  void ClearEmotionGaze() override { emotionGazePoint_.reset(); }

  void OverrideHitFaceScale(float scale) { hitFaceScale = std::max(scale, 1.0f); }
  SceneObject* HeadScaleTarget() const;  // what swells

  RagdollFaceExpression();
  ~RagdollFaceExpression() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void HandleBindStarted();
  void HandleBindProgress(float progress01);
  void HandleBound();
  void Show(ExpressionType type);
  void EndEyeTracking() { trackingCut_ = trackingCut_ || !keepEyeTrackingOnBind; }
  void SwellHead();
  Routine Swell(SceneObject& head);

  void GazeAfterReactionAt();
  void LookAt(Vec3 point);
  void RollEyesUp();
  SceneObject* NearestFace() const;

  Ref<Bola::RagdollBindable> bindable_;
  std::unique_ptr<FaceExpression> heldPose_;
  std::optional<Vec3> emotionGazePoint_;
  FaceReactionAnimator animator_;
  GazeAfterReaction gazeAfterReaction_ = GazeAfterReaction::KeepCurrent;
  bool startled_ = false;          // by this bola
  bool trackingCut_ = false;       // its eyes follow nobody any more
  bool headSwollen_ = false;
  bool reactionFinished_ = false;
  float rolledUp_ = 0;             // s
  Ref<SceneObject> gazeTarget_;    // somebody else's face
};

}  // namespace Doduva
