// For developers: lays a rope round this object as if a bola had hit it, to tune the coils without throwing.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/rope/coil/ChiralityMode.h"

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
class WrapPath;
struct WrapRequest;
}  // namespace Sim

namespace Debugging {

class WrapPathDebugDrawer : public Component {
 public:
  // The hit
  float hitHeightFrac = 0.5f;  // of the height, 0.05..0.95
  float hitAzimuthDeg = 180;   // round the axis, from the side that faces the flight
  float cordTiltDeg = 90;      // 0 along the axis, 90 across it
  float cordLength = 3;        // m
  float hitFraction = 0.5f;    // of the rope, from weight A, 0.1..0.9
  float spinTipSpeed = 14;     // m/s
  int spinSign = 1;            // +1 or −1
  Vec3 spinAxis{0, 1, 0};
  Vec3 flightDir{0, 0, 1};

  // The wrap
  float ropeRadius = 0.015f;     // m
  float pitchMin = 0.0053f;      // m/rad
  float pitchMaxFactor = 0.35f;  // of the wrap's radius
  float dangleReserve = 0.25f;   // m
  float maxTurnsPerSide = 3;
  Sim::ChiralityMode chirality = Sim::ChiralityMode::Physical;

  // The drawing
  float sampleThetaDeg = 6;
  bool drawDangleStubs = true;  // the loose ends
  FIELDS(hitHeightFrac, hitAzimuthDeg, cordTiltDeg, cordLength, hitFraction, spinTipSpeed, spinSign, spinAxis,
         flightDir, ropeRadius, pitchMin, pitchMaxFactor, dangleReserve, maxTurnsPerSide, chirality, sampleThetaDeg,
         drawDangleStubs)

  // A cylinder of diameter 1 and height 2, as the object is placed and scaled.
  static Sim::CylinderSurface SurfaceFromTransform(const SceneObject& object);

  void OnLateFrame() override;
  void OnDisable() override;

 private:
  Sim::WrapRequest MakeRequest(const Sim::CylinderSurface& surface) const;
  void DrawSide(const Sim::WrapPath& path, int side, Color color);
  void Line(std::vector<Vec3> points, Color color);
  void Ball(Vec3 centre, float radius, Color color);

  Ref<SceneObject> picture_;  // of this frame
};

}  // namespace Debugging
}  // namespace Doduva::Bola
