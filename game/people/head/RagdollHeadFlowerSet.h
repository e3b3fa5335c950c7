// Flowers that grow out of people's heads, and the colours that they come in.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class Material;
}

namespace Doduva::ActiveRagdoll {

struct HeadFlowerEntry {
  std::string name = "flower";  // by which it is selected
  Ref<SceneObject> prefab;      // stands on its origin, without colliders
  float heightScale = 1;        // over the person's targetHeight
  Vec3 extraOffset{};           // m: right, up, forward of the person
  float extraTiltDeg = 0;
  FIELDS(name, prefab, heightScale, extraOffset, extraTiltDeg)
};

class RagdollHeadFlowerSet : public Asset {
 public:
  std::vector<HeadFlowerEntry> entries;
  std::vector<std::shared_ptr<Material>> colorVariants;  // each takes the place of all materials of a flower
  FIELDS(entries, colorVariants)

  int Count() const { return static_cast<int>(entries.size()); }
  int ColorCount() const { return static_cast<int>(colorVariants.size()); }
  const HeadFlowerEntry* Get(int index) const;  // both count round from both ends; null when there is none
  std::shared_ptr<Material> GetColor(int index) const;
  int IndexOf(std::string_view name) const;  // −1 when there is none
};

}  // namespace Doduva::ActiveRagdoll
