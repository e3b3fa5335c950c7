#include "game/services/controls/OpenLinkOnButtonClick.h"

#include "engine/core/Log.h"
#include "engine/services/Services.h"

namespace Pelko::HyperCasual {

COMPONENT(OpenLinkOnButtonClick);  // waits for a window with links

void OpenLinkOnButtonClick::OnPointerClick(const PointerEvent&) {
  if (!Device::OpenLink(linkURL)) Log::Warning(fmt::format("can't open the link \"{}\"", linkURL), this);
}

}  // namespace Pelko::HyperCasual
