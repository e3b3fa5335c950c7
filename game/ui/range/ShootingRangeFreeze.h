// The level behind the try-out range: it waits as it stands, and nothing thrown in the range counts for it.
#pragma once

#include <memory>

#include "game/Names.h"
#include "game/elements/BolaElementGrant.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva {

class CameraControl;
class Level;

class ShootingRangeFreeze {
 public:
  void Freeze(Level* hostLevel, const CameraControl* camera);  // without a level it keeps the counts alone
  void Thaw(CameraControl* camera);  // as if no time had passed, but for the camera, which starts the level anew

 private:
  Ref<Level> hostLevel_;
  float fieldOfViewGoal_ = 0;  // degrees
  VisualStyleManager::Scenery scenery_;
  Bola::BolaElementGrant::Snapshot grant_;
  int bolaThrowCount_ = 0, nextRareTintThrow_ = 0;
};

}  // namespace Doduva
