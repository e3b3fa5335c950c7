// Counts shots, binds and rewards through the whole run, and hands the next throw an element when a level's policy says
// so.
#pragma once

#include <array>
#include <memory>

#include "game/Names.h"

namespace Engine {
class RandomStream;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaElementGrantPolicy;
enum class BolaGrantTrigger : int;

class BolaElementGrant {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  using Policy = std::shared_ptr<BolaElementGrantPolicy>;
  static constexpr int TriggerSlots = 4;

  // The same answer until the throw, however often it is asked. Null: a plain bola. Without a policy the usual element.
  static Element PeekNextShot(const Policy& policy, const Element& usual);

  static void NotifyShotLaunched();
  static void NotifyBind();  // of a target that counts
  static void NotifyReward();
  static int CountOf(BolaGrantTrigger trigger);

  // Practice throws neither count nor use up what is due: taken before, put back after them.
  struct Snapshot {
    std::array<int, TriggerSlots> counts{},
        nexts{};  // events so far; the count at which the next grant is due, below 1: not drawn yet
    bool pendingResolved = false, pendingGranted = false;  // the coming throw's answer is settled, and is a grant,
    Policy pendingPolicy;                                  // by this policy:
    Element pendingElement;
  };
  static Snapshot CaptureState();
  static void RestoreState(const Snapshot& snapshot);

  static void SetRandomForTest(RandomStream random);
};

}  // namespace Doduva::Bola
