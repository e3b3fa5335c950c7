// Decoration on a belt: its items slide along, shrink away at both ends and begin anew. Nobody touches them.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/belts/BeltFace.h"

namespace Doduva {

class DecorBeltFlow : public Component, public BeltFace {
 public:
  std::vector<Ref<SceneObject>> items;  // its children
  float startZ = -2.6f, endZ = 3.9f;    // m, in its space
  float speed = 0.7f;                   // m/s
  float fadeLength = 0.4f;              // m at each end
  FIELDS_AFTER(BeltFace, items, startZ, endZ, speed, fadeLength)

  float Speed() const { return speed; }
  static float WrapAlong(float z, float start, float end);
  static float EdgeScale(float z, float start, float end, float fade);

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Item {
    Ref<SceneObject> object;
    Vec3 size{};
    float along = 0;  // m
  };
  void Place(const Item& item) const;

  std::vector<Item> moving_;
};

}  // namespace Doduva
