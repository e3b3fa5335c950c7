/*
 * Tabulates the integral of a density once, then turns uniform numbers into samples by looking
 * them up backwards in that table.
 */
#include "game/services/statistics/Distribution.h"

#include "engine/core/Log.h"
#include "game/services/statistics/Rand64.h"

namespace Pelko::Statistics {

Distribution::Distribution(std::shared_ptr<const IFunction> func, const Precision& precision)
    : func_(std::move(func)),
      domain_(Statistics::EstimateDistributionDomain(*func_, precision.domainEstimateIteration, precision.epsilon)) {
  const double sum = Integration::IntegrateAdaptive(*func_, domain_.minX, domain_.maxX, precision, &cdf_);
  // Scales the integral to end at 1; rounding can't push it over.
  for (CdfEntry& entry : cdf_) entry.cdf = std::min(entry.cdf / sum, 1.0);
  Log::Info(fmt::format("Distribution N={} [{}, {}] sum={}", cdf_.size(), domain_.minX, domain_.maxX, sum));
  cdf_.insert(cdf_.begin(), {domain_.minX, 0});
}

double Distribution::Sample(Rand64& random) const { return InvFunc(random.NextDouble()); }

double Distribution::InvFunc(double y) const {
  const auto above =
      std::upper_bound(cdf_.begin(), cdf_.end(), y, [](double y, const CdfEntry& entry) { return y < entry.cdf; });
  if (above == cdf_.begin()) return domain_.minX;
  if (above == cdf_.end()) return domain_.maxX;
  // upper_bound makes to.cdf greater than y, so the difference isn't 0. Between (2, 0.4) and (4,
  // 0.8), y 0.6 gives x 3.
  const CdfEntry &from = above[-1], &to = *above;
  return from.x + (y - from.cdf) / (to.cdf - from.cdf) * (to.x - from.x);
}

}  // namespace Pelko::Statistics
