// Draws from any density, by a table of its integral.
#pragma once

#include <memory>
#include <vector>

#include "game/services/statistics/Statistics.h"

namespace Pelko::Statistics {

class Distribution : public IDistribution, public IFunction {
 public:
  Distribution(std::shared_ptr<const IFunction> func, const Precision& precision);

  double Sample(Rand64& random) const override;
  double InvFunc(double y) const;  // below which x the share y of all samples lies
  double RangeMin() const { return domain_.minX; }
  double RangeMax() const { return domain_.maxX; }

  double Evaluate(double x) const override { return func_->Evaluate(x); }
  double NonZeroHintX() const override { return func_->NonZeroHintX(); }
  bool DomainPositive() const override { return func_->DomainPositive(); }

 private:
  std::shared_ptr<const IFunction> func_;
  std::vector<CdfEntry> cdf_;  // from 0 at the lower end to 1 at the upper
  Domain domain_;
};

}  // namespace Pelko::Statistics
