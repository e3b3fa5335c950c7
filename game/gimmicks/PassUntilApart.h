// What begins inside something else would burst out of it. These pass through each other until they are apart, and
// collide from then on.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}

namespace Doduva {

class PassUntilApart : public Component {
 public:
  static constexpr bool Single = true;

  // Nothing to those who never collide.
  static void Let(Collider& one, Collider& other);
  static void Let(SceneObject& one, SceneObject& other);  // with all below them: apart only when no two parts touch

  void OnPhysicsStep() override;

 private:
  using Pair = std::pair<Ref<Collider>, Ref<Collider>>;
  using Pairs = std::vector<Pair>;
  std::vector<Pairs> passing_;
};

}  // namespace Doduva
