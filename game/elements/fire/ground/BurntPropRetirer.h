// What stands in a patch of grass and burns away with it: then no bola meets it any more. What water has saved stays.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ground/GrassBurnable.h"

namespace Doduva {

class BurntPropRetirer : public Component {
 public:
  static constexpr bool Single = true;

  Ref<Bola::GrassBurnable> burnable;  // the one beside it unless set
  std::vector<Ref<SceneObject>> props;
  FIELDS(burnable, props)

  bool Retired() const { return retired_; }

  void OnFrame() override;

 private:
  bool retired_ = false;
};

}  // namespace Doduva
