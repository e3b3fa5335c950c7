/*
 * Shows and sounds one jet, while a count and a record of the heard throw are shared by all jets.
 * Begin takes a place in both if it can, RunDry gives back the one and Silence the other, and the
 * destructor does both.
 */
#include "game/elements/water/jet/MouthJetFx.h"

#include "engine/core/PerRun.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/water/jet/MouthJetProfile.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

namespace {
struct HeardThrow {
  int shotId = 0;  // 0: none
  const MouthJetFx* owner = nullptr;
};
PerRun<HeardThrow> heard;
PerRun<int> activeCount;
}  // namespace

int MouthJetFx::ActiveCount() { return *activeCount; }

MouthJetFx::~MouthJetFx() {
  RunDry(0);
  Silence();
}

void MouthJetFx::Begin(const MouthJetProfile& jet, int shotId, Vec3 origin, Vec3 direction) {
  // Comes before the limit on effects, so a jet that is not seen may still be heard.
  PlaySe(jet, shotId);
  if (effect_ || *activeCount >= MaxConcurrentFx) return;
  effect_ = LevelFx::Spawn(jet.fxPrefab.get(), origin, LookRotation(direction));
  if (!effect_) return;
  BolaElementFx::Fit(*effect_, jet.fxScale);
  isCounted_ = true;
  ++*activeCount;
}

void MouthJetFx::Follow(Vec3 origin, Vec3 direction) {
  if (effect_) effect_->SetPose(origin, LookRotation(direction));
}

void MouthJetFx::RunDry(float lingerSeconds) {
  // RunDry may be called again and again for one jet, but its place is given back once.
  if (std::exchange(isCounted_, false)) *activeCount = std::max(*activeCount - 1, 0);
  LevelFx::LetDieDown(std::exchange(effect_, nullptr).get(), lingerSeconds);
}

// ---- Heard ---------------------------------------------------------------------------------------

void MouthJetFx::PlaySe(const MouthJetProfile& jet, int shotId) {
  if (!jet.se || loop_ != 0 || !ShouldPlayJetSe(heard->shotId, shotId)) return;
  loop_ = SeManager::Instance().PlayLoop(jet.se, Clamp01(jet.seVolume));
  // Claimed only if a loop really started, so that another jet of the throw can try otherwise.
  if (loop_ != 0) *heard = {shotId, this};
}

void MouthJetFx::Silence(float fadeSeconds) {
  if (const int loop = std::exchange(loop_, 0); loop != 0) SeManager::Instance().StopLoopFade(loop, fadeSeconds);
  // A later throw may have taken the record over; its entry must survive when an earlier jet falls
  // silent.
  if (heard->owner == this) *heard = {};
}

}  // namespace Doduva::Bola
