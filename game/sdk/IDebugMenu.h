// The developers' menu.
#pragma once

#include "game/sdk/IHubView.h"

namespace Pelko::HyperCasual {

// A declaration is enough here, since ManualStart takes the service by reference.
class SystemService;

class IDebugMenu : public IHubView {
 public:
  virtual void ManualStart(SystemService& systemService) = 0;
  virtual void Show() = 0;
};

}  // namespace Pelko::HyperCasual
