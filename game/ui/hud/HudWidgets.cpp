/*
 * Puts the HUD's shapes and texts together from scene objects, each made under the parent that it
 * is given. NewRect is the base of images and texts, and the pills, cushions and discs are stacks
 * of such images. Layers are added from back to front, so the order of the calls decides what
 * covers what. Images and texts let taps through unless a builder switches one layer of its stack
 * on.
 */
#include "game/ui/hud/HudWidgets.h"

#include "engine/sound/Sound.h"
#include "game/ui/ClickSound.h"
#include "game/ui/hud/UiSpriteFactory.h"

namespace Doduva::UI {

namespace {
constexpr int DiscPixels = 256, PillRadius = 63, CushionRadius = 96;
constexpr float BorderWidth = 6;

Image& AddLayer(std::string name, SceneObject& parent, int radius, Color color, float inset = 0, float drop = 0) {
  Image& layer = HudWidgets::NewImage(std::move(name), parent, UiSpriteFactory::RoundedRect(radius), color);
  layer.fill = Image::Fill::Sliced;
  // The drop is taken from one side and added to the opposite one, so the layer moves without
  // changing size: a drop of 11 gives -11 and 11.
  layer.Area().Stretch(inset, inset - drop, inset, inset + drop);
  return layer;
}
}  // namespace

UiRect& HudWidgets::NewRect(std::string name, SceneObject& parent) {
  return (new SceneObject(std::move(name), &parent))->Add<UiRect>();
}

Image& HudWidgets::NewImage(std::string name, SceneObject& parent, Picture picture, Color color) {
  Image& image = NewRect(std::move(name), parent).Owner().Add<Image>();
  image.sprite = std::move(picture);
  image.color = color;
  // Otherwise a decoration could take the taps meant for what lies behind it.
  image.catchesTaps = false;
  return image;
}

Text& HudWidgets::NewText(std::string name, SceneObject& parent, float size, Color color, TextAlign align) const {
  Text& text = NewRect(std::move(name), parent).Owner().Add<Text>();
  text.font = font;
  text.size = size;
  text.color = color;
  text.align = align;
  text.catchesTaps = false;
  return text;
}

Button& HudWidgets::MakeButton(SceneObject& object) {
  object.Add<ClickSound>().clip = Assets::Load<AudioClip>("Sounds/Menu/Click");
  return object.Add<Button>();
}

void HudWidgets::AddOutline(Text& text, Color color, float distance) {
  Outline& outline = text.Owner().Add<Outline>();
  outline.color = color;
  outline.distance = Vec2(distance);
}

// Leaves an equal text untouched, and tells the caller whether anything changed.
bool HudWidgets::SetText(Text& text, std::string value) {
  if (text.text == value) return false;
  text.text = std::move(value);
  return true;
}

UiRect& HudWidgets::Center(UiRect& area, Vec2 size, Vec2 position) {
  return area.Place({0, 0}, {0.5f, 0.5f}, position, size);
}

HudWidgets::Pill HudWidgets::AddPillLayers(SceneObject& parent, Color shadow, Color border, Color fill) {
  AddLayer("Shadow", parent, PillRadius, shadow, 0, ShadowDrop);
  // A full shape, not a frame: the fill above it is 6 units smaller on each side and leaves just
  // the rim visible.
  Image& outer = AddLayer("Border", parent, PillRadius, border);
  outer.catchesTaps = true;
  return {&outer, &AddLayer("Fill", parent, PillRadius, fill, BorderWidth)};
}

// Built like the pill, but with rounder corners and fixed colours.
void HudWidgets::AddCushionLayers(SceneObject& parent) {
  AddLayer("Shadow", parent, CushionRadius, HudColors::SoftShadow, 0, ShadowDrop);
  AddLayer("Border", parent, CushionRadius, HudColors::White).catchesTaps = true;
  AddLayer("Fill", parent, CushionRadius, HudColors::CushionFill, BorderWidth);
}

HudWidgets::Disc HudWidgets::AddDisc(SceneObject& parent, float diameter, float ringWidth, float iconSize,
                                     float shadowDrop) {
  const auto circle = UiSpriteFactory::Circle(DiscPixels);
  const auto layer = [&](std::string name, const Picture& picture, float size, float drop = 0) {
    Image& image = NewImage(std::move(name), parent, picture);
    // Centres every layer in a parent whose side is the diameter: for 100 that is (50, 50), and
    // (50, 39) for a shadow that drops 11.
    Center(image.Area(), Vec2(size), Vec2(diameter / 2) - Vec2(0, drop));
    return &image;
  };
  // Braces evaluate from left to right, so the layers are made in this order, from the shadow at
  // the back to the icon in front. With a diameter of 100 and a ring of 6, the fill is 88 wide.
  Disc disc{layer("Shadow", circle, diameter, shadowDrop), layer("Ring", circle, diameter),
            layer("Fill", circle, diameter - 2 * ringWidth), layer("Icon", nullptr, iconSize)};
  disc.shadow->color = HudColors::SoftShadow;
  disc.ring->catchesTaps = true;
  disc.icon->keepAspect = true;
  return disc;
}

// Fill and icon keep their size, so a larger diameter shows as a wider ring. The centres stay put,
// because the pivots lie in the middle.
void HudWidgets::Disc::SetDiameter(float diameter) const { shadow->Area().size = ring->Area().size = Vec2(diameter); }

}  // namespace Doduva::UI
