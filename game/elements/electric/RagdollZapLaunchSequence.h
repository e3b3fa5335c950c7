// Whoever an electric bola binds alone is shot up, hangs in the air under shock, drops, and lies there twitching and
// smoking. The level waits until they have landed.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/BoundPerson.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Doduva::ActiveRagdoll {
enum class RagdollPartId : int;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class RagdollZapLaunchSequence : public Component, public ILevelCompleteGate {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 900;  // its tremble goes over all others
  enum class Phase : int { Armed = 0, Launched = 1, Frozen = 2, Falling = 3, Done = 4 };

  // Now, or as soon as the person is bound. Once in a life; false when it won't.
  bool Begin(std::shared_ptr<BolaElementDefinition> definition);
  bool IsGateOpen() const override { return landed_ || phase_ == Phase::Done; }
  float GateTimeoutSeconds() const override { return 8; }
  const char* PhaseName() const;

  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  bool IsTiedToOthers() const;
  void Launch();
  bool LeavesPicture(float risen) const;
  void FreezeInAir();
  void SpawnShock(SceneObject& chest);
  void ComeLoose() const;
  void BeginFall();
  void SpawnSmoke();
  void StopSmoke();
  void Fall();
  void Enter(Phase phase);
  SceneObject& Bone(ActiveRagdoll::RagdollPartId part) const;  // its own object without one

  BoundPerson person_;
  std::shared_ptr<BolaElementDefinition> element_;
  Phase phase_ = Phase::Armed;
  float phaseElapsed_ = 0;  // s
  float startHipsY_ = 0;    // m
  bool landed_ = false;
  DamageFace face_{FaceEmotionTags::DamageElectric};
  Ref<SceneObject> shockFx_, smokeFx_;
  std::vector<Quat> frozen_;  // how each part hangs there
  float trembleTime_ = 0;     // s
};

}  // namespace Doduva::Bola
