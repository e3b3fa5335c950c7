// How large a patch on the ground is at each moment of its life, as shares of its full size.
#pragma once

#include <algorithm>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ElementFieldGrowthMath {
 public:
  static float Progress(float elapsed, float duration) { return duration <= 0 ? 1 : Clamp01(elapsed / duration); }

  // While it follows a bola it keeps something for later.
  static float WhileTracking(float start, float trackElapsed, float growSeconds) {
    constexpr float most = 0.85f;
    start = Clamp01(start);
    return Lerp(start, std::max(start, most), Progress(trackElapsed, growSeconds));
  }
  // The rest takes half the time.
  static float Fraction(float start, float trackElapsed, float growSeconds, bool tracking, float releaseFraction,
                        float sinceRelease) {
    if (tracking) return WhileTracking(start, trackElapsed, growSeconds);
    return Lerp(Clamp01(releaseFraction), 1, Progress(sinceRelease, growSeconds * 0.5f));
  }
};

class ElementFieldFadeMath {
 public:
  // How much of it is left as its time runs out.
  static float Vanish01(bool tracking, float remaining, float shrinkSeconds) {
    if (tracking) return 1;
    if (shrinkSeconds <= 0) return remaining > 0 ? 1 : 0;
    return Clamp01(remaining / shrinkSeconds);
  }
  static float Shrink01(float visible01) { return std::max(visible01, 0.02f); }  // a scale of 0 has no inverse
};

}  // namespace Doduva::Bola
