// Somebody who is being eaten: he shrinks into a mouth, and with him the ropes wound round him and the ice that he is
// frozen in. For whatever eats people.
//
//   for (SceneObject* other : Morsel::LeaveBundle(*this)) …      they have to be eaten, too
//   morsel_.Begin(*this, mouth, 0.5f, *this);
//   …every frame: if (morsel_.Step(Time::Delta())) he is gone
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva {

struct ShrinkSettings {
  float shrinkMinScale = 0.03f;        // share of his size at the end, above 0
  bool keepSpinWhileShrinking = true;  // turns on as fast as he did
  float shrinkSpinMaxDegPerSec = 540;
  FIELDS(shrinkMinScale, keepSpinWhileShrinking, shrinkSpinMaxDegPerSec)
};

// Where it is on, no rope aims at somebody who has been eaten.
using DevouredUntargetFeature = Feature<LevelFeatureKeys::DevouredUntarget>;

class Morsel {
 public:
  // Takes him out of his bundle, whose ropes he keeps. Returned are those who were bound with him and are without a
  // rope now; nobody when they are tied to a pillar, where the others stay.
  static std::vector<SceneObject*> LeaveBundle(const Component& person);

  void Begin(Component& person, Vec3 mouth, float seconds, const ShrinkSettings& settings);
  void SetMouth(Vec3 mouth) { mouth_ = mouth; }
  bool Step(float dt);  // true once: he can't be seen any more, ropes and ice are gone

 private:
  void Freeze();
  void TakeIce();
  void TakeRopes() const;
  void KeepSpin(const class Engine::Rigidbody* body);
  void Vanish();

  ShrinkSettings settings_;
  Ref<SceneObject> person_, middle_;  // the middle goes straight to the mouth
  Ref<SceneObject> ice_;
  Vec3 from_{}, mouth_{};
  Vec3 fullSize_{1, 1, 1};
  float seconds_ = 0, elapsed_ = 0;
  float size_ = 1;  // share of the full one
  Vec3 spinAxis_ = Up;
  float spinDegPerSec_ = 0;
};

}  // namespace Doduva
