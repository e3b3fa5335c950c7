// Enemies in a row, from the front to the back of the scene; the further back, the earlier each stops.
#pragma once

#include "game/people/kinds/BodyTypeSpawner.h"

namespace Doduva {

class BeamEnemySpawner : public BodyTypeSpawner {
 public:
  struct Slot {
    Ref<SceneObject> anchor;
    float stopDistance = 8.5f;  // m from where it walks to
    FIELDS(anchor, stopDistance)
  };
  std::vector<Slot> slots;
  FIELDS_AFTER(BodyTypeSpawner, slots)

 protected:
  Wording Words() const override { return {"BeamEnemy_", "敵が1体も居ないレベルになる"}; }
  std::vector<SceneObject*> Anchors() const override;
  std::string NameOf(std::size_t place, const std::string& type) const override;
  void Arrived(std::size_t place, SceneObject& person, const SceneObject& prefab) override;
};

}  // namespace Doduva
