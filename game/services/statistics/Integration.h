// Integrals by Simpson's rule: intervals are halved until both halves agree with the whole.
#pragma once

#include <string>
#include <vector>

#include "game/services/statistics/IFunction.h"

namespace Pelko::Statistics {

// How closely the statistics look at a function.
struct Precision {
  int domainEstimateIteration = 64;  // most steps to either side when its range is searched
  double epsilon = 1e-6;             // negligible value, first step of that search, and tolerance of integrals
  int minIntegrationIteration = 4;   // every interval is halved that often,
  int maxIntegrationIteration = 24;  // and none more often
};

struct CdfEntry {
  double x = 0, cdf = 0;  // the integral up to x
};

class Integration {
 public:
  // The running integral goes to cdfOut, from left to right.
  static double IntegrateAdaptive(const IFunction& func, double xMin, double xMax, const Precision& precision,
                                  std::vector<CdfEntry>* cdfOut = nullptr);
  // Over the range in which it isn't negligible.
  static double IntegrateAdaptive(const IFunction& func, const Precision& precision,
                                  std::vector<CdfEntry>* cdfOut = nullptr);
  static double IntegrateSimpson(double x0, double x2, double y0, double y1, double y2) {
    return (x2 - x0) * (y0 + 4 * y1 + y2) / 6;
  }
};

}  // namespace Pelko::Statistics
