// The giant eater beams once the level is cleared and he has nothing in his mouth or on its way there.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class EatManFace;
class EatManSwallowReaction;
class Level;

class EatManCelebrateOnClear : public Component {
 public:
  Ref<EatManFace> eatManBehaviour;  // the one beside or below it unless set
  FIELDS(eatManBehaviour)

  void OnCreate() override;
  void OnFrame() override;

 private:
  Ref<EatManSwallowReaction> reaction_;
  Ref<Level> level_;
};

}  // namespace Doduva
