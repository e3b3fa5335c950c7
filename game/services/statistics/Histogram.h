// How often each value was seen.
#pragma once

#include <vector>

#include "game/services/statistics/Statistics.h"

namespace Pelko::Statistics {

struct HistogramEntry {
  double binCenter = 0;
  int count = 0;
};

class Histogram {
 public:
  void Add(double binCenter, int count);  // a count below 1 adds nothing
  const std::vector<HistogramEntry>& Entries() const { return entries_; }

  Domain CalcMinMax() const;
  double CalcAverage() const { return CalcAverageAndVariance().average; }
  Moments CalcAverageAndVariance() const;
  Moments CalcLogAverageAndVariance() const;  // of the values' logarithms; throws unless all are above 0

 private:
  Moments MomentsOf(double (*measure)(double binCenter)) const;
  std::vector<HistogramEntry> entries_;
};

}  // namespace Pelko::Statistics
