/*
 * Sums up weighted values as a range, an average and a variance. Entries stay as they were added,
 * so a value added twice counts through both. Both kinds of moments share one two-pass sum and
 * differ only in how a value is measured.
 */
#include "game/services/statistics/Histogram.h"

#include <stdexcept>

namespace Pelko::Statistics {

void Histogram::Add(double binCenter, int count) {
  if (count > 0) entries_.push_back({binCenter, count});
}

Domain Histogram::CalcMinMax() const {
  constexpr double most = std::numeric_limits<double>::max();
  // Starts inside out, so that the first entry sets both ends; without entries minX stays above
  // maxX.
  Domain domain{most, -most};
  for (const HistogramEntry& entry : entries_)
    domain = {std::min(domain.minX, entry.binCenter), std::max(domain.maxX, entry.binCenter)};
  return domain;
}

Moments Histogram::CalcAverageAndVariance() const {
  return MomentsOf([](double binCenter) { return binCenter; });
}

Moments Histogram::CalcLogAverageAndVariance() const {
  return MomentsOf([](double binCenter) {
    if (binCenter <= 0) throw std::domain_error("binCenter must be positive.");
    return std::log(binCenter);
  });
}

// Value 1 seen 3 times and 5 once: average 8 / 4 = 2, variance (3·1 + 1·9) / 4 = 3. Without
// entries both are NaN.
Moments Histogram::MomentsOf(double (*measure)(double binCenter)) const {
  double sum = 0, count = 0, squares = 0;
  for (const HistogramEntry& entry : entries_) {
    sum += measure(entry.binCenter) * entry.count;
    count += entry.count;
  }
  const double average = sum / count;
  for (const HistogramEntry& entry : entries_) {
    const double off = measure(entry.binCenter) - average;
    squares += off * off * entry.count;
  }
  return {average, squares / count};
}

}  // namespace Pelko::Statistics
