// Whether a level's clear waits for somebody who still spouts. JetClearNoWaitA: it doesn't. JetClearNoWaitB: nor that,
// and the jet runs dry with the clear.
#pragma once

#include "game/Names.h"

namespace Engine {
class Component;
}
namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class JetClearNoWait {
 public:
  enum class Arm : int { Off = 0, A = 1, B = 2 };
  static constexpr float FoldTailSeconds = 0.4f;  // that it takes to run dry

  static Arm Resolve(const Level* level, const LevelTable* table);
  static Arm ResolveFor(const Component* context);  // of the level that it stands in
  static bool GateOpen(bool jetting, Arm arm) { return !jetting || arm != Arm::Off; }
  static bool ShouldFold(Arm arm, bool jetting, bool levelCompleted) {
    return arm == Arm::B && jetting && levelCompleted;
  }
};

}  // namespace Doduva::Bola
