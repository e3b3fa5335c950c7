/*
 * Keeps what a stay in the range would change and puts it back afterwards: element grants, two
 * throw counters, scenery, looping sounds and the camera's field of view. Freeze has to run before
 * Thaw on the same object, because Thaw writes back whatever the members hold.
 */
#include "game/ui/range/ShootingRangeFreeze.h"

#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva {

void ShootingRangeFreeze::Freeze(Level* hostLevel, const CameraControl* camera) {
  hostLevel_ = hostLevel;
  fieldOfViewGoal_ = camera ? camera->CurrentFieldOfViewGoal() : 0;
  grant_ = Bola::BolaElementGrant::CaptureState();
  if (const PlayData* progress = Main::PlayData()) {
    bolaThrowCount_ = progress->bolaThrowCount;
    nextRareTintThrow_ = progress->nextRareTintThrow;
  }
  if (const auto* styles = VisualStyleManager::Instance()) scenery_ = styles->KeepScenery();
  SeManager::Instance().PauseLoops();
  LevelFx::SetLevelRoot(nullptr);
  if (hostLevel) SetAside(hostLevel->Owner());
}

void ShootingRangeFreeze::Thaw(CameraControl* camera) {
  Bola::BolaElementGrant::RestoreState(grant_);
  if (PlayData* progress = Main::PlayData()) {
    progress->bolaThrowCount = bolaThrowCount_;
    progress->nextRareTintThrow = nextRareTintThrow_;
  }
  if (auto* styles = VisualStyleManager::Instance()) styles->ReturnScenery(scenery_);
  SeManager::Instance().ResumeLoops();
  // Without a level the counts, scenery and loops have been returned by now, and the effects root
  // and camera are left alone.
  if (!hostLevel_) return;
  LevelFx::SetLevelRoot(&hostLevel_->Owner());
  TakeUp(hostLevel_->Owner());
  if (!camera) return;
  camera->StartLevel(*hostLevel_);
  // This follows StartLevel, which begins the camera's view anew and could otherwise replace the
  // kept goal.
  camera->RestoreFieldOfView(fieldOfViewGoal_);
}

}  // namespace Doduva
