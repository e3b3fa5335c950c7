// What gimmicks create during play lives under the level's root and goes with it.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Component;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class Level;

class LevelFx {
 public:
  static void SetLevelRoot(SceneObject* root);  // of the level being played; null between levels
  static SceneObject* Root();
  // That it stands in; the one being played when it stands in none.
  static const Level* LevelOf(const Component* context);

  // As large as its template, whatever the level's scale. Null without a template.
  static SceneObject* Spawn(const SceneObject* effect, Vec3 position, Quat rotation = Quat());
  // Turned as its template is; lamps grow with it. For so many seconds; 0: until it ends by itself.
  static SceneObject* Spawn(const SceneObject* effect, Vec3 position, float scale, float lifetime);
  static SceneObject* SpawnOnGround(const SceneObject* effect, Vec3 position);  // turned about the vertical by chance
  // For so many seconds; 0: until it ends by itself.
  static SceneObject* SpawnOnGround(const SceneObject* effect, Vec3 position, float scale, float lifetime);

  static void Detach(SceneObject* fx);  // outlives the object that carried it
  // Emits nothing more, glows no longer, and is gone once its last particles have had so many seconds.
  static void LetDieDown(SceneObject* fx, float lingerSeconds);
  static void Adopt(SceneObject* child);             // the same, but stays where it is between levels
  static void Resize(SceneObject& fx, float scale);  // times its present size, lamps included
  static void ScaleLights(SceneObject* fx, float scale);
  static void ScaleSmoke(SceneObject* fx, float scale);  // 0: none
};

}  // namespace Doduva
