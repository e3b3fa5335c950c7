#include "game/gimmicks/ClearSurprise.h"

#include "engine/core/SceneObject.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClearSurprise);

void ClearSurprise::OnEnable() {
  Level::Won->Add(this, [this](Level& level) {
    if (Owner().InParents<Level>() != &level) return;
    After(delaySeconds, [this] {
      for (const auto& object : appear)
        if (object) object->SetActive(true);
      const auto distance = [&](const auto& object) { return Distance(object->Position(), place->Position()); };
      if (place && !appearNearest.empty())
        (*std::min_element(appearNearest.begin(), appearNearest.end(), [&](const auto& a, const auto& b) {
          return distance(a) < distance(b);
        }))->SetActive(true);
      for (const auto& object : vanish)
        if (object) object->SetActive(false);
      for (const auto& animator : start)
        if (animator) animator->SetEnabled(true);
      for (const auto& one : ignite)
        if (one && one->CanIgnite()) one->TryIgniteExternally(nullptr);
      if (se) SeManager::Instance().Play(se);
    });
  });
}

void ClearSurprise::OnDisable() { Level::Won->Remove(this); }

}  // namespace Doduva
