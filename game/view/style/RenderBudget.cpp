/*
 * Applies the cuts of the config to the global graphics quality, the main camera and the lights,
 * and can take them back. Each quality setting goes through a Cut, which remembers the value from
 * before its first change; lights that lose their shadows are listed with their former kind.
 * ApplyBootSwitches may therefore run several times before RestoreAll, which empties these
 * memories again. Styles ask ResolveSsao and ResolveHdr when they are applied, so that a forced
 * switch outlasts a change of style.
 */
#include "game/view/style/RenderBudget.h"

#include <optional>
#include <utility>

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/view/style/RenderBudgetConfig.h"

namespace Doduva {

ASSET(RenderBudgetConfig);

namespace {

// A setting and what it was before the budget first changed it.
template <class T>
class Cut {
 public:
  explicit Cut(T GraphicsQuality::*setting) : setting_(setting) {}
  // The value from before the first Set, or the present one while nothing is cut.
  T Before() const { return before_.value_or(Graphics::Quality().*setting_); }
  void Set(T value) {
    // Keeps the first value through repeated calls: with 4 samples, Set(1) remembers 4, and a
    // second Set(1) still remembers 4, not 1.
    before_ = Before();
    Graphics::Quality().*setting_ = value;
  }
  void Restore() {
    // The exchange empties the memory, so a second Restore changes nothing and the next Set
    // remembers afresh.
    if (before_) Graphics::Quality().*setting_ = *std::exchange(before_, std::nullopt);
  }

 private:
  T GraphicsQuality::*setting_;
  std::optional<T> before_;
};

struct Cuts {
  Cut<int> verticalSync{&GraphicsQuality::verticalSync}, targetFrameRate{&GraphicsQuality::targetFrameRate};
  Cut<int> samples{&GraphicsQuality::samples}, shadowCascades{&GraphicsQuality::shadowCascades};
  Cut<float> shadowDistance{&GraphicsQuality::shadowDistance}, renderScale{&GraphicsQuality::renderScale};
};
Cuts cuts;

struct DarkenedLight {
  Ref<Light> light;
  ShadowKind before;
};
PerRun<std::vector<DarkenedLight>> shadowless;

// Lights without shadows are passed over. A repeated call thus adds no light that is already dark,
// which would be listed with None as its former kind.
void TakeShadows() {
  std::vector<Light*> lights;
  FindAll(lights);
  for (Light* light : lights)
    if (light->shadows != ShadowKind::None)
      shadowless->push_back({light, std::exchange(light->shadows, ShadowKind::None)});
}

// Takes the switch as a pointer to member, so one rule serves both. Without a config it counts as
// Auto, and the style decides.
bool Resolve(RenderSwitch RenderBudgetConfig::*which, bool fromStyle) {
  const auto config = RenderBudget::Config();
  const RenderSwitch forced = config ? (*config).*which : RenderSwitch::Auto;
  return forced == RenderSwitch::Auto ? fromStyle : forced == RenderSwitch::ForceOn;
}

}  // namespace

std::shared_ptr<RenderBudgetConfig> RenderBudget::Config() {
  return Assets::Load<RenderBudgetConfig>("RenderBudgetConfig");
}

bool RenderBudget::ResolveSsao(bool fromStyle) { return Resolve(&RenderBudgetConfig::ssao, fromStyle); }
bool RenderBudget::ResolveHdr(bool fromStyle) { return Resolve(&RenderBudgetConfig::hdr, fromStyle); }

void RenderBudget::ApplyBootSwitches() {
  const auto config = Config();
  if (!config) return;
  std::string summary;
  const auto tell = [&](std::string_view what, const auto& value) { summary += fmt::format("{}={} ", what, value); };

  if (config->frameCap == FrameCapMode::Cap60NoVSync) {
    cuts.verticalSync.Set(0);
    cuts.targetFrameRate.Set(60);
    tell("frameCap", "Cap60NoVSync");
  }
  if (config->hdr != RenderSwitch::Auto) {
    // The false has no effect here, because Auto is ruled out above. The camera's value isn't
    // remembered, so RestoreAll leaves it.
    const bool isOn = ResolveHdr(false);
    if (Camera* camera = Camera::Main()) camera->hdr = isOn;
    tell("hdr", ToText(isOn));
  }
  if (config->msaa != RenderSwitch::Auto) {
    // ForceOn doesn't raise the sample count; it goes back to the one from before the cut. With 4
    // at first, ForceOff gives 1 and a later ForceOn gives 4 again.
    cuts.samples.Set(config->msaa == RenderSwitch::ForceOn ? cuts.samples.Before() : 1);
    tell("msaa", Graphics::Quality().samples);
  }
  if (config->mainLightShadows == RenderSwitch::ForceOff) {
    TakeShadows();
    tell("mainLightShadows", fmt::format("off({})", shadowless->size()));
  }
  if (config->shadowDistanceOverride > 0) {
    cuts.shadowDistance.Set(config->shadowDistanceOverride);
    tell("shadowDistance", config->shadowDistanceOverride);
  }
  // Counts outside 1 to 4, such as 0 or 5, leave the cascades as they are.
  if (config->shadowCascadeCountOverride >= 1 && config->shadowCascadeCountOverride <= 4) {
    cuts.shadowCascades.Set(config->shadowCascadeCountOverride);
    tell("cascades", config->shadowCascadeCountOverride);
  }
  if (config->renderScaleOverride > 0) {
    cuts.renderScale.Set(config->renderScaleOverride);
    tell("renderScale", config->renderScaleOverride);
  }
  if (config->logAppliedSettings && !summary.empty()) Log::Info("[RenderBudget] " + summary);
}

void RenderBudget::RestoreAll() {
  cuts.verticalSync.Restore();
  cuts.targetFrameRate.Restore();
  cuts.samples.Restore();
  cuts.shadowCascades.Restore();
  cuts.shadowDistance.Restore();
  cuts.renderScale.Restore();
  // Lights that were destroyed since then are skipped.
  for (const auto& [light, before] : *shadowless)
    if (light) light->shadows = before;
  shadowless->clear();
}

}  // namespace Doduva
