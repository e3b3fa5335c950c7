// Whether bolas of wind come in a whirl, and what that changes.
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
  static bool ResolveFeatureOn(const Component& context);  // in its level; in the one being played when it stands in none

  static SceneObject* ResolveWeightFxPrefab(const BolaElementDefinition* element, bool featureOn);
  static float ResolveWeightFxScale(const BolaElementDefinition* element, bool featureOn);
};

}  // namespace Doduva::Bola
