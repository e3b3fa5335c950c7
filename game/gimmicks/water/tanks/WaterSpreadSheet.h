// The tongue of water that runs over the floor from where a gush lands. It only shows: whoever lets it run gives it its
// shape every frame, and asks the same shape who stands in it.
#pragma once

#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/gimmicks/water/FlowingMesh.h"

namespace Doduva {

struct WaterTongue {
  Vec3 origin{}, direction = -Forward;            // where the water lands, and the level way that it runs
  float back = 0, front = 0;                      // m behind and ahead of that
  float spreadLength = 3;                         // m over which it widens,
  float startHalfWidth = 0.5f, endHalfWidth = 1;  // m
  float bulge = 0.7f;                             // by so many half widths its tip is ahead of its edges

  float HalfWidthAt(float along) const;         // m
  float FrontAlong(float across) const;         // m to the front; −1 at one edge, 0 in the middle, 1 at the other
  bool Reaches(Vec3 foot, float margin) const;  // m beside the water that still count
};

class WaterSpreadSheet : public Component {
 public:
  using Companions = With<MeshRenderer>;
  static constexpr bool Single = true;

  float edgeWobble = 0.08f;  // of its half width
  float foamBand = 0.7f;     // m behind its front
  FIELDS(edgeWobble, foamBand)

  void SetShape(const WaterTongue& tongue, float foam, float scrollSpeed);  // 0..1, m/s
  void SetFade(float fade) { mesh_.SetFade(fade); }

  void OnCreate() override;

 private:
  FlowingMesh mesh_;
};

}  // namespace Doduva
