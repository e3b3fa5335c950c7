// A sign that the joke needs: on narrow screens it stands further inside, so that no edge cuts it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class StaysInPicture : public Component {
 public:
  static constexpr bool Single = true;

  float margin = 0.015f;  // share of the screen's width that stays free beside it
  FIELDS(margin)

  void OnStart() override;
};

}  // namespace Doduva
