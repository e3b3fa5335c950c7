// Gives people what they react to elements with, each once.
//
// Attach… is for bolas: the reaction begins when every IElementBindReceiver on the person is told, right after.
// Ensure… is for whatever else in a level burns, shocks or whirls somebody, and begins at once. It claims one event id
// for each strike and passes it to everybody whom that strike meets.
#pragma once

#include <memory>
#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva::Bola {

class BindCluster;
class BolaElementDefinition;
class RagdollBurnReaction;
class RagdollIceFreezeReaction;
class RagdollWaterJetReaction;
class RagdollWindReaction;
class RagdollZapReaction;

class ElementReactionApplier {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  static int ClaimFieldEventId();  // −1, −2, …

  // All that a bola of this element does to somebody whom it has wrapped.
  struct Bind {
    bool single = false;  // nobody else was bound by the throw, and not to a pillar
    int shotId = 0;
    std::optional<Vec3> coilCenter;
    BindCluster* cluster = nullptr;  // the bundle that is being bound, if any
  };
  static void AttachAll(Component& person, const BolaElementDefinition& element, const Bind& bind);
  // The same, and all that the person or thing does by itself.
  static void Strike(Component& target, const Element& element, Vec3 point, const Bind& bind);

  // The target is any component of the person; null for none. single: nobody else was bound by the throw.
  static RagdollZapReaction* AttachZap(Component* target, bool single, int eventId);
  static RagdollBurnReaction* AttachBurn(Component* target, bool single, int eventId);
  static RagdollWaterJetReaction* AttachWaterJet(Component* target, bool single,
                                                 int eventId);  // null when the mouth is blocked
  static RagdollIceFreezeReaction* AttachIce(Component* target, bool single, int eventId,
                                             std::optional<Vec3> clusterCenter = std::nullopt);
  static RagdollWindReaction* AttachWind(Component* target, bool single, int eventId,
                                         BindCluster* pendingCluster = nullptr);

  // Null, and nothing changes, without an element that does this.
  static RagdollZapReaction* EnsureZap(Component* target, const Element& element, Vec3 point, bool single, int eventId);
  static RagdollBurnReaction* EnsureBurn(Component* target, const Element& element, Vec3 point, bool single,
                                         int eventId,
                                         bool lethalOnExtinguish);  // once the fire is out, the person is out of play
  static RagdollWindReaction* EnsureWind(Component* target, const Element& element, Vec3 point, bool single,
                                         int eventId);

  // Shocked, the person collapses once the convulsion is over. A 0 leaves a time to the element. False: it stays
  // upright.
  static bool EnsureZapCollapse(Component* target, const Element& element, Vec3 point, int eventId,
                                float downSeconds = 0, bool collapsePreservedGaits = false, float stunSeconds = 0,
                                float footKickSpeed = 0, bool relaxMuscles = false, Vec3 lean = {});

  static void EndFlights(Component& person);  // what throws, whirls or hangs him up, and his bundle with him
  static void EndAll(Component& person);  // whatever an element still does to them, ice excepted; flames and jets go
};

}  // namespace Doduva::Bola
