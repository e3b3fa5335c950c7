// The surface of a whirlpool: as large as its object's mesh, but so fine that the shader Water, with the keyword WHIRL,
// can sink it into the funnel in which things float.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterCurrent.h"

namespace Doduva {

class WaterVortexSurface : public Component {
 public:
  using Companions = With<MeshRenderer>;
  static constexpr bool Single = true;

  Ref<WaterCurrent> current;
  int cellsX = 72, cellsZ = 75;
  float spinRadPerSecond = 2.2f;                  // of its arms of foam, at strength 1
  float inflowPerSecond = 0.35f;                  // in natural logarithms of the radius
  float twist = 1.6f;                             // how far the arms wind
  float needleCore = 0.12f, needleDepth = 0.18f;  // m, of a narrow hole in the middle that only shows
  FIELDS(current, cellsX, cellsZ, spinRadPerSecond, inflowPerSecond, twist, needleCore, needleDepth)

  // Level, over that box, whose bounds reach so far down (m) that a sunken one stays in sight.
  static std::shared_ptr<Mesh> BuildGrid(const Bounds& source, int cellsX, int cellsZ, float sinkMargin);

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  float phase_ = 0, inflowPhase_ = 0;
};

}  // namespace Doduva
