// Whom a gimmick holds where he stands, and until when.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Component;
}
namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}
namespace Doduva::Bola {
class BolaElementDefinition;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class StunSchedule {
 public:
  explicit StunSchedule(const Component& owner) : owner_(owner) {}  // in whose name they are held

  static bool ShouldStun(const ActiveRagdoll::RagdollWalker* walker);  // not of sleepers, riders and the like
  void Stun(ActiveRagdoll::RagdollWalker* walker, float seconds);      // anew when he is held already

  // A machine's current: most collapse, for so many seconds or, with 0, as the element has it; that gives true. Who
  // stays upright is held.
  bool Shock(Bola::RagdollBindable& person, const std::shared_ptr<Bola::BolaElementDefinition>& element, int eventId,
             float stunSeconds, float collapseSeconds = 0);
  static bool CanShock(const Bola::RagdollBindable& person);  // not whom a rope has hit, or who is switched off

  void Step();  // lets go of those whose time has come
  void End();   // of everybody
  int Count() const { return static_cast<int>(until_.size()); }

 private:
  const Component& owner_;
  std::unordered_map<Ref<ActiveRagdoll::RagdollWalker>, float> until_;  // s of game time
};

}  // namespace Doduva
