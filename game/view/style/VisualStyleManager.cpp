/*
 * Chooses a style and writes its sky, ambient light, fog, effects and sun into the scene. SetStyle
 * applies the game's style, ApplyToLevel the level's own if it has one, and both go through
 * ApplySceneScope and then, for a level, ApplyLevelScope. ApplyLevelEnvironment and
 * ApplyEnvironmentStyle change the scene alone. The steps read envLevel_ for what the level
 * overrides, so it has to be set before them. Where neither level, preset nor style has a say,
 * most values come from the look and sun kept in OnCreate.
 */
#include "game/view/style/VisualStyleManager.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/levels/Level.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/LineDrawer.h"
#include "game/view/style/LevelLightingPreset.h"
#include "game/view/style/LevelLightingTable.h"
#include "game/view/style/RenderBudget.h"
#include "game/view/style/VisualStyleDefinition.h"
#include "game/view/style/VolumeProfile.h"

namespace Doduva {

COMPONENT(VisualStyleManager);

namespace {
PerRun<Ref<VisualStyleManager>> instance;
PerRun<int> ambientRevision;
}  // namespace

VisualStyleManager* VisualStyleManager::Instance() { return instance->get(); }

bool VisualStyleManager::AreEnemiesReskinned() {
  const auto* styles = Instance();
  // Asks the applied style, which may be the level's own, not the game's.
  return styles && styles->AppliedStyle() && styles->AppliedStyle()->enemyMaterial;
}
int VisualStyleManager::AmbientRevision() { return *ambientRevision; }

VisualStyleManager::VisualStyleManager() = default;
VisualStyleManager::~VisualStyleManager() = default;

void VisualStyleManager::OnCreate() {
  *instance = this;
  if (!targetCamera) targetCamera = Camera::Main();
  // Look and sun must be read before SetStyle changes them; otherwise the first style would pass
  // for the scene's own state.
  initialLook_ = Look();
  initialSun_ = SunNow();
  // No level is known yet, so this dresses the scene alone; levels follow through the event below.
  SetStyle(defaultStyleIndex);
  Level::Started->Add(this, [this](Level& level) { ApplyToLevel(&level); });
}

// ---- Styles ------------------------------------------------------------------------------------

VisualStyleManager::Style VisualStyleManager::CurrentStyle() const {
  // Null while the list is empty, as the index is then 0 and so is the count.
  return currentIndex_ < StyleCount() ? styles[static_cast<std::size_t>(currentIndex_)] : nullptr;
}

void VisualStyleManager::SetStyle(int index) {
  // With an empty list the upper limit below would be -1, under the lower one, which std::clamp
  // doesn't allow.
  if (styles.empty()) return;
  // With three styles, index 7 becomes 2 and -1 becomes 0.
  currentIndex_ = std::clamp(index, 0, StyleCount() - 1);
  // Also takes the place of a level's own style, until ApplyToLevel runs again.
  appliedStyle_ = CurrentStyle();
  ApplySceneScope(appliedStyle_.get());
  // The scene no longer shows what ApplyEnvironmentStyle put there, so its next call must not be
  // skipped as a repeat.
  environment_.reset();
  if (currentLevel_) {
    ApplyLevelScope(appliedStyle_.get());
    if (launcher_) launcher_->ReskinLiveBolas();
  }
  Log::Info(fmt::format("[VisualStyle] スタイル '{0}' を適用 (index={1})",
                        appliedStyle_ ? appliedStyle_->styleName : "(null)", currentIndex_));
}

void VisualStyleManager::ApplyToLevel(Level* level) {
  if (!level) return;
  // Set before the scene is dressed, because preset, sky and fog are looked up through envLevel_.
  currentLevel_ = envLevel_ = level;
  FindTargets(*level);
  appliedStyle_ = level->visualStyleOverride ? level->visualStyleOverride : CurrentStyle();
  ApplySceneScope(appliedStyle_.get());
  ApplyLevelScope(appliedStyle_.get());
  environment_.reset();
}

// Leaves currentLevel_, the applied style, the materials and the camera's effects alone.
void VisualStyleManager::ApplyLevelEnvironment(Level* level) {
  envLevel_ = level;
  const VisualStyleDefinition* style = appliedStyle_.get();
  const auto preset = Lighting(style);
  ApplySkybox(style, preset.get());
  ApplyFog(style);
  // Ambient light and sun are touched if a preset is to come or the last one has to go. Otherwise
  // they stay, and the ambient count with them.
  if (!preset && !lightingPresetActive_) return;
  ApplyAmbient(style, preset.get());
  ApplySun(style, preset.get());
}

void VisualStyleManager::ApplyEnvironmentStyle(const Style& style, Level* level) {
  const std::pair<Style, Ref<Level>> wanted(style, level);
  // Style and level must both be the same for a call to be skipped. A change made elsewhere isn't
  // noticed here, which is why the other ways to set the scene reset environment_.
  if (environment_ == wanted) return;
  environment_ = wanted;
  envLevel_ = level;
  ApplySceneScope(style.get());
}

VisualStyleManager::Sun VisualStyleManager::SunNow() const {
  const Light* sun = directionalLight.get();
  // Without a sun the default values are returned, and SetSun ignores them in turn.
  return sun ? Sun{sun->intensity, sun->color, sun->shadowStrength, sun->Owner().Rotation()} : Sun();
}

void VisualStyleManager::SetSun(const Sun& sun) {
  if (!directionalLight) return;
  directionalLight->intensity = sun.intensity;
  directionalLight->color = sun.color;
  directionalLight->shadowStrength = sun.shadowStrength;
  directionalLight->Owner().SetRotation(sun.rotation);
}

VisualStyleManager::Scenery VisualStyleManager::KeepScenery() const {
  const Camera* camera = targetCamera.get();
  return {Look(),           SunNow(), lightingPresetActive_, camera && camera->postProcessing, camera && camera->hdr,
          *ambientRevision, envLevel_};
}

// Writes the kept values straight back instead of applying a style, so changes that gimmicks had
// made return too. The ambient count goes back with the light it belongs to: whoever wrote that
// light last finds the number it remembers. The preset flag has to match the sun again, since
// ApplySun decides by it what to undo.
void VisualStyleManager::ReturnScenery(const Scenery& kept) {
  Look() = kept.look;
  SetSun(kept.sun);
  lightingPresetActive_ = kept.lightingPresetActive;
  *ambientRevision = kept.ambientRevision;
  envLevel_ = kept.level;
  environment_.reset();
  if (!targetCamera) return;
  targetCamera->postProcessing = kept.postProcessing;
  targetCamera->hdr = kept.hdr;
}

// ---- The scene ---------------------------------------------------------------------------------

std::shared_ptr<LevelLightingPreset> VisualStyleManager::ResolveLightingPreset(const LevelLightingTable* table,
                                                                               const Level* level) {
  // Matches the name of the level's object; without a table or a level there is no preset.
  return table && level ? table->Resolve(level->Owner().Name()) : nullptr;
}

std::shared_ptr<LevelLightingPreset> VisualStyleManager::Lighting(const VisualStyleDefinition* style) const {
  // An entry in the table beats the preset of the style, so such a level keeps its light under
  // every style.
  if (auto ofLevel = ResolveLightingPreset(LevelLightingTable::Load().get(), envLevel_.get())) return ofLevel;
  return style ? style->lighting : nullptr;
}

void VisualStyleManager::ApplySceneScope(const VisualStyleDefinition* style) {
  const auto preset = Lighting(style);
  ApplySkybox(style, preset.get());
  ApplyAmbient(style, preset.get());
  ApplyFog(style);
  ApplyPostProcessing(style);
  ApplySun(style, preset.get());
}

void VisualStyleManager::ApplySkybox(const VisualStyleDefinition* style, const LevelLightingPreset* preset) {
  // The first that is set wins: the level's sky, the preset's, the style's, then the one from the
  // start. Going back to the start keeps the sky of an earlier level from lingering.
  if (envLevel_ && envLevel_->skyboxOverride)
    Look().sky = envLevel_->skyboxOverride;
  else if (preset && preset->skybox)
    Look().sky = preset->skybox;
  else
    Look().sky = style && style->skyboxMaterial ? style->skyboxMaterial : initialLook_.sky;
}

void VisualStyleManager::ApplyAmbient(const VisualStyleDefinition* style, const LevelLightingPreset* preset) {
  SceneLook& look = Look();
  if (preset) {
    look.ambient = AmbientKind::Gradient;
    look.ambientSky = preset->ambientSkyColor;
    look.ambientEquator = preset->ambientEquatorColor;
    look.ambientGround = preset->ambientGroundColor;
  } else if (style && style->overrideAmbient) {
    // One colour is enough for the flat kind; equator and ground keep their former values, and the
    // other two branches set them anew.
    look.ambient = AmbientKind::Flat;
    look.ambientSky = style->ambientColor;
  } else {
    look.ambient = initialLook_.ambient;
    look.ambientSky = initialLook_.ambientSky;
    look.ambientEquator = initialLook_.ambientEquator;
    look.ambientGround = initialLook_.ambientGround;
  }
  // Counts each call, even one that sets the same colours, so an equal number means that no style
  // has touched the ambient light in between.
  ++*ambientRevision;
}

void VisualStyleManager::ApplyFog(const VisualStyleDefinition* style) {
  SceneLook& look = Look();
  const auto set = [&](FogKind kind, Color color, float density, float start, float end) {
    look.fog = kind;
    look.fogColor = color;
    look.fogDensity = density;
    look.fogStart = start;
    look.fogEnd = end;
  };
  // The level's fog goes first, then the style's. A style that overrides fog without enabling it
  // turns it off.
  if (envLevel_ && envLevel_->fog.enabled) {
    const LevelFogSettings& fog = envLevel_->fog;
    set(fog.mode, fog.color, fog.density, fog.startDistance, fog.endDistance);
  } else if (style && style->overrideFog) {
    set(style->fogEnabled ? style->fogMode : FogKind::Off, style->fogColor, style->fogDensity, style->fogStartDistance,
        style->fogEndDistance);
  } else {
    // Colour, density and distances stay as they were. The fog of the start isn't brought back,
    // unlike sky and ambient light.
    look.fog = FogKind::Off;
  }
}

void VisualStyleManager::ApplyPostProcessing(const VisualStyleDefinition* style) {
  const bool isOn = style && style->enablePostProcessing;
  if (targetCamera) {
    targetCamera->postProcessing = isOn;
    // The style wants HDR along with its effects, but a switch forced in the budget wins.
    targetCamera->hdr = RenderBudget::ResolveHdr(isOn);
  }
  const VolumeProfile* profile = style ? style->volumeProfile.get() : nullptr;
  // The profile counts even if the style's effects are off. Without one the bloom of the start
  // returns, so that nothing stays from the style before.
  Look().bloom = profile ? profile->bloom : initialLook_.bloom;
  Look().bloomThreshold = profile ? profile->bloomThreshold : initialLook_.bloomThreshold;
  Look().occlusion = RenderBudget::ResolveSsao(style && style->enableSsao);
}

void VisualStyleManager::ApplySun(const VisualStyleDefinition* style, const LevelLightingPreset* preset) {
  Light* sun = directionalLight.get();
  if (!sun) return;
  if (preset) {
    sun->intensity = preset->sunIntensity;
    sun->color = preset->sunColor;
    sun->shadowStrength = preset->shadowStrength;
    // A preset without a rotation takes the one from the start, not the present one, which an
    // earlier preset may have turned.
    sun->Owner().SetRotation(preset->overrideSunRotation ? Euler(preset->sunEuler) : initialSun_.rotation);
  } else {
    const bool isOverridden = style && style->overrideLight;
    sun->intensity = isOverridden ? style->lightIntensity : initialSun_.intensity;
    sun->color = isOverridden ? style->lightColor : initialSun_.color;
    // The flag still tells of the previous call. The first call without a preset undoes shadow
    // strength and rotation, and later ones leave both alone.
    if (lightingPresetActive_) {  // otherwise they may be somebody else's
      sun->shadowStrength = initialSun_.shadowStrength;
      sun->Owner().SetRotation(initialSun_.rotation);
    }
  }
  // Must come last, as the branch above needs the old value.
  lightingPresetActive_ = preset != nullptr;
}

}  // namespace Doduva
