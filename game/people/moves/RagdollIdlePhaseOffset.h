// Starts a person's idle at a place of its own in the cycle, so that neighbours don't breathe in step.
#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class RagdollIdlePhaseOffset : public Component {
 public:
  static constexpr bool Single = true;

  std::optional<float> phase01;  // share of the clip; anywhere unless set
  FIELDS(phase01)

  bool Applied() const { return applied_; }
  static float PhaseForIndex(int index, int count);  // evenly spread

  void OnStart() override;

 private:
  bool applied_ = false;
};

}  // namespace Doduva::ActiveRagdoll
