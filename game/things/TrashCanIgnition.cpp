/*
 * Bursts a dustbin and sets a flame at its mouth when fire gets to it. Fire arrives by a call to
 * TryIgniteExternally or by the scan in OnFrame, and both pass CanIgnite, so a can that reports
 * HasBurst is not lit again. The flame ends by its timer or when the component is disabled,
 * whichever comes first.
 */
#include "game/things/TrashCanIgnition.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(TrashCanIgnition);

Vec3 TrashCanIgnition::IgnitePoint() const { return can ? can->Owner().Position() + Up * 0.4f : Owner().Position(); }

bool TrashCanIgnition::TryIgniteExternally(const Element& element) {
  if (!CanIgnite()) return false;
  const Element& source = element ? element : fallbackElement;
  // With neither an element nor a fallback the can still bursts, only without a flame.
  can->Burst("ignite:" + (source ? Engine::ToText(source->kind) : "unknown"));
  if (source && flameSeconds > 0) Flame(*source);
  return true;
}

void TrashCanIgnition::Flame(const Bola::BolaElementDefinition& element) {
  flame_ = LevelFx::SpawnOnGround(element.burn.burnFxPrefab.get(), IgnitePoint());
  if (!flame_) return;
  Bola::BolaElementFx::Fit(*flame_, std::max(element.burn.burnFxScale * flameScale, 0.01f));
  After(flameSeconds, [this] { StopFlame(); });
}

void TrashCanIgnition::StopFlame() {
  // The exchange empties flame_ first, so when both the timer and OnDisable get here, the second
  // call does nothing.
  if (flame_) LevelFx::LetDieDown(std::exchange(flame_, nullptr).get(), 2);
}

void TrashCanIgnition::OnFrame() {
  if (AdPauseGate::Active() || burningPropRadius <= 0 || Time::RealNow() < nextScan_ || !CanIgnite()) return;
  // Even an interval of 0 leaves 0.05 s between scans, at most 20 a second.
  nextScan_ = Time::RealNow() + std::max(scanInterval, 0.05f);
  if (Bola::GrassBurnable::AnyBurningWithin(IgnitePoint(), burningPropRadius)) TryIgniteExternally(fallbackElement);
}

}  // namespace Doduva
