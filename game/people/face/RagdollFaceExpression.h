// The face of a person as it lives: it rests, shows what it feels, is startled by the rope with a head that swells,
// pulls a face once it is bound, and looks somewhere when the scream is over. Its eyes meet the player's, or follow
// what it minds.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/face/reactions/FaceReactionAnimator.h"
#include "game/people/face/reactions/GazeAfterReaction.h"
#include "game/people/feelings/IEmotionFaceOutput.h"

namespace Doduva {

class Face;
class FaceExpressionRuntime;
class FaceExpressionSettings;
class FaceIdentityProfile;
struct BindReactionDefinition;
struct FaceExpression;

class RagdollFaceExpression : public Component, public Emotion::IEmotionFaceOutput {
 public:
  static constexpr int Order = 1500;  // after the head has been posed
  using Companions = With<Bola::RagdollBindable>;
  using Tags = std::span<const std::string_view>;

  Ref<Face> face;  // the first one below unless set
  ExpressionType approachExpression = ExpressionType::Normal;
  float hitExpressionProgress = 0.5f;  // 0..1 of the wrap at which it is startled
  ExpressionType hitExpression = ExpressionType::Shocked;
  ExpressionType boundExpression = ExpressionType::Sad;
  bool enableEyeTracking = true;  // its eyes meet the player's until then
  float maxEyeTrackAngle = 60;    // degrees from straight ahead
  bool keepEyeTrackingOnBind = false;
  float hitFaceScale = 2;              // to which the head swells when it is startled
  float faceScaleDuration = 0.15f;     // s
  float headWrappedThreshold = 0.05f;  // 0..1: a head that the rope holds more firmly doesn't swell
  Ref<SceneObject> headScaleTarget;    // what swells; what the face sits on unless set
  Vec3 rollUpWhitesEuler{-70, 0, 0};   // degrees of an eyeball that shows its white
  float rollUpWhitesDuration = 0.12f;  // s
  FIELDS(face, approachExpression, hitExpressionProgress, hitExpression, boundExpression, enableEyeTracking,
         maxEyeTrackAngle, keepEyeTrackingOnBind, hitFaceScale, faceScaleDuration, headWrappedThreshold,
         headScaleTarget, rollUpWhitesEuler, rollUpWhitesDuration)

  // ---- What the reaction to the bind wants
  void ApplyReaction(const BindReactionDefinition& reaction, Tags tags);  // kept for the bind
  void PlayReactionAnimation(const FaceReactionAnimation& animation, float seconds);

  // ---- Faces that others put on it
  // Fire, electricity, a magnet, a fall: FaceEmotionTags names them. Of several the latest shows; whoever begins one
  // ends it.
  int BeginEffectExpression(std::string_view damageTag, ExpressionType type);
  void EndEffectExpression(int request);
  void SetBindEffectExpression(ExpressionType type);  // for good, or until a rope winds round it
  void ClearBindEffectExpression();                   // and it feels again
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

  // ---- With many faces to choose from
  bool EnsureVariantsInitialized();  // decides it, once
  bool VariantsEnabled() const { return variants_ != nullptr; }
  FaceExpressionRuntime* Variants() const { return variants_.get(); }  // null: one face for each type
  bool ReassignIdentity(const std::shared_ptr<FaceIdentityProfile>& identity);

  RagdollFaceExpression();
  ~RagdollFaceExpression() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  enum class Change { AtOnce, Blended };

  void HandleBindStarted();
  void HandleBindProgress(float progress01);
  void HandleBound();

  void InitializeVariants(std::shared_ptr<FaceExpressionSettings> settings,
                          const std::shared_ptr<FaceIdentityProfile>& identity);
  std::uint32_t FreshSeed() const;
  void Show(ExpressionType type, Change change);
  void LogChange(std::string_view shown, Change change) const;
  void ShowTop(Change change);
  void ShowNow(ExpressionType type);  // the uppermost of many, or the one of this type
  bool AcceptsEmotion() const;
  bool ShowEmotion(Tags tags, ExpressionType type);

  // ---- Eyes and head (RagdollFaceGaze.cpp)
  void MoveEyes();
  void EndEyeTracking() { trackingCut_ = trackingCut_ || !keepEyeTrackingOnBind; }
  void GazeAfterReactionAt();
  void RollEyesUp();
  SceneObject* NearestFace() const;
  void SwellHead();

  Ref<Bola::RagdollBindable> bindable_;
  std::unique_ptr<FaceExpressionRuntime> variants_;
  std::shared_ptr<FaceExpressionSettings> settings_;  // of the variants
  bool variantsResolved_ = false, keepWarned_ = false;
  std::vector<std::string_view> reactionTags_;
  std::optional<ExpressionType> forced_;  // by SetBindEffectExpression
  std::unique_ptr<FaceExpression> heldPose_;

  FaceReactionAnimator animator_;
  GazeAfterReaction gazeAfterReaction_ = GazeAfterReaction::KeepCurrent;
  bool startled_ = false;     // by this bola
  bool trackingCut_ = false;  // its eyes follow nobody any more
  bool headSwollen_ = false;
  bool reactionFinished_ = false;
  float rolledUp_ = 0;           // s
  Ref<SceneObject> gazeTarget_;  // somebody else's face
  std::optional<Vec3> emotionGazePoint_;
};

}  // namespace Doduva
