// Somebody whom a bola of wind has bound alone is the middle of a tornado: they spin up, hover, and all that is near
// whirls round them until it flies off.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/wind/ITornadoFxSource.h"
#include "game/elements/wind/WindTornadoField.h"

namespace Doduva::Bola {

class WindTornadoLook;

class RagdollWindTornadoSequence : public Component, public ITornadoFxSource {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 100;  // its forces go over those of the bound body
  enum class Phase : int { Armed = 0, SpinUp = 1, Tornado = 2, Done = 3 };

  // Now, or as soon as the person is bound. Once in a life; false when it won't.
  bool Begin(std::shared_ptr<BolaElementDefinition> definition);
  const char* PhaseName() const;
  const WindTornadoField& Field() const { return field_; }
  float CurrentLiftHeight() const;  // m above the floor
  float SpinDegPerSec() const override;
  std::optional<Vec3> TryGetCenter() const override;

  void OnPhysicsStep() override;
  void OnDestroy() override;

 private:
  void StartTornado();
  void Turn(float ramp01);
  void Finish(Vec3 center);
  void SpawnLoopFx();
  void StopLoopFx();
  Rigidbody* Hips() const;

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  std::shared_ptr<BolaElementDefinition> element_;
  WindTornadoField field_;
  Phase phase_ = Phase::Armed;
  float elapsed_ = 0, tornadoElapsed_ = 0;  // s since the start, and at full speed
  Ref<SceneObject> loopFx_;
  Ref<WindTornadoLook> loopFxLook_;
};

}  // namespace Doduva::Bola
