// Lists that are counted round from both ends: −1 is the last one, and after the last comes the first.
#pragma once

#include <vector>

#include "game/Names.h"

namespace Doduva {

inline int RoundIndex(int index, int count) { return (index % count + count) % count; }  // of at least one

template <class T>
const T* RoundAt(const std::vector<T>& list, int index) {  // null when it is empty
  return list.empty() ? nullptr : &list[static_cast<std::size_t>(RoundIndex(index, static_cast<int>(list.size())))];
}

}  // namespace Doduva
