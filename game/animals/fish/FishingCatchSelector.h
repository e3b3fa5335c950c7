// Tosses a coin at each fishing spot: a shark, or one of its small fish. Where only one kind is, that bites. All of
// them lie there inactive until then.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/fish/HookedFish.h"

namespace Doduva {

class FishingCatchSelector : public Component {
 public:
  struct Spot {
    std::vector<Ref<HookedFish>> smallVariants;  // in the same order at every spot
    Ref<HookedFish> heavyCatch;
    FIELDS(smallVariants, heavyCatch)
  };
  std::vector<Spot> spots;  // in the order of the anglers
  FIELDS(spots)

  void Apply(const std::vector<bool>& heavyFlags, const std::vector<int>& variantPicks);  // by itself at creation
  const std::vector<bool>& LastAssignment() const { return lastAssignment_; }             // true: a shark
  const std::vector<int>& LastVariantPicks() const { return lastVariantPicks_; }

  void OnCreate() override;

 private:
  bool Fits(std::size_t count, const char* what) const;

  std::vector<bool> lastAssignment_;
  std::vector<int> lastVariantPicks_;
};

}  // namespace Doduva
