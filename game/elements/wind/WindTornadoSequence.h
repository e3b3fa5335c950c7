// A tornado in whose middle people hang whom a bola of wind has bound: it gathers speed, turns, and throws all of them
// off. When the level is over they drop, for the player to see whom he has bound; and when another rope ties any of
// them up with others, which it couldn't while they fly about.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/wind/ITornadoFxSource.h"
#include "game/elements/wind/WindTornadoField.h"

namespace Doduva {
class Level;
}
namespace Doduva::Bola {

class WindTornadoLook;

class WindTornadoSequence : public Component, public ITornadoFxSource {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 100;  // its forces go over those of the bound bodies
  enum class Phase : int { Waiting = 0, SpinUp = 1, Tornado = 2, Done = 3 };

  const char* PhaseName() const;
  const WindTornadoField& Field() const { return field_; }
  float CurrentLiftHeight() const;  // m above the floor

  void OnPhysicsStep() override;
  void OnDestroy() override;

 protected:
  explicit WindTornadoSequence(const char* waitingName) : waitingName_(waitingName) {}
  Phase CurrentPhase() const { return phase_; }
  void StartTornado(RagdollBindable* person, BindCluster* bundle);  // whichever is in its middle
  void End();                                                       // without throwing anybody
  void SpawnLoopFx();                                               // once
  void StopLoopFx();
  bool HasLoopFx() const { return static_cast<bool>(loopFx_); }
  const WindTornadoLook* Look() const { return loopFxLook_.get(); }
  float LiftAcceleration(float y, float verticalVelocity) const;  // m/s²

  virtual void Turn(float ramp01) = 0;  // those in the middle, each physics step
  virtual void ThrowOff() = 0;          // them, at the end
  virtual void LetGo() = 0;             // of them, however it ends
  virtual bool IsTiedAnew() const = 0;  // a rope winds round one of them and others

  std::shared_ptr<BolaElementDefinition> element_;

 private:
  void Finish(Vec3 center);

  const char* waitingName_;
  Ref<Level> level_;
  WindTornadoField field_;
  Phase phase_ = Phase::Waiting;
  float elapsed_ = 0, tornadoElapsed_ = 0;  // s since the start, and at full speed
  Ref<SceneObject> loopFx_;
  Ref<WindTornadoLook> loopFxLook_;
};

}  // namespace Doduva::Bola
