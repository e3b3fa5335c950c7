// For developers: a place that shocks, lights or trips whoever comes near, again and again. Fire lights grass, too.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class StrikeSampler : public Component {
 public:
  std::shared_ptr<BolaElementDefinition> element;  // fire, or a shock that fells them; without one they slip
  float radius = 0.8f;                             // m
  float first = 1;                                 // s until the first strike,
  float interval = 5;                              // and from one to the next
  float downSeconds = 1.2f;                        // that they lie
  float footKickSpeed = 3;                         // m/s
  FIELDS(element, radius, first, interval, downSeconds, footKickSpeed)

  void OnStart() override { next_ = first; }
  void OnFrame() override;

 private:
  float next_ = 0;  // s
};

}  // namespace Doduva::Bola
