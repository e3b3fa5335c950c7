// What bolas of wind leave behind where they come in a whirl: the older things of each kind unless newer ones are set.
#pragma once

#include "game/Names.h"

namespace Engine {
class Component;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;

class WindWhirlVisual {
 public:
  static bool ResolveFeatureOn(const Component* context = nullptr);  // null: in the level being played

  // On the ground, and round whoever is whirled; null without an element.
  static SceneObject* ResolveFieldPrefab(const BolaElementDefinition* element, bool featureOn);
  static SceneObject* ResolveTornadoFxPrefab(const BolaElementDefinition* element, bool featureOn);
};

}  // namespace Doduva::Bola
