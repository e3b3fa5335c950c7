// Whom and what a jet may hit: people, bundles and loose things in its reach, never those who are tied together with
// whoever spouts it.
#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Component;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BindCluster;
class FireGroundField;
class GrassBurnable;
class IgniteOnElement;
class RagdollBindable;
class ThirstyPlant;

struct JetTargets {
  std::vector<Ref<RagdollBindable>> everybody;
  std::vector<Ref<RagdollBindable>> people;  // without those in bundles
  std::vector<Ref<BindCluster>> bundles;     // without those at a pillar
  std::vector<Ref<Rigidbody>> things;

  // Wherever they are, as a fire is doused from afar.
  std::vector<Ref<FireGroundField>> pools;  // of fire
  std::vector<Ref<GrassBurnable>> grass;
  std::vector<Ref<IgniteOnElement>> tinder;  // other things that burn
  std::vector<Ref<ThirstyPlant>> plants;

  void Find(const Component& spouter, const BindCluster* ownBundle, Vec3 origin, float range);
  void Clear() { *this = {}; }

 private:
  void FindPeople(const Component& spouter, const BindCluster* ownBundle, Vec3 origin, float range);
  void FindThings(const BindCluster* ownBundle, Vec3 origin, float range);
};

}  // namespace Doduva::Bola
