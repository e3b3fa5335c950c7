/*
 * Works out the parameters of the densities from a mean and variance or a histogram, and draws
 * from some of them by reshaping uniform numbers from Rand64.
 */
#include "game/services/statistics/Densities.h"

#include "engine/core/Log.h"
#include "game/services/statistics/Rand64.h"

namespace Pelko::Statistics {

constexpr double TwoPi = 6.283185307179586;

double ExponentialFunction::Evaluate(double x) const { return std::exp(-x / average_) / average_; }

// Inverts the share of samples below x, 1 - exp(-x / average): a draw of 0.5 with average 2 gives
// about 1.39.
double ExponentialDistribution::Sample(Rand64& random) const { return -average_ * std::log(1 - random.NextDouble()); }

NormalFunction::NormalFunction(Moments moments) : mu_(moments.average), sigma_(std::sqrt(moments.variance)) {
  Log::Info(fmt::format("NormalDistribution: {} {}", moments.average, moments.variance));
}

double NormalFunction::Evaluate(double x, double mu, double sigma) {
  const double off = (x - mu) / sigma;
  return std::exp(-0.5 * off * off) / (sigma * std::sqrt(TwoPi));
}

// Box-Muller: two uniform numbers make one normal one. The lower bound keeps the logarithm away
// from 0.
double NormalDistribution::SampleStandard(Rand64& random) {
  const double u1 = random.NextDouble(), u2 = random.NextDouble();
  return std::sin(TwoPi * u2) * std::sqrt(-2 * std::log(std::max(u1, std::numeric_limits<double>::denorm_min())));
}

LogNormalFunction::LogNormalFunction(const Histogram& histogram) {
  const auto [average, variance] = histogram.CalcLogAverageAndVariance();
  mu_ = average;
  sigma_ = std::sqrt(variance);
  nonZeroHintX_ = std::exp(average);
  Log::Warning(fmt::format("LogNormalFunction average: {} E(X)={} variance: {} non0HintX:{}", average, nonZeroHintX_,
                           variance, nonZeroHintX_));
}

// These are moments of the values, not of their logarithms, so they are converted: 1 and 1 give mu
// -0.35 and sigma 0.83.
LogNormalFunction::LogNormalFunction(double average, double variance)
    : mu_(std::log(average * average / std::sqrt(average * average + variance))),
      sigma_(std::sqrt(std::log(variance / (average * average) + 1))),
      nonZeroHintX_(average) {}

UniformFunction::UniformFunction(Domain domain) : domain_(domain) {
  Log::Info(fmt::format("UD: {} {}", domain.minX, domain.maxX));
}

// The variance is the squared width / 12, so average 5 and variance 3 give a width of 6, from 2 to
// 8.
UniformFunction::UniformFunction(double average, double variance)
    : UniformFunction(Domain{average - std::sqrt(12 * variance) * 0.5, average + std::sqrt(12 * variance) * 0.5}) {}

// Average 6 and variance 12 give k 3 and theta 2.
GammaFunction::GammaFunction(double average, double variance, const Precision& precision)
    : k_(average * average / variance), theta_(variance / average) {
  const double logGamma = Statistics::LogGammaFunction(k_, precision);
  logNormalization_ = -logGamma - k_ * std::log(theta_);
  Log::Error(fmt::format("k={} theta={} normalization={} gamma={}", k_, theta_, std::exp(logNormalization_),
                         std::exp(logGamma)));
}

}  // namespace Pelko::Statistics
