/*
 * Once the level it belongs to is won, waits for the delay and then shows, hides, animates and
 * ignites what it lists, all in one go, with a sound at the end. Empty entries in the lists are
 * skipped.
 */
#include "game/gimmicks/ClearSurprise.h"

#include "engine/core/SceneObject.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClearSurprise);

void ClearSurprise::OnEnable() {
  Level::Won->Add(this, [this](Level& level) {
    // The event is shared by all levels, so wins of others must be sorted out.
    if (Owner().InParents<Level>() != &level) return;
    After(delaySeconds, [this] { Surprise(); });
  });
}

void ClearSurprise::OnDisable() { Level::Won->Remove(this); }

void ClearSurprise::Surprise() const {
  for (const auto& object : appear)
    if (object) object->SetActive(true);
  if (SceneObject* nearest = Nearest()) nearest->SetActive(true);
  for (const auto& object : vanish)
    if (object) object->SetActive(false);
  for (const auto& animator : start)
    if (animator) animator->SetEnabled(true);
  for (const auto& one : ignite)
    if (one && one->CanIgnite()) one->TryIgniteExternally(nullptr);
  if (se) SeManager::Instance().Play(se);
}

SceneObject* ClearSurprise::Nearest() const {
  SceneObject* nearest = nullptr;
  float least = Infinity;
  for (const auto& object : appearNearest) {
    if (!object || !place) continue;
    const float distance = Distance(object->Position(), place->Position());
    // Of two equally near objects the earlier in the list stays.
    if (distance < least) nearest = object.get(), least = distance;
  }
  return nearest;
}

}  // namespace Doduva
