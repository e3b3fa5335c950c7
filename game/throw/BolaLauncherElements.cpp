// What the next bola carries, and its colours.
#include "engine/base/Random.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaElementGrant.h"
#include "game/elements/BolaElementGrantPolicy.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/flow/telemetry/TnEvents.h"
#include "game/levels/Level.h"
#include "game/levels/TableGates.h"
#include "game/rope/RareRopeMath.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {
using Element = std::shared_ptr<BolaElementDefinition>;

// Empty on two levels: without a value nothing is forced, while a held null forces a shot with no
// element. ResolveShotElement then returns that null and TryApplyElement leaves the bola plain.
PerRun<std::optional<Element>> forcedElement;

// Counted from 1; the level's own choice goes before the tuning's. Null for 0 and for what isn't there.
template <class T>
std::shared_ptr<T> Chosen(const std::vector<std::shared_ptr<T>>& list, int levelIndex, int configIndex) {
  // A level's 0 counts as a choice and gives null; a negative index hands over to the tuning. With
  // three entries, a level's 2 gives list[1], its 0 gives null even if the tuning says 1, and its
  // -1 with a tuning of 1 gives list[0].
  const int index = levelIndex >= 0 ? levelIndex : configIndex;
  return index >= 1 && index <= static_cast<int>(list.size()) ? list[static_cast<std::size_t>(index - 1)] : nullptr;
}
}  // namespace

void BolaLauncher::SetForcedShotElement(Element element) { *forcedElement = std::move(element); }
void BolaLauncher::ClearForcedShotElement() { forcedElement->reset(); }
bool BolaLauncher::ForcedShotElementActive() { return forcedElement->has_value(); }

bool BolaLauncher::ResolveBolaAmmoEnabled(bool configValue) { return configValue || TableGates::Current->bolaAmmo; }
bool BolaLauncher::ResolveBolaEquipModeEnabled(bool configValue) { return configValue || TableGates::Current->equip; }
bool BolaLauncher::ResolveBolaWeightAnchorFix(bool configValue) {
  return configValue || TableGates::Current->weightAnchorFix;
}

bool BolaLauncher::IsRangeSessionRunning() {
  const GameManager* manager = Main::GameManager();
  return manager && manager->IsRangeSessionRunning();
}

// No level counts as one that uses ammo, but no config means no ammo. ResolveShotElement relies on
// the latter, as it dereferences config once this has returned true.
bool BolaLauncher::UsesAmmo() const {
  const Level* level = OwnerLevel();
  return (!level || level->consumesBolaAmmo) && config &&
         (ResolveBolaAmmoEnabled(config->bolaAmmoEnabled) || ResolveBolaEquipModeEnabled(config->bolaEquipModeEnabled));
}

Element BolaLauncher::CurrentElement() const { return ResolveShotElement().definition; }

// The forced element goes first, then the armed ammo, then the lent one. The last two are merely
// peeked at; TryApplyElement does the consuming, and the flag tells it whether to.
BolaLauncher::ShotElement BolaLauncher::ResolveShotElement() const {
  if (*forcedElement) return {**forcedElement};
  const PlayData* progress = Main::PlayData();
  if (progress && UsesAmmo())
    if (Element armed = BolaAmmoRuntime::PeekArmedElement(*config, *progress)) return {std::move(armed), true};

  return {LentElement()};
}

Element BolaLauncher::LentElement() const {
  return BolaElementGrant::PeekNextShot(ResolveGrantPolicy(), ResolveBolaElement());
}

Element BolaLauncher::ResolveBolaElement() const {
  const Level* level = OwnerLevel();
  return config ? Chosen(config->bolaElements, level ? level->bolaElementIndex : -1, config->bolaElementIndex)
                : nullptr;
}

std::shared_ptr<BolaElementGrantPolicy> BolaLauncher::ResolveGrantPolicy() const {
  const Level* level = OwnerLevel();
  return config
             ? Chosen(config->bolaGrantPolicies, level ? level->bolaGrantPolicyIndex : -1, config->bolaGrantPolicyIndex)
             : nullptr;
}

void BolaLauncher::TryApplyElement(BolaView& bola) const {
  const auto [element, fromAmmo] = ResolveShotElement();
  PlayData* progress = Main::PlayData();
  if (!element) return;
  // The flag is set just where ResolveShotElement found play data, so progress isn't null here. If
  // the ammo can't be taken, the bola stays plain; it doesn't fall back to the lent element.
  if (fromAmmo && !BolaAmmoRuntime::TryConsume(*progress)) return;
  bola.SetElement(element);

  // On the range the element still shows on the bola, but the throw isn't reported.
  if (IsRangeSessionRunning()) return;
  TnEvents::SendBolaShot(element->kind, progress ? progress->levelIndex : -1, fromAmmo);
  PlayTelemetry::NotifyElementThrow(element->kind);
}

void BolaLauncher::TryApplyRareRopeTint(BolaView& bola) const {
  static PerRun<std::optional<RandomStream>> random;
  PlayData* progress = Main::PlayData();
  if (!config->rareRopeTintEnabled || !progress) return;
  if (!*random) random->emplace(Random::ClockSeed());

  // Count and next rare throw are stored before isRare is looked at, so that ordinary throws move
  // the count on, too. Stored after that test, the count would stand still between rare throws.
  const auto counted = Sim::RareRopeMath::Advance(progress->bolaThrowCount, progress->nextRareTintThrow,
                                                  config->rareRopeIntervalMin, config->rareRopeIntervalMax, **random);
  progress->bolaThrowCount = counted.count;
  progress->nextRareTintThrow = counted.next;
  if (!counted.isRare) return;
  if (const auto tint = Sim::RareRopeMath::TryPickTint(config->rareRopeTints, **random)) bola.SetRopeTint(*tint);
}

}  // namespace Doduva::Bola
