// The usual probability densities, from what is known of the values: mean and variance, or a histogram of them.
// Those that end in Distribution can be drawn from, too.
#pragma once

#include "game/services/statistics/Histogram.h"

namespace Pelko::Statistics {

// Needs an average above 0, as it divides by it. Evaluate has no lower limit of its own;
// DomainPositive tells that x starts at 0.
class ExponentialFunction : public IFunction {
 public:
  explicit ExponentialFunction(const Histogram& histogram) : ExponentialFunction(histogram.CalcAverage()) {}
  explicit ExponentialFunction(double average) : average_(average) {}
  double Evaluate(double x) const override;
  double NonZeroHintX() const override { return 0; }
  bool DomainPositive() const override { return true; }

 protected:
  double average_;
};

class ExponentialDistribution : public ExponentialFunction, public IDistribution {
 public:
  explicit ExponentialDistribution(double average) : ExponentialFunction(average) {}
  double Sample(Rand64& random) const override;
};

// Both public ways to make one end in the private constructor, which takes the root of the
// variance.
class NormalFunction : public IFunction {
 public:
  explicit NormalFunction(const Histogram& histogram) : NormalFunction(histogram.CalcAverageAndVariance()) {}
  NormalFunction(double average, double variance) : NormalFunction(Moments{average, variance}) {}
  double Evaluate(double x) const override { return Evaluate(x, mu_, sigma_); }
  double NonZeroHintX() const override { return mu_; }
  bool DomainPositive() const override { return false; }

  // Static, so that LogNormalFunction can use it with its own mu and sigma. Sigma must be above 0.
  static double Evaluate(double x, double mu, double sigma);

 protected:
  double mu_, sigma_;

 private:
  explicit NormalFunction(Moments moments);
};

class NormalDistribution : public NormalFunction, public IDistribution {
 public:
  using NormalFunction::NormalFunction;
  // Stretches and shifts the standard draw: 1.5 with mu 10 and sigma 2 gives 13.
  double Sample(Rand64& random) const override { return mu_ + sigma_ * SampleStandard(random); }
  static double SampleStandard(Rand64& random);  // of mean 0 and variance 1
};

// A normal density over log(x), so x must be above 0. The division by x makes up for the
// stretching by the logarithm and keeps the whole area at 1.
class LogNormalFunction : public IFunction {
 public:
  explicit LogNormalFunction(const Histogram& histogram);
  LogNormalFunction(double average, double variance);
  double Evaluate(double x) const override { return NormalFunction::Evaluate(std::log(x), mu_, sigma_) / x; }
  double NonZeroHintX() const override { return nonZeroHintX_; }
  bool DomainPositive() const override { return true; }

 protected:
  double mu_, sigma_;  // of the logarithm
  double nonZeroHintX_;
};

class LogNormalDistribution : public LogNormalFunction, public IDistribution {
 public:
  using LogNormalFunction::LogNormalFunction;
  double Sample(Rand64& random) const override {
    return std::exp(mu_ + sigma_ * NormalDistribution::SampleStandard(random));
  }
};

// A histogram gives the range by its least and greatest value, a mean and variance by the width
// they imply.
class UniformFunction : public IFunction {
 public:
  explicit UniformFunction(const Histogram& histogram) : UniformFunction(histogram.CalcMinMax()) {}
  UniformFunction(double average, double variance);
  // Both ends count as outside, so a domain of no width gives 0 and is never divided by.
  double Evaluate(double x) const override {
    return x > domain_.minX && x < domain_.maxX ? 1 / (domain_.maxX - domain_.minX) : 0;
  }
  double NonZeroHintX() const override { return (domain_.minX + domain_.maxX) * 0.5; }
  bool DomainPositive() const override { return false; }

 private:
  explicit UniformFunction(Domain domain);
  Domain domain_;
};

class GammaFunction : public IFunction {
 public:
  GammaFunction(double average, double variance, const Precision& precision);
  // Adds logarithms and takes exp last. With k_ 1 and theta_ 2 it is exp(-x / 2) / 2, the
  // exponential density of average 2.
  double Evaluate(double x) const override {
    return std::exp((k_ - 1) * std::log(x) - x / theta_ + logNormalization_);  // of a narrow one the factors overflow
  }
  // The average again, as the variance cancels out.
  double NonZeroHintX() const override { return k_ * theta_; }
  bool DomainPositive() const override { return true; }

 private:
  double k_, theta_, logNormalization_;
};

}  // namespace Pelko::Statistics
