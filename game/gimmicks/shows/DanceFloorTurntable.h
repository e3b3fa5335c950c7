// A dance floor that turns slowly, and with it whoever stands on it. A bound person is no longer turned, unless he is
// frozen: ice stays where it is on the deck.
#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

class DanceFloorTurntable : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 150;

  Ref<SceneObject> deck;  // with a MovingFloorCarrier; what stands on it without being alive is below it
  std::vector<Ref<Bola::RagdollBindable>> riders;
  Vec3 centerLocal{};      // m from its object: a point of the axis
  float degPerSecond = 9;  // too fast, and their muscles leave people behind
  FIELDS(deck, riders, centerLocal, degPerSecond)

  void SetSpeedMultiplier(float multiplier) { speedMultiplier_ = std::max(0.0f, multiplier); }  // 0: it stands still
  float CurrentDegPerSecond() const { return degPerSecond * speedMultiplier_; }

  void OnFrame() override;

 private:
  float speedMultiplier_ = 1;
};

}  // namespace Doduva
