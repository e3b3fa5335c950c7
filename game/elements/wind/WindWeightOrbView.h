// Blades of air round the weights of a flying bola, and streaks that wind round its rope.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class WindWeightOrbView : public Component {
 public:
  // Every late frame. Seconds: real ones, 0 while the game is paused. The rope is null once it has hit something.
  virtual void Tick(const MeshRenderer* weightA, const MeshRenderer* weightB, float seconds, const LineRenderer* flyingRope) = 0;
};

}  // namespace Doduva::Bola
