// Walls along the edges of the picture that nobody sees, bolas least of all: whoever is blown up or whirled away
// bounces off them and comes down where the player sees it, on any screen.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class PictureEdges : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr const char* WallName = "Edge";

  float farthest = 14;  // m from the camera, where the scene ends
  bool keepsThings = false;  // too, such as people in ice
  FIELDS(farthest, keepsThings)

  static void LetPass(const Component& traveller);  // who comes from outside, or leaves

  void OnStart() override;

 private:
  void Build(Vec3 middle, Vec3 inward, float length);
};

}  // namespace Doduva
