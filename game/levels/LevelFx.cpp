/*
 * Creates effects under the root of the level being played, and resizes, re-parents and ends them.
 * SetLevelRoot must have set the root first; without one, effects are created with a null parent
 * and LetDieDown destroys at once. The longer overloads of Spawn and SpawnOnGround build on the
 * short ones, which cancel the root's scale, and then add a size and a lifetime.
 */
#include "game/levels/LevelFx.h"

#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "game/elements/look/FxLightScaler.h"
#include "game/elements/look/SmokeSystems.h"
#include "game/levels/Level.h"
#include "game/levels/floor/FloorFxRotation.h"

namespace Doduva {

namespace {
PerRun<Ref<SceneObject>> levelRoot;

bool IsUnit(Vec3 scale) { return Approximately(scale.x, 1) && Approximately(scale.y, 1) && Approximately(scale.z, 1); }
// A root axis scaled to about zero can't be cancelled, so the template's own value is kept instead
// of dividing by zero.
float Over(float own, float rootScale) { return Approximately(rootScale, 0) ? own : own / rootScale; }

// With the last flames, not with the last smoke.
void FadeLights(SceneObject& fx) {
  constexpr float seconds = 0.4f;
  // Existing lives let go of their lights, so that only the fade added below drives the intensity.
  for (EffectLife* life : fx.AllInChildren<EffectLife>(Search::IncludeInactive)) life->lights.clear();
  const auto lights = fx.AllInChildren<Light>(Search::IncludeInactive);
  if (lights.empty()) return;
  auto& fade = fx.Add<EffectLife>();
  // The end of the fade must not end the effect: its smoke may still linger, and LetDieDown sets
  // the time of destruction itself.
  fade.atEnd = EffectEnd::Nothing;
  for (Light* light : lights)
    fade.lights.push_back({.light = light, .intensityStart = light->intensity, .seconds = seconds});
}
}  // namespace

void LevelFx::SetLevelRoot(SceneObject* root) { *levelRoot = root; }
SceneObject* LevelFx::Root() { return levelRoot->get(); }

const Level* LevelFx::LevelOf(const Component* context) {
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  // The level above the context wins; the root is asked only when there is none.
  return level || !Root() ? level : Root()->InParents<Level>(Search::IncludeInactive);
}

SceneObject* LevelFx::Spawn(const SceneObject* effect, Vec3 position, Quat rotation) {
  if (!effect) return nullptr;
  SceneObject& fx = Instantiate(*effect, position, rotation, Root());
  const Vec3 own = effect->LocalScale(), scale = Root() ? Root()->Scale() : One;
  // The parent's scale multiplies the local one, so it is divided out per axis: under a root
  // scaled by 2, a template of size 1 gets 0.5 and appears as 1 again.
  if (!IsUnit(scale)) fx.SetLocalScale({Over(own.x, scale.x), Over(own.y, scale.y), Over(own.z, scale.z)});
  return &fx;
}

SceneObject* LevelFx::Spawn(const SceneObject* effect, Vec3 position, float scale, float lifetime) {
  SceneObject* fx = effect ? Spawn(effect, position, effect->Rotation()) : nullptr;
  if (!fx) return nullptr;
  if (!Approximately(scale, 1)) Resize(*fx, scale);
  if (lifetime > 0) Destroy(fx, lifetime);
  return fx;
}

SceneObject* LevelFx::SpawnOnGround(const SceneObject* effect, Vec3 position) {
  return effect ? Spawn(effect, position, FloorFxRotation::Compose(effect->Rotation(), FloorFxRotation::RandomYaw()))
                : nullptr;
}

SceneObject* LevelFx::SpawnOnGround(const SceneObject* effect, Vec3 position, float scale, float lifetime) {
  SceneObject* fx = SpawnOnGround(effect, position);
  if (!fx) return nullptr;
  // Unlike Resize, this leaves the lights as they are. The floor of 0.01 keeps a zero or negative
  // scale from flattening or mirroring the effect.
  fx->SetLocalScale(fx->LocalScale() * std::max(scale, 0.01f));
  if (lifetime > 0) Destroy(fx, lifetime);
  return fx;
}

void LevelFx::Detach(SceneObject* fx) {
  if (fx) fx->SetParent(Root());
}

void LevelFx::LetDieDown(SceneObject* fx, float lingerSeconds) {
  if (!fx || !Root()) return Destroy(fx);  // the level goes, and its smoke with it
  // Moved to the root before anything else, so that the smoke survives when the former parent is
  // destroyed.
  Detach(fx);
  FadeLights(*fx);
  for (ParticleSystem* particles : fx->AllInChildren<ParticleSystem>(Search::IncludeInactive))
    particles->StopEmitting(false);
  Destroy(fx, std::max(lingerSeconds, 0.1f));
}

void LevelFx::Adopt(SceneObject* child) {
  if (child && Root()) child->SetParent(Root());
}

void LevelFx::Resize(SceneObject& fx, float scale) {
  fx.SetLocalScale(fx.LocalScale() * std::max(scale, 0.01f));
  // Lights may go down to 0 while the size stops at 0.01: a scale of 0 leaves a hundredth of the
  // size and no light.
  ScaleLights(&fx, std::max(scale, 0.0f));
}

void LevelFx::ScaleLights(SceneObject* fx, float scale) { FxLightScaler::Scale(fx, scale, scale); }

void LevelFx::ScaleSmoke(SceneObject* fx, float scale) {
  if (Approximately(scale, 1)) return;
  for (ParticleSystem* smoke : SmokeSystems::Of(fx)) {
    if (scale <= 0)
      smoke->emission.enabled = false;
    else {
      // Rate and particle size both shrink, so 0.5 means half as many puffs, each half as large.
      smoke->emission.rateMultiplier *= scale;
      smoke->main.startSize.Scale(scale);
    }
  }
}

}  // namespace Doduva
