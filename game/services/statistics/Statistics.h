// Range, moments and samples of densities, and tables of them for a spreadsheet.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "game/services/statistics/Integration.h"

namespace Pelko::Statistics {

struct Domain {
  double minX = 0, maxX = 0;
};
struct Moments {
  double average = 0, variance = 0;
};

class Statistics {
 public:
  // Where it isn't negligible, searched from its hint in steps that double. Throws when it meets no number.
  static Domain EstimateDistributionDomain(const IFunction& func, int maxIteration, double epsilon);

  // Of densities, over that range or a given one.
  static double IntegrateDistribution(const IFunction& func, const Precision& precision);
  static double CalcDistributionAverage(const IFunction& func, const Precision& precision);
  static double CalcDistributionAverage(const IFunction& func, double xMin, double xMax, const Precision& precision);
  static double CalcDistributionSqAverage(const IFunction& func, const Precision& precision);
  static double CalcDistributionSqAverage(const IFunction& func, double xMin, double xMax, const Precision& precision);
  static Moments CalcDistributionVariance(const IFunction& func, const Precision& precision);
  static double GammaFunction(double x, const Precision& precision) { return std::exp(LogGammaFunction(x, precision)); }
  static double LogGammaFunction(double x, const Precision& precision);  // finite for large x, too

  // The same by brute force, over an even grid of at least two points.
  struct DensityAmounts {
    double area = 0, xAverage = 0, xVariance = 0;
  };
  static DensityAmounts CalcProbabilityDensityAmounts(const IFunction& func, double xMin, double xMax,
                                                      std::int64_t sampleCount);

  struct SampleAmounts {
    double xMin = 0, xMax = 0, xAverage = 0, xVariance = 0;
  };
  static SampleAmounts SampleProbabilityDensityAmounts(const IDistribution& dist, Rand64& random,
                                                       std::int64_t sampleCount);
  static Moments SampleProbabilityDensityAmounts(std::span<const float> samples);
  static double CalcSampledAverage(const IDistribution& dist, Rand64& random, std::int64_t sampleCount);

  // Values side by side, a line for each x. They throw when the file can't be written.
  static void DumpFunctions(const IFunction& func1, const IFunction& func2, double xMin, double xMax, int n,
                            const std::string& fileName);
  static void DumpPositiveDistributionsToCsv(const std::vector<std::shared_ptr<const IFunction>>& funcs,
                                             int sampleCount, double step, const std::string& fileName, double epsilon);
};

}  // namespace Pelko::Statistics
