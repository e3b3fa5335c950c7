/*
 * Fits a and b by making a cost as small as possible, then sets c so that the integral is 1. A
 * histogram is scored by its likelihood, wanted moments by their squared errors. Either way the
 * data is first divided by its mean, so the search can start at a = b = 1 whatever the unit. Each
 * usable pair tried builds and normalizes a whole function, so evaluations are costly.
 */
#include "game/services/statistics/ModifiedExponentialFunction.h"

#include "engine/core/Log.h"

namespace Pelko::Statistics {
namespace {

constexpr double Worst = std::numeric_limits<double>::max();

// NaN fails the comparisons, so it is refused along with infinity, zero and negatives.
bool IsUsable(double a, double b) { return a > 0 && b > 0 && std::isfinite(a) && std::isfinite(b); }

}  // namespace

ModifiedExponentialFunction::ModifiedExponentialFunction(double a, double b, const Precision& precision)
    : a_(a), b_(b) {
  Normalize(precision);
}

ModifiedExponentialFunction::ModifiedExponentialFunction(const Histogram& histogram, const Precision& precision,
                                                         const Fitting& fitting, double broadSearchStepA,
                                                         double broadSearchStepB) {
  const double average = histogram.CalcAverage();
  Histogram inMeans;
  for (const HistogramEntry& entry : histogram.Entries()) inMeans.Add(entry.binCenter / average, entry.count);
  // inMeans must outlive the fit, as the cost keeps only a reference to it.
  Fit(LikelihoodFunc(inMeans, precision), average, precision,
      {fitting.optimizeOuterIteration, fitting.optimizeInnerIteration, precision.epsilon, fitting.optimizeSpeed,
       broadSearchStepA, broadSearchStepB, 1024, 2});
  Log::Info(fmt::format("mExF: {} {} {}", a_, b_, c_));
}

ModifiedExponentialFunction::ModifiedExponentialFunction(Moments wanted, const Precision& precision,
                                                         const Fitting& fitting) {
  // Variance scales with the square of the unit: mean 50 and variance 2500 become 1 and 1.
  const Moments inMeans{1, wanted.variance / (wanted.average * wanted.average)};
  Fit(ErrorFunc(inMeans, precision), wanted.average, precision,
      {fitting.optimizeOuterIteration, fitting.optimizeInnerIteration, precision.epsilon, fitting.optimizeSpeed, 0.1,
       0.1, 128, 16});
}

// The function is told in means: a fit to milliseconds is the same as one to seconds.
void ModifiedExponentialFunction::Fit(const IFunction2& func, double average, const Precision& precision,
                                      const GradientDescent::Settings& settings) {
  const auto found = GradientDescent::Optimize(func, {1, 1}, settings);
  // Back from means to the real unit: 1.2 found for a mean of 50 is a = 0.024. b has no unit.
  a_ = found.x0 / average;
  b_ = found.x1;
  Normalize(precision);
}

void ModifiedExponentialFunction::Normalize(const Precision& precision) {
  const Function shape([b = b_](double x) { return std::exp(-std::pow(x, b)); }, 0, true);
  // With u = a·x, the integral of e^(−(a·x)^b) is that of e^(−u^b) divided by a, so the shape
  // needs only b. For b = 1 its integral is about 1, and c about a.
  c_ = a_ / Statistics::IntegrateDistribution(shape, precision);
}

ModifiedExponentialFunction::ErrorPlot ModifiedExponentialFunction::PlotError(Moments wanted,
                                                                              const Precision& precision,
                                                                              int resolution, double aStep,
                                                                              double bStep) {
  const ErrorFunc func(wanted, precision);
  const double half = (resolution - 1) * 0.5;
  ErrorPlot plot;
  for (int i = 0; i < resolution; ++i)
    for (int j = 0; j < resolution; ++j) {
      const double a = 1 / wanted.average + (i - half) * aStep, b = 1 + (j - half) * bStep, error = func.Evaluate(a, b);
      Log::Info(fmt::format("{}\t {}\t {}", a, b, error));
      plot.errors.push_back(error);
      // minError starts at Worst, so unusable pairs are logged and listed, but leave best null if
      // there are no others.
      if (error >= plot.minError) continue;
      plot.minError = error;
      plot.best = std::make_shared<const ModifiedExponentialFunction>(a, b, precision);
    }
  return plot;
}

double ModifiedExponentialFunction::LikelihoodFunc::Evaluate(double a, double b) const {
  if (!IsUsable(a, b)) return Worst;
  const ModifiedExponentialFunction func(a, b, precision_);
  double sum = 0, count = 0;
  for (const HistogramEntry& entry : histogram_.Entries()) {
    count += entry.count;
    sum += entry.count * func.EvaluateLogVariablePart(entry.binCenter);
  }
  // Minus the log-likelihood. ln c is the same for every value, so it is added once, times the
  // count.
  return -(sum + count * std::log(func.C()));
}

Slope ModifiedExponentialFunction::LikelihoodFunc::PartialDifferentiate(double a, double b, double epsilon) const {
  // Half a step to either side cancels the effect of curvature, at four evaluations instead of
  // three.
  const double h = epsilon * 0.5;
  return {(Evaluate(a + h, b) - Evaluate(a - h, b)) / epsilon, (Evaluate(a, b + h) - Evaluate(a, b - h)) / epsilon};
}

double ModifiedExponentialFunction::ErrorFunc::Evaluate(double a, double b) const {
  if (!IsUsable(a, b)) return Worst;
  const auto [average, variance] =
      Statistics::CalcDistributionVariance(ModifiedExponentialFunction(a, b, precision_), precision_);
  // The 1 keeps a wanted 0 from dividing by zero. An average of 1.2 for a wanted 1 is off by 0.2 /
  // 2 = 0.1 and adds 0.01.
  const double varianceOff = (variance - wanted_.variance) / (wanted_.variance + 1),
               averageOff = (average - wanted_.average) / (wanted_.average + 1);
  return varianceOff * varianceOff + averageOff * averageOff;
}

}  // namespace Pelko::Statistics
