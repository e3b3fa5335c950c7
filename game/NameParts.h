// Names that are known by a part of them.
#pragma once

#include <algorithm>
#include <cctype>
#include <string_view>

#include "game/Names.h"

namespace Doduva {

// In any case. Nothing contains an empty part.
inline bool NameContains(std::string_view name, std::string_view part) {
  const auto isSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  return !part.empty() && std::search(name.begin(), name.end(), part.begin(), part.end(), isSame) != name.end();
}

}  // namespace Doduva
