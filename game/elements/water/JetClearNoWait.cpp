/*
 * Tells which arm of JetClearNoWait a level has, by asking ExclusiveKeys about its two keys.
 * ResolveFor first finds the level above a component.
 */
#include "game/elements/water/JetClearNoWait.h"

#include "engine/core/SceneObject.h"
#include "game/flow/Main.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"

namespace Doduva::Bola {

JetClearNoWait::Arm JetClearNoWait::Resolve(const Level* level, const LevelTable* table) {
  // The cast needs the numbers of Arm to match what ExclusiveKeys returns.
  return static_cast<Arm>(ExclusiveKeys::Resolve("JetClearNoWait", LevelFeatureKeys::JetClearNoWaitA,
                                                 LevelFeatureKeys::JetClearNoWaitB, level, table));
}

JetClearNoWait::Arm JetClearNoWait::ResolveFor(const Component* context) {
  // Without a context the level is null, but the table is still passed on.
  return Resolve(context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr,
                 Main::CurrentLevelTable());
}

}  // namespace Doduva::Bola
