/*
 * Reuses rows that no surface holds any longer, and grows when there are none.
 */
#include "game/rope/coil/RowPool.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

std::shared_ptr<std::vector<float>> RowPool::Take(std::size_t size) {
  // A count of 1 is the pool's own reference, so rows in use are passed over.
  auto row = std::find_if(rows_.begin(), rows_.end(), [](const auto& row) { return row.use_count() == 1; });
  if (row == rows_.end()) row = rows_.insert(row, std::make_shared<std::vector<float>>());
  (*row)->resize(size);
  return *row;
}

}  // namespace Doduva::Bola::Sim
