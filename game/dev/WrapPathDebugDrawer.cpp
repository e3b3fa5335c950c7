/*
 * Computes how a rope wraps round a cylinder from tunable fields and draws the result. Each late
 * frame destroys the last picture, reads the cylinder from the object's transform, builds a
 * request as a hit would, has WrapPathGenerator lay the path, and draws both sides and the hit
 * point. Everything drawn is a child of picture_, so destroying that one object clears it all.
 */
#include "game/dev/WrapPathDebugDrawer.h"

#include <array>

#include "engine/picture/Renderer.h"
#include "game/rope/coil/WrapPathGenerator.h"

namespace Doduva::Bola::Debugging {

COMPONENT(WrapPathDebugDrawer);  // waits for whoever tunes coils

namespace {
constexpr Color Cyan{0, 1, 1}, Magenta{1, 0, 1}, Yellow{1, 0.83f, 0.0012f};
}

// The y scale is half the height, so the base lies that far below the centre: a scale of {0.5, 1,
// 0.4} gives a radius of 0.25 and a height of 2. Of x and z the larger counts.
Sim::CylinderSurface WrapPathDebugDrawer::SurfaceFromTransform(const SceneObject& object) {
  const Vec3 scale = object.Scale(), up = object.Up();
  return {object.Position() - up * scale.y, up, 0.5f * std::max(scale.x, scale.z), 2 * scale.y};
}

Sim::WrapRequest WrapPathDebugDrawer::MakeRequest(const Sim::CylinderSurface& surface) const {
  const Vec3 flight = DirectionOr(flightDir, Forward);
  const float height = Clamp(hitHeightFrac * surface.height, ropeRadius, surface.height - ropeRadius);
  // When the flight runs along the axis no side faces it, and Forward stands in.
  const Vec3 facing = DirectionOr(ProjectOnPlane(-flight, surface.axis), ProjectOnPlane(Forward, surface.axis));
  const Vec3 hit = surface.AxisPointAt(height) +
                   AngleAxis(hitAzimuthDeg, surface.axis) * Normalize(facing) * (surface.radius + ropeRadius);

  // With the axis up and the flight forward, across is right and along is up, so a tilt of 90 lays
  // the cord level.
  const Vec3 across = DirectionOr(Cross(surface.axis, flight), Right);
  const Vec3 along = Normalize(Cross(flight, across));
  const Vec3 cord = along * std::cos(cordTiltDeg * DegToRad) + across * std::sin(cordTiltDeg * DegToRad);
  const Vec3 spin = DirectionOr(spinAxis, Up);
  // The direction is normalized, so both weights get the full tip speed however far out they are.
  // With the defaults on an upright object, A gets 2 - 14 = -12 m/s along the flight and B 2 + 14
  // = 16.
  const auto velocityAt = [&](Vec3 weight) {
    return flight * 2.0f + Normalize(Cross(spin, weight - hit)) * (spinTipSpeed * static_cast<float>(spinSign));
  };

  Sim::WrapRequest request;
  request.hitPoint = hit;
  request.sHit = cordLength * hitFraction;
  request.cordLength = cordLength;
  // With a hitFraction of 0.2 and 3 m of cord, A is 0.6 m and B 2.4 m from the hit.
  request.weightAPos = hit + cord * request.sHit;
  request.weightBPos = hit - cord * (cordLength - request.sHit);
  request.weightAVel = velocityAt(request.weightAPos);
  request.weightBVel = velocityAt(request.weightBPos);
  request.flightDir = flight;
  request.spinAxis = spin;
  request.spinSign = static_cast<float>(spinSign);
  request.ropeRadius = ropeRadius;
  request.pitchMin = pitchMin;
  request.pitchMaxFactor = pitchMaxFactor;
  request.dangleReserve = dangleReserve;
  request.maxTurnsPerSide = maxTurnsPerSide;
  request.chirality = chirality;
  return request;
}

void WrapPathDebugDrawer::OnLateFrame() {
  Destroy(picture_.get());
  picture_ = new SceneObject("WrapPathDebug");
  const Sim::CylinderSurface surface = SurfaceFromTransform(Owner());
  const Sim::WrapRequest request = MakeRequest(surface);
  const Sim::WrapPath path = Sim::WrapPathGenerator::GenerateCylinderWrap(surface, request);
  DrawSide(path, Sim::WrapPath::SideA, Cyan);
  DrawSide(path, Sim::WrapPath::SideB, Magenta);
  Ball(request.hitPoint, 2.5f * ropeRadius, Yellow);
}

// The picture has no parent, so it wouldn't go with this object by itself.
void WrapPathDebugDrawer::OnDisable() { Destroy(picture_.get()); }

void WrapPathDebugDrawer::DrawSide(const Sim::WrapPath& path, int side, Color color) {
  const auto index = static_cast<std::size_t>(side);
  std::vector<Vec3> points(512);
  points.resize(static_cast<std::size_t>(path.BakeSamples(side, path.sMax[index], points, sampleThetaDeg)));
  if (points.empty()) return;

  const Vec3 last = points.back();
  Line(std::move(points), color);
  // The part of the side that isn't wound: 1.5 m with 1.2 wound leaves 0.3.
  const float loose = path.sideLength[index] - path.sMax[index];
  if (!drawDangleStubs || loose <= 0.001f) return;
  const Vec3 end = last + Normalize(path.Tangent(side, path.sMax[index]) * 0.4f - Up * 0.6f) * loose;
  Line({last, end}, color * 0.6f);
  Ball(end, 0.035f, color * 0.6f);
}

void WrapPathDebugDrawer::Line(std::vector<Vec3> points, Color color) {
  auto& line = (new SceneObject("Line", picture_.get()))->Add<LineRenderer>();
  line.points = std::move(points);
  line.width = 2 * ropeRadius;
  line.SetColors(color, color);
}

void WrapPathDebugDrawer::Ball(Vec3 centre, float radius, Color color) {
  auto* object = new SceneObject("Ball", picture_.get());
  object->SetPosition(centre);
  object->SetLocalScale(2 * radius);
  auto& ball = object->Add<MeshRenderer>();
  ball.mesh = Mesh::Sphere();
  PropertyBlock tint;
  tint.SetColor("_BaseColor", color);
  ball.SetBlock(std::move(tint));
}

}  // namespace Doduva::Bola::Debugging
