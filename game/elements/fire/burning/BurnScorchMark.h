// Shows what is left of grass or a plant once it has burnt out.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ground/GrassBurnable.h"

namespace Doduva::Bola {

class BurnScorchMark : public Component {
 public:
  using Companions = With<GrassBurnable>;

  Ref<SceneObject> mark;  // inactive until then
  FIELDS(mark)

  bool Revealed() const { return revealed_; }
  void OnFrame() override;

 private:
  bool revealed_ = false;
};

}  // namespace Doduva::Bola
