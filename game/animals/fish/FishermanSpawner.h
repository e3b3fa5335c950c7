// Anglers along a shore, one at each fishing spot, with whatever is going to bite there.
#pragma once

#include "game/animals/fish/HookedFish.h"
#include "game/people/kinds/BodyTypeSpawner.h"

namespace Doduva {

class FishermanSpawner : public BodyTypeSpawner {
 public:
  struct Slot {
    Ref<SceneObject> anchor;
    std::vector<Ref<HookedFish>> smallCatches;
    Ref<HookedFish> heavyCatch;
    FIELDS(anchor, smallCatches, heavyCatch)
  };
  std::vector<Slot> slots;  // from the front
  std::string rodTipAnchorName = "RodTipAnchor";
  FIELDS_AFTER(BodyTypeSpawner, slots, rodTipAnchorName)

 protected:
  Wording Words() const override { return {"Fisherman_", "釣り人が1人も居ないレベルになる"}; }
  std::vector<SceneObject*> Anchors() const override;
  std::string NameOf(std::size_t place, const std::string& type) const override;
  void Arrived(std::size_t place, SceneObject& person, const SceneObject& prefab) override;
};

}  // namespace Doduva
