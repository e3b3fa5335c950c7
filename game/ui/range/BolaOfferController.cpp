/*
 * Runs the offer of a new element after a clear, and arms the player's saved element at a level's
 * start. CoRunPostClear brings the saved place in the schedule up to date, and if an offer is due
 * it gives the element, saves the next place and waits in CoShow for the answer. That answer
 * reaches RestoreArmed at the next start through the play data and isFresh_. Previews go through
 * the same CoShow, but with a temporary grant instead of a saved present, and isShowing_ keeps
 * them from starting over a running offer.
 */
#include "game/ui/range/BolaOfferController.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/TnEvents.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelTable.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/ui/UIControl.h"
#include "game/ui/hud/SpecialBolaHud.h"
#include "game/ui/range/ShootingRangeConfig.h"
#include "game/ui/range/ShootingRangeController.h"

namespace Doduva::UI {

COMPONENT(BolaOfferController);

using Ammo = Bola::BolaAmmoRuntime;
using Bola::BolaLauncher;
using Rules = Bola::BolaOfferMath;

// ---- What there is -------------------------------------------------------------------------------------

std::shared_ptr<Bola::BolaConfig> BolaOfferController::ResolveConfig() {
  // Kept once found; while there is no launcher, each call looks again and null comes back.
  if (!config)
    if (const auto* launcher = FindFirst<BolaLauncher>()) config = launcher->config;
  return config;
}

bool BolaOfferController::IsGateOpen() {
  // The order matters, as the last test reads config. An open gate also promises the callers that
  // config and the play data aren't null.
  return ResolveConfig() && Main::PlayData() && BolaLauncher::ResolveBolaEquipModeEnabled(config->bolaEquipModeEnabled);
}

// Tables with the key have ice, too, last of all.
Rules::Entries BolaOfferController::ResolveOfferEntries(const Bola::BolaConfig& config, const LevelTable* table) {
  constexpr int IceInterval = 8;
  Rules::Entries entries = config.bolaOfferSchedule ? config.bolaOfferSchedule->entries : Rules::Entries();
  const bool hasIce =
      std::any_of(entries.begin(), entries.end(), [](const auto& entry) { return entry.kind == Kind::Ice; });
  // Ice goes to the end of a copy, so that places saved in players' records still fit. An empty
  // schedule stays empty, which means no offers at all.
  if (!entries.empty() && !hasIce && table && table->HasFeatureKey(LevelFeatureKeys::IceBolaOffer))
    entries.push_back({Kind::Ice, IceInterval});
  return entries;
}

BolaOfferController::Places BolaOfferController::FindPlaces() {
  const auto* manager = Main::GameManager();
  return {FindFirst<SpecialBolaHud>(), FindFirst<ShootingRangeController>(),
          manager ? manager->currentLevel.get() : nullptr};
}
// The range counts only if it has a level of its own to visit.
bool BolaOfferController::Places::AreThere() const { return hud && range && range->HasRangeLevel() && host; }
std::string BolaOfferController::Places::Describe() const {
  return fmt::format("hud={} range={} host={}", ToText(hud != nullptr), ToText(range != nullptr),
                     ToText(host != nullptr));
}

// ---- At a level's start --------------------------------------------------------------------------------

// The player's own bola would go before the one that a level lends, and with it the level's joke. Whoever wants to
// throw it there finds it in the drawer; only what was just equipped is in the hand in any case. Whoever tries a level
// again keeps what he has.
void BolaOfferController::RestoreArmed() {
  if (!IsGateOpen()) return;
  const bool hasShop = BolaLauncher::ResolveBolaAmmoEnabled(config->bolaAmmoEnabled);  // there the record isn't kept
  // The exchange stands first, so the first call is noted with or without a shop; with one, later
  // calls change nothing.
  if (std::exchange(armedRestored_, true) && hasShop) return;
  const PlayData& progress = *Main::PlayData();
  const Kind inHand = Ammo::ArmedKind();
  const bool isAgain = std::exchange(restoredFor_, progress.levelIndex) == progress.levelIndex;
  // On another try only a kind that the player doesn't own, such as a lent one, is replaced.
  if (isAgain && (inHand == Kind::None || Rules::IsAcquired(progress.unlockedElementKinds, inHand))) return;
  const Kind kind = static_cast<Kind>(progress.equipArmedElementKind);
  const Level* level = Main::GameManager()->currentLevel.get();
  // isFresh_ is read first, so it is used up even where the level lends nothing; otherwise it
  // would still count some levels later. Just equipped, with bolaGrantPolicyIndex 2: not lent, so
  // the saved kind is armed.
  const bool isLent = !std::exchange(isFresh_, false) && level && level->bolaGrantPolicyIndex > 0;
  Ammo::SetArmedKind(!isLent && Rules::IsAcquired(progress.unlockedElementKinds, kind) ? kind : Kind::None);
}

// ---- After a clear -------------------------------------------------------------------------------------

Routine BolaOfferController::CoRunPostClear() {
  if (!IsGateOpen()) co_return;
  const Rules::Entries entries = ResolveOfferEntries(*config, Main::CurrentLevelTable());
  if (entries.empty()) co_return;
  PlayData& progress = *Main::PlayData();
  const int level = progress.levelIndex;
  const Rules::Place saved{progress.bolaOfferCursor, progress.bolaOfferNextLevel};
  const auto save = [&progress](Rules::Place place) {
    progress.bolaOfferCursor = place.cursor;
    progress.bolaOfferNextLevel = place.nextOfferLevel;
    progress.Save();
  };

  // If this moves the place, the next offer lies at least one level ahead. A new record at level 3
  // with an interval of 10 gets 13, which is saved below, and nothing is shown yet.
  const Rules::Place place = Rules::Reconcile(level, progress.unlockedElementKinds, entries, saved);
  const auto index = Rules::ResolveOfferIndex(place.cursor, progress.unlockedElementKinds, entries);
  if (!Rules::ShouldOffer(level, place.nextOfferLevel, index.has_value())) {
    if (!(place == saved)) save(place);
    co_return;
  }

  const Kind kind = entries[static_cast<std::size_t>(*index)].kind;
  const Element element = Ammo::FindDefinition(config->bolaElements, kind);
  if (!element) {
    Log::Warning(fmt::format("[BolaOffer] カタログに無い属性がスケジュールにある: {}", ToText(kind)));
    // Passes over the entry; with the place unchanged it would come up again after every clear.
    save(Rules::Advance(*index, level, progress.unlockedElementKinds, entries));
    co_return;
  }
  const Places places = FindPlaces();
  if (!places.AreThere()) {
    Log::Warning("[BolaOffer] 射撃場かHUDが無いので取得画面を出せない: " + places.Describe());
    // Nothing has been given or saved yet, so the offer stays due and the next clear tries again.
    co_return;
  }

  // Read before the present is equipped, to be put back if the player doesn't take it along.
  const Kind armedBefore = Ammo::ArmedKind();
  Ammo::EquipUnlimited(progress, kind);
  save(Rules::Advance(*index, level, progress.unlockedElementKinds, entries));  // also for whoever quits meanwhile
  TnEvents::SendBolaOffer(kind, level);
  UIControl* panels = Main::GameManager()->uiControl.get();
  // The panel for the completed level makes room for the range and returns once the answer is
  // dealt with.
  if (panels) panels->SetActiveLevelComplete(false);
  int choice = 0;
  co_await CoShow(element, places, choice);

  // Every answer but the one for Equip counts as later.
  const bool isEquipped = choice == SpecialBolaHudMath::OfferChoiceOf(SpecialBolaShopAction::Equip);
  Ammo::SetArmedKind(isEquipped ? kind : armedBefore);
  // Lets RestoreArmed put this kind before one that the next level lends.
  isFresh_ = isEquipped;
  if (isEquipped) {
    progress.equipArmedElementKind = static_cast<int>(kind);
    progress.Save();
  } else {
    places.hud->AnnounceInDrawer(element);
  }
  TnEvents::SendBolaOfferChoice(kind, level, isEquipped ? TnEvents::OfferChoiceEquip : TnEvents::OfferChoiceLater);
  if (panels) panels->SetActiveLevelComplete(true);
}

// The element is thrown in the range until the player has chosen.
Routine BolaOfferController::CoShow(Element element, Places places, int& choice) {
  // element and places are copies because the routine is suspended during the visit; choice lives
  // in the caller's frame, which waits for it. The session has to be open before the visit, and
  // the choice is taken before the session ends.
  isShowing_ = true;
  SeManager::Instance().Play(fanfare);
  places.hud->shop.BeginOfferSession(element);
  co_await places.range->CoVisit(*places.host, places.host->Owner().Parent(), ShootingRangeRestoreMode::Freeze);
  choice = places.hud->shop.ConsumeOfferChoice();
  places.hud->shop.EndOfferSession();
  isShowing_ = false;
}

// ---- For developers ------------------------------------------------------------------------------------

std::vector<BolaOfferController::Kind> BolaOfferController::PreviewKinds() {
  std::vector<Kind> kinds;
  if (!ResolveConfig()) return kinds;
  for (const auto& entry : ResolveOfferEntries(*config, Main::CurrentLevelTable())) kinds.push_back(entry.kind);
  // Gaps in the catalog stay in as None, so that an index means the same place in both lists.
  if (kinds.empty())
    for (const Element& element : config->bolaElements) kinds.push_back(element ? element->kind : Kind::None);
  return kinds;
}

BolaOfferController::Element BolaOfferController::NextPreview() {
  const std::vector<Kind> kinds = PreviewKinds();
  // Goes round once at most, so it ends even if no kind has a definition, and without kinds the
  // modulo is never reached. previewCursor_ just runs on: 4 among 3 kinds is index 1.
  for (std::size_t tries = 0; tries < kinds.size(); ++tries)
    if (const Element next = Ammo::FindDefinition(config->bolaElements,
                                                  kinds[static_cast<std::size_t>(previewCursor_++) % kinds.size()]))
      return next;
  return nullptr;
}

void BolaOfferController::StartPreview() {
  const auto refuse = [](std::string_view why) {
    Log::Warning(fmt::format("[BolaOffer] 取得画面プレビュー: {}", why));
  };
  if (isShowing_) return refuse("すでに表示中");
  if (!ResolveConfig()) return refuse("BolaConfig が見つからない");
  const Places places = FindPlaces();
  const bool isPlaying = places.host && places.host->IsPlaying();
  const bool isHudOn = BolaLauncher::ResolveBolaAmmoEnabled(config->bolaAmmoEnabled) ||
                       BolaLauncher::ResolveBolaEquipModeEnabled(config->bolaEquipModeEnabled);  // it has the way out
  if (!places.AreThere() || !isPlaying || !isHudOn) return refuse("射撃場かHUDが無い: " + places.Describe());
  if (places.range->SessionRunning()) return refuse("すでに試し撃ち場に入っている");
  auto* launcher = FindFirst<BolaLauncher>();
  if (const int live = launcher ? launcher->CountLiveBolas() : 0)
    return refuse(fmt::format("ボーラが飛行中なので開けない（着地を待つ）: live={}", live));
  // Comes after the other checks because it moves previewCursor_ on: a refusal above skips no
  // element.
  const Element element = NextPreview();
  if (!element) return refuse("見せられる属性がカタログにもスケジュールにも無い");
  Start(CoRunPreview(element, places));
}

Routine BolaOfferController::CoRunPreview(Element element, Places places) {
  const Kind armedBefore = Ammo::ArmedKind();
  // Sets only a grant, where CoRunPostClear equips and saves. The answer isn't used, and what was
  // in the hand before comes back at the end.
  Ammo::SetPreviewGrant(element->kind);
  Log::Info(fmt::format("[BolaOffer] 取得画面プレビュー: {}（セーブは触らない）", ToText(element->kind)));
  int choice = 0;
  co_await CoShow(element, places, choice);
  Ammo::ClearPreviewGrant();
  Ammo::SetArmedKind(armedBefore);
}

// ---- For tools -----------------------------------------------------------------------------------------

int BolaOfferController::PreviewElementCount() { return static_cast<int>(PreviewKinds().size()); }

bool BolaOfferController::SwitchPreviewElement(int index) {
  const std::vector<Kind> kinds = PreviewKinds();
  if (index < 0 || index >= static_cast<int>(kinds.size())) return false;
  if (!SwitchPreviewElement(kinds[static_cast<std::size_t>(index)])) return false;
  // The next preview goes on after this one; a switch that fails leaves the cursor alone.
  previewCursor_ = index + 1;
  return true;
}

bool BolaOfferController::SwitchPreviewElement(Kind kind) {
  return ResolveConfig() && SwitchPreviewElement(Ammo::FindDefinition(config->bolaElements, kind));
}

bool BolaOfferController::SwitchPreviewElement(const Element& element) {
  auto* hud = FindFirst<SpecialBolaHud>();
  const Element shown = hud ? hud->shop.Offered() : nullptr;
  const bool isPreview = shown && Ammo::IsPreviewGranted(shown->kind);  // a present stays what it is
  // A preview implies that hud was found, as shown is null without it.
  if (!isPreview || !hud->shop.SwitchOfferElement(element)) return false;
  // The grant has to follow the element on the screen, or the next switch would no longer take it
  // for a preview.
  Ammo::SetPreviewGrant(element->kind);
  Log::Info(fmt::format("[BolaOffer] 取得画面プレビュー: {} へ切り替え（セーブは触らない）", ToText(element->kind)));
  return true;
}

bool BolaOfferController::ChooseForTest(bool equip) {
  auto* hud = FindFirst<SpecialBolaHud>();
  // isShowing_ is true during a real offer as well, and there an answer to equip goes into the
  // record.
  return isShowing_ && hud && hud->shop.SelectOffer(SpecialBolaHudMath::ResolveOfferAction(equip));
}

std::string BolaOfferController::DescribeState() {
  const LevelTable* table = Main::CurrentLevelTable();
  std::string state = fmt::format("showing={} gate={} schedule={}", ToText(isShowing_), ToText(IsGateOpen()),
                                  ToText(config && config->bolaOfferSchedule));
  if (const PlayData* progress = Main::PlayData())
    state += fmt::format(" levelIndex={} nextOfferLevel={} cursor={} savedArmed={}", progress->levelIndex,
                         progress->bolaOfferNextLevel, progress->bolaOfferCursor,
                         ToText(static_cast<Kind>(progress->equipArmedElementKind)));
  return state + fmt::format(" armed={} iceOffer={}", ToText(Ammo::ArmedKind()),
                             ToText(table && table->HasFeatureKey(LevelFeatureKeys::IceBolaOffer)));
}

}  // namespace Doduva::UI
