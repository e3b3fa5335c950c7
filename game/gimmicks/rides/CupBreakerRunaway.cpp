/*
 * If its key is on, swaps the generator for the breaker at creation and has the breaker's trip
 * call BeginRunaway, which ignores repeats.
 */
#include "game/gimmicks/rides/CupBreakerRunaway.h"

namespace Doduva {

COMPONENT(CupBreakerRunaway);

void CupBreakerRunaway::OnCreate() {
  if (!ResolveOn(this)) return;
  if (generator) generator->SetActive(false);
  if (breakerRoot) breakerRoot->SetActive(true);
  if (!breaker) return;
  breaker->EnableAnyHitTrip();
  breaker->Tripped.Add(this, [this] {
    if (ride) ride->BeginRunaway();
  });
}

}  // namespace Doduva
