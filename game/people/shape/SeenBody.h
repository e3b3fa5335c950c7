// What is seen of a person, part by part: skin, clothes, hair and hat.
#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/shape/ClothesMap.h"
#include "game/people/shape/NearestPart.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class RagdollBindable;

class SeenBody {
 public:
  explicit SeenBody(const RagdollBindable& person);  // as it is dressed now; that takes its time

  void Follow();  // once a frame, before the rest
  // Where a point of the world lies, seen from the part whose clothes are nearest to it, or in which it lies deepest.
  // With several people: what the one before gave, unless this one is nearer.
  ClothesMap::Place Nearest(Vec3 point, ClothesMap::Place nearest);

 private:
  struct Part {
    Ref<SceneObject> bone;
    ClothesMap clothes;
    Pose pose;
    Vec3 center{};
  };
  std::vector<Part> parts_;
  NearestPart nearest_;
};

}  // namespace Doduva::Bola
