// From where and how a level is seen. The camera's rig stands there.
#pragma once

#include <string>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/view/camera/LevelFraming.h"

namespace Doduva {

struct CameraPose {
  Vec3 position = LevelFraming::CameraPos;
  float pitchDeg = 0;                       // down
  float yawDeg = 0;                         // to the right
  float fovDeg = LevelFraming::BaseFovDeg;  // vertical

  static CameraPose Default() { return {}; }
  Quat Rotation() const { return Euler(pitchDeg, yawDeg, 0); }
  std::string ToString() const;

  static CameraPose FromLook(Vec3 position, Vec3 forward, float fovDeg);
};

}  // namespace Doduva
