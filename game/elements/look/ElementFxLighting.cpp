/*
 * Scales the lamps of effects by an intensity and a range multiplier, taken from the level's
 * ambient light or from its override. Publish has to fill the shared gate first; until then Apply
 * does nothing. The measured brightness is kept there until the ambient light or the config
 * changes.
 */
#include "game/elements/look/ElementFxLighting.h"

#include "engine/core/PerRun.h"
#include "engine/picture/Camera.h"
#include "game/elements/look/FxLightScaler.h"
#include "game/elements/look/LevelElementFxLightOverride.h"
#include "game/levels/Level.h"
#include "game/throw/BolaConfig.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva::Bola {

namespace {

struct Gate {
  bool enabled = false;
  std::shared_ptr<const BolaConfig> config;
  Ref<LevelElementFxLightOverride> levelOverride;
  int measuredRevision = -1;  // of the level's ambient light
  float brightness = 1;
};
PerRun<Gate> gate;

float MeasureBrightness(const BolaConfig& config) {
  const SceneLook& look = Look();
  const float sky = ElementFxLighting::Luminance(look.ambientSky);
  const float sides = ElementFxLighting::Luminance(look.ambientEquator),
              ground = ElementFxLighting::Luminance(look.ambientGround);
  // Flat ambient light has only the sky color. Otherwise luminances of 0.6, 0.3 and 0 average 0.3,
  // which lies halfway, at 0.5, between anchors of 0.1 and 0.5.
  return ElementFxLighting::Normalize(look.ambient == AmbientKind::Flat ? sky : (sky + sides + ground) / 3,
                                      config.elementFxDarkAnchor, config.elementFxBrightAnchor);
}

}  // namespace

bool ElementFxLighting::ResolveGate(const Level* level) { return level && level->elementFxLightingEnabled; }

void ElementFxLighting::Publish(bool levelEnabled, std::shared_ptr<const BolaConfig> config,
                                LevelElementFxLightOverride* levelOverride) {
  gate->enabled = levelEnabled;
  // Another config may have other anchors, so the kept brightness no longer holds. The comparison
  // must come before the move below.
  if (config != gate->config) gate->measuredRevision = -1;
  gate->config = std::move(config);
  gate->levelOverride = levelOverride;
}

bool ElementFxLighting::Enabled() { return gate->enabled && gate->config; }

void ElementFxLighting::Apply(SceneObject* effect) {
  if (!effect || !Enabled()) return;
  const Multipliers by = ResolveMultipliers();
  FxLightScaler::Scale(effect, by.intensity, by.range);
}

ElementFxLighting::Multipliers ElementFxLighting::ResolveMultipliers() {
  const LevelElementFxLightOverride* by = gate->levelOverride.get();
  // Manual values bypass brightness and config but keep to the same limits.
  if (by && by->mode == ElementFxLightOverrideMode::Manual)
    return {Clamp(by->manualIntensityMul, MinMul, MaxIntensityMul), Clamp(by->manualRangeMul, MinMul, MaxRangeMul)};
  return gate->config ? MultipliersFor(Brightness(), *gate->config) : Multipliers{};
}

float ElementFxLighting::Brightness() {
  const LevelElementFxLightOverride* by = gate->levelOverride.get();
  if (by && by->mode == ElementFxLightOverrideMode::ForceDark) return 0;
  if ((by && by->mode == ElementFxLightOverrideMode::ForceBright) || !gate->config) return 1;
  // The exchange stores the new revision and yields the old one, so measuring happens only when
  // they differ.
  if (std::exchange(gate->measuredRevision, VisualStyleManager::AmbientRevision()) !=
      VisualStyleManager::AmbientRevision())
    gate->brightness = MeasureBrightness(*gate->config);
  return gate->brightness;
}

float ElementFxLighting::Normalize(float luminance, float darkAnchor, float brightAnchor) {
  const float span = brightAnchor - darkAnchor;
  // Written as a negation so that a NaN span also counts as bright, like equal or reversed
  // anchors.
  return std::isnan(luminance) || !(span > 0) ? 1 : Clamp01((luminance - darkAnchor) / span);
}

ElementFxLighting::Multipliers ElementFxLighting::MultipliersFor(float brightness, const BolaConfig& config) {
  const float share = std::isnan(brightness) ? 1 : brightness;
  // With multipliers of 2 for dark and 0.5 for bright, a brightness of 0.25 gives 1.625.
  return {
      Clamp(Lerp(config.elementFxDarkIntensityMul, config.elementFxBrightIntensityMul, share), MinMul, MaxIntensityMul),
      Clamp(Lerp(config.elementFxDarkRangeMul, config.elementFxBrightRangeMul, share), MinMul, MaxRangeMul)};
}

}  // namespace Doduva::Bola
