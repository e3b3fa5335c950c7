// What the statistics work with: functions of one and of two variables, and what random numbers are drawn from.
#pragma once

#include <functional>
#include <utility>

#include "game/services/Names.h"

namespace Pelko::Statistics {

class Rand64;

class IFunction {
 public:
  virtual ~IFunction() = default;
  virtual double Evaluate(double x) const = 0;
  virtual double NonZeroHintX() const = 0;  // where it is clearly not zero
  virtual bool DomainPositive() const = 0;  // only defined above 0
};

struct Slope {
  double dx0 = 0, dx1 = 0;
};

class IFunction2 {
 public:
  virtual ~IFunction2() = default;
  virtual double Evaluate(double x0, double x1) const = 0;
  virtual Slope PartialDifferentiate(double x0, double x1, double epsilon) const {
    const double here = Evaluate(x0, x1);
    return {(Evaluate(x0 + epsilon, x1) - here) / epsilon, (Evaluate(x0, x1 + epsilon) - here) / epsilon};
  }
};

class IDistribution {
 public:
  virtual ~IDistribution() = default;
  virtual double Sample(Rand64& random) const = 0;
};

// Either kind of function from a lambda.
class Function : public IFunction {
 public:
  Function(std::function<double(double)> func, double nonZeroHintX, bool domainPositive)
      : func_(std::move(func)), nonZeroHintX_(nonZeroHintX), domainPositive_(domainPositive) {}
  double Evaluate(double x) const override { return func_(x); }
  double NonZeroHintX() const override { return nonZeroHintX_; }
  bool DomainPositive() const override { return domainPositive_; }

 private:
  std::function<double(double)> func_;
  double nonZeroHintX_;
  bool domainPositive_;
};

class Function2 : public IFunction2 {
 public:
  explicit Function2(std::function<double(double, double)> func) : func_(std::move(func)) {}
  double Evaluate(double x0, double x1) const override { return func_(x0, x1); }

 private:
  std::function<double(double, double)> func_;
};

}  // namespace Pelko::Statistics
