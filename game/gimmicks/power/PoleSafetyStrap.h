// The strap between a pole and whoever works up there: round the back of the pole and the front of the waist. It snaps
// for good once the worker falls. Its object stands in the pole's middle, as high as the strap.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PoleSafetyStrap : public Component {
 public:
  using Companions = With<LineRenderer>;

  float poleRadius = 0.15f;   // m of the turn round the pole
  float waistRadius = 0.19f;  // m of the belt
  float searchRadius = 1.2f;  // m: the nearest person so near is the worker,
  float searchSeconds = 2;    // if he is there by then
  float breakDistance = 1;    // m from the pole
  float breakDrop = 0.8f;     // m below the strap
  int wrapSegments = 6;       // of either half turn
  FIELDS(poleRadius, waistRadius, searchRadius, breakDistance, breakDrop, wrapSegments, searchSeconds)

  static bool ShouldBreak(Vec3 axis, Vec3 hip, float breakDistance, float breakDrop);
  bool Broken() const { return broken_; }

  void OnEnable() override;
  void OnLateFrame() override;

 private:
  void FindWorker();
  std::vector<Vec3> Loop(Vec3 hip) const;

  Ref<Bola::RagdollBindable> worker_;
  float searchUntil_ = 0;  // s of game time
  bool broken_ = false;
};

}  // namespace Doduva
