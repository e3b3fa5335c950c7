// Somebody whom a bola of wind has bound alone is the middle of a tornado: they spin up, hover, and all that is near
// whirls round them until it flies off.
#pragma once

#include "game/elements/wind/WindTornadoSequence.h"
#include "game/people/bound/BoundPerson.h"

namespace Doduva::Bola {

class RagdollWindTornadoSequence : public WindTornadoSequence {
 public:
  RagdollWindTornadoSequence() : WindTornadoSequence("Armed") {}

  // Now, or as soon as the person is bound. Once in a life; false when it won't.
  bool Begin(std::shared_ptr<BolaElementDefinition> definition);
  float SpinDegPerSec() const override;
  std::optional<Vec3> TryGetCenter() const override;

 private:
  void StartOnceBound();
  void Turn(float ramp01) override;
  void ThrowOff() override;
  void LetGo() override;
  bool IsTiedAnew() const override;

  BoundPerson person_;
};

}  // namespace Doduva::Bola
