/*
 * Integrates by halving, depth first. An interval becomes a leaf once its halves hardly change its
 * area. Leaves are met from left to right, so one running sum also yields the cdf table. Without a
 * given range, one is first searched from the function's hint.
 */
#include "game/services/statistics/Integration.h"

#include "game/services/statistics/Statistics.h"

namespace Pelko::Statistics {
namespace {

struct Interval {
  double x0, x1, x2;  // ends and middle
  double area;

  Interval(double xBegin, double xEnd, const IFunction& func) : x0(xBegin), x1((xBegin + xEnd) * 0.5), x2(xEnd) {
    area = Integration::IntegrateSimpson(x0, x2, func.Evaluate(x0), func.Evaluate(x1), func.Evaluate(x2));
  }
};

class Halving {
 public:
  Halving(const IFunction& func, const Precision& precision, std::vector<CdfEntry>* cdf)
      : func_(func), precision_(precision), cdf_(cdf) {}

  double Integrate(const Interval& whole, int depth) {
    if (depth >= precision_.maxIntegrationIteration) return Take(whole);
    const Interval left(whole.x0, whole.x1, func_), right(whole.x1, whole.x2, func_);
    // The 1 makes the tolerance absolute for small areas and relative for large ones: 0.5 against
    // 0.503 gives 0.003 / 1.5 = 0.002.
    const double difference = std::abs(whole.area - (left.area + right.area)) / (std::abs(whole.area) + 1);
    // Before the minimum depth agreement doesn't count: a narrow peak between the first points
    // would look like zero.
    if (depth >= precision_.minIntegrationIteration && difference < precision_.epsilon) return Take(whole);
    // Left has a statement of its own, since C++ leaves the order of operands open and Take needs
    // rising x.
    const double leftArea = Integrate(left, depth + 1);
    return leftArea + Integrate(right, depth + 1);
  }

 private:
  double Take(const Interval& leaf) {
    sum_ += leaf.area;
    if (cdf_) cdf_->push_back({leaf.x2, sum_});
    return leaf.area;
  }

  const IFunction& func_;
  const Precision& precision_;
  std::vector<CdfEntry>* cdf_;
  double sum_ = 0;
};

}  // namespace

double Integration::IntegrateAdaptive(const IFunction& func, double xMin, double xMax, const Precision& precision,
                                      std::vector<CdfEntry>* cdfOut) {
  if (cdfOut) cdfOut->clear();
  return Halving(func, precision, cdfOut).Integrate(Interval(xMin, xMax, func), 0);
}

double Integration::IntegrateAdaptive(const IFunction& func, const Precision& precision,
                                      std::vector<CdfEntry>* cdfOut) {
  const Domain domain =
      Statistics::EstimateDistributionDomain(func, precision.domainEstimateIteration, precision.epsilon);
  return IntegrateAdaptive(func, domain.minX, domain.maxX, precision, cdfOut);
}

}  // namespace Pelko::Statistics
