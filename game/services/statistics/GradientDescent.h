// Finds where a function of two variables is lowest: a search on a grid, then steps downhill with momentum.
#pragma once

#include "game/services/statistics/IFunction.h"

namespace Pelko::Statistics {

class GradientDescent {
 public:
  struct Point {
    double x0 = 0, x1 = 0;
  };
  struct Settings {
    int maxOuterIteration = 100;                            // steps downhill
    int maxInnerIteration = 20;                             // tries for the length of each, halved every time
    double epsilon = 1e-6;                                  // between the points that tell the slope
    double speed = 1;                                       // first length tried
    double broadSearchStep0 = 0.1, broadSearchStep1 = 0.1;  // of the grid
    int broadSearchIterations = 128;                        // most cells that are tried
    double broadSearchCutThresholdMultiplier =
        2;  // the grid is followed while values lie below that many times the best
  };

  static Point Optimize(const IFunction2& func, Point initial, const Settings& settings);
  static Point SearchBroadPhase(const IFunction2& func, Point initial, const Settings& settings);
};

}  // namespace Pelko::Statistics
