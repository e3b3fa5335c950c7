// Somebody carries a whole stack in both hands. Once he is wrapped up it comes down piece by piece.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/held/CargoStackRecipe.h"

namespace Doduva::Bola {

class CargoStack : public Component {
 public:
  static constexpr bool Single = true;

  std::shared_ptr<CargoStackRecipe> recipe;
  Ref<SceneObject> gripBoneA, gripBoneB;  // his hands
  FIELDS(recipe, gripBoneA, gripBoneB)

  void OnStart() override;

 private:
  void Hand(const CargoStackRecipe::Piece& piece);
};

}  // namespace Doduva::Bola
