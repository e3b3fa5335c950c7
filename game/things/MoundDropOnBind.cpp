/*
 * Once the trigger is bound, lets the mound's parts fall as rigid bodies and throws the hoard out
 * in arcs. The event goes through HandleBound, which waits out the delay, to Drop, which can also
 * be called directly.
 */
#include "game/things/MoundDropOnBind.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/sound/SeManager.h"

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
  if (delaySeconds > 0)
    After(delaySeconds, [this] { Drop(); });
  else
    Drop();
}

void MoundDropOnBind::Drop() {
  // Tested here as well as in HandleBound: a second bind or a direct call may come during the
  // delay, and then two calls arrive.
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
  ThrowHoard();
}

void MoundDropOnBind::ThrowHoard() const {
  if (!hoard) return;
  hoard->SetActive(true);
  SeManager::Instance().PlayVaried(hoardSe, 1, 0.92f, 1.1f);
  for (SceneObject* piece : hoard->Children()) {
    const Vec3 goal = (hoardTarget ? hoardTarget.get() : hoard.get())->Position() + Up * Random::Range(0.8f, 2.0f);
    const float seconds = Random::Range(0.9f, 1.35f);
    // Solves goal = start + v * t + g * t² / 2 for v. To be 1 m higher after 1 s under 10 m/s²
    // takes 1 + 5 = 6 m/s upward; the spread then makes the pieces miss a little.
    const Vec3 velocity = (goal - piece->Position()) / seconds - Physics::Gravity() * (0.5f * seconds);
    GimmickVehicleKit::MakeDynamic(&piece->GetOrAdd<Rigidbody>(), velocity + Random::InUnitSphere() * hoardSpread);
  }
}

}  // namespace Doduva::Bola
