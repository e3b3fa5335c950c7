// Starts a person's idle at a place of its own in the cycle, so that neighbours don't breathe in step.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class RagdollIdlePhaseOffset : public Component {
 public:
  static constexpr bool Single = true;

  float phase01 = 0;  // share of the clip
  FIELDS(phase01)

  bool Applied() const { return applied_; }
  static float PhaseForIndex(int index, int count);  // evenly spread

  void OnStart() override;

 private:
  bool applied_ = false;
};

}  // namespace Doduva::ActiveRagdoll
