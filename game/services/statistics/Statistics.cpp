/*
 * Measures densities by adaptive integrals, by an even grid and by random samples. The adaptive
 * moments weight the density by x or a squared distance, over a range given or estimated first.
 * They don't divide by the area, so the density must integrate to 1; the grid version does divide.
 * The dumps build their whole text before they write a file.
 */
#include "game/services/statistics/Statistics.h"

#include <stdexcept>

#include "engine/services/Services.h"
#include "game/services/statistics/Rand64.h"

namespace Pelko::Statistics {
namespace {

double ValueAt(const IFunction& func, double x) {
  const double value = func.Evaluate(x);
  // NaN compares false with epsilon, so the search would walk on past it.
  if (std::isnan(value)) throw std::domain_error(fmt::format("func.Evaluate({}) is NaN", x));
  return value;
}

template <class Weight>
Function Weighted(const IFunction& func, Weight weight) {
  // Holds func by reference, so the result mustn't outlive it.
  return {[&func, weight](double x) { return weight(x) * func.Evaluate(x); }, func.NonZeroHintX(),
          func.DomainPositive()};
}

void Write(const std::string& fileName, const std::string& text) {
  if (!Files::Replace(fileName, text)) throw std::runtime_error("can't write " + fileName);
}

}  // namespace

// Each side ends at the first negligible value, so the hint must lie where the function isn't
// negligible, and a gap of zeros ends the search early. When the steps run out, the range reached
// so far is returned. For e^(−x) from 0 with epsilon 1e-6, minX is 1e-6, while maxX passes 8.4 and
// stops at about 16.8.
Domain Statistics::EstimateDistributionDomain(const IFunction& func, int maxIteration, double epsilon) {
  Domain domain{func.NonZeroHintX(), func.NonZeroHintX()};
  double step = epsilon;
  for (int i = 0; i < maxIteration; ++i, step *= 2) {
    domain.minX -= step;
    // Checked before evaluating, since the function may have no value at or below 0.
    if (func.DomainPositive() && domain.minX < epsilon) {
      domain.minX = epsilon;
      break;
    }
    if (std::abs(ValueAt(func, domain.minX)) < epsilon) break;
  }
  step = epsilon;
  for (int i = 0; i < maxIteration; ++i, step *= 2) {
    domain.maxX += step;
    if (std::abs(ValueAt(func, domain.maxX)) < epsilon) break;
  }
  return domain;
}

double Statistics::IntegrateDistribution(const IFunction& func, const Precision& precision) {
  return Integration::IntegrateAdaptive(func, precision);
}

double Statistics::CalcDistributionAverage(const IFunction& func, const Precision& precision) {
  // Searched on func itself: weighted by x it would be negligible close to 0, and a search from
  // there could end at once.
  const Domain domain = EstimateDistributionDomain(func, precision.domainEstimateIteration, precision.epsilon);
  return CalcDistributionAverage(func, domain.minX, domain.maxX, precision);
}

double Statistics::CalcDistributionAverage(const IFunction& func, double xMin, double xMax,
                                           const Precision& precision) {
  return Integration::IntegrateAdaptive(Weighted(func, [](double x) { return x; }), xMin, xMax, precision);
}

double Statistics::CalcDistributionSqAverage(const IFunction& func, const Precision& precision) {
  const Domain domain = EstimateDistributionDomain(func, precision.domainEstimateIteration, precision.epsilon);
  return CalcDistributionSqAverage(func, domain.minX, domain.maxX, precision);
}

double Statistics::CalcDistributionSqAverage(const IFunction& func, double xMin, double xMax,
                                             const Precision& precision) {
  return Integration::IntegrateAdaptive(Weighted(func, [](double x) { return x * x; }), xMin, xMax, precision);
}

Moments Statistics::CalcDistributionVariance(const IFunction& func, const Precision& precision) {
  const Domain domain = EstimateDistributionDomain(func, precision.domainEstimateIteration, precision.epsilon);
  const double average = CalcDistributionAverage(func, domain.minX, domain.maxX, precision);
  const Function squares = Weighted(func, [average](double x) { return (x - average) * (x - average); });
  return {average, Integration::IntegrateAdaptive(squares, domain.minX, domain.maxX, precision)};
}

double Statistics::LogGammaFunction(double x, const Precision& precision) {
  // Γ(x) = Γ(x + 1) / x moves x from (0, 1] into (1, 2]. For 0.5 that is ln Γ(1.5) + 0.693 =
  // −0.121 + 0.693 = 0.572.
  if (x <= 1) return LogGammaFunction(x + 1, precision) - std::log(x);  // steep near 0 itself
  // t^power · e^(−t) is highest at t = power, where it is e^peak. Dividing by that keeps the top
  // at 1: for x = 201 peak is about 860, and e^860 doesn't fit a double. The place of the top also
  // serves as the hint.
  const double power = x - 1, peak = power * std::log(power) - power;
  const Function integrand([=](double t) { return std::exp(power * std::log(t) - t - peak); }, power, true);
  return peak + std::log(Integration::IntegrateAdaptive(integrand, precision));
}

Statistics::DensityAmounts Statistics::CalcProbabilityDensityAmounts(const IFunction& func, double xMin, double xMax,
                                                                     std::int64_t sampleCount) {
  // The points bound one interval fewer than there are points, so a count of 1 would divide by
  // zero.
  const double step = (xMax - xMin) / static_cast<double>(sampleCount - 1);
  const auto sum = [&](auto weight) {
    const auto value = [&](std::int64_t j) {
      const double x = xMin + static_cast<double>(j) * step;
      return weight(x) * func.Evaluate(x);
    };
    double area = 0, before = value(0);
    for (std::int64_t j = 1; j < sampleCount; ++j) {
      const double here = value(j);
      area += step * (before + here) * 0.5;
      before = here;
    }
    return area;
  };
  const double area = sum([](double) { return 1.0; });
  const double average = sum([](double x) { return x; }) / area;
  // Dividing by the area allows for a func that isn't normalized. For 1 on [0, 2] with 3 points:
  // area 2, average 1, variance 1 / 2 = 0.5, where the exact one is 1/3; a finer grid comes
  // closer.
  return {area, average, sum([average](double x) { return (x - average) * (x - average); }) / area};
}

Statistics::SampleAmounts Statistics::SampleProbabilityDensityAmounts(const IDistribution& dist, Rand64& random,
                                                                      std::int64_t sampleCount) {
  constexpr double most = std::numeric_limits<double>::max();
  // Without samples xMin stays above xMax, and average and variance are NaN.
  SampleAmounts amounts{most, -most, 0, 0};
  double sum = 0, squares = 0;
  for (std::int64_t i = 0; i < sampleCount; ++i) {
    const double x = dist.Sample(random);
    amounts.xMin = std::min(amounts.xMin, x);
    amounts.xMax = std::max(amounts.xMax, x);
    sum += x;
    squares += x * x;
  }
  amounts.xAverage = sum / static_cast<double>(sampleCount);
  // The mean of the squares less the square of the mean needs one pass and no stored samples: 1
  // and 3 give 10 / 2 − 2² = 1.
  amounts.xVariance = squares / static_cast<double>(sampleCount) - amounts.xAverage * amounts.xAverage;
  return amounts;
}

Moments Statistics::SampleProbabilityDensityAmounts(std::span<const float> samples) {
  double sum = 0, squares = 0;
  for (const double x : samples) {
    sum += x;
    squares += x * x;
  }
  const double average = sum / static_cast<double>(samples.size());
  return {average, squares / static_cast<double>(samples.size()) - average * average};
}

double Statistics::CalcSampledAverage(const IDistribution& dist, Rand64& random, std::int64_t sampleCount) {
  return SampleProbabilityDensityAmounts(dist, random, sampleCount).xAverage;
}

void Statistics::DumpFunctions(const IFunction& func1, const IFunction& func2, double xMin, double xMax, int n,
                               const std::string& fileName) {
  std::string text;
  for (int i = 0; i < n; ++i) {
    // The last of several lines is at xMax. A single one is at xMin, where max prevents 0 / 0.
    const double x = xMin + (xMax - xMin) * i / std::max(n - 1, 1);
    text += fmt::format("{}, {}, {}\n", x, func1.Evaluate(x), func2.Evaluate(x));
  }
  Write(fileName, text);
}

void Statistics::DumpPositiveDistributionsToCsv(const std::vector<std::shared_ptr<const IFunction>>& funcs,
                                                int sampleCount, double step, const std::string& fileName,
                                                double epsilon) {
  std::string text;
  for (int i = 0; i < sampleCount; ++i) {
    // Starts at epsilon, as such functions may have no value at 0.
    const double x = epsilon + i * step;
    text += fmt::format("{}, ", x);
    for (std::size_t j = 0; j < funcs.size(); ++j)
      text += fmt::format("{}{}", funcs[j]->Evaluate(x), j + 1 == funcs.size() ? "\n" : ", ");
  }
  Write(fileName, text);
}

}  // namespace Pelko::Statistics
