/*
 * Compares the speed of the lower toe with the belt's and logs a verdict. After the warmup
 * OnLateFrame takes samples until the duration is over too, then Report sums them up. Report and
 * MedianRatio both go through OnTheBelt, which drops the samples of a foot in the air. Begin
 * starts over with no samples but keeps the toes that were found.
 */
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
  // Two names are tried for either side, and the first that is found is kept, so later frames
  // don't search again.
  for (const int side : {0, 1})
    for (const char* name : {side == 0 ? "toe.L" : "toe.R", side == 0 ? "Left_Toes" : "Right_Toes"})
      if (!toes_[side]) toes_[side] = Owner().Descendant(name);
  if (!runner || !runner->belt || !toes_[0] || !toes_[1]) {
    // Finished before the error goes out, so it is logged once and not in every frame.
    finished_ = true;
    return Log::Error(fmt::format("[TreadmillSyncVerifier] {}: belt={} toeL={} toeR={} — 計測できない", Owner().Name(),
                                  ToText(runner && runner->belt), ToText(static_cast<bool>(toes_[0])),
                                  ToText(static_cast<bool>(toes_[1]))),
                      this);
  }
  const std::array now{toes_[0]->Position(), toes_[1]->Position()};
  const float speed = runner->belt->CurrentSpeed(), seconds = Time::Delta();
  // The first frame has nothing to compare with.
  if (timer_ > 0 && timer_ >= warmup && speed > 0.001f && seconds > 1e-5f) {
    // The lower toe is taken for the standing one; at equal heights it is the left.
    const int standing = now[0].y <= now[1].y ? 0 : 1;
    // Both positions belong to the same toe, so a change of feet doesn't add the distance between
    // them.
    const Vec3 velocity = (now[standing] - before_[standing]) / seconds;
    // With a travel direction of length 1, a toe that goes 0.05 m along it in 0.02 s makes 2.5
    // m/s; on a belt of 2.5 m/s the ratio is 1.
    samples_.push_back({Dot(runner->belt->BeltTravelWorld(), velocity) / speed, now[standing].y, speed});
  }
  // Kept during the warmup as well, so the first sample has the frame just before it to compare
  // with.
  before_ = now;
  timer_ += seconds;
  if (timer_ < warmup + duration) return;
  finished_ = true;
  Report();
}

std::vector<TreadmillSyncVerifier::Sample> TreadmillSyncVerifier::OnTheBelt() const {
  std::vector<Sample> standing = samples_;
  if (standing.empty()) return standing;
  const float lowest = std::ranges::min(standing, {}, &Sample::height).height;
  // Heights count from the lowest sample, not from the belt: with 0.10 m as the lowest and a band
  // of 0.05 m, toes up to 0.15 m stay.
  std::erase_if(standing, [&](const Sample& sample) { return sample.height > lowest + contactBand; });
  std::ranges::sort(standing, {}, &Sample::ratio);
  return standing;
}

float TreadmillSyncVerifier::MedianRatio() const {
  const std::vector<Sample> standing = OnTheBelt();
  // Relies on the order by ratio. Of four samples it takes the third, without averaging the middle
  // two.
  return standing.empty() ? NaN : standing[standing.size() / 2].ratio;
}

void TreadmillSyncVerifier::Report() const {
  const std::vector<Sample> standing = OnTheBelt();
  if (standing.empty())
    return Log::Warning(
        fmt::format("[TreadmillSyncVerifier] {}: サンプルが0件（ベルト速度が常に0か、計測時間が短い）", Owner().Name()),
        this);
  const std::size_t n = standing.size();
  const float median = MedianRatio(), p25 = standing[n / 4].ratio, p75 = standing[std::min(n - 1, 3 * n / 4)].ratio;
  // Stays when none of the checks below applies. The median is judged before the spread, so the
  // spread matters only for a median that is neither near 1 nor below -0.5.
  const char* verdict = "★一定倍率のズレ（LocoSpeedMul 未接続 / metersPerTextureRepeat / riderStrideScale の誤り）";
  if (std::abs(median - 1) <= 0.1f)
    verdict = "同期OK";
  else if (median < -0.5f)
    verdict = "★BeltTravelWorld が実際の走行方向と逆（敵の向き / beltTravelLocal）";
  else if (p75 - p25 > 0.5f)
    verdict = "★速度カーブが効いていない（ステート名不一致で normalizedTime が取れていない疑い）";
  const auto [slowest, fastest] = std::ranges::minmax(standing, {}, &Sample::beltSpeed);
  Log::Info(fmt::format("[TreadmillSyncVerifier] {}: ratio 中央値={:.3f} (p25={:.3f} p75={:.3f}) 接地={}/{}件 "
                        "ベルト速度={:.2f}〜{:.2f}m/s つま先Ymin={:.3f} → {}",
                        Owner().Name(), median, p25, p75, n, samples_.size(), slowest.beltSpeed, fastest.beltSpeed,
                        std::ranges::min(standing, {}, &Sample::height).height, verdict),
            this);
}

}  // namespace Doduva
