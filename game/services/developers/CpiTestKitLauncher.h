// Makes sure that the scene has a test kit.
#pragma once

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class CpiTestKitLauncher : public Component {
 public:
  void OnStart() override;
};

}  // namespace Pelko::HyperCasual
