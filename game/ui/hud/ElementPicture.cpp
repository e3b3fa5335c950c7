/*
 * Turns an element into the icon, colours and name that the HUD shows, with fixed values for the
 * plain bola. ChooseIcons reads two switches from the level's table, and ShowIcon uses them on
 * each call, so it has to run again when the table changes. Colours and names don't depend on the
 * level.
 */
#include "game/ui/hud/ElementPicture.h"

#include <algorithm>
#include <cctype>

#include "engine/core/EnumNames.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/ui/hud/BolaHudIconV2Feature.h"
#include "game/ui/hud/WindHudTornadoFeature.h"

namespace Doduva::UI {

void ElementPicture::ChooseIcons(const LevelTable* table) {
  iconV2On_ = BolaHudIconV2Feature::ResolveOn(table);
  iconKeyedOn_ = WindHudTornadoFeature::ResolveOn(table);
}

void ElementPicture::ShowIcon(Image& image, const Element* element, bool dim, Color tint) const {
  // Null when the switch is off or the picture is missing; both fall through to the older icon. An
  // icon with colours of its own gets V2Tint, as the caller's tint would discolour it.
  if (const auto own = BolaHudIconV2Feature::TryResolveIcon(iconV2On_, element, normalIconV2, dim)) {
    image.sprite = own;
    image.color = BolaHudIconV2Feature::V2Tint;
    return;
  }
  // Dimming plays no part from here on: a dim look has to come from the caller's tint.
  const auto white = WindHudTornadoFeature::ResolveIcon(iconKeyedOn_, element);
  image.sprite = white ? white : normalIcon;
  image.color = tint;
}

ElementPicture::Colors ElementPicture::ColorsOf(const Element* element, bool empty) {
  // The plain bola has no empty look, so the flag is ignored.
  if (!element) return {HudColors::NormalMain, HudColors::NormalShadow, HudColors::White};
  if (empty)
    return {PickedFrom(element->hudEmptyColor), PickedFrom(element->hudEmptyShadowColor),
            PickedFrom(element->hudEmptyIconTint)};
  return {PickedFrom(element->hudColor), PickedFrom(element->hudShadowColor), PickedFrom(element->hudIconTint)};
}

std::string ElementPicture::ResolveName(const Element* element) {
  if (!element) return "NORMAL";
  if (!element->hudDisplayName.empty()) return element->hudDisplayName;
  std::string name(ToText(element->kind));
  std::transform(name.begin(), name.end(), name.begin(),
                 [](unsigned char letter) { return static_cast<char>(std::toupper(letter)); });
  return name;
}

}  // namespace Doduva::UI
