// On any object of a level: frames it in its own way. The first one counts.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/view/camera/CameraPose.h"

namespace Doduva {

class LevelCameraOverride : public Component {
 public:
  static constexpr float MaxPitchDeg = 75, MaxYawDeg = 180, MinFovDeg = 10, MaxFovDeg = 150;

  Vec3 cameraPosition = LevelFraming::CameraPos;  // in the world
  float pitchDeg = 0;                             // down
  float yawDeg = 0;                               // to the right
  float fovDeg = LevelFraming::BaseFovDeg;        // vertical; where the view is fitted to the targets, the least
  FIELDS(cameraPosition, pitchDeg, yawDeg, fovDeg)

  CameraPose Pose() const { return ClampPose({cameraPosition, pitchDeg, yawDeg, fovDeg}); }

  static LevelCameraOverride* FindOn(const SceneObject* levelRoot);  // on inactive objects, too
  static CameraPose ResolvePose(const LevelCameraOverride* override, const CameraPose& fallback);
  static CameraPose ClampPose(const CameraPose& pose);  // what isn't a number takes its default
  static bool IsPoseValid(const CameraPose& pose);      // all its numbers are finite

  struct Rig {
    Vec3 forward{}, right{};  // unit
  };
  static Rig ResolveRig(const CameraPose& pose);  // right is level, also when it looks straight up or down

  // What a pose shows of a level, for authoring tools. On the screen −1 is the lower edge and 1 the upper one.
  static float DepthAlong(const CameraPose& pose, Vec3 point);
  static float ApparentHeight01(float depth, float fovDeg, float objectHeight);  // share of the screen's height
  static float TanHalfFov(float fovDeg);
  static float ScreenY01(const CameraPose& pose, Vec3 point);
};

}  // namespace Doduva
