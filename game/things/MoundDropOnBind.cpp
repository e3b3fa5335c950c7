#include "game/things/MoundDropOnBind.h"

#include "engine/physics/Rigidbody.h"

namespace Doduva::Bola {

COMPONENT(MoundDropOnBind);

void MoundDropOnBind::OnEnable() {
  if (trigger) trigger->BindReactionEvent.Add(this, &MoundDropOnBind::HandleBound);
}

void MoundDropOnBind::OnDisable() {
  if (trigger) trigger->BindReactionEvent.Remove(this);
}

void MoundDropOnBind::HandleBound() {
  if (dropped_) return;
  if (delaySeconds > 0) After(delaySeconds, [this] { Drop(); });
  else Drop();
}

void MoundDropOnBind::Drop() {
  if (std::exchange(dropped_, true)) return;
  for (const auto& part : parts) {
    if (!part) continue;
    auto& body = part->GetOrAdd<Rigidbody>();
    body.SetMass(std::max(mass, 0.001f));
    body.SetUseGravity(true);
    body.SetKinematic(false);
    body.SetInterpolate(true);
    body.SetDetection(CollisionDetection::Discrete);
    if (lifetime > 0) Destroy(part.get(), lifetime);
  }
}

}  // namespace Doduva::Bola
