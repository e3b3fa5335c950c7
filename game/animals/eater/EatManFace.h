// The giant eater's face: grumpy while he waits, jaw down for whoever flies toward him, chewing, sulking over frozen
// food, beaming once the level is cleared. Others may drive mouth, brows and eyes meanwhile:
//
//   face->SetExternalDrive(true);
//   …every frame: face->SetMouthOpen01(0.8f); face->SetBlend(EatManShape::BrowRUp, 1); face->SetEyeShape(1.3f, 1,
//   0.7f);
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/animals/eater/EatManShape.h"
#include "game/animals/eater/IEatManFace.h"
#include "game/view/style/IKeepsMaterials.h"

namespace Doduva {

class EatManFace : public Component, public IEatManFace, public IEatManRefusalFace, public IKeepsMaterials {
 public:
  static constexpr int Order = 1200;  // after whoever drives it
  static constexpr bool Single = true;
  enum class Mood { GrumpyIdle, OpenWide, Chewing, Happy, Disappointed };

  Ref<SkinnedMeshRenderer> headRenderer;  // with the 15 shapes
  Ref<SceneObject> headPivot;             // leans and grows; the root stays where the level put it
  Ref<SceneObject> eyeL, eyeR, pupilL, pupilR;
  Ref<SceneObject> mouthPoint;  // where food flies to: between the lips, a little in front
  Vec3 faceForwardLocal{0, 0, 1};
  float openStartDistance = 5;  // m: food nearer than this opens the jaw …
  float fullOpenDistance = 1;   // … and here it is open
  float leanMaxAngle = 18;      // degrees toward the food
  float leanResponse = 6;       // 1/s
  float chewSeconds = 1.2f;
  float chewHz = 2.5f;
  float disappointHoldSeconds = 1.2f;  // a celebration waits for its end
  float idleMumbleHz = 0.4f;
  Vec2 blinkInterval{2.5f, 5};  // s
  float grumpyEyeSquashY = 0.35f;
  float wideEyeScale = 1.25f;
  float happyEyeScale = 1.35f;
  float gazeMaxAngle = 25;  // degrees
  float celebrateSeconds = 0.6f;
  float celebratePush = 0.3f;  // toward the camera, in the root's space
  float celebrateScale = 1.15f;
  float weightResponse = 10;  // 1/s, of shapes and eyes
  FIELDS(headRenderer, headPivot, eyeL, eyeR, pupilL, pupilR, mouthPoint, faceForwardLocal, openStartDistance,
         fullOpenDistance, leanMaxAngle, leanResponse, chewSeconds, chewHz, disappointHoldSeconds, idleMumbleHz,
         blinkInterval, grumpyEyeSquashY, wideEyeScale, happyEyeScale, gazeMaxAngle, celebrateSeconds, celebratePush,
         celebrateScale, weightResponse)

  Vec3 MouthWorldPoint() const override;
  void NotifyIncoming(SceneObject* food) override;
  void CancelIncoming(SceneObject* food) override;
  void Swallow() override;
  void Celebrate() override;  // after a sulk, when he is in the middle of one
  void NotifyInedible(SceneObject* target) override;

  Mood CurrentMood() const { return mood_; }
  bool HasIncoming() const { return !incoming_.empty(); }
  void Watch(SceneObject* whom) { watched_ = whom; }  // while nothing else happens
  void ResetToIdle();                                 // what flies toward him stays on its way

  // While it is on, the shapes and the eyes are whatever was set last; gaze, blinks and chewing go on.
  bool ExternalDrive() const { return externalDrive_; }
  void SetExternalDrive(bool on) { externalDrive_ = on; }
  void SetBlend(EatManShape shape, float weight01) { Target(shape) = Clamp01(weight01) * 100; }
  void SetBlendOverdrive(EatManShape shape, float weight) { Target(shape) = OverdriveWeight(weight); }  // up to 2
  static float OverdriveWeight(float weight) { return Clamp(weight, 0.0f, 2.0f) * 100; }
  float GetBlend(EatManShape shape) const { return weights_[static_cast<int>(shape)] / 100; }  // as it shows now
  void SetMouthOpen01(float open01);
  void SetEyeShape(float uniform, float squashY, float pupil);

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  struct EyeShape {
    float uniform = 1, squashY = 1, pupil = 1;
  };
  struct Eye {
    Ref<SceneObject> ball, pupil;
    Vec3 size{1, 1, 1}, pupilSize{1, 1, 1};
    Quat rotation;
  };

  float& Target(EatManShape shape) { return targets_[static_cast<int>(shape)]; }
  void Aim(std::initializer_list<EatManShape> shapes, float weight);
  SceneObject* NearestFood() const;
  Vec3 FaceForward() const;
  void AdvanceMood(float dt);
  void FindTargets();
  void ShowWeights(float dt);
  float Blink(float dt);  // height of the open eye, 1 for all of it
  void ScheduleBlink();
  void ShowEyes(float dt);
  void ShowHead(float dt);
  Quat TurnToward(const SceneObject& from, Vec3 point, float mostDegrees) const;

  std::array<int, EatManShapeNames::Count> indices_{};
  std::array<float, EatManShapeNames::Count> weights_{}, targets_{};  // 0..100, overdriven to 200
  std::vector<Ref<SceneObject>> incoming_;
  Mood mood_ = Mood::GrumpyIdle;
  float chewLeft_ = 0, sulkLeft_ = 0, celebrated_ = 0;  // s
  bool celebratePending_ = false;
  Ref<SceneObject> refused_, watched_;
  Vec3 celebrateDirection_ = Forward;
  float nextBlink_ = 0, blinkPhase_ = -1;

  std::array<Eye, 2> eyes_;
  EyeShape eyeShape_, externalEyes_;
  std::optional<Vec3> gaze_;
  Vec3 leanPoint_{};
  float lean01_ = 0, chewRoll_ = 0;
  Vec3 basePosition_{}, baseSize_{1, 1, 1};
  Quat baseRotation_;
  bool externalDrive_ = false;
};

}  // namespace Doduva
