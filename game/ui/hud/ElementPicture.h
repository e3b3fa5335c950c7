// How an element looks on the HUD: its icon, colours and name. No element: the plain bola.
#pragma once

#include <memory>
#include <string>

#include "game/Names.h"
#include "game/ui/hud/HudWidgets.h"

namespace Doduva {
class LevelTable;
}
namespace Doduva::Bola {
class BolaElementDefinition;
}

namespace Doduva::UI {

class ElementPicture {
 public:
  using Element = Bola::BolaElementDefinition;

  std::shared_ptr<Sprite> normalIcon;    // white
  std::shared_ptr<Sprite> normalIconV2;  // in colours of its own; none: the white one

  void ChooseIcons(const LevelTable* table);  // by its feature keys
  void ShowIcon(Image& image, const Element* element, bool dim, Color tint) const;

  struct Colors {
    Color main, shadow, icon;
  };
  static Colors ColorsOf(const Element* element, bool empty = false);
  static std::string ResolveName(const Element* element);

 private:
  bool iconV2On_ = false, iconKeyedOn_ = false;
};

}  // namespace Doduva::UI
