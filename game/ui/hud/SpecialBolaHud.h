// The HUD of special bolas: the player arms one from a drawer, refills it for an advert, and goes to the shop in the
// try-out range. It lives on the game's canvas and outlives the levels.
//
// With the ammunition gate of a table every element has its shots and its price. With the equip gate alone elements are
// presents that come after clears (BolaOfferController) and never run out; the HUD appears with the first one.
#pragma once

#include <memory>
#include <vector>

#include "engine/canvas/Canvas.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/ui/hud/SpecialBolaHudMath.h"
#include "game/ui/hud/SpecialBolaHudMotion.h"
#include "game/ui/hud/SpecialBolaHudView.h"
#include "game/ui/hud/SpecialBolaShop.h"

namespace Engine {
class AudioClip;
}
namespace Doduva {
class PlayData;
class ShootingRangeController;
}  // namespace Doduva
namespace Doduva::Bola {
class BolaConfig;
}

namespace Doduva::UI {

class TopSafeAreaOffsetter;

class SpecialBolaHud : public Component {
 public:
  using Kind = Bola::BolaElementKind;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Clip = std::shared_ptr<AudioClip>;

  std::shared_ptr<Bola::BolaConfig> config;  // the launcher's unless set
  std::shared_ptr<Font> uiFont;              // the game's unless set
  std::shared_ptr<Sprite> normalIcon;        // the plain bola, white
  std::shared_ptr<Sprite> normalIconV2;      // in colours of its own
  std::shared_ptr<Sprite> backIcon, movieIcon;
  Ref<TopSafeAreaOffsetter> retryRect;  // the level's retry button, which makes room for the currency
  FIELDS(config, uiFont, normalIcon, normalIconV2, backIcon, movieIcon, retryRect)

  static PerRun<bool> SuppressForCapture;  // hidden, for pictures

  SpecialBolaHudState CurrentState() const { return state_; }
  const std::vector<Element>& Catalog() const { return catalog_; }  // what it shows, in its order
  SpecialBolaHudView view;
  SpecialBolaHudMotion motion{view};
  SpecialBolaShop shop{*this};

  void AnnounceInDrawer(Element element) { news_ = std::move(element); }  // on the chip, until a tap opens the drawer

  // ---- For the shop
  bool IsEquipMode() const { return equipMode_; }
  bool CanWatch() const;   // an advert, now
  void Refill(Kind kind);  // unless one is under way
  static PlayData& Progress();
  static ShootingRangeController* FindRange();
  static void Play(const Clip& clip, float volume);

  Rect RangeRoom01() const;   // what the shop leaves to the range's targets, in shares of the screen
  Vec2 BackCorner01() const;  // lower right corner of the way back from there, in shares of the screen

  void OnLateFrame() override;
  void OnDisable() override;

 private:
  std::shared_ptr<Bola::BolaConfig> ResolveConfig();
  bool IsWanted();
  void EnsureBuilt();
  void WireButtons();
  void ApplyHidden();
  void ApplyState();
  void ApplyChipAndWatch();
  void ApplyTiles();
  static Element FindLent();     // what the level puts into an empty hand; null: the plain bola
  static float BottomReserve();  // canvas units that banner and gesture bar take
  void ApplyUiSlow(bool on);

  void CloseSheet() { sheetOpen_ = false; }
  void OnChipClick();
  void OnStoreClick();
  void OnWatchClick();
  void OnTileClick(int index);
  Routine CoRefill(Kind kind);

  Element news_;                  // the player has it, but hasn't seen it in the drawer yet
  std::vector<Element> catalog_;  // tile 0 is the plain bola, tile n the n-th of these
  SpecialBolaHudState state_ = SpecialBolaHudState::Hidden;
  bool ammoGate_ = false, equipMode_ = false;
  bool sheetOpen_ = false, uiSlowActive_ = false, refillRunning_ = false;
};

}  // namespace Doduva::UI
