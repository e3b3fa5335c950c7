// The drawer of special bolas: a cushion that slides out of the chip, with a tile for each that may be armed.
#pragma once

#include <vector>

#include "game/Names.h"
#include "game/ui/hud/ElementPicture.h"
#include "game/ui/hud/HudWidgets.h"

namespace Doduva::UI {

struct SpecialBolaTileState;

class SpecialBolaDrawerView {
 public:
  using Element = Bola::BolaElementDefinition;

  void BuildScrim(SceneObject& root);  // darkens what lies behind it; a tap there closes the drawer
  void Build(SceneObject& chipCluster, const HudWidgets& widgets, int tileCount);

  Event<>& ScrimClicked() { return scrimButton_->Clicked; }
  Event<>& TileClicked(int index) { return tiles_[static_cast<std::size_t>(index)].button->Clicked; }

  void SetDrawerVisible(bool visible);
  void SetScrimInteractable(bool on);  // and the drawer with it
  void ApplyDrawerProgress(float progress);
  void ResetDrawerScroll();
  // Below 0 it has no slot: it isn't in the drawer.
  void ApplyTile(int index, const SpecialBolaTileState& state, const Element* element, const ElementPicture& pictures,
                 int slot, bool suppressUnlimitedBadge);

 private:
  struct Tile {
    Ref<UiRect> rect, badge;
    Ref<CanvasGroup> group;
    HudWidgets::Disc disc;
    Ref<Image> badgeFill, badgeLock;
    Ref<Text> badgeText;
    Ref<Button> button;
    float targetX = 0;  // of its middle, when the drawer is open
  };
  Tile BuildTile(int index, const HudWidgets& widgets);
  void BuildScrollHint();
  void ApplyScrollHint(float progress, float viewportWidth, float contentWidth);
  static void ApplyTileBadge(const Tile& tile, const SpecialBolaTileState& state, bool suppressUnlimited);

  Ref<Image> scrim_;
  Ref<Button> scrimButton_;
  Ref<UiRect> drawer_, cushion_, viewport_, content_;
  Ref<CanvasGroup> drawerGroup_, cushionGroup_;
  Ref<ScrollView> scroll_;
  Ref<Image> fadeRight_, scrollTrack_, scrollThumb_;
  std::vector<Tile> tiles_;
};

}  // namespace Doduva::UI
