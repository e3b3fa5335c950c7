/*
 * Keeps the player's progress in a signed file, an identical backup and a smaller mirror in the
 * preferences. Load picks the best file, or rebuilds from the mirror when there is none, then
 * reconciles the counts and unlocked kinds and records how it went. Save signs the object, writes
 * both files and then the mirror; the sequence number it raises lets the next Load tell which copy
 * is newer. Delete raises a generation counter, so that objects made earlier can't write old
 * progress back.
 */
#include "game/flow/save/PlayData.h"

#include <exception>
#include <set>

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/services/Services.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayDataFile.h"
#include "game/flow/save/PlayDataIntegrity.h"
#include "game/flow/save/PlayDataKey.h"
#include "game/flow/save/PlayDataMirror.h"
#include "game/flow/save/PlayDataReconcile.h"

namespace Doduva {

using Bola::BolaAmmoMath;

namespace {
using Source = PlayDataLoadSource;
using Signature = PlayDataSigVerdict;

// An int ends at 2,147,483,647, so a count cut to this can still grow by 147,483,647.
constexpr int HighestCount = 2'000'000'000;  // of a stored value, so that the game may go on counting

PerRun<int> currentGeneration;
PerRun<PlayDataLoadOutcome> lastLoadOutcome;
PerRun<std::set<std::string>> reportedSaveFailures;
PerRun<std::vector<std::string>> takenBack;  // files whose progress the next save holds

struct Integrity {
  std::function<void(const std::string&)> reporter;
  std::string pendingReason;
  bool isReported = false;
};
PerRun<Integrity> integrity;

void ReportIntegrityOnce(const std::string& reason) {
  // One reason per run gets through. An empty one doesn't use up the turn, and one that comes
  // before there is a reporter waits in pendingReason.
  if (integrity->isReported || reason.empty()) return;
  integrity->isReported = true;
  if (integrity->reporter)
    integrity->reporter(reason);
  else
    integrity->pendingReason = reason;
}

void ReportSaveFailure(const std::exception& failure) {
  // Failures with the same text count as one kind: the first is logged as an exception, repeats
  // only as warnings.
  if (reportedSaveFailures->insert(failure.what()).second)
    Log::Exception(failure);
  else
    Log::Warning(fmt::format("[PlayData] 保存に失敗（同じ種類は送信済み）: {}", failure.what()));
}

struct Stored {
  PlayData data;
  PlayDataLoadOutcome outcome;
  Signature signature = Signature::Unverifiable;  // of this very copy, which may stand in for a damaged one
};

// While the device refused these files, the player went on with what the preferences knew, and they know of no shots.
void TakeBack(PlayData& data, const std::map<std::string, PlayData>& allKept, const std::string& key) {
  takenBack->clear();
  for (const auto& [path, kept] : allKept) {
    // A kept file whose signature doesn't hold is neither merged nor listed, so Save won't delete
    // it.
    if (PlayDataIntegrity::Verify(kept, key) != Signature::Ok) continue;
    const int spent = data.spentBindCount;  // what he has bought since stays bought
    PlayDataReconcile::KeepTheBetter(data, kept);
    data.spentBindCount = spent;
    // Only noted here. The file is deleted once a save has written its progress elsewhere, so
    // quitting before that loses nothing.
    takenBack->push_back(path);
  }
}

// Of two files the later one counts, the first when both are from one save; but one without a signature that holds
// gives way to one that has it.
std::optional<Stored> ReadFiles() {
  std::optional<PlayData> chosen = PlayDataFile::TryRead(PlayDataFile::Path());
  std::optional<PlayData> other = PlayDataFile::TryRead(PlayDataFile::BackupPath());
  Source source = Source::Primary;
  // At equal numbers the primary stays. With primary 41 and backup 42 they change places, and
  // other then holds the older copy, or nothing.
  if (other && (!chosen || other->saveSeq > chosen->saveSeq)) {
    std::swap(chosen, other);
    source = Source::Backup;
  }
  // A device that refused its files for a while made the player begin anew.
  const std::map<std::string, PlayData> allKept = PlayDataFile::ReadKept();
  for (const auto& [path, kept] : allKept) {
    if (chosen && kept.saveSeq <= chosen->saveSeq) continue;
    chosen = kept;
    // The runner-up belonged to the file just displaced and is no longer compared.
    other.reset();
    source = Source::Backup;
  }
  if (!chosen) return std::nullopt;

  const std::string key = PlayDataKey::Resolve(false);
  const Signature signature = PlayDataIntegrity::Verify(*chosen, key);
  Stored stored{*chosen, {source, signature}, signature};
  if (other) {
    const Signature others = PlayDataIntegrity::Verify(*other, key);
    // The outcome keeps the verdict on the first choice, while signature gets that of the copy
    // really used. A mismatched file replaced by a good one is thus still reported, but its
    // replacement is treated as signed.
    if (signature != Signature::Ok && others == Signature::Ok)
      stored = {*other, {Source::Backup, signature}, others};
    else if (signature == others && chosen->saveSeq == other->saveSeq)
      PlayDataReconcile::KeepTheBetter(stored.data, *other);
  }
  TakeBack(stored.data, allKept, key);
  return stored;
}

Stored Rescue(const PlayDataMirrorState& mirror, int initialDataVersion) {
  // The mirror knows only these values; the rest start at their defaults, and Load adds the kinds
  // from the mirror's masks. The unverifiable signature makes ReconcileCounts consult the mirror.
  PlayData data;
  data.dataVersion = initialDataVersion;
  data.bolaAmmoUnlimited = mirror.unlimited;
  data.saveSeq = mirror.saveSeq;
  data.totalBindCount = mirror.totalBindCount;
  data.levelIndex = mirror.levelIndex;
  data.bolaAmmoRewardCount = mirror.rewardCount;
  data.spentBindCount = mirror.spentBindCount;
  return {data, {Source::MirrorRescue, Signature::Unverifiable}};
}

void ReconcileCounts(Stored& stored, const PlayDataMirrorState& mirror) {
  using Rules = PlayDataReconcile;
  PlayData& data = stored.data;
  // Anybody can write into the preferences; a signed file that is no older needs no help from there.
  const bool holds = stored.signature == Signature::Ok && data.saveSeq >= mirror.saveSeq;
  // A well signed file with saveSeq 42 is left alone by a mirror at 42, but not by one at 43.
  if (mirror.has && !holds) {
    const int total = data.totalBindCount;
    // Checked against the total as it was read, before the next line replaces it.
    stored.outcome.monotonic = Rules::CheckMonotonic(total, mirror.totalBindCount, Rules::DefaultMaxBindJump);
    data.totalBindCount = Rules::ResolveTotalBindCount(total, mirror.totalBindCount, Rules::DefaultMaxBindJump);
    if (stored.signature == Signature::Mismatch) {  // what the mirror knows is surer
      data.levelIndex = std::max(data.levelIndex, mirror.levelIndex);
      data.totalBindCount = std::max(data.totalBindCount, mirror.totalBindCount);
      // Spent and rewarded counts are taken from the mirror even when they are lower, unlike the
      // two above, which only rise.
      data.spentBindCount = mirror.spentBindCount;
      data.bolaAmmoRewardCount = mirror.rewardCount;
    }
  }
  if (!holds) {
    data.spentBindCount = Rules::ResolveHighWater(data.spentBindCount, mirror.spentBindCount);
    data.bolaAmmoRewardCount = Rules::ResolveHighWater(data.bolaAmmoRewardCount, mirror.rewardCount);
  }
  // Can only switch this on, and does so even when the signed file holds.
  if (mirror.has) data.bolaAmmoUnlimited |= mirror.unlimited;
  // Comes after the mirror's values are in, so that they are bounded too, and before spent is
  // compared with total: -3 becomes 0, and 2,100,000,000 becomes 2,000,000,000.
  for (int PlayData::*count :
       {&PlayData::levelIndex, &PlayData::bolaThrowCount, &PlayData::totalBindCount, &PlayData::spentBindCount,
        &PlayData::bolaAmmoRewardCount, &PlayData::telemetryPlaySeq, &PlayData::telemetryAttempt, &PlayData::saveSeq})
    data.*count = std::clamp(data.*count, 0, HighestCount);

  const int spent = Rules::ClampSpentToTotal(data.spentBindCount, data.totalBindCount);
  if (spent == data.spentBindCount) return;
  Log::Info(fmt::format("[PlayData] 消費>累計を矯正: spent {} -> {} (total {})", data.spentBindCount, spent,
                        data.totalBindCount));
  data.spentBindCount = spent;
}

void ReviveKinds(std::vector<int>& kinds, int mirroredMask, std::string_view what) {
  // Worked out before the merge, after which nothing would be missing and there would be nothing
  // to log.
  const std::vector<int> missing = BolaAmmoMath::MissingKinds(kinds, mirroredMask);
  if (missing.empty()) return;
  BolaAmmoMath::MergeKindMask(kinds, mirroredMask);
  Log::Info(fmt::format("[PlayData] ミラーから{} +[{}]", what, fmt::join(missing, ",")));
}

}  // namespace

// Every object remembers the generation in which it was made; Save compares it with the current
// one.
PlayData::PlayData() : generation_(*currentGeneration) {}

void PlayData::Save() {
  if (generation_ != *currentGeneration) {
    Log::Warning(fmt::format(
        "[PlayData] 失効したインスタンスの Save を破棄した（New Install / Delete Play Data より前に握られた参照。世代 {} != {}）",
        generation_, *currentGeneration));
    return;
  }
  // Not taken back when the save fails, so a number may be skipped, but this object won't use one
  // twice.
  ++saveSeq;
  const int playedLevel = levelIndex;
  // A cleared level is stored as the next one: at levelIndex 7 the file says 8, while the object
  // is set back to 7 below, even after a failure. This has to come before signing, so that the
  // signature fits what is stored.
  if (isLevelCleared) ++levelIndex;
  try {
    const std::string key = PlayDataKey::Resolve(true);
    // The version is set before Sign reads the object, and the signature before Pack turns it into
    // bytes.
    sigVersion = PlayDataIntegrity::CurrentSigVersion;
    sig = PlayDataIntegrity::Sign(*this, key);
    const std::string bytes = PlayDataFile::Pack(*this);
    // One after the other: if this write throws, the backup still holds the previous save.
    PlayDataFile::Write(PlayDataFile::Path(), bytes);
    PlayDataFile::Write(PlayDataFile::BackupPath(), bytes);
    PlayDataMirror::Write(*this);
    // Reached only when nothing above has thrown. The list is emptied first, so that no later save
    // tries these files again.
    for (const std::string& path : std::exchange(*takenBack, {})) Files::Delete(path);
  } catch (const std::exception& failure) {
    ReportSaveFailure(failure);
  }
  levelIndex = playedLevel;
}

PlayData PlayData::Load(int initialDataVersion) {
  const PlayDataMirrorState mirror = PlayDataMirror::Read();
  std::optional<Stored> stored = ReadFiles();
  // A first start: nothing to reconcile and nothing to report.
  if (!stored && !mirror.has) {
    *lastLoadOutcome = {};
    PlayData data;
    data.dataVersion = initialDataVersion;
    return data;
  }
  if (!stored) stored = Rescue(mirror, initialDataVersion);

  ReconcileCounts(*stored, mirror);
  // Kinds are revived from the mirror even when the file's counts hold.
  ReviveKinds(stored->data.unlockedElementKinds, mirror.unlockedMask, "解放を復活: unlocked");
  ReviveKinds(stored->data.unlimitedElementKinds, mirror.unlimitedMask, "∞を復活: unlimited");
  *lastLoadOutcome = stored->outcome;
  ReportIntegrityOnce(stored->outcome.Reason());
  // The value sits inside an optional, so without the move it would be copied.
  return std::move(stored->data);
}

bool PlayData::Exists() {
  // The mirror isn't asked: progress known to the preferences alone doesn't count as existing,
  // though Load would restore it.
  return Files::Exists(PlayDataFile::Path()) || Files::Exists(PlayDataFile::BackupPath()) ||
         !Files::AllPutAside(PlayDataFile::Path()).empty();
}

void PlayData::Delete() {
  // Objects handed out before this line can no longer save.
  ++*currentGeneration;
  PlayDataFile::Delete();
  Preferences::ForgetKept();
  // If the mirror stayed, the next Load would rebuild the deleted progress from it.
  PlayDataMirror::Clear();
  PlayDataKey::ClearSalt();
}

const PlayDataLoadOutcome& PlayData::LastLoadOutcome() { return *lastLoadOutcome; }

void PlayData::SetIntegrityReporter(std::function<void(const std::string&)> reporter) {
  integrity->reporter = std::move(reporter);
  // A reason from before is handed over once and emptied; with a null reporter it goes on waiting.
  if (integrity->reporter && !integrity->pendingReason.empty())
    integrity->reporter(std::exchange(integrity->pendingReason, {}));
}

}  // namespace Doduva
