/*
 * Bind stores the source and a first floor height and takes one step at once; each late frame
 * takes another. The source's centre gives x and z, a floor probe gives y, and the source's spin
 * advances the yaw. Without a source or a centre the owner stays as it is.
 */
#include "game/elements/wind/WindTornadoFxFollower.h"

#include "engine/core/Time.h"
#include "game/elements/wind/ITornadoFxSource.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/levels/floor/FloorProbe.h"

namespace Doduva::Bola {

COMPONENT(WindTornadoFxFollower);

void WindTornadoFxFollower::Bind(ITornadoFxSource& source, float fallbackY, float visualGain) {
  source_ = &source;
  groundY_ = fallbackY;
  spinVisualGain_ = visualGain;
  yawDeg_ = 0;
  lastProbeCenter_.reset();
  Step(0);
}

void WindTornadoFxFollower::OnLateFrame() { Step(Time::Delta()); }

void WindTornadoFxFollower::Step(float dt) {
  constexpr float probeHeight = 2.5f, probeDistance = 12, reprobeDistance = 0.5f;  // m
  const auto center = source_ ? source_->TryGetCenter() : std::nullopt;
  if (!center) return;
  if (WindTornadoMath::ShouldReprobe(lastProbeCenter_, *center, reprobeDistance)) {
    lastProbeCenter_ = center;
    // A probe that finds no floor keeps the last height, and the next try comes only 0.5 m on.
    groundY_ = FloorProbe::TryMeasureFloorY(*center + Up * probeHeight, probeDistance).value_or(groundY_);
  }
  yawDeg_ = WindTornadoMath::NextYawDeg(yawDeg_, source_->SpinDegPerSec(), spinVisualGain_, dt);
  Owner().SetPosition({center->x, groundY_, center->z});
  Owner().SetRotation(Euler({0, yawDeg_, 0}));
}

}  // namespace Doduva::Bola
