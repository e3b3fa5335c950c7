/*
 * Holds one root for the whole run, so that setting another replaces it and null clears it.
 */
#include "game/flow/LevelFx.h"

#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"

namespace Doduva {

namespace {
PerRun<Ref<SceneObject>> levelRoot;
}

void LevelFx::SetLevelRoot(SceneObject* root) { *levelRoot = root; }
SceneObject* LevelFx::Root() { return levelRoot->get(); }

}  // namespace Doduva
