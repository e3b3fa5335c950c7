// A floor and people on it, stepped by hand.
#pragma once

#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/body/ActiveRagdollController.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::ActiveRagdoll {

struct Stage : NewWorld {
  static constexpr float Step = 0.02f;

  Stage() {
    auto& floor = *new SceneObject("Floor");
    // 1 m thick and centred at -0.5, so its top is at height 0 and world heights are heights above
    // the floor.
    floor.SetPosition({0, -0.5f, 0});
    floor.Add<BoxCollider>().SetSize({60, 1, 60});
  }

  ActiveRagdollController& AddPerson(Vec3 position = {}, float size = 1) {
    // The person hangs under this object and takes its position and size from it.
    const Ref<SceneObject> placed = new SceneObject("Place");
    placed->SetPosition(position);
    placed->SetLocalScale(size);
    return *Instantiate(*Assets::Template("People/Mannequin"), placed.get()).Get<ActiveRagdollController>();
  }

  template <class Each>
  void Pass(float seconds, Each&& each) {
    // Rounded, as seconds / Step need not come out whole in floats. The callback runs after its
    // frame and sees the new state.
    for (int i = 0; i < RoundToInt(seconds / Step); ++i) {
      World::Frame(Step);
      each();
    }
  }
  using NewWorld::Pass;
};

// How far the worst joint has come apart, in m for a person of size 1.
inline float WorstStretch(const ActiveRagdollController& person) {
  float worst = 0;
  for (const RagdollPart& part : person.Parts()) {
    // A part without a joint has nothing to come apart from; one with a joint must have a parent.
    if (!part.joint) continue;
    const float scale = part.body->Owner().Scale().x;
    // Anchors are stored unscaled. Both ends are brought to world space from the bodies' own
    // positions, and the gap is divided by the scale again: 2 cm at size 2 count as 0.01.
    const Vec3 own = part.body->Position() + part.body->Rotation() * (part.joint->Anchor() * scale);
    const Rigidbody& other = *part.parent->body;
    worst = std::max(
        worst, Distance(own, other.Position() + other.Rotation() * (part.joint->ConnectedAnchor() * scale)) / scale);
  }
  return worst;
}

inline float FastestPart(const ActiveRagdollController& person) {
  float fastest = 0;
  for (const RagdollPart& part : person.Parts()) fastest = std::max(fastest, Length(part.body->Velocity()));
  return fastest;
}

}  // namespace Doduva::ActiveRagdoll
