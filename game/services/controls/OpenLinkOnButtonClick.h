// Opens a page in the browser when it is clicked.
#pragma once

#include <string>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class OpenLinkOnButtonClick : public Component, public IPointerClick {
 public:
  std::string linkURL;  // https
  FIELDS(linkURL)

  void OnPointerClick(const PointerEvent&) override;
};

}  // namespace Pelko::HyperCasual
