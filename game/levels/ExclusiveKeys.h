// Two feature keys of which a level wants one at most: variants A and B of the same thing.
#pragma once

#include <string_view>

#include "game/Names.h"

namespace Doduva {

class Level;
class LevelTable;

class ExclusiveKeys {
 public:
  // 0: neither, 1: A, also when both are on, with a warning under this name; 2: B.
  static int Resolve(std::string_view name, std::string_view keyA, std::string_view keyB, const Level* level,
                     const LevelTable* table);
};

}  // namespace Doduva
