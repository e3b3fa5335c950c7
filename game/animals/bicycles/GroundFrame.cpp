/*
 * Lays the main camera's view onto the ground as depth and sideways distance, and pulls points
 * into the part of it that somebody may use.
 */
#include "game/animals/bicycles/GroundFrame.h"

#include "engine/picture/Camera.h"
#include "game/view/camera/LevelFraming.h"

namespace Doduva {

GroundFrame GroundFrame::Current() {
  // Without a main camera the framing of the level stands in, looking along the default +z.
  GroundFrame frame{.origin = Flat(LevelFraming::CameraPos), .verticalFovDeg = LevelFraming::BaseFovDeg};
  if (const Camera* camera = Camera::Main()) {
    frame.origin = Flat(camera->Owner().Position());
    frame.forward = DirectionOr(Flat(camera->Owner().Forward()), Forward);
    frame.verticalFovDeg = camera->fieldOfView;
  }
  frame.right = Cross(Up, frame.forward);
  return frame;
}

float GroundFrame::HalfWidth(float depth) const {
  return std::tan(verticalFovDeg * 0.5f * DegToRad) * LevelFraming::NarrowAspect * depth;
}

float GroundArea::HalfWidth(const GroundFrame& frame, float depth) const {
  // The floor of 0 keeps the bounds in Nearest in order where the body is wider than the strip.
  return std::max(frame.HalfWidth(depth) * safeFraction - bodyRadius, 0.0f);
}

Vec3 GroundArea::Nearest(const GroundFrame& frame, Vec3 point) const {
  // Depth is clamped first, because the width allowed depends on it.
  const float depth = Clamp(frame.Depth(point), depthMin, depthMax), most = HalfWidth(frame, depth);
  return frame.PointAt(Clamp(frame.Lateral(point), -most, most), depth);
}

}  // namespace Doduva
