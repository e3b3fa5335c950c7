// Spirals and blades of air on the weights of a bola, and streaks that wind round its rope while it flies.
#pragma once

#include "game/elements/wind/WindGlowLayer.h"

namespace Engine {
class LineRenderer;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class WindWeightOrbView {
 public:
  WindWeightOrbView(SceneObject& bola, std::shared_ptr<const BolaWindLookProfile> look);

  // Every late frame. Seconds: real ones, 0 while the game is paused. The rope is null once it has hit something.
  void Tick(const MeshRenderer* weightA, const MeshRenderer* weightB, float seconds, const LineRenderer* flyingRope);

 private:
  void AddRopeHelix(const LineRenderer& rope);
  void AddWeight(const MeshRenderer* weight, float rotation);

  std::shared_ptr<const BolaWindLookProfile> look_;
  WindGlowLayer layer_;
  float spin_ = 0, flow_ = 0;  // turns
};

}  // namespace Doduva::Bola
