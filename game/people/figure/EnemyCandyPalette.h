// People of sugar: where the key is on, everybody's skin and hair change colour.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/levels/FeatureKeys.h"

namespace Engine {
class Material;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class RagdollBindable;

class EnemyCandyPalette : public Asset {
 public:
  struct Entry {
    std::shared_ptr<Material> source, candy;  // which takes the place of which
    FIELDS(source, candy)
  };
  std::vector<Entry> entries;
  FIELDS(entries)

  std::shared_ptr<Material> Lookup(const std::shared_ptr<Material>& source) const;  // null: it stays
  int Apply(const SceneObject& person) const;                                       // how many slots have changed
};

class EnemyCandyPaletteFeature : public Feature<LevelFeatureKeys::EnemyCandyPalette> {
 public:
  static void ApplyIfOn(RagdollBindable& person);
};

}  // namespace Doduva::Bola
