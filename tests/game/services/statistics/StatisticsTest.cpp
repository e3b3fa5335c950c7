/*
 * Checks numeric integration, densities and fits against results known in closed form. Densities
 * are integrated for their area and moments, turned into tables that can be inverted, and sampled
 * with a seeded generator; the samples must show the same moments again. Histograms serve as the
 * other source of densities, and the descent that looks for a lowest point is tried on a simple
 * bowl. Finally the curves are written to files and read back.
 */
#include <stdexcept>

#include <gtest/gtest.h>

#include "game/services/statistics/Densities.h"
#include "game/services/statistics/Distribution.h"
#include "game/services/statistics/ModifiedExponentialFunction.h"
#include "game/services/statistics/Rand64.h"
#include "tests/engine/services/TempFolder.h"

namespace Pelko::Statistics {
namespace {

const Precision Fine;

TEST(Integration, AddsUpFromLeftToRight) {
  std::vector<CdfEntry> cdf;
  const Function one([](double) { return 1.0; }, 0, false);
  // A single iteration splits 0 to 2 in its middle, so the first entry ends at x = 1. The values
  // accumulate, so the last entry holds the whole area, 2.
  EXPECT_EQ(
      Integration::IntegrateAdaptive(one, 0, 2, {.minIntegrationIteration = 1, .maxIntegrationIteration = 1}, &cdf), 2);
  ASSERT_EQ(cdf.size(), 2u);
  EXPECT_EQ(cdf[0].x, 1);
  EXPECT_EQ(cdf[1].cdf, 2);
  const Function steep([](double x) { return -1e6 * std::exp(-x * x); }, 0,
                       false);  // below 0 it is looked at as closely
  // The area under exp(−x²) is √π. Dividing by −1e6 first makes the tolerance a relative one.
  EXPECT_NEAR(Integration::IntegrateAdaptive(steep, Fine) / -1e6, std::sqrt(Pi), 1e-5);
}

TEST(Statistics, GammaFunctionFitsTheFactorials) {
  // For whole numbers Γ(n) = (n − 1)!, so Γ(5) = 24 and Γ(20) = 19!. Γ(0.5) is √π and Γ(1.5) half
  // of that. The ratio is compared because the values reach 1e17, where an absolute tolerance
  // would mean nothing.
  const std::pair<double, double> cases[] = {
      {0.5, 1.7724539}, {1, 1}, {1.5, 0.8862269}, {5, 24}, {20, 1.21645100408832e17}};
  for (const auto& [x, gamma] : cases) EXPECT_NEAR(Statistics::GammaFunction(x, Fine) / gamma, 1, 1e-4) << x;
}

TEST(Statistics, RefusesDensitiesWithoutANumber) {
  // Left of 0 the square root is NaN. That must surface as an exception and not run silently
  // through the sum.
  const Function root([](double x) { return std::sqrt(x); }, 0, false);
  EXPECT_THROW(Statistics::IntegrateDistribution(root, Fine), std::domain_error);
}

// Whatever is built from mean and variance has them again, as a curve and, where one can draw from it, as samples.
TEST(Densities, HaveTheMomentsThatTheyAreMadeOf) {
  struct Case {
    const char* name;
    std::shared_ptr<IFunction> func;
    double average, variance;
  };
  // Densities with two numbers take mean and variance; the exponential one takes its mean alone,
  // and its variance is the square, 2² = 4. A uniform density has variance width² / 12, so 1/12
  // stands for a width of 1.
  const Case cases[] = {
      {"exponential", std::make_shared<ExponentialDistribution>(2), 2, 4},
      {"normal", std::make_shared<NormalDistribution>(-1, 2), -1, 2},
      {"log-normal", std::make_shared<LogNormalDistribution>(3, 1), 3, 1},
      {"uniform", std::make_shared<UniformFunction>(0, 1.0 / 12), 0, 1.0 / 12},
      {"gamma", std::make_shared<GammaFunction>(2, 1, Fine), 2, 1},
      {"narrow gamma", std::make_shared<GammaFunction>(10, 0.05, Fine), 10, 0.05},
      {"wide gamma", std::make_shared<GammaFunction>(2, 8, Fine), 2, 8},
      {"far from 0", std::make_shared<NormalDistribution>(1e5, 1), 1e5, 1},
      {"stretched",
       std::make_shared<ModifiedExponentialFunction>(Moments{2, 2}, Fine, ModifiedExponentialFunction::Fitting{}), 2,
       2},
  };
  // The cases share one generator, so adding or moving a case changes what the later ones draw.
  Rand64 random(5);
  for (const auto& [name, func, average, variance] : cases) {
    SCOPED_TRACE(name);
    // Grows with the spread: variance 0.05 allows an error of 0.021, variance 8 one of 0.18.
    const double tolerance = 0.02 * (1 + variance);
    EXPECT_NEAR(Statistics::IntegrateDistribution(*func, Fine), 1, 1e-3);
    const Moments moments = Statistics::CalcDistributionVariance(*func, Fine);
    EXPECT_NEAR(moments.average, average, tolerance);
    EXPECT_NEAR(moments.variance, variance, tolerance);

    const Distribution table(func, {.minIntegrationIteration = 10});  // it is straight between its entries
    // Not every density can be drawn from directly. For those that can't, the cast gives null and
    // the loop goes on to the table, which can be made of each of them.
    const auto* own = dynamic_cast<const IDistribution*>(func.get());
    for (const IDistribution* distribution : {own, static_cast<const IDistribution*>(&table)}) {
      if (!distribution) continue;
      const auto drawn = Statistics::SampleProbabilityDensityAmounts(*distribution, random, 100000);
      EXPECT_NEAR(drawn.xAverage, average, tolerance);
      EXPECT_NEAR(drawn.xVariance, variance, tolerance * 2);
    }
  }
}

TEST(Distribution, RunsFromItsLowerEnd) {
  // Mean 0.5 and variance 1/12 give a density from 0 to 1. The inverse must hit both ends of the
  // table exactly and rise strictly near the lower one, even with so coarse a table.
  const auto flat = std::make_shared<UniformFunction>(0.5, 1.0 / 12);
  const Distribution table(flat, {64, 1e-6, 1, 1});
  EXPECT_EQ(table.InvFunc(0), table.RangeMin());
  EXPECT_GT(table.InvFunc(0.01), table.RangeMin());
  EXPECT_LT(table.InvFunc(0.01), table.InvFunc(0.02));
  EXPECT_EQ(table.InvFunc(1), table.RangeMax());
}

TEST(Histogram, KnowsItsMoments) {
  Histogram histogram;
  histogram.Add(1, 2);
  histogram.Add(3, 2);
  // A count of 0 must change nothing: the average stays (1·2 + 3·2) / 4 = 2 and the variance 1,
  // and 5 doesn't become the upper end below.
  histogram.Add(5, 0);
  EXPECT_EQ(histogram.CalcAverage(), 2);
  EXPECT_EQ(histogram.CalcAverageAndVariance().variance, 1);
  const UniformFunction uniform(histogram);
  // Built from a histogram, the density spans its smallest to its largest value, here 1 to 3,
  // which gives 1/2 with the upper end left out. Going by variance instead, the width would be √12
  // and the height about 0.29.
  EXPECT_EQ(uniform.Evaluate(2), 0.5);
  EXPECT_EQ(uniform.Evaluate(3), 0);
  // The logarithms average (ln 1 + ln 3) / 2, and the exponential of that is √3.
  EXPECT_NEAR(LogNormalFunction(histogram).NonZeroHintX(), std::sqrt(3.0), 1e-12);
  // 0 has no logarithm, so a single such value rules out a log-normal density.
  histogram.Add(0, 1);
  EXPECT_THROW(LogNormalFunction{histogram}, std::domain_error);
}

TEST(GradientDescent, FindsTheLowestPoint) {
  // Lowest at (3, −1), once above 0 and once below, where a share of the best value must still lie above it.
  for (const double lowest : {1.0, -50.0}) {
    int evaluations = 0;
    const Function2 bowl([&](double x, double y) {
      ++evaluations;
      return (x - 3) * (x - 3) + 4 * (y + 1) * (y + 1) + lowest;
    });
    const auto cell = GradientDescent::SearchBroadPhase(
        bowl, {0, 0}, {.broadSearchStep0 = 0.5, .broadSearchStep1 = 0.4, .broadSearchIterations = 400});
    // From 0 in steps of 0.5 the search can hit 3 exactly. In steps of 0.4 it passes −1 between
    // −0.8 and −1.2, which are equally high, so the tolerance is just over one step and accepts
    // both.
    EXPECT_NEAR(cell.x0, 3, 1e-9);
    EXPECT_NEAR(cell.x1, -0.8, 0.41);
    EXPECT_LE(evaluations, 400);
    // Five broad steps don't reach the lowest point, so the finer search has to cover the rest.
    const auto found = GradientDescent::Optimize(bowl, {0, 0}, {.broadSearchIterations = 5});
    EXPECT_NEAR(found.x0, 3, 1e-3);
    EXPECT_NEAR(found.x1, -1, 1e-3);
  }
}

TEST(ModifiedExponential, FitsWhatWasSeen) {
  const ExponentialFunction seen(2);
  Histogram histogram;
  // Bins 0.1 wide, each entered at its centre. The counts are cut to whole numbers: 4876 at 0.05,
  // and 0 from about x = 17 on.
  for (double x = 0.05; x < 20; x += 0.1) histogram.Add(x, static_cast<int>(10000 * seen.Evaluate(x)));
  const Precision coarse{64, 1e-4, 4, 10};
  const ModifiedExponentialFunction fitted(histogram, coarse, {.optimizeOuterIteration = 20, .optimizeSpeed = 1e-3});
  EXPECT_NEAR(fitted.A(), 0.5, 0.03);
  EXPECT_NEAR(fitted.B(), 1, 0.03);
  const auto ofMean = [&](double unit) {
    return ModifiedExponentialFunction(Moments{2 * unit, 3 * unit * unit}, coarse, {.optimizeOuterIteration = 20});
  };
  // In another unit the mean scales by 1000 and the variance by 1000². A then shrinks to a
  // thousandth, while B is a pure exponent and stays.
  EXPECT_NEAR(ofMean(1000).A() * 1000, ofMean(1).A(), 1e-6) << "in milliseconds, too";
  EXPECT_NEAR(ofMean(1000).B(), ofMean(1).B(), 1e-6);

  // Mean 2 with variance 4 = 2² is what an exponential density has, so the smallest error belongs
  // in the centre of the 3 × 3 grid, index 4. A grid of size 0 has no best entry.
  const auto plot = ModifiedExponentialFunction::PlotError({2, 4}, coarse, 3, 0.1, 0.1);
  ASSERT_TRUE(plot.best);
  EXPECT_EQ(plot.errors.size(), 9u);
  EXPECT_EQ(plot.minError, plot.errors[4]);  // an exponential one, in the middle
  EXPECT_FALSE(ModifiedExponentialFunction::PlotError({2, 4}, coarse, 0, 0.1, 0.1).best);
}

TEST(Statistics, BruteForceAgrees) {
  // 3001 points from −1 to 2 lie 0.001 apart, and the density itself covers 0 to 1.
  const auto amounts = Statistics::CalcProbabilityDensityAmounts(UniformFunction(0.5, 1.0 / 12), -1, 2, 3001);
  EXPECT_NEAR(amounts.area, 1, 1e-2);
  EXPECT_NEAR(amounts.xAverage, 0.5, 1e-3);
  EXPECT_NEAR(amounts.xVariance, 1.0 / 12, 1e-3);
  const float samples[] = {99, 1, 3, 99};
  // The 99s on either side would show a read beyond the span. The variance divides by the count:
  // (1 + 1) / 2 = 1.
  const Moments moments = Statistics::SampleProbabilityDensityAmounts(std::span(samples).subspan(1, 2));
  EXPECT_EQ(moments.average, 2);
  EXPECT_EQ(moments.variance, 1);
}

TEST(Statistics, DumpsCurvesToTheFileThatWasNamed) {
  const TempFolder folder;
  const std::string file = folder.path + "/curves.csv";
  const auto twice = std::make_shared<Function>([](double x) { return 2 * x; }, 0, false);
  const auto half = std::make_shared<Function>([](double x) { return x / 2; }, 0, false);
  Statistics::DumpFunctions(*twice, *half, 1, 2, 2, file);
  EXPECT_EQ(Files::Read(file), "1, 2, 0.5\n2, 4, 1\n");
  // Rows start at 0.5 and go on by 1. The former content is replaced, not added to.
  Statistics::DumpPositiveDistributionsToCsv({twice, half}, 2, 1, file, 0.5);
  EXPECT_EQ(Files::Read(file), "0.5, 1, 0.25\n1.5, 3, 0.75\n");
  EXPECT_THROW(Statistics::DumpFunctions(*twice, *half, 1, 2, 2, folder.path + "/nowhere/a.csv"), std::runtime_error);
}

}  // namespace
}  // namespace Pelko::Statistics
