/*
 * Spawns element effects at a place, scaled by the element and with their lights off if wanted,
 * and plays the element's bind sound. Both ways to spawn end in Fitted, which passes a null on, so
 * callers must expect null.
 */
#include "game/gimmicks/ElementSparkFx.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"

namespace Doduva {

namespace {
SceneObject* Fitted(SceneObject* sparks, float scale, bool lit) {
  if (!sparks) return nullptr;
  Bola::BolaElementFx::Fit(*sparks, scale);
  if (!lit) ElementSparkFx::DisableLights(*sparks);
  return sparks;
}
}  // namespace

float ElementSparkFx::ResolveScale(const Bola::BolaElementDefinition* element, float authoredScale) {
  constexpr float least = 0.01f;
  // An authored scale of 0.5 and an element scale of 2 give 1. Each factor is at least 0.01, so
  // zero or a negative value can't collapse or flip the effect; without an element the authored
  // scale counts alone.
  return std::max(authoredScale, least) * (element ? std::max(element->bindFxScale, least) : 1);
}

SceneObject* ElementSparkFx::Spawn(const SceneObject* effect, Vec3 at, const Bola::BolaElementDefinition* element,
                                   float authoredScale, bool lit) {
  return Fitted(LevelFx::SpawnOnGround(effect, at), ResolveScale(element, authoredScale), lit);
}

SceneObject* ElementSparkFx::SpawnFacingCamera(const SceneObject* effect, Vec3 at,
                                               const Bola::BolaElementDefinition* element, float authoredScale,
                                               bool lit) {
  // Needed before the rotation below, which reads the effect itself when there is no main camera.
  if (!effect) return nullptr;
  const Camera* camera = Camera::Main();
  // The camera's forward is reversed, so the effect looks back against the view.
  const Quat rotation = camera ? LookRotation(-camera->Owner().Forward()) : effect->Rotation();
  return Fitted(LevelFx::Spawn(effect, at, rotation), ResolveScale(element, authoredScale), lit);
}

void ElementSparkFx::Crackle(const Bola::BolaElementDefinition* element) {
  if (const auto sound = Bola::BolaElementDefinition::ResolveBindSe(element))
    SeManager::Instance().PlayOncePerFrame(sound, element->bindSeVolume);
}

void ElementSparkFx::DisableLights(SceneObject& fx) {
  // Inactive children are searched as well, or their lights would shine once they are activated.
  for (Light* light : fx.AllInChildren<Light>(Search::IncludeInactive)) light->SetEnabled(false);
}

}  // namespace Doduva
