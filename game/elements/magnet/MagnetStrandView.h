// Shows a magnet's pull as a few translucent strands to each thing that it pulls.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/magnet/MagnetLinks.h"

namespace Engine {
class LineRenderer;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class MagnetStrandView : public Component {
 public:
  using Element = std::shared_ptr<const BolaElementDefinition>;
  static constexpr bool Single = true;
  using Companions = With<MagnetAttractor>;

  void Show(Element element);  // from now on
  int PoolSize() const { return static_cast<int>(strands_.size()); }
  int ActiveStrandCount() const;
  void OnLateFrame() override;

 private:
  void AddStrand(SceneObject& holder, int index);
  void Draw(int strand, Vec3 center, const MagnetLinks::Link& link);

  Element element_;
  MagnetLinks links_;
  std::vector<Ref<LineRenderer>> strands_;  // those of a link lie side by side
  std::vector<Vec3> points_;                // of one
  int perTarget_ = 1;
  float time_ = 0;  // s
};

}  // namespace Doduva::Bola
