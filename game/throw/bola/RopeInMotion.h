// What is seen of a rope that flies, winds round somebody or falls.
//
// Frames come more often than physics steps. Bodies are drawn on their way from one step to the next, and so is the
// rope, or it would stutter.
#pragma once

#include <array>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
class RopeRenderPathBuilder;
}  // namespace Sim

class RopeInMotion {
 public:
  // strokeLength: m, out of which the rope grows. The path is laid anew for each picture.
  RopeInMotion(const Sim::BolaSimulation& rope, Sim::RopeRenderPathBuilder& path, float strokeLength);

  void BeforeStep();                    // every physics step
  void Draw(std::vector<Vec3>& shown);  // every frame
  float Grown() const;                  // 0..1; so near the camera the whole rope would fill the screen at once

 private:
  void DrawOnTheWay(std::vector<Vec3>& shown) const;
  void KeepOnBody(std::vector<Vec3>& shown) const;
  void FoldOverBody(std::vector<Vec3>& shown, int side) const;
  void SlowEnds(std::vector<Vec3>& shown);

  const Sim::BolaSimulation& rope_;
  Sim::RopeRenderPathBuilder& path_;
  const float strokeLength_;
  std::vector<Vec3> before_;           // the rope before the last physics step, at its time
  std::array<float, 2> laidBefore_{};  // and how much of it lay on the coil
  float steppedAt_;
  std::array<Vec3, 2> shownEnds_;  // in the last frame
};

}  // namespace Doduva::Bola
