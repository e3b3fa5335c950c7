/*
 * Creates the test kit from its template and keeps it across levels, so a launcher that starts
 * later finds it and adds no second.
 */
#include "game/services/developers/CpiTestKitLauncher.h"

#include "engine/core/Assets.h"
#include "game/services/developers/CpiTestKit.h"

namespace Pelko::HyperCasual {

COMPONENT(CpiTestKitLauncher);  // waits for a scene for testers

void CpiTestKitLauncher::OnStart() {
  if (FindFirst<CpiTestKit>()) return;
  if (const SceneObject* kit = Assets::Template("Pelko/HyperCasual/Prefabs/CpiTestKit"))
    KeepAcrossLevels(Instantiate(*kit));
}

}  // namespace Pelko::HyperCasual
