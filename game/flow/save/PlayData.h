// The player's whole progress. There is one record for the run, Main::PlayData(); whoever changes it saves it.
//
// The field names, their order and their types are the format of stored files.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/elements/ammo/BolaAmmoEntry.h"

namespace Doduva {

struct PlayDataLoadOutcome;

class PlayData {
 public:
  int dataVersion = 1;
  int levelIndex = 0;  // of the endless cycle, never wrapped
  int bolaThrowCount = 0;
  int nextRareTintThrow = 0;  // the throw that shows the next rare rope colour
  int totalBindCount = 0;     // ever earned; the currency
  std::vector<BolaAmmoEntry> bolaAmmo;
  bool bolaAmmoUnlimited = false;
  int spentBindCount = 0;  // of the currency
  std::vector<int> unlockedElementKinds;
  std::vector<int> unlimitedElementKinds;
  int bolaAmmoRewardCount = 0;  // refills granted for adverts
  int bolaOfferNextLevel = 0;   // level index at which the next element is offered
  int bolaOfferCursor = 0;      // place in the offer schedule
  int equipArmedElementKind = 0;
  int telemetryPlaySeq = 0;
  int telemetryAttempt = 0;
  int telemetryAttemptLevelIndex = 0;
  int saveSeq = 0;     // grows with every save
  int sigVersion = 0;  // 0: saved unsigned
  std::string sig;
  FIELDS(dataVersion, levelIndex, bolaThrowCount, nextRareTintThrow, totalBindCount, bolaAmmo, bolaAmmoUnlimited,
         spentBindCount, unlockedElementKinds, unlimitedElementKinds, bolaAmmoRewardCount, bolaOfferNextLevel,
         bolaOfferCursor, equipArmedElementKind, telemetryPlaySeq, telemetryAttempt, telemetryAttemptLevelIndex,
         saveSeq, sigVersion, sig)

  bool isLevelCleared = false;  // whoever comes back begins with the next one; not a field of the file

  PlayData();

  void Save();  // failures are logged; a record from before the last Delete is refused
  static PlayData Load(int initialDataVersion = 1);
  static bool Exists();
  static void Delete();  // with its mirror and its salt

  static const PlayDataLoadOutcome& LastLoadOutcome();
  // Told once a run when something was wrong with the stored record, also when that was found before it was set.
  static void SetIntegrityReporter(std::function<void(const std::string& reason)> reporter);

 private:
  int generation_;  // of the store; Delete begins a new one
};

}  // namespace Doduva
