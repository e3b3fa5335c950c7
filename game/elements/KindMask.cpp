/*
 * Packs lists of kinds into one int and back. Merge appends what Missing finds, so a list keeps
 * its order and a second merge with the same mask adds nothing.
 */
#include "game/elements/KindMask.h"

#include <algorithm>

namespace Doduva {

namespace {
// Up to 30, so that 1 << kind never reaches the sign bit.
constexpr int Lowest = 1, Highest = 30;
}

int KindMask::Of(const std::vector<int>& kinds) {
  int mask = 0;
  for (const int kind : kinds)
    if (kind >= Lowest && kind <= Highest) mask |= 1 << kind;
  return mask;
}

std::vector<int> KindMask::Missing(const std::vector<int>& kinds, int mask) {
  std::vector<int> missing;
  for (int kind = Lowest; kind <= Highest; ++kind)
    if (mask >> kind & 1 && std::find(kinds.begin(), kinds.end(), kind) == kinds.end()) missing.push_back(kind);
  return missing;
}

void KindMask::Merge(std::vector<int>& kinds, int mask) {
  const std::vector<int> missing = Missing(kinds, mask);
  kinds.insert(kinds.end(), missing.begin(), missing.end());
}

}  // namespace Doduva
