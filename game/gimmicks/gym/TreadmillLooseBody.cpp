#include "game/gimmicks/gym/TreadmillLooseBody.h"

#include "engine/physics/Rigidbody.h"

namespace Doduva {

COMPONENT(TreadmillLooseBody);

void TreadmillLooseBody::OnStart() {
  if (!runner) return Wake();
  runner->Launched.Add(this, &TreadmillLooseBody::Wake);
}

void TreadmillLooseBody::Wake() {
  auto& body = Owner().GetOrAdd<Rigidbody>();
  body.SetMass(mass);
  body.SetMaxPushOutSpeed(1);  // or it jumps out of the floor
  body.SetKinematic(false);
}

}  // namespace Doduva
