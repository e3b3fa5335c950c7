// Sets of element kinds as bits, kind k at bit k, from 1 to 30.
#pragma once

#include <vector>

namespace Doduva {

class KindMask {
 public:
  static int Of(const std::vector<int>& kinds);  // others are left out
  static std::vector<int> Missing(const std::vector<int>& kinds, int mask);  // what the list lacks, ascending
  static void Merge(std::vector<int>& kinds, int mask);
};

}  // namespace Doduva
