/*
 * Looks for the lowest point of a function of two variables. SearchBroadPhase first walks a coarse
 * grid around the initial point, then Optimize goes down the slope from the best cell, with
 * momentum and a step size sought anew in each turn. Stopwatches measure the parts for the log.
 */
#include "game/services/statistics/GradientDescent.h"

#include <chrono>
#include <set>

#include "engine/core/Log.h"

namespace Pelko::Statistics {
namespace {

// Adds up how long some of the work takes.
class Stopwatch {
 public:
  template <class Work>
  auto Time(Work work) {
    const auto start = Clock::now();
    const auto result = work();
    total_ += Clock::now() - start;
    return result;
  }
  long long Milliseconds() const { return std::chrono::duration_cast<std::chrono::milliseconds>(total_).count(); }

 private:
  using Clock = std::chrono::steady_clock;
  Clock::duration total_{};
};

}  // namespace

// Cells are whole numbers, so that one reached by two ways is recognized in history and evaluated
// once. Only newly visited ones count towards broadSearchIterations.
GradientDescent::Point GradientDescent::SearchBroadPhase(const IFunction2& func, Point initial,
                                                         const Settings& settings) {
  using Cell = std::pair<int, int>;
  Cell best{0, 0};
  double bestY = std::numeric_limits<float>::max();
  const auto pointOf = [&](Cell cell) {
    return Point{initial.x0 + cell.first * settings.broadSearchStep0,
                 initial.x1 + cell.second * settings.broadSearchStep1};
  };

  std::set<Cell> history;
  std::vector<Cell> waiting{{0, 0}};  // the last one is next
  while (!waiting.empty() && static_cast<int>(history.size()) < settings.broadSearchIterations) {
    const Cell cell = waiting.back();
    waiting.pop_back();
    if (!history.insert(cell).second) continue;
    const Point point = pointOf(cell);
    const double y = func.Evaluate(point.x0, point.x1);
    if (y < bestY) {
      best = cell;
      bestY = y;
      Log::Info(fmt::format("UpdateBest {} {} {} \t {} {}", cell.first, cell.second, y, point.x0, point.x1));
    }
    // Above the best one also when that is negative.
    const double threshold = bestY + std::abs(bestY) * (settings.broadSearchCutThresholdMultiplier - 1);
    // With a multiplier of 1.5 a best of 10 lets neighbours follow up to 15, a best of -10 up to
    // -5. Written as a negation so that NaN is dropped as well.
    if (!(y <= threshold)) continue;
    const auto [i0, i1] = cell;
    waiting.insert(waiting.end(), {{i0, i1 + 1}, {i0, i1 - 1}, {i0 + 1, i1}, {i0 - 1, i1}});
  }
  const Point found = pointOf(best);
  Log::Info(fmt::format("BroadSearchEnd: {} {} {}", found.x0, found.x1, bestY));
  return found;
}

GradientDescent::Point GradientDescent::Optimize(const IFunction2& func, Point initial, const Settings& settings) {
  Stopwatch total, evaluation, differentiation;
  const auto valueAt = [&](Point point) { return evaluation.Time([&] { return func.Evaluate(point.x0, point.x1); }); };

  const Point found = total.Time([&] {
    Point x = SearchBroadPhase(func, initial, settings), momentum;
    for (int outer = 0; outer < settings.maxOuterIteration; ++outer) {
      const double y = valueAt(x);
      const Slope slope = differentiation.Time([&] { return func.PartialDifferentiate(x.x0, x.x1, settings.epsilon); });
      momentum = {momentum.x0 * 0.9, momentum.x1 * 0.9};
      const auto moveOf = [&](double step) {
        return Point{momentum.x0 - step * slope.dx0, momentum.x1 - step * slope.dx1};
      };

      double bestStep = 0, bestY = y, step = settings.speed;
      // Halves the step until it gets worse again: a value below y but not below bestY means that
      // the best step has been passed. Values that aren't finite or not below y call for a smaller
      // step.
      for (int inner = 0; inner < settings.maxInnerIteration; ++inner, step *= 0.5) {
        const Point move = moveOf(step);
        const double tried = valueAt({x.x0 + move.x0, x.x1 + move.x1});
        if (!std::isfinite(tried)) continue;
        if (tried < bestY) {
          bestStep = step;
          bestY = tried;
        } else if (tried < y) {
          break;
        }
      }
      // x moves only when a step lowered the value, so the value never rises from turn to turn;
      // otherwise the momentum is dropped and the next turn follows the slope alone.
      momentum = bestStep > 0 ? moveOf(bestStep) : Point{};
      x = {x.x0 + momentum.x0, x.x1 + momentum.x1};
    }
    return x;
  });
  Log::Info(fmt::format("GradientDescent: {}ms (eval={}ms, diff={}ms)", total.Milliseconds(), evaluation.Milliseconds(),
                        differentiation.Milliseconds()));
  return found;
}

}  // namespace Pelko::Statistics
