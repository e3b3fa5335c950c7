/*
 * Turns facts of the game into named analytics events, each passed through one local Send. Element
 * kinds leave as lower-case names, and lists as one string with commas, cut between items.
 * SendRetry does more than the others: it also ends the recorded play, which can bring a second
 * event with it.
 */
#include "game/flow/telemetry/TnEvents.h"

#include <algorithm>
#include <set>

#include "engine/core/EnumNames.h"
#include "game/flow/Main.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/services/analytics/Analytics.h"

namespace Doduva {

namespace {
using Bola::BolaElementKind;
using Parameters = std::vector<Pelko::HyperCasual::Analytics::Param>;

constexpr int PlaySchema = 1;  // version of the parameters of "tn_play"

// Without an analytics object the event is dropped, not kept for later.
void Send(const char* eventName, Parameters parameters) {
  if (auto* analytics = Main::Analytics()) analytics->AddEvent(eventName, std::move(parameters));
}
}  // namespace

void TnEvents::SendPlay(const PlaySummary& play) {
  // The limit holds for each list by itself, not for all of them together.
  const auto join = [](const std::vector<std::string>& items) { return JoinWithin(items, MaxStringLength); };
  // With nothing equipped, "equipped" is sent as an empty string instead of the name of the None
  // value.
  Send("tn_play", {{"schema", PlaySchema},
                   {"level_name", play.LevelName},
                   {"level_index", play.LevelIndex},
                   {"play_seq", play.PlaySeq},
                   {"attempt", play.Attempt},
                   {"outcome", play.Outcome},
                   {"bound", play.Bound},
                   {"required", play.Required},
                   {"cluster_max", play.ClusterMax},
                   {"forfeit", play.Forfeit},
                   {"forfeit_by", join(play.ForfeitBy)},
                   {"gimmicks", join(play.Gimmicks)},
                   {"gimmick_fires", play.GimmickFires},
                   {"links", join(play.Links)},
                   {"chain_max", play.ChainMax},
                   {"equipped", play.Equipped == BolaElementKind::None ? "" : ElementName(play.Equipped)},
                   {"owned", join(KindNames(play.Owned))},
                   {"elements", join(KindNames(play.Elements))},
                   {"throws_element", play.ThrowsElement},
                   {"throws", play.Throws},
                   {"miss", play.Miss},
                   {"play_sec", play.PlaySec}});
}

void TnEvents::SendRetry(std::string_view levelName, int levelIndex) {
  Send("tn_retry", {{"level_name", levelName}, {"level_index", levelIndex}});
  // With a play still open this sends "tn_play" with the outcome "retry", after "tn_retry". If a
  // clear has already closed it, "tn_retry" stays alone.
  PlayTelemetry::NotifyRetry();
}

void TnEvents::SendBolaShot(BolaElementKind kind, int levelIndex, bool ammoConsumed) {
  Send("tn_bola_shot", {{"element", ElementName(kind)}, {"level_index", levelIndex}, {"ammo", ammoConsumed ? 1 : 0}});
}

void TnEvents::SendBolaReward(BolaElementKind kind, int amount, int rewardTotal, std::string_view source) {
  Send("tn_bola_reward",
       {{"element", ElementName(kind)}, {"amount", amount}, {"reward_total", rewardTotal}, {"source", source}});
}

void TnEvents::SendBolaUnlock(BolaElementKind kind, int cost, int balance) {
  Send("tn_bola_unlock", {{"element", ElementName(kind)}, {"cost", cost}, {"balance", balance}});
}

void TnEvents::SendBolaUnlimited(BolaElementKind kind, int cost, int balance) {
  Send("tn_bola_unlimited", {{"element", ElementName(kind)}, {"cost", cost}, {"balance", balance}});
}

void TnEvents::SendShopOpen(int levelIndex, int balance) {
  Send("tn_shop_open", {{"level_index", levelIndex}, {"balance", balance}});
}

void TnEvents::SendBolaOffer(BolaElementKind kind, int levelIndex) {
  Send("tn_bola_offer", {{"element", ElementName(kind)}, {"level_index", levelIndex}});
}

void TnEvents::SendBolaOfferChoice(BolaElementKind kind, int levelIndex, std::string_view choice) {
  Send("tn_bola_offer_choice", {{"element", ElementName(kind)}, {"level_index", levelIndex}, {"choice", choice}});
}

std::string TnEvents::ElementName(BolaElementKind kind) {
  std::string name = ToText(kind);
  // The letter is taken as unsigned because tolower is undefined for negative values other than
  // EOF, which a plain char can hold.
  std::transform(name.begin(), name.end(), name.begin(),
                 [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
  return name;
}

std::vector<std::string> TnEvents::KindNames(const std::vector<int>& kinds) {
  std::vector<std::string> names;
  // The set sorts by number and drops duplicates, so the order of the first throws is lost here:
  // 5, 2, 5, 0 becomes the names of 2 and 5.
  for (const int kind : std::set<int>(kinds.begin(), kinds.end()))
    if (kind != 0) names.push_back(ElementName(static_cast<BolaElementKind>(kind)));
  return names;
}

std::string TnEvents::JoinWithin(const std::vector<std::string>& items, int maxLength) {
  std::string joined;
  for (const std::string& item : items) {
    if (item.empty()) continue;
    // The comma belongs to the piece, so it counts towards the length as well.
    const std::string more = joined.empty() ? item : "," + item;
    // The list ends at the first item that doesn't fit, even if a later one would. With a limit of
    // 7, "fire", "ice", "a" gives "fire": ",ice" would make it 8 long, and "a" is no longer tried.
    if (static_cast<int>(joined.size() + more.size()) > maxLength) break;
    joined += more;
  }
  return joined;
}

}  // namespace Doduva
