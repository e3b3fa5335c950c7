// A few jagged arcs that jump about, each with a glow round it. Whoever owns it draws them anew in every frame:
//
//   arcs->Begin();
//   for (int i = 0; i < count; ++i) arcs->Add(from, to, 0.1f);  // arcs->SeedFor(i) for choices of one's own
//   arcs->End();
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
}

namespace Doduva::Bola {

class BolaElectricLookProfile;

class ElectricArcRenderer : public Component {
 public:
  // On an object of its own below the parent. Null without a look, without a material for arcs, and for no arcs.
  static ElectricArcRenderer* Create(const char* name, SceneObject& parent, const BolaElectricLookProfile* look,
                                     int maxArcs, bool excludeFromDrawDim = false);

  void SetCoreTint(Color tint);
  void SetWidthScale(float scale);  // of the look's
  void Begin();
  void Add(Vec3 a, Vec3 b, float amplitude);  // m; passed over once all are in use
  void End();                                 // hides those that weren't drawn
  void HideAll();
  std::uint32_t SeedFor(int index) const;  // changes when the arcs jump
  int ActiveCount() const { return used_; }

 private:
  struct Arc {
    Ref<LineRenderer> core, glow;  // without a glow the latter is null
  };

  std::vector<Arc> arcs_;
  std::vector<Vec3> points_;  // of one arc
  float waveMix_ = 0;
  float refreshHz_ = 1;
  std::uint32_t seed_ = 0x9E3779B9;
  float untilJump_ = 0;  // s of real time
  int used_ = 0;
  Color coreTint_;
  float widthScale_ = 1;
};

}  // namespace Doduva::Bola
