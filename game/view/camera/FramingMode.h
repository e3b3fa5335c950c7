// Whether the view widens at a level's start until a target is on the screen.
#pragma once

namespace Doduva {

enum class FramingMode : int {
  Auto = 0,          // when it counts for the clear
  ForceInclude = 1,  // also a pillar or a small prop
  Exclude = 2        // not even a person: staged off the screen
};

}  // namespace Doduva
