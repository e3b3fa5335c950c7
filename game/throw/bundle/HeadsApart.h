// Faces are what the player has thrown for: in a bundle necks lean apart as far as heads, hair and hats need room. It
// is only seen; the bodies don't feel it.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class SuitVisualRetarget;
}

namespace Doduva::Bola {

class RagdollBindable;

class HeadsApart : public Component {  // beside a BindCluster
 public:
  static constexpr int Order = 1010;  // after bodies have taken their poses, before ropes and faces

  void OnLateFrame() override;
  void OnDestroy() override;

  // A head that turns about the foot of its neck.
  struct Head {
    Vec3 neck{}, upright{};  // upright: its middle as the body holds it
    Vec3 middle{};           // where it leans
    Vec3 halfSize{};         // m, in its own space
    Quat rotation;           // as the body holds it
    float mostDegrees = 0;   // that it may lean; 0 where a rope holds it
  };
  static void Part(std::vector<Head>& heads, float seconds);

 private:
  struct Leaning {
    Ref<RagdollBindable> person;
    std::vector<Ref<ActiveRagdoll::SuitVisualRetarget>> suits;  // the body, and its bones that a shock shows
    Ref<SceneObject> neck, head;
    Bounds box;  // of what is seen, in the head's space
    float measuredAt = -Infinity;
  };
  void Join(RagdollBindable& person);
  bool IsTakenOver(const Leaning& one) const;  // by a later bundle, which leans the head on from where it is
  static void Measure(Leaning& one);
  static Head HeadOf(const Leaning& one);
  static void Show(const Leaning& one, const Head& head);

  std::vector<Leaning> people_;
};

}  // namespace Doduva::Bola
