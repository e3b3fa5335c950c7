// The density c·e^(−(a·x)^b), a stretched exponential, with a and b fitted to what was seen.
#pragma once

#include <memory>
#include <vector>

#include "game/services/statistics/GradientDescent.h"
#include "game/services/statistics/Histogram.h"

namespace Pelko::Statistics {

class ModifiedExponentialFunction : public IFunction {
 public:
  struct Fitting {
    int optimizeOuterIteration = 200, optimizeInnerIteration = 20;
    double optimizeSpeed = 1;
  };

  // The likeliest for the histogram. The steps are those of the first, broad search for a times the mean, and for b.
  ModifiedExponentialFunction(const Histogram& histogram, const Precision& precision, const Fitting& fitting,
                              double broadSearchStepA = 0.1, double broadSearchStepB = 0.05);
  // The one of this mean and variance.
  ModifiedExponentialFunction(Moments wanted, const Precision& precision, const Fitting& fitting);
  ModifiedExponentialFunction(double a, double b, const Precision& precision);

  double A() const { return a_; }
  double B() const { return b_; }
  double C() const { return c_; }
  double Evaluate(double x) const override { return c_ * std::exp(EvaluateLogVariablePart(x)); }
  double EvaluateLogVariablePart(double x) const { return -std::pow(a_ * x, b_); }
  double NonZeroHintX() const override { return 0; }
  bool DomainPositive() const override { return true; }

  // How far those round a = 1 / mean and b = 1 are from the wanted moments; the function is the closest one.
  struct ErrorPlot {
    std::vector<double> errors;  // a row for each a
    double minError = std::numeric_limits<double>::max();
    std::shared_ptr<const ModifiedExponentialFunction> best;  // null when none was usable
  };
  static ErrorPlot PlotError(Moments wanted, const Precision& precision, int resolution, double aStep, double bStep);

  class LikelihoodFunc;  // what the fits make as small as they can
  class ErrorFunc;

 private:
  void Fit(const IFunction2& func, double average, const Precision& precision,
           const GradientDescent::Settings& settings);
  void Normalize(const Precision& precision);  // so that its integral is 1

  double a_ = 1, b_ = 1, c_ = 1;
};

// How unlikely a histogram is for given a and b.
class ModifiedExponentialFunction::LikelihoodFunc : public IFunction2 {
 public:
  LikelihoodFunc(const Histogram& histogram, const Precision& precision)
      : histogram_(histogram), precision_(precision) {}
  double Evaluate(double a, double b) const override;
  Slope PartialDifferentiate(double a, double b, double epsilon) const override;

 private:
  const Histogram& histogram_;
  Precision precision_;
};

// How far the moments are off.
class ModifiedExponentialFunction::ErrorFunc : public IFunction2 {
 public:
  ErrorFunc(Moments wanted, const Precision& precision) : wanted_(wanted), precision_(precision) {}
  double Evaluate(double a, double b) const override;

 private:
  Moments wanted_;
  Precision precision_;
};

}  // namespace Pelko::Statistics
