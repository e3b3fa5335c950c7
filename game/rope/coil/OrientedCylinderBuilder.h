// A short stretch of a person round the hit, as a cylinder on any axis: for a rope that coils neither along the
// body nor upright and so can't wind round the whole of it.
#pragma once

#include <optional>
#include <span>

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

class OrientedCylinderBuilder {
 public:
  // How far the stretch reaches and how thick it may be, metres.
  struct Limits {
    float halfHeight = 0;    // along the axis, to both sides of the anchor; at least 0.05
    float radialMargin = 0;  // added round the points
    float minRadius = 0, maxRadius = 0;
    Vec3 sense{};  // of the step before, for axes that follow a body; zero: as Canonicalize has it
  };

  // Unit, and the same for an axis and its reverse.
  static Vec3 Canonicalize(Vec3 axis);

  // As much of a stretch as its axis runs inside the person's body: coils beyond would stand in the air.
  struct Window {
    Vec3 anchor{};
    float halfHeight = 0;
  };
  static Window ClipToBody(const CylinderSurface& body, Vec3 axis, const Window& wanted);

  // As long as all height points reach, and axialMargin more at both ends; halfHeight doesn't count. Without radius
  // points the same points tell its thickness.
  static CylinderSurface Build(std::span<const Vec3> heightPoints, std::span<const Vec3> radiusPoints, Vec3 axis,
                               float axialMargin, const Limits& limits, std::optional<Vec3> hitPoint = std::nullopt);
  // As thick as the points lie from the axis through the anchor.
  static CylinderSurface BuildLocal(std::span<const Vec3> radiusPoints, Vec3 axis, Vec3 anchor, const Limits& limits,
                                    std::optional<Vec3> hitPoint = std::nullopt);
  // The same, hugging the cross-section of the person's whole body.
  static CylinderSurface BuildLocalContoured(const CylinderSurface& body, std::span<const Vec3> radiusPoints, Vec3 axis,
                                             Vec3 anchor, const Limits& limits, Vec3 hitPoint);
};

}  // namespace Doduva::Bola::Sim
