// What a magnet takes of all that is in its level.
#pragma once

#include "game/Names.h"

namespace Engine {
class Component;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BolaView;
class RagdollBindable;

class MagnetTargetFilter {
 public:
  // Loose things. Those of metal come by themselves, and people as a whole.
  static bool ShouldSweepProp(const Rigidbody& body);
  static bool ShouldSweepEnemy(const RagdollBindable& person);
  static bool IsClusterBound(const Component& thing);                    // tied to others
  static bool IsBoundBy(const Component& target, const BolaView& bola);  // it carries the magnet itself
  static bool AllowWeld(const Rigidbody& body);                          // not what the player still has to bind
};

}  // namespace Doduva::Bola
