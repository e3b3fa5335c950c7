// For developers: the surface that bolas see of every target at or below this object. On a level it shows them all.
//
// Green is the axis with an arrow at its top, red its ends, which no rope hits; blue the outline, yellow the one radius
// that hits go by, white the true section of a beam, grey the box round all that is seen of the target.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/dev/DebugPicture.h"

namespace Doduva::Bola {

class IBindable;
namespace Sim {
struct CylinderSurface;
}

namespace Debugging {

class WrapSurfaceDrawer : public Component {
 public:
  static constexpr int Order = 2000;  // of the poses that are about to be seen

  bool gizmoShowExactSection = true;
  bool gizmoShowRendererBounds = true;
  int gizmoRingCount = 3;      // along the axis, 1..9
  int gizmoRingSegments = 64;  // 8..128
  FIELDS(gizmoShowExactSection, gizmoShowRendererBounds, gizmoRingCount, gizmoRingSegments)

  void OnLateFrame() override;
  void OnDisable() override { picture_.Remove(); }

 private:
  struct Section {  // across the axis, unit
    Vec3 u{}, v{};
    Vec3 At(float angle) const { return u * std::cos(angle) + v * std::sin(angle); }
  };
  static Section SectionOf(const Sim::CylinderSurface& surface);
  void DrawAxis(const Sim::CylinderSurface& surface, const Section& section);
  void DrawOutline(const Sim::CylinderSurface& surface, const Section& section, float z, Color color);
  void DrawMiddle(IBindable& target, const Sim::CylinderSurface& surface, const Section& section);
  void DrawBounds(const SceneObject& target);

  DebugPicture picture_;
};

}  // namespace Debugging
}  // namespace Doduva::Bola
