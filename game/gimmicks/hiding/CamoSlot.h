// A place where somebody hides.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

enum class CamoSlotKind : int {
  Hero = 0,  // one of these is always taken
  Street = 1,
  WallFront = 2,
  Roof = 3,
  Cling = 4  // lies along a wall
};

struct CamoSlot {
  std::string label;  // "Roof#2"
  CamoSlotKind kind = CamoSlotKind::Street;
  Vec3 footPosition{};                  // in the level
  Vec3 eulerAngles{};                   // degrees
  std::uint32_t compatibilityMask = 0;  // a bit for each slot that may be taken besides; by screenRect unless given
  Vec4 screenRect{};                    // left, right, bottom and top on the screen, −1..1; measured unless given
  FIELDS(label, kind, footPosition, eulerAngles, compatibilityMask, screenRect)
};

}  // namespace Doduva
