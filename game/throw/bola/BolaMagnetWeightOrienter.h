// Turns a bola's weights so that their tops look along the rope where it leaves them.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
}

namespace Doduva::Bola {

class BolaMagnetWeightOrienter : public Component {
 public:
  static constexpr int Order = 100;  // after the view has placed them

  void Init(LineRenderer* rope, SceneObject* weightA, SceneObject* weightB, float weightRadius);  // m
  void OnLateFrame() override;

  // Toward the first point that lies further from the centre than the clear radius, else toward the furthest. None when
  // all lie on the centre. Points: from this weight's end of the rope on.
  static std::optional<Vec3> TryResolveCapDirection(Vec3 center, std::span<const Vec3> endwardPoints,
                                                    float clearRadius);

 private:
  static constexpr std::size_t MaxProbePoints = 16;

  void Orient(SceneObject& weight);

  Ref<LineRenderer> rope_;
  std::array<Ref<SceneObject>, 2> weights_;
  float clearRadius_ = 0;
};

}  // namespace Doduva::Bola
