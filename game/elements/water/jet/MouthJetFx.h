// What is seen and heard of a jet. Only a few are seen at once, and those of one throw sound like one.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct MouthJetProfile;

class MouthJetFx {
 public:
  static constexpr int MaxConcurrentFx = 6;

  MouthJetFx() = default;
  ~MouthJetFx();
  MouthJetFx(const MouthJetFx&) = delete;
  MouthJetFx& operator=(const MouthJetFx&) = delete;

  void Begin(const MouthJetProfile& jet, int shotId, Vec3 origin, Vec3 direction);
  void Follow(Vec3 origin, Vec3 direction);
  void RunDry(float lingerSeconds);  // what is in the air still falls
  void Silence(float fadeSeconds = 0);
  SceneObject* Effect() const { return effect_.get(); }

  static int ActiveCount();
  static bool ShouldPlayJetSe(int activeShotId, int currentShotId) {
    return activeShotId == 0 || (currentShotId != 0 && currentShotId != activeShotId);
  }

 private:
  void PlaySe(const MouthJetProfile& jet, int shotId);

  Ref<SceneObject> effect_;
  bool isCounted_ = false;
  int loop_ = 0;  // 0: none is heard
};

}  // namespace Doduva::Bola
