/*
 * Decides at creation which fish is active at each spot. OnCreate draws a kind and a variant per
 * spot, corrects the kind where a spot lacks one, and hands both lists to Apply, which switches
 * the fish, remembers the lists and logs them.
 */
#include "game/animals/fish/FishingCatchSelector.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"

namespace Doduva {

COMPONENT(FishingCatchSelector);

void FishingCatchSelector::OnCreate() {
  // The shortest list sets the number of variants, so that a pick exists at every spot; one spot
  // without small fish brings it to 0.
  std::size_t variants = spots.empty() ? 0 : spots.front().smallVariants.size();
  for (const Spot& spot : spots) variants = std::min(variants, spot.smallVariants.size());
  const int count = static_cast<int>(spots.size());
  RandomStream rng(Random::ClockSeed());
  std::vector<bool> heavy = FishingMath::AssignCatchKinds(count, rng);
  const std::vector<int> picks = FishingMath::AssignSmallVariants(count, static_cast<int>(variants), &rng);
  for (std::size_t i = 0; i < spots.size(); ++i)  // where only one kind is, it bites
    if (spots[i].smallVariants.empty() || !spots[i].heavyCatch) heavy[i] = spots[i].heavyCatch != nullptr;
  Apply(heavy, picks);
}

bool FishingCatchSelector::Fits(std::size_t count, const char* what) const {
  if (count == spots.size()) return true;
  Log::Error(fmt::format("[FishingCatchSelector] {}: {} {} が スポット数 {} と一致しません", Owner().Name(), what,
                         count, spots.size()),
             this);
  return false;
}

void FishingCatchSelector::Apply(const std::vector<bool>& heavyFlags, const std::vector<int>& variantPicks) {
  // Both lists are checked before anything changes, so a mismatch leaves the fish and the last
  // assignment as they were.
  if (!Fits(heavyFlags.size(), "割当数") || !Fits(variantPicks.size(), "変種割当数")) return;
  lastAssignment_ = heavyFlags;
  lastVariantPicks_ = variantPicks;
  std::string text = "[FishingCatchSelector] 割当: ";
  for (std::size_t i = 0; i < spots.size(); ++i) {
    const auto& [small, heavy] = spots[i];
    const int last = static_cast<int>(small.size()) - 1;
    // -1 marks a spot without small fish; a pick of 5 among three becomes 2.
    const int pick = last < 0 ? -1 : Clamp(variantPicks[i], 0, last);
    for (int j = 0; j <= last; ++j)
      if (const auto& fish = small[static_cast<std::size_t>(j)]) fish->Owner().SetActive(!heavyFlags[i] && j == pick);
    if (heavy) heavy->Owner().SetActive(heavyFlags[i]);
    text += (heavyFlags[i] ? "サメ" : fmt::format("魚[{}]", pick)) + (i + 1 < spots.size() ? " / " : "");
  }
  Log::Info(text, this);
}

}  // namespace Doduva
