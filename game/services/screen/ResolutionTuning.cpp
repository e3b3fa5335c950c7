/*
 * Turns a dpi, a sample count and a shadow choice into render settings, and walks between such
 * settings in single steps. TryChangeResolution converts the frame time to fps, updates the
 * learned cost in the record, predicts how both neighbours would run, weighs them against staying
 * and draws one. TryApplyResolution puts the drawn one into effect and stores it. What is learned
 * lives in the caller's record, so it lasts only if that is saved; the object itself keeps the
 * screen's dpi, the shadow override and the random stream.
 */
#include "game/services/screen/ResolutionTuning.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"
#include "game/view/style/RenderBudget.h"

namespace Pelko::HyperCasual {

namespace {
constexpr float Step = 1.1f;    // between two resolutions
constexpr float UsualDpi = 96;  // of screens that don't tell
constexpr int MostSamples = 4;

// 541.2 becomes 542 and then 544, the next multiple of 4. Only the log uses it.
int RoundUp4(float pixels) { return (static_cast<int>(std::ceil(pixels)) + 3) & ~3; }

// chance first holds a bare weight and becomes a probability once the total is known; it stays 0
// for a step up that isn't allowed.
struct Option {
  ResolutionTuning::Setting setting;
  float fps = 0;
  float value = 0;
  double chance = 0;
};

// The render budget cuts the new picture as it did the old one.
void Change(const std::function<void(GraphicsQuality&)>& change) {
  Doduva::RenderBudget::RestoreAll();
  change(Graphics::Quality());
  Doduva::RenderBudget::ApplyBootSwitches();
}
}  // namespace

// The settings are kept by reference and must outlive this object.
ResolutionTuning::ResolutionTuning(const SystemService::ResolutionSettings& settings)
    : settings_(settings),
      physicalDpi_(Device::ScreenDpi() > 0 ? Device::ScreenDpi() : UsualDpi),
      random_(Random::ClockSeed()) {}

// ---- Settings ------------------------------------------------------------------------------------

float ResolutionTuning::ApplyResolution(float dpi, int msaa, bool shadowCascadeEnabled) {
  const float width = Graphics::ScreenSize().x, height = Graphics::ScreenSize().y;
  // The scale at which the shorter side still has minVmin pixels. On 1080 x 2340 at 400 dpi with
  // minVmin 540 it is 0.5, so a wish for 160 dpi, scale 0.4, is raised to 0.5 and 200 is returned.
  // The cap of 1 comes last and wins even over this minimum.
  const float least = static_cast<float>(settings_.minVmin) / std::min(width, height);
  const float scale = std::min(std::max(dpi / physicalDpi_, least), 1.0f);
  const int shadowMap = ShadowMapFor(scale * std::max(width, height));
  const int shadowSize = settings_.urpAssets[static_cast<std::size_t>(shadowMap)];
  if (msaa != 2 && msaa != MostSamples) msaa = 1;

  Change([&](GraphicsQuality& quality) {
    quality.renderScale = scale;
    quality.samples = msaa;
    quality.shadowSize = shadowSize;
    // The count also serves as memory: SetShadowDistanceOverride reads from it whether cascades
    // are on.
    quality.shadowCascades = shadowCascadeEnabled ? 2 : 1;
    quality.shadowDistance = ShadowDistance(shadowCascadeEnabled);
  });

  Log::Info(
      fmt::format("SetReso: {}x{} physicalDpi={} settingDpi={} {}x{} scale={} shadow={} msaa={} index={} "
                  "cascadeS={}",
                  RoundUp4(scale * width), RoundUp4(scale * height), physicalDpi_, dpi, width, height, scale,
                  shadowSize, msaa, shadowMap, ToText(shadowCascadeEnabled)));
  // The dpi after the limits, not the one asked for. At the lower limit a further step down gives
  // the same dpi again.
  return physicalDpi_ * scale;
}

// The smallest shadow map that has more pixels than the picture is long, else the largest.
int ResolutionTuning::ShadowMapFor(float longSide) const {
  const std::vector<int>& sizes = settings_.urpAssets;
  // Has to come before the search, which would otherwise read past an empty list.
  if (sizes.empty()) throw std::runtime_error(fmt::format("解像度がありえない: {}", longSide));
  // Starting from the largest makes it the fallback. Of 1024, 2048 and 4096, a long side of 1500
  // picks 2048, and 5000 picks 4096; the order in the list doesn't matter.
  auto best = std::max_element(sizes.begin(), sizes.end());
  for (auto size = sizes.begin(); size != sizes.end(); ++size)
    if (static_cast<float>(*size) > longSide && *size < *best) best = size;
  return static_cast<int>(best - sizes.begin());
}

void ResolutionTuning::SetShadowDistanceOverride(float value) {
  // Must be set before Change, whose step reads it through ShadowDistance. It also holds for later
  // calls of ApplyResolution, until it is cleared.
  shadowDistanceOverride_ = value;
  Change([this](GraphicsQuality& quality) { quality.shadowDistance = ShadowDistance(quality.shadowCascades > 1); });
}

float ResolutionTuning::ShadowDistance(bool cascaded) const {
  return shadowDistanceOverride_ > 0 ? shadowDistanceOverride_ : settings_.GetShadowDistance(cascaded);
}

// Gives up the cascades first, then samples from 4 to 2 to 1, and only then dpi; UpResolution goes
// the opposite way. There is no lower bound here, as ApplyResolution sets it.
ResolutionTuning::Setting ResolutionTuning::DownResolution(Setting from) const {
  if (from.shadowCascadeEnabled)
    from.shadowCascadeEnabled = false;
  else if (from.msaa > 1)
    from.msaa /= 2;
  else
    from.dpi /= Step;
  return from;
}

// At the top the setting comes back unchanged, which TryChangeResolution takes as a sign that
// there is no step up.
ResolutionTuning::Setting ResolutionTuning::UpResolution(Setting from) const {
  if (from.dpi < physicalDpi_)
    from.dpi = std::min(from.dpi * Step, physicalDpi_);
  else if (from.msaa < MostSamples)
    from.msaa *= 2;
  else if (settings_.shadowCascadeEnabled)
    from.shadowCascadeEnabled = true;
  return from;
}

// ---- The choice ----------------------------------------------------------------------------------

float ResolutionTuning::CalcDpiScore(const Setting& setting) const {
  // Expresses samples and cascades as if they were dpi: with a power of 0.5, 4 samples count like
  // twice the dpi.
  return std::pow(static_cast<float>(setting.msaa), settings_.resoScoreMsaaPower) * setting.dpi *
         (setting.shadowCascadeEnabled ? settings_.resoScoreCascadeFactor : 1);
}

float ResolutionTuning::CalcResoScore(float fps, const Setting& setting, float maxFps) const {
  // Smoothness times fineness: half of maxFps at a score equal to the physical dpi gives 0.5. A
  // larger premium makes a coarse picture count for less.
  return fps / maxFps * std::pow(CalcDpiScore(setting) / physicalDpi_, settings_.resolutionPremium);
}

bool ResolutionTuning::TryChangeResolution(SystemService::SaveData& record, double avgFrameTime, bool downOnly) {
  if (avgFrameTime <= 0) return false;
  const auto fps = static_cast<float>(1000 / avgFrameTime);
  // At least 1, since CalcResoScore divides by it.
  const auto maxFps =
      static_cast<float>(std::max(1, std::min(Graphics::RefreshRate(), Graphics::Quality().targetFrameRate)));
  const Setting current{record.urpDpi, record.msaa, record.shadowCascadeEnabled};
  const float score = CalcDpiScore(current);

  if (record.prevFps <= 0) record.prevFps = maxFps;
  if (record.prevUrpDpi <= 0) record.prevUrpDpi = record.urpDpi;
  const float gained = score - CalcDpiScore({record.prevUrpDpi, record.prevMsaa, record.prevShadowCascadeEnabled});
  // A running average. With an update share of 0.2 and a slope of 0, going from score 200 to 220
  // while fps falls from 60 to 56 measures -0.2 and leaves -0.04. Without a gain there is no new
  // measurement, and the old slope only shrinks.
  record.dFpsPerReso *= 1 - settings_.fpsResoRatioUpdate;
  if (gained > 0) record.dFpsPerReso += (fps - record.prevFps) / gained * settings_.fpsResoRatioUpdate;
  const float slope = std::min(record.dFpsPerReso, 0.0f);  // a finer picture is never faster

  std::array<Option, 3> options{Option{DownResolution(current)}, Option{current}, Option{UpResolution(current)}};
  auto& [low, same, high] = options;
  // Otherwise the same setting would take part in the draw twice.
  downOnly |= high.setting == current;
  double total = 0;
  for (Option& option : options) {
    // At 50 fps with a slope of -0.1, a score higher by 20 predicts 48. The floor of 0 matters
    // because a negative number raised to a fractional power is NaN.
    option.fps = std::max(fps + (CalcDpiScore(option.setting) - score) * slope, 0.0f);
    option.value = CalcResoScore(option.fps, option.setting, maxFps);
    if (&option == &high && downOnly) continue;
    option.chance = std::pow(static_cast<double>(option.value), settings_.resoScorePower);
    total += option.chance;
  }
  // If all weights are 0, or the sum overflows or is NaN, the allowed options get equal chances
  // instead.
  const bool canWeigh = total > 0 && std::isfinite(total);
  for (Option& option : options)
    if (&option != &high || !downOnly) option.chance = canWeigh ? option.chance / total : downOnly ? 1.0 / 2 : 1.0 / 3;

  std::string report = fmt::format("Physical {} MaxFps: {} dFps/Reso={}", physicalDpi_, maxFps, slope);
  const auto tell = [&](const char* name, const char* gap, const Option& option) {
    report +=
        fmt::format("\n\t{}: {} {}{}S={} P={}", name, option.fps, option.setting.dpi, gap, option.value, option.chance);
  };
  tell("L", " ", low);
  tell("C", "  ", same);
  tell("H", " ", high);
  Log::Info(report);

  const double drawn = random_.Double();
  // With chances 0.5, 0.3 and 0.2, a draw of 0.6 stays and 0.9 goes up. With downOnly the middle
  // option also takes what rounding leaves over.
  const Option& chosen = drawn < low.chance ? low : drawn < low.chance + same.chance || downOnly ? same : high;
  // Noted before TryApplyResolution overwrites the current fields, and also when the setting stays
  // and false is returned; the next call measures its gain against these.
  record.prevFps = fps;
  record.prevUrpDpi = current.dpi;
  record.prevMsaa = current.msaa;
  record.prevShadowCascadeEnabled = current.shadowCascadeEnabled;
  return TryApplyResolution(record, chosen.setting, fps);
}

bool ResolutionTuning::TryApplyResolution(SystemService::SaveData& record, const Setting& chosen, float fps) {
  const Setting before{record.urpDpi, record.msaa, record.shadowCascadeEnabled};
  if (chosen == before) return false;
  // Stores the dpi that the limits allowed, so the next step starts from what is really shown.
  record.urpDpi = ApplyResolution(chosen.dpi, chosen.msaa, chosen.shadowCascadeEnabled);
  record.msaa = chosen.msaa;
  record.shadowCascadeEnabled = chosen.shadowCascadeEnabled;
  Log::Info(fmt::format("TryApplyResolution: fps={:.2f} dpi: {} -> {} aa: {} -> {} shadow: {} -> {}", fps, before.dpi,
                        record.urpDpi, before.msaa, record.msaa, ToText(before.shadowCascadeEnabled),
                        ToText(record.shadowCascadeEnabled)));
  return true;
}

}  // namespace Pelko::HyperCasual
