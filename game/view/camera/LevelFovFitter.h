// Widens the view at a level's start until every target that matters is on the screen, where it stands and where it
// will stop walking. It never narrows it.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Camera;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class Level;
namespace Bola {
class IBindable;
namespace Sim {
struct CylinderSurface;
}
}  // namespace Bola

class LevelFovFitter {
 public:
  static constexpr int RingDirections = 8;     // points round each end of a target
  static constexpr float MinViewDepth = 0.6f;  // m from the camera: nearer points don't count
  static constexpr float RescueAspect =
      0.45f;  // levels are designed for screens at least so wide, as a share of the height
  static constexpr float RescueAspectEpsilon = 1e-4f;

  static bool ShouldRescueAspect(float aspect);  // narrower than any level is designed for
  // In degrees. Warns about targets that the level's widest view doesn't show either.
  static float ComputeFittedFov(const Level* level, const Camera* camera, float baseFov);
  // Shares of the points, or of a target's outline, that are on the screen.
  static float ComputeVisibility01(const SceneObject& eye, float aspect, float fovDeg, const std::vector<Vec3>& points);
  static float ComputeVisibility01(const Camera* camera, Bola::IBindable* target);

  static void AppendSurfaceSamples(const Bola::Sim::CylinderSurface& surface, std::vector<Vec3>& points);
  // Tangent of half the vertical view that shows all points; margin: share of the screen kept free on each side.
  static float RequiredTanHalf(const SceneObject& eye, float aspect, const std::vector<Vec3>& points, float margin);
};

}  // namespace Doduva
