// What the special bolas' HUD is made of: round pills, discs and texts, put together in code.
#pragma once

#include <memory>
#include <string>

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva::UI {

constexpr Color Hex(unsigned rgb, float alpha = 1) {
  const auto part = [rgb](int shift) { return static_cast<float>(rgb >> shift & 0xff) / 255; };
  return {part(16), part(8), part(0), alpha};
}

struct HudColors {
  static constexpr Color White = Hex(0xffffff), Ink = Hex(0x141733), Cream = Hex(0xfbf8c8),
                         SoftShadow = Hex(0x000000, 0.35f);
  static constexpr Color Scrim = Hex(0x080a1a, 0.58f);                              // behind the open drawer
  static constexpr Color NormalMain = Hex(0x63d2ff), NormalShadow = Hex(0x1b7fa8);  // the plain bola
  static constexpr Color LockedSlate = Hex(0x333a57), LockedSlateShadow = Hex(0x1e2338), LockedName = Hex(0xc3c9ec);
  static constexpr Color PriceGold = Hex(0xffc53d), PriceInk = Hex(0x3a2600), PriceShortInk = Hex(0xb3261e);
  static constexpr Color CushionFill = Hex(0x151834), StorePanel = Hex(0x141733), RefillGold = Hex(0xffd34d);
};

class HudWidgets {
 public:
  using Picture = std::shared_ptr<Sprite>;
  static constexpr float ShadowDrop = 11;

  std::shared_ptr<Font> font;  // the game's own unless set

  static UiRect& NewRect(std::string name, SceneObject& parent);
  static Image& NewImage(std::string name, SceneObject& parent, Picture picture, Color color = HudColors::White);
  Text& NewText(std::string name, SceneObject& parent, float size, Color color,
                TextAlign align = TextAlign::MiddleCenter) const;
  static void AddOutline(Text& text, Color color, float distance);
  static UiRect& Center(UiRect& area, Vec2 size, Vec2 position);  // from its parent's lower left corner
  static Button& MakeButton(SceneObject& object);                 // it clicks
  static Button& MakeQuietButton(SceneObject& object) { return object.Add<Button>(); }  // what it does is heard

  // A rounded pill over its parent, with a border and a drop shadow.
  struct Pill {
    Ref<Image> border, fill;
  };
  static Pill AddPillLayers(SceneObject& parent, Color shadow, Color border, Color fill);
  static void AddCushionLayers(SceneObject& parent);

  // A round button's layers over its square parent.
  struct Disc {
    Ref<Image> shadow, ring, fill, icon;
    void SetDiameter(float diameter) const;  // of ring and shadow
  };
  static Disc AddDisc(SceneObject& parent, float diameter, float ringWidth, float iconSize,
                      float shadowDrop = ShadowDrop);

  static bool SetText(Text& text, std::string value);  // false: it says so already
};

}  // namespace Doduva::UI
