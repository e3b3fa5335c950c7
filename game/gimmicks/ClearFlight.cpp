/*
 * Launches its owner at the goal with one set velocity when the level it belongs to is completed.
 */
#include "game/gimmicks/ClearFlight.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClearFlight);

void ClearFlight::OnEnable() { Level::StateChanged->Add(this, &ClearFlight::HandleLevelState); }
void ClearFlight::OnDisable() { Level::StateChanged->Remove(this); }

void ClearFlight::HandleLevelState(Level& level, Level::State state) {
  auto* body = Owner().Get<Rigidbody>();
  if (state != Level::State::Completed || Owner().InParents<Level>() != &level || !goal || !body || flightSeconds <= 0)
    return;
  // Solves goal = start + v * t + g * t * t / 2 for v. For 4 m in 0.8 s that is 5 m/s, plus 0.4 s
  // of gravity turned round.
  body->SetVelocity((goal->Position() - Owner().Position()) / flightSeconds -
                    Physics::Gravity() * (0.5f * flightSeconds));
  if (startSe) SeManager::Instance().PlayOncePerFrame(startSe);
}

}  // namespace Doduva
