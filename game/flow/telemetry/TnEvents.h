// The game's own analytics events: their names, their parameters in order, and one sender for each. Without the service
// hub they go nowhere.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {

class TnEvents {
 public:
  static constexpr std::string_view OutcomeClear = "clear", OutcomeRetry = "retry", OutcomePause = "pause";
  static constexpr std::string_view OfferChoiceEquip = "equip", OfferChoiceLater = "later";
  static constexpr std::string_view SourceHud = "hud", SourceShop = "shop";
  static constexpr int MaxStringLength = 99;  // of a joined list

  struct PlaySummary {  // of one play of a level
    std::string LevelName;
    int LevelIndex = 0;
    int PlaySeq = 0;
    int Attempt = 0;
    std::string Outcome;
    int Bound = 0;
    int Required = 0;
    int ClusterMax = 0;
    int Forfeit = 0;
    std::vector<std::string> ForfeitBy;
    std::vector<std::string> Gimmicks;
    int GimmickFires = 0;
    std::vector<std::string> Links;
    int ChainMax = 0;
    Bola::BolaElementKind Equipped = Bola::BolaElementKind::None;
    std::vector<int> Owned;     // element kinds
    std::vector<int> Elements;  // element kinds
    int ThrowsElement = 0;
    int Throws = 0;
    int Miss = 0;
    double PlaySec = 0;
  };

  static void SendPlay(const PlaySummary& summary);
  static void SendRetry(std::string_view levelName, int levelIndex);  // also ends the play that is being recorded
  static void SendBolaShot(Bola::BolaElementKind kind, int levelIndex, bool ammoConsumed);
  static void SendBolaReward(Bola::BolaElementKind kind, int amount, int rewardTotal, std::string_view source);
  static void SendBolaUnlock(Bola::BolaElementKind kind, int cost, int balance);
  static void SendBolaUnlimited(Bola::BolaElementKind kind, int cost, int balance);
  static void SendShopOpen(int levelIndex, int balance);
  static void SendBolaOffer(Bola::BolaElementKind kind, int levelIndex);
  static void SendBolaOfferChoice(Bola::BolaElementKind kind, int levelIndex, std::string_view choice);

  static std::string ElementName(Bola::BolaElementKind kind);                // "fire"
  static std::vector<std::string> KindNames(const std::vector<int>& kinds);  // each once, in order, without none
  // As many whole items as fit, with commas between them.
  static std::string JoinWithin(const std::vector<std::string>& items, int maxLength);
};

}  // namespace Doduva
