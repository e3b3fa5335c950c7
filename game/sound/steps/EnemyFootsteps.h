// Makes the steps of a walking person heard, as the floor sounds: in levels with the key EnemyFootstepSe.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/sound/steps/FootContact.h"
#include "game/sound/steps/FootSurface.h"

namespace Engine {
class Collider;
}
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
class RagdollWalker;
}  // namespace Doduva::ActiveRagdoll
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class EnemyFootstepSettings;
class Level;

class EnemyFootsteps : public Component {
 public:
  static int EnsureFor(Level& level);  // how many people got them

  // For tuning.
  static int TotalPlayed();
  static int TotalThrottled();  // that came too soon after others
  static void ResetStats();
  int StepCount() const { return stepCount_; }
  FootSurface LastSurface() const { return lastSurface_; }

  static bool ShouldStep(float locomotionSpeed, float minSpeed, bool isBound, bool hasFallen);
  // Never the last one again, if there are others; −1 without any.
  static int PickClipIndex(int count, int last, float random01);

  EnemyFootsteps();
  ~EnemyFootsteps() override;
  void OnCreate() override;
  void OnLateFrame() override;

 private:
  bool IsWalking(float scale) const;
  void Tread(FootContact& foot, const SceneObject* bone, float base, float scale);
  FootSurface SurfaceBelow(Vec3 foot);
  void Play(FootSurface surface) const;

  std::shared_ptr<EnemyFootstepSettings> settings_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  Ref<Bola::RagdollBindable> bindable_;
  FootContact left_, right_;
  std::unordered_map<Ref<Collider>, FootSurface> surfaces_;  // of floors that it has trodden on
  int stepCount_ = 0;
  FootSurface lastSurface_ = FootSurface::Asphalt;
};

}  // namespace Doduva
