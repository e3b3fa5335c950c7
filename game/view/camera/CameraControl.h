// The rig that carries the main camera: it frames every level, slides while the player draws, and shakes when something
// strikes.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/view/camera/CameraPose.h"

namespace Engine {
class Camera;
}
namespace Pelko {
class CameraController;
}

namespace Doduva {

class Level;
class LevelCameraPoseSet;
class LevelTable;

class CameraControl : public Component {
 public:
  static PerRun<Event<>> CameraPoseFinalized;  // once a frame: the camera stands where it is for this picture
  static constexpr int Order = 3002;           // the camera's writers: first the lean, then the emphasis, the rig last

  Ref<Camera> mainCamera;       // below this object
  float stiffness = 8;          // 1/s: share of its way that the view's width makes a second
  float shakeAngleDeg = 1.3f;   // the widest swing of a shake of strength 1
  float shakeDuration = 0.32f;  // s of real time until a shake has died out
  float shakeFrequencyHz = 14;
  FIELDS(mainCamera, stiffness, shakeAngleDeg, shakeDuration, shakeFrequencyHz)

  static CameraControl* Instance();  // the first one that was initialized; null without one

  void Initialize();
  void ReloadPoseSets();
  void StartLevel(Level& level);
  void StartLevel(Level* level, const LevelTable* table);  // the try-out range has no table
  void ApplyPose(const CameraPose& pose);                  // all but its field of view

  Level* CurrentLevel() const { return level_.get(); }
  const CameraPose& CurrentBasePose() const { return currentBasePose_; }
  float CurrentFieldOfViewGoal() const;  // degrees; 0 before it is initialized
  void RestoreFieldOfView(float fov);

  // Strengths are factors of the usual swing. A weaker shake never cuts off a stronger one.
  void ShakeOnBolaHit();                                         // in levels that shake then
  void Shake(float strengthScale);                               // in levels that shake
  void ShakeForGimmick(float strengthScale, float seconds = 0);  // in all levels; 0: as long as usual
  bool IsShaking() const { return shakeAmplitudeDeg_ > 0; }
  float RemainingFalloff01() const;                                   // 1 at a shake's start, 0 at its end
  static float ResolveShakeSeconds(float requested, float fallback);  // the fallback where none are requested

  void SetDrawTrackOffset(float meters);  // to the right of where the level is seen from

  CameraControl();
  ~CameraControl() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  void UpdateCameraController();
  Vec3 TrackedPosition() const { return currentBasePose_.position + trackRight_ * trackOffset_; }
  CameraPose PoseFor(Level* level, const LevelTable* table) const;
  float FieldOfViewFor(Level* level, float fov) const;
  void SetFieldOfViewGoal(float fov);
  void StartShake(float strengthScale, float seconds);
  void AddShake();

  std::unique_ptr<Pelko::CameraController> cameraController_;  // null before it is initialized
  std::vector<std::shared_ptr<LevelCameraPoseSet>> poseSets_;
  CameraPose defaultPose_, currentBasePose_;
  Vec3 forward_{0, 0, 1}, trackRight_{1, 0, 0};
  float trackOffset_ = 0;  // m
  Ref<Level> level_;
  bool awaitsClothes_ = false;  // the view is fitted again in the level's first frame
  bool shakeEnabled_ = false, shakeOnBolaHit_ = false;
  float shakeAmplitudeDeg_ = 0;               // 0: no shake
  float shakeElapsed_ = 0, shakeLength_ = 0;  // s of real time
};

}  // namespace Doduva
