// Walls along the edges of the picture that nobody sees, bolas least of all: whoever is blown up or whirled away
// bounces off them and comes down where the player sees it, on any screen. People in ice turn back before them.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class BoxCollider;
}

namespace Doduva {

class PictureEdges : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr const char* WallName = "Edge";

  float farthest = 14;       // m from the camera, where the scene ends
  bool keepsThings = false;  // too
  FIELDS(farthest, keepsThings)

  static void LetPass(const Component& traveller);  // who comes from outside, or leaves
  Vec3 TurnBack(Vec3 at, Vec3 velocity) const;      // m/s of a large thing there, no longer toward a wall that is near

  // One such wall, for people alone. Its inner face goes through the middle; its size is length, height and thickness.
  static BoxCollider& AddWall(SceneObject& parent, Vec3 middle, Vec3 inward, Vec3 size);

  void OnStart() override;

 private:
  struct Wall {
    Vec3 middle, inward;
  };
  void Build(Vec3 middle, Vec3 inward, float length);
  void BuildOverhang(Vec3 foot, Vec3 inward, float length);

  std::vector<Wall> walls_;
};

}  // namespace Doduva
