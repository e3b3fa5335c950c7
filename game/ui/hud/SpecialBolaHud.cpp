/*
 * Runs the HUD once per late frame: it reads the gates, the saved progress and the level, resolves
 * them to one state and pushes that state into view, shop and motion. Taps mostly change just
 * sheetOpen_, the armed kind or the pinned shop card, and the next frame shows the result.
 * IsWanted must come first, since it finds the config and checks the progress data that the later
 * steps dereference. Each way to Hidden goes through ApplyHidden, which also gives back the slowed
 * time. Refills run beside the frames as a routine, guarded by refillRunning_.
 */
#include "game/ui/hud/SpecialBolaHud.h"

#include "engine/core/Time.h"
#include "engine/picture/Graphics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/elements/ammo/BolaAmmoRewardFlow.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/TnEvents.h"
#include "game/levels/Level.h"
#include "game/services/SystemService.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/LineDrawer.h"
#include "game/ui/hud/SafeAreaMath.h"
#include "game/ui/hud/TopSafeAreaOffsetter.h"
#include "game/ui/range/ShootingRangeController.h"
#include "game/view/aiming/TimeFxController.h"

namespace Doduva::UI {

COMPONENT(SpecialBolaHud);

using Ammo = Bola::BolaAmmoRuntime;
using Bola::BolaLauncher;
using Rules = SpecialBolaHudMath;
using State = SpecialBolaHudState;

PerRun<bool> SpecialBolaHud::SuppressForCapture;

PlayData& SpecialBolaHud::Progress() { return *Main::PlayData(); }
ShootingRangeController* SpecialBolaHud::FindRange() { return FindFirst<ShootingRangeController>(); }
void SpecialBolaHud::Play(const Clip& clip, float volume) { SeManager::Instance().Play(clip, volume); }

std::shared_ptr<Bola::BolaConfig> SpecialBolaHud::ResolveConfig() {
  // Without a launcher this stays null and is tried again next frame; once found, the config is
  // kept.
  if (!config)
    if (const auto* launcher = FindFirst<BolaLauncher>()) config = launcher->config;
  return config;
}

// ---- Frames --------------------------------------------------------------------------------------------

// After the routines that lead into the range and out of it: it would show the one in the other for a frame.
void SpecialBolaHud::OnLateFrame() {
  if (!IsWanted()) return ApplyHidden();
  EnsureBuilt();
  // Still not built when the config names no element that can be shown. Then there is nothing to
  // apply.
  if (!view.IsBuilt()) return;
  Ammo::EnsureReady(*config, Progress());

  const auto* manager = Main::GameManager();
  const bool isPlaying = manager->currentLevel && manager->currentLevel->IsPlaying();
  const bool inRange = manager->IsRangeSessionRunning(), isCaptured = *SuppressForCapture;
  // Closed before the state is resolved, so that the drawer doesn't spring open again once the
  // level is back.
  if (inRange || !isPlaying || isCaptured) CloseSheet();
  const Kind armed = Ammo::ArmedKind();
  // Also worked out when nothing is armed, but ResolveHudState reads it only for an armed kind.
  const bool isEmpty = !Ammo::ResolveUnlimited(Progress(), armed) && Ammo::GetCount(Progress(), armed) < 1;
  // The gate is passed as true because IsWanted has already answered for it. The old state is kept
  // to spot the change into ArmedEmpty below.
  const State before = std::exchange(
      state_, Rules::ResolveHudState(true, isCaptured, isPlaying, inRange, sheetOpen_, armed != Kind::None, isEmpty));
  if (state_ == State::Hidden) return ApplyHidden();

  auto* service = Main::SystemService();
  // Asks for an advert on the frame in which the armed element is found empty, not on each frame
  // that it stays so.
  if (state_ == State::ArmedEmpty && before != State::ArmedEmpty && service) service->LoadRewarded();
  ApplyState();
  // Real time, as the open drawer slows the game and would otherwise slow its own slide.
  const float seconds = Time::RealDelta();
  const auto* range = FindRange();
  motion.UpdateDrawerVisual(state_, ammoGate_, range && range->Evaluate() == ShootingRangeEntryVeto::None, seconds);
  motion.UpdateCapturePop(seconds);
  motion.UpdateShopShake(seconds);
}

bool SpecialBolaHud::IsWanted() {
  const PlayData* progress = Main::PlayData();
  if (!ResolveConfig() || !progress) return false;
  ammoGate_ = BolaLauncher::ResolveBolaAmmoEnabled(config->bolaAmmoEnabled);
  // The ammunition gate wins: equip mode is on only while that gate is off.
  equipMode_ = !ammoGate_ && BolaLauncher::ResolveBolaEquipModeEnabled(config->bolaEquipModeEnabled);
  const auto isAcquired = [&](const Element& element) {
    return element && (Bola::BolaAmmoMath::ContainsKind(progress->unlockedElementKinds, element->kind) ||
                       Ammo::IsPreviewGranted(element->kind) || Ammo::DebugUnlimitedAmmo());
  };
  // With ammunition the HUD is wanted from the start. In equip mode it waits until at least one
  // element has been acquired.
  return ammoGate_ || (equipMode_ && std::any_of(config->bolaElements.begin(), config->bolaElements.end(), isAcquired));
}

// Runs on every hidden frame and from OnDisable, so each step must bear repetition. What reaches
// beyond the view, the slowed time and the retry button's place, is restored before the check for
// a built view.
void SpecialBolaHud::ApplyHidden() {
  state_ = State::Hidden;
  sheetOpen_ = false;
  ApplyUiSlow(false);
  if (retryRect) retryRect->baseY = Rules::RetryTopY(false);
  if (!view.IsBuilt()) return;
  view.SetRootActive(false);
  motion.ResetDrawer();
  motion.SuppressCapturePop();
  motion.ResetShopShake();
}

void SpecialBolaHud::OnDisable() {
  // A routine that is cut short doesn't reach its own reset, and Refill would then refuse for
  // good.
  refillRunning_ = false;
  ApplyHidden();
}

// ---- Built once ----------------------------------------------------------------------------------------

void SpecialBolaHud::EnsureBuilt() {
  if (view.IsBuilt()) return;
  // Null entries and Kind::None are left out. A config of null, None, A and B gives a catalog of A
  // and B, and three tiles with the plain bola's.
  for (const Element& element : config->bolaElements)
    if (element && element->kind != Kind::None) catalog_.push_back(element);
  if (catalog_.empty()) return;
  view.Build(Owner(), uiFont, {normalIcon, normalIconV2, backIcon, movieIcon}, static_cast<int>(catalog_.size()) + 1);
  // The buttons exist only after Build, and wiring them once is enough because this method returns
  // early from then on.
  WireButtons();
  motion.ResetDrawer();
}

void SpecialBolaHud::WireButtons() {
  view.ChipClicked().Add(this, &SpecialBolaHud::OnChipClick);
  view.StoreClicked().Add(this, &SpecialBolaHud::OnStoreClick);
  view.WatchClicked().Add(this, &SpecialBolaHud::OnWatchClick);
  view.BackClicked().Add(this, [] {
    if (auto* range = FindRange()) range->RequestExit();
  });
  view.drawer.ScrimClicked().Add(this, &SpecialBolaHud::CloseSheet);
  if (Button* retry = retryRect ? retryRect->Owner().Get<Button>() : nullptr)
    retry->Clicked.Add(this, &SpecialBolaHud::CloseSheet);
  // Up to and including the catalog's size, since tile 0 is the plain bola. The index is captured
  // by value, so each button keeps its own.
  for (int tile = 0; tile <= static_cast<int>(catalog_.size()); ++tile)
    view.drawer.TileClicked(tile).Add(this, [this, tile] { OnTileClick(tile); });
  shop.WireButtons();
}

// ---- Shown ---------------------------------------------------------------------------------------------

void SpecialBolaHud::ApplyState() {
  const bool inRange = state_ == State::RangeSession, isOffer = shop.Offered() != nullptr;
  view.SetRootActive(true);
  if (retryRect) retryRect->baseY = Rules::RetryTopY(ammoGate_);
  view.ApplyLayout(BottomReserve(), SafeAreaMath::TopInsetCanvasPx());
  view.pictures.ChooseIcons(Main::CurrentLevelTable());
  view.ApplyBack(Rules::OfferBackVisible(inRange, isOffer));
  view.ApplyCapturePlacement(inRange);
  view.offer.Apply(inRange && isOffer, shop.Offered().get());
  // ApplyCapture updates the balance, and what it returns goes straight to the motion that pops
  // the pill.
  motion.PopCapture(view.ApplyCapture(Rules::CapturePillVisible(ammoGate_, isOffer), Ammo::GetBalance(Progress())));
  ApplyChipAndWatch();
  shop.ApplyShop(inRange);
  // Tiles are refreshed only while the sheet is open. Afterwards they keep what they showed last,
  // also if a tap has just armed another element.
  if (state_ == State::SheetOpen) ApplyTiles();
  ApplyUiSlow(state_ == State::SheetOpen);
}

void SpecialBolaHud::ApplyChipAndWatch() {
  const Kind kind = Ammo::ArmedKind();
  const Element armed = Ammo::FindDefinition(config->bolaElements, kind);
  // A lent element counts only for an empty hand. The chip then shows it as unlimited, though
  // nothing is armed.
  const Element lent = kind == Kind::None ? FindLent() : nullptr;
  view.ApplyChip(state_ != State::RangeSession, lent ? lent.get() : armed.get(), kind != Kind::None,
                 Ammo::GetCount(Progress(), kind), lent || Ammo::ResolveUnlimited(Progress(), kind));
  if (news_) view.ApplyNews(*news_);
  view.SetDrawnOverChip(state_ != State::SheetOpen);
  const bool isEmpty = state_ == State::ArmedEmpty;
  // The button shows whenever the armed element is empty but can be pressed only if CanWatch
  // agrees, which is asked in that state alone as it searches the scene.
  view.ApplyWatch(isEmpty, isEmpty && CanWatch(), armed.get(), Ammo::ResolveRewardGrant(*config, Progress()));
}

SpecialBolaHud::Element SpecialBolaHud::FindLent() {
  const auto* launcher = FindFirst<BolaLauncher>();
  return launcher ? launcher->LentElement() : nullptr;
}

void SpecialBolaHud::ApplyTiles() {
  const PlayData& progress = Progress();
  const auto armed = std::find_if(catalog_.begin(), catalog_.end(),
                                  [](const Element& element) { return element->kind == Ammo::ArmedKind(); });
  // Falls back to tile 0 when nothing is armed or the armed kind isn't in the catalog.
  const int armedTile = armed == catalog_.end() ? 0 : static_cast<int>(armed - catalog_.begin()) + 1;
  int hiddenBefore = 0;
  for (int index = 0; index <= static_cast<int>(catalog_.size()); ++index) {
    SpecialBolaTileState tile;
    tile.isNormal = index == 0;
    tile.armed = index == armedTile;
    const Element element = tile.isNormal ? FindLent() : catalog_[static_cast<std::size_t>(index - 1)];
    if (!tile.isNormal) {
      tile.kind = element->kind;
      tile.count = Ammo::GetCount(progress, tile.kind);
      tile.unlimited = Ammo::ResolveUnlimited(progress, tile.kind);
      tile.locked = !Ammo::IsUnlocked(progress, tile.kind);
      // Possession is judged by the same three sources as in IsWanted. Keep both in step, or the
      // HUD may appear without a tile for the element that called it up.
      tile.hidden = Rules::TileHiddenInEquipMode(
          equipMode_, Bola::BolaAmmoMath::ContainsKind(progress.unlockedElementKinds, tile.kind),
          Ammo::IsPreviewGranted(tile.kind) || Ammo::DebugUnlimitedAmmo());
    }
    const int slot = Rules::DrawerSlot(index, armedTile, tile.hidden, hiddenBefore);
    // The armed tile isn't counted, because DrawerSlot already closes its gap; counting it here
    // too would shift later tiles by two.
    if (tile.hidden && !tile.armed) ++hiddenBefore;
    view.drawer.ApplyTile(index, tile, element.get(), view.pictures, slot, equipMode_);
  }
}

float SpecialBolaHud::BottomReserve() {
  const auto* service = Main::SystemService();
  // Without a service both values are 0, for which BannerReserveCanvasPx returns its default.
  const float width = service ? static_cast<float>(service->PhysicalWidth()) : 0,
              dpi = service ? service->PhysicalDpi() : 0;
  return SafeAreaMath::BottomInsetCanvasPx() + Rules::BannerReserveCanvasPx(width, dpi);
}

Rect SpecialBolaHud::RangeRoom01() const {
  constexpr float Lawn = 0.12f;  // before their feet, where nothing covers it
  const Vec2 screen = Owner().Get<UiRect>()->Size();
  // With the shop at the side, the targets get the width that it leaves: on a screen three times
  // ReferenceWidth, two thirds from the left.
  if (Rules::ShopCenterX(screen.x) > 0) return {{0, Lawn}, {1 - Rules::ReferenceWidth / screen.x, 1 - Lawn}};
  const float sign = shop.Offered() ? BolaOfferView::Height : SpecialBolaHudView::PillHeight;
  // Otherwise the room begins above the sign. If its lower edge is at 500 and it is 100 high on a
  // screen of 2000, the lowest 0.3 is taken and 0.7 is left.
  const float top = (Rules::CapturePillRangeBottomY(BottomReserve()) + sign) / screen.y;
  return {{0, top}, {1, 1 - top}};
}

Vec2 SpecialBolaHud::BackCorner01() const {
  if (shop.Offered()) return {0, 1};  // there is none
  const Vec2 screen = Owner().Get<UiRect>()->Size();
  // Tops count down from the screen's upper edge as negative numbers. A top at -40 and a height of
  // 100 on a screen of 2000 give 1 - 140 / 2000 = 0.93.
  return {(Rules::BackPillLeftX + SpecialBolaHudView::BackPillWidth) / screen.x,
          1 + (Rules::PillTopY(SafeAreaMath::TopInsetCanvasPx()) - SpecialBolaHudView::PillHeight) / screen.y};
}

void SpecialBolaHud::ApplyUiSlow(bool on) {
  // Called every frame, but passes on changes only. Clearing does without the config, which may be
  // null when ApplyHidden calls.
  if (std::exchange(uiSlowActive_, on) == on) return;
  if (on)
    TimeFxController::Instance().SetUiSlow(true, config->bolaUiSlowScale, config->bolaUiSlowRamp);
  else
    TimeFxController::SafeClearUiSlow();
}

// ---- Taps ----------------------------------------------------------------------------------------------

void SpecialBolaHud::OnChipClick() {
  sheetOpen_ = !sheetOpen_;
  news_.reset();
}

void SpecialBolaHud::OnStoreClick() {
  CloseSheet();
  auto* range = FindRange();
  // Sound and telemetry follow only if the range accepts the request.
  if (!range || !range->RequestEnter()) return;
  Play(config->shopOpenSe, config->shopOpenSeVolume);
  TnEvents::SendShopOpen(Progress().levelIndex, Ammo::GetBalance(Progress()));
}

void SpecialBolaHud::OnTileClick(int index) {
  CloseSheet();
  const Kind kind = index == 0 ? Kind::None : catalog_[static_cast<std::size_t>(index - 1)]->kind;
  // A locked element isn't armed: its card is pinned first, then the range is asked to open.
  if (kind != Kind::None && !Ammo::IsUnlocked(Progress(), kind)) {  // it can be tried out and bought
    shop.PinSelection(kind);
    if (auto* range = FindRange()) range->RequestEnter();
    return;
  }
  Ammo::SetArmedKind(kind);
  if (equipMode_) Progress().equipArmedElementKind = static_cast<int>(kind);
}

// ---- Refills -------------------------------------------------------------------------------------------

bool SpecialBolaHud::CanWatch() const {
  auto* launcher = FindFirst<BolaLauncher>();
  const auto* drawer = FindFirst<Bola::LineDrawer>();
  const bool isUnavailable = !Bola::BolaAmmoRewardFlow::IsAvailable(config->bolaAmmoRewardDevBypass);
  // A missing launcher counts as no bolas in flight, a missing drawer as no line being drawn.
  return Rules::WatchInteractable(launcher ? launcher->CountLiveBolas() : 0, drawer && drawer->IsDrawing(),
                                  refillRunning_, isUnavailable);
}

void SpecialBolaHud::OnWatchClick() {
  if (Ammo::ArmedKind() != Kind::None) Refill(Ammo::ArmedKind());
}

void SpecialBolaHud::Refill(Kind kind) {
  if (!refillRunning_) Start(CoRefill(kind));
}

// The kind is fixed when the routine starts, so the shots go to the element they were asked for
// even if another one is armed during the advert.
Routine SpecialBolaHud::CoRefill(Kind kind) {
  refillRunning_ = true;
  // Starts as a failure, so that nothing is granted if the callback isn't called.
  auto outcome = Bola::BolaAmmoRewardOutcome::Unavailable;
  co_await Bola::BolaAmmoRewardFlow::CoRequestRefill(config->bolaAmmoRewardDevBypass,
                                                     [&outcome](auto told) { outcome = told; });
  if (outcome == Bola::BolaAmmoRewardOutcome::Granted) {
    PlayData& progress = Progress();
    // Resolved before Grant, which changes the progress data that the amount is worked out from.
    const int amount = Ammo::ResolveRewardGrant(*config, progress);
    Ammo::Grant(*config, progress, kind);
    // Saved before arming, telemetry and the wait for a frame, so that the reward is on record
    // first.
    progress.Save();
    if (Ammo::ArmedKind() == Kind::None) Ammo::SetArmedKind(kind);
    TnEvents::SendBolaReward(kind, amount, progress.bolaAmmoRewardCount,
                             state_ == State::RangeSession ? TnEvents::SourceShop : TnEvents::SourceHud);
    co_await NextFrame();  // the advert's silence is over
    Play(config->purchaseSe, config->purchaseSeVolume);
  }
  refillRunning_ = false;
}

}  // namespace Doduva::UI
