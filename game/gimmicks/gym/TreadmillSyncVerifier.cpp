#include "game/gimmicks/gym/TreadmillSyncVerifier.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/gym/TreadmillRunner.h"

namespace Doduva {

COMPONENT(TreadmillSyncVerifier);

void TreadmillSyncVerifier::Begin(float measureSeconds) {
  finished_ = false;
  run = true;
  timer_ = 0;
  duration = measureSeconds;
  samples_.clear();
}

void TreadmillSyncVerifier::OnLateFrame() {
  if (!run || finished_) return;
  const auto* runner = Owner().Get<TreadmillRunner>();
  for (const int side : {0, 1})
    for (const char* name : {side == 0 ? "toe.L" : "toe.R", side == 0 ? "Left_Toes" : "Right_Toes"})
      if (!toes_[side]) toes_[side] = Owner().Descendant(name);
  if (!runner || !runner->belt || !toes_[0] || !toes_[1]) {
    finished_ = true;
    return Log::Error(fmt::format("[TreadmillSyncVerifier] {}: 計測できない", Owner().Name()), this);
  }
  const std::array now{toes_[0]->Position(), toes_[1]->Position()};
  const float speed = runner->belt->CurrentSpeed(), seconds = Time::Delta();
  // The first frame has nothing to compare with.
  if (timer_ > 0 && timer_ >= warmup && speed > 0.001f && seconds > 1e-5f) {
    const int standing = now[0].y <= now[1].y ? 0 : 1;
    const Vec3 velocity = (now[standing] - before_[standing]) / seconds;
    samples_.push_back({Dot(runner->belt->BeltTravelWorld(), velocity) / speed, now[standing].y});
  }
  before_ = now;
  timer_ += seconds;
  if (timer_ < warmup + duration) return;
  finished_ = true;
  Report();
}

std::vector<float> TreadmillSyncVerifier::ContactRatios() const {
  float lowest = Infinity;
  for (const Sample& sample : samples_) lowest = std::min(lowest, sample.height);
  std::vector<float> ratios;
  for (const Sample& sample : samples_)
    if (sample.height <= lowest + contactBand) ratios.push_back(sample.ratio);
  std::sort(ratios.begin(), ratios.end());
  return ratios;
}

float TreadmillSyncVerifier::MedianRatio() const {
  const std::vector<float> ratios = ContactRatios();
  return ratios.empty() ? NaN : ratios[ratios.size() / 2];
}

void TreadmillSyncVerifier::Report() const {
  const std::vector<float> ratios = ContactRatios();
  if (ratios.empty())
    return Log::Warning(fmt::format("[TreadmillSyncVerifier] {}: サンプルが0件", Owner().Name()), this);
  const std::size_t n = ratios.size();
  Log::Info(fmt::format("[TreadmillSyncVerifier] {}: ratio 中央値={:.3f} (p25={:.3f} p75={:.3f}) 接地={}/{}件",
                        Owner().Name(), MedianRatio(), ratios[n / 4], ratios[std::min(n - 1, 3 * n / 4)], n,
                        samples_.size()));
}

}  // namespace Doduva
