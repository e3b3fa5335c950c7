/*
 * Does its work once, at creation: completes the slot table, draws slots that go together and
 * hands them to the bodies in shuffled order. The draw and the shuffle take from one stream in a
 * fixed order, so the same seed, table and bodies give the same scene. Bodies left without a slot
 * are destroyed; without a table all stay as they are.
 */
#include "game/gimmicks/hiding/CamoCityDirector.h"

#include "engine/core/Log.h"
#include "game/gimmicks/hiding/CamoSlotMath.h"
#include "game/gimmicks/hiding/CamoSlotSelector.h"

namespace Doduva {

COMPONENT(CamoSlotTable);
COMPONENT(CamoCityDirector);

void CamoCityDirector::OnCreate() {
  if (!table) return Log::Error("[CamoCityDirector] CamoSlotTable が未配線。抽選できないので器をそのまま残す", this);
  // Has to come before FillIn, which shifts a 32-bit mask by the slot's index.
  if (table->slots.size() > CamoSlotTable::MaxSlots) table->slots.resize(CamoSlotTable::MaxSlots);
  CamoSlotMath::FillIn(table->slots);

  usedSeed_ = fixedSeed != 0 ? fixedSeed : Random::Int();
  RandomStream random(static_cast<std::uint32_t>(usedSeed_));
  std::vector<int> order;
  for (int i = 0; i < static_cast<int>(bodies.size()); ++i)
    if (bodies[static_cast<std::size_t>(i)]) order.push_back(i);
  const std::vector<int> chosen = Choose(static_cast<int>(order.size()), random);
  CamoSlotSelector::Shuffle(order, random);

  std::string places;
  for (std::size_t i = 0; i < order.size(); ++i) {
    SceneObject& body = *bodies[static_cast<std::size_t>(order[i])];
    if (i >= chosen.size()) {
      Destroy(&body);
      continue;
    }
    const CamoSlot& slot = table->slots[static_cast<std::size_t>(chosen[i])];
    ApplySlot(body, slot);
    body.SetActive(true);
    places += (places.empty() ? "" : ", ") + slot.label;
  }
  if (logSelection)
    Log::Info(fmt::format("[CamoCityDirector] seed={} 体数={} スロット=[{}]", usedSeed_, chosen.size(), places), this);
}

// Fewer, where so many would hide each other.
std::vector<int> CamoCityDirector::Choose(int bodies, RandomStream& random) const {
  // The inner max keeps the clamp's bounds in order when there are no bodies. A draw of 5 with 3
  // bodies becomes 3.
  const int wanted = std::clamp(random.Between(table->minEnemies, table->maxEnemies + 1), 1, std::max(bodies, 1));
  for (int count = wanted; count > 0; --count) {
    if (auto chosen = CamoSlotSelector::TrySelect(table->slots, count, random)) return *chosen;
    Log::Warning(fmt::format("[CamoCityDirector] {}体の互換な組み合わせを引けなかった。", count), this);
  }
  Log::Warning("[CamoCityDirector] Hero スロットが無く誰も隠れられない", this);
  return {};
}

void CamoCityDirector::ApplySlot(SceneObject& body, const CamoSlot& slot) {
  body.SetLocalPose(slot.footPosition, Euler(slot.eulerAngles));
}

}  // namespace Doduva
