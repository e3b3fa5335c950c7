// The colours of the giant eater's head: red with spice, black with soot, and scorched by bolas of fire for the rest of
// the level.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Fields.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva {

struct EatManSkinSettings {
  std::vector<std::string> spicySlotNames{"EatManSkin", "EatManNose",
                                          "EatManLips"};                 // how their materials' names begin
  std::vector<std::string> shadedSlotNames{"EatManNose", "EatManLips"};  // stay darker, so that they can be told apart
  float shadedSlotMul = 0.62f;
  Color spicyColor{0.92f, 0.11f, 0.06f};
  Color sootColor{0.1f, 0.09f, 0.09f};
  FIELDS(spicySlotNames, shadedSlotNames, shadedSlotMul, spicyColor, sootColor)
};

class EatManSkin {
 public:
  void Capture(Renderer* head, const EatManSkinSettings& settings);  // the first time
  // Shares, 0..1. Scorch and red don't reach what he has in his mouth.
  void Show(float red01, float soot01, float scorch01);

 private:
  struct Slot {
    Color own;
    bool spicy = false;
    float shade = 1;
  };
  const EatManSkinSettings* settings_ = nullptr;
  Ref<Renderer> head_;
  std::vector<Slot> slots_;
};

}  // namespace Doduva
