// The progress record: what stored files look like, and what is left of it when some of them are damaged or gone.
#include <csignal>

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/services/Json.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/save/PlayDataFile.h"
#include "game/flow/save/PlayDataIntegrity.h"
#include "game/flow/save/PlayDataKey.h"
#include "game/flow/save/PlayDataLoadOutcome.h"
#include "game/flow/save/PlayDataMirror.h"
#include "game/flow/save/PlayDataReconcile.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {

using Bola::BolaAmmoMath;
namespace {

using Source = PlayDataLoadSource;

// Plays the part of the program and its disk at once: tests put bytes into the files, start a run
// anew, load, and look at the record and at the reasons reported meanwhile.
class PlayDataTest : public testing::Test {
 protected:
  PlayDataTest() {
    Log::SetQuiet(true);
    BeginRun();
  }
  ~PlayDataTest() override { World::Reset(); }

  // Acts as a restart: the preferences are read from disk again and earlier reports are dropped.
  // The reporter is set after the reset and before any load, so what a load finds lands in
  // reports.
  void BeginRun() {
    World::Reset();
    Preferences::Reload();
    reports.clear();
    PlayData::SetIntegrityReporter([this](const std::string& reason) { reports.push_back(reason); });
  }
  // Goes through a new run first, so what comes back was read from the files and not left over in
  // memory, and reports holds this load's reasons alone.
  PlayData Load() {
    BeginRun();
    return PlayData::Load();
  }
  // The numbers come back in the checks: 1420 - 120 leaves 1300 binds to spend, kinds 1 and 3 make
  // the mask 2 + 8 = 10, and kind 3 alone makes 8. The ammunition is out of order on purpose of
  // the signature test.
  static PlayData Played() {
    PlayData data;
    data.levelIndex = 57;
    data.bolaThrowCount = 230;
    data.totalBindCount = 1420;  // more than two saves may lie apart
    data.spentBindCount = 120;
    data.bolaAmmo = {{3, 2}, {1, 7}};
    data.unlockedElementKinds = {1, 3};
    data.unlimitedElementKinds = {3};
    data.bolaOfferNextLevel = 61;
    return data;
  }
  // A file that is missing reads as empty, and Put deletes what it is given as empty, so a state
  // taken with one can be put back with the other.
  static std::string Bytes(const std::string& path) { return Files::Read(path).value_or(""); }
  static void Put(const std::string& path, const std::string& bytes) {
    if (bytes.empty())
      Files::Delete(path);
    else
      Files::Replace(path, bytes);
  }

  // Must stay above the paths: members are initialized in the order of declaration, and
  // preferences is built from folder.path.
  Engine::TempFolder folder;
  const std::string primary = PlayDataFile::Path(), backup = PlayDataFile::BackupPath(),
                    preferences = folder.path + "/preferences.json";
  std::vector<std::string> reports;
};

// Files of earlier versions must stay readable: layout, mask, names and order are fixed.
TEST_F(PlayDataTest, FilesKeepTheirFormat) {
  PlayData data;
  data.bolaAmmo = {{3, 2}};
  data.unlockedElementKinds = {1};
  EXPECT_EQ(
      Json::ToText(data),
      R"({"dataVersion":1,"levelIndex":0,"bolaThrowCount":0,"nextRareTintThrow":0,"totalBindCount":0,"bolaAmmo":[{"kind":3,"count":2}],)"
      R"("bolaAmmoUnlimited":false,"spentBindCount":0,"unlockedElementKinds":[1],"unlimitedElementKinds":[],"bolaAmmoRewardCount":0,)"
      R"("bolaOfferNextLevel":0,"bolaOfferCursor":0,"equipArmedElementKind":0,"telemetryPlaySeq":0,"telemetryAttempt":0,)"
      R"("telemetryAttemptLevelIndex":0,"saveSeq":0,"sigVersion":0,"sig":""})");

  // Fixed bytes instead of freshly packed ones: if Pack and Unpack changed together, a round trip
  // would still pass, and this would not.
  const std::string stored("\x01\x02\x03\x04\x27\x0e\xd8\xf0\x7b\x83\x57\x27\x9c\x21\xfd\x69\xfb\x5a\x99\x47\x21", 21);
  EXPECT_EQ(PlayDataFile::Unpack(stored).levelIndex, 42);

  data.Save();
  const std::string first = Bytes(primary);
  EXPECT_EQ(first, Bytes(backup));
  data.Save();
  // Behind the first four bytes both files begin with the same JSON text, as saveSeq and the
  // signature stand at its end. A difference here can only come from the mask, which has to change
  // from save to save.
  EXPECT_NE(first.substr(4, 20), Bytes(primary).substr(4, 20));
}

TEST_F(PlayDataTest, SignsWhatCounts) {
  PlayData data = Played();
  data.saveSeq = 9;
  data.sigVersion = 1;
  // Lists go in as masks or sorted, so their order can't change the signature: the ammunition is
  // stored as kinds 3, 1 and signed as 1:7,3:2.
  EXPECT_EQ(PlayDataIntegrity::BuildPayload(data),
            "v=1|lv=57|throw=230|tint=0|bind=1420|unl=0|seq=9|sv=1|spent=120|unlk=10|unlm=8|refill=0|ammo=1:7,3:2");
  data.sig = PlayDataIntegrity::Sign(data, "key");
  EXPECT_EQ(PlayDataIntegrity::Verify(data, "key"), PlayDataSigVerdict::Ok);
  EXPECT_EQ(PlayDataIntegrity::Verify(data, "other"), PlayDataSigVerdict::Mismatch);
  EXPECT_EQ(PlayDataIntegrity::Verify(data, ""), PlayDataSigVerdict::Unverifiable);
  // Signature and key are still the right ones, yet a record of version 0 counts as unsigned,
  // which is another verdict than a wrong signature.
  data.sigVersion = 0;
  EXPECT_EQ(PlayDataIntegrity::Verify(data, "key"), PlayDataSigVerdict::Unverifiable);

  // Another key would make forgeries of all that is stored.
  EXPECT_EQ(PlayDataKey::Resolve(false), "");
  // The key is initialized before the salt, so the salt read here is the one the call has left in
  // the preferences. As the key ends in it, whoever loses the preferences can't check older
  // signatures any more.
  const std::string key = PlayDataKey::Resolve(true), salt = Preferences::GetString("tn_save_salt");
  EXPECT_EQ(salt.size(), 36u);
  EXPECT_TRUE(key.ends_with(fmt::format("|{}|{}", Device::AppId(), salt))) << key;
}

// All through a whole file, with the other one whole or gone, and with or without the preferences. Each of these begins
// a byte further on, so that together they meet them all.
TEST_F(PlayDataTest, OneWrongBitLosesNothing) {
  Played().Save();
  const std::string bytes = Bytes(primary), kept = Bytes(preferences);
  std::size_t first = 0;
  for (const bool hasTwin : {true, false})
    for (const bool hasPreferences : {true, false})
      for (const bool hitsPrimary : {true, false}) {
        if (!hasTwin && !hasPreferences) continue;  // nothing else is left
        // 49 bits are six bytes and one bit, so each step meets another bit of its byte: 0, 49 and
        // 98 are bit 0 of byte 0, bit 1 of byte 6 and bit 2 of byte 12.
        for (std::size_t bit = first; bit < bytes.size() * 8; bit += 49) {
          std::string damaged = bytes;
          // The shift binds tighter than ^, and % tighter than the shift: for bit 49 this is byte
          // 6 ^ (1 << 1).
          damaged[bit / 8] = static_cast<char>(damaged[bit / 8] ^ 1 << bit % 8);
          Put(hitsPrimary ? primary : backup, damaged);
          Put(hitsPrimary ? backup : primary, hasTwin ? bytes : "");
          Put(preferences, hasPreferences ? kept : "");

          const PlayData data = Load();
          SCOPED_TRACE(fmt::format("bit {}, twin {}, preferences {}, primary {}, reason \"{}\"", bit, hasTwin,
                                   hasPreferences, hitsPrimary, PlayData::LastLoadOutcome().Reason()));
          // Lower bounds only, because with a single source left a damaged value may come out too
          // high. What was earned must not shrink: 1420 - 120 = 1300 binds, and the bits of the
          // kinds owned, whatever other bits are set.
          ASSERT_GE(data.levelIndex, 57);
          ASSERT_GE(data.totalBindCount - data.spentBindCount, 1300);
          ASSERT_EQ(BolaAmmoMath::ToKindMask(data.unlockedElementKinds) & 10, 10);
          ASSERT_EQ(BolaAmmoMath::ToKindMask(data.unlimitedElementKinds) & 8, 8);
          ASSERT_LE(reports.size(), 1u);
          // Exact values need both: the twin is the right copy, and the salt in the preferences is
          // what its signature is checked with.
          if (!hasTwin || !hasPreferences) continue;
          ASSERT_EQ(data.levelIndex, 57);  // the signature tells which copy is right
          ASSERT_EQ(data.bolaThrowCount, 230);
          ASSERT_EQ(data.bolaAmmo.size(), 2u);
        }
        first += 8;
      }
}

TEST_F(PlayDataTest, JudgesWhatItFinds) {
  PlayData data = Played();
  data.Save();
  const std::string older = Bytes(primary);
  ++data.levelIndex;
  data.Save();
  const std::string latest = Bytes(primary), kept = Bytes(preferences), half = latest.substr(0, latest.size() / 2);
  std::string forged = latest, nameless = latest;
  {
    // Unpacked, changed and packed again without signing: the file is whole, but its signature
    // belongs to a total of 1420.
    PlayData richer = PlayDataFile::Unpack(latest);
    richer.totalBindCount = 3000;
    forged = PlayDataFile::Pack(richer);
    PlayData damaged = PlayDataFile::Unpack(latest);
    damaged.levelIndex = damaged.sigVersion = 0;  // neither is found when their names are damaged
    nameless = PlayDataFile::Pack(damaged);
  }

  // Empty bytes stand for a file that is gone, an empty reason for a load with nothing to report.
  // A backup one save behind is normal and stays unreported. With both files forged, the 3000
  // claimed is cut to 1920, which is 500 more than the 1420 in the mirror.
  const struct {
    const char* what;
    std::string primary, backup, preferences;
    Source source;
    const char* reason;
    int levelIndex, total;
  } cases[] = {
      {"whole", latest, latest, kept, Source::Primary, "", 58, 1420},
      {"killed between the files", latest, older, kept, Source::Primary, "", 58, 1420},
      {"primary older", older, latest, kept, Source::Backup, "backup", 58, 1420},
      {"primary gone", "", latest, kept, Source::Backup, "backup", 58, 1420},
      {"primary truncated", half, latest, kept, Source::Backup, "backup", 58, 1420},
      {"primary no more than its number", latest.substr(0, 4), latest, kept, Source::Backup, "backup", 58, 1420},
      {"primary forged", forged, latest, kept, Source::Backup, "backup_sig", 58, 1420},
      {"primary without its level and signature", nameless, latest, kept, Source::Backup, "backup", 58, 1420},
      {"both forged", forged, forged, kept, Source::Primary, "sig_jump", 58, 1920},
      {"files gone", "", "", kept, Source::MirrorRescue, "mirrorrescue", 58, 1420},
      {"files truncated", half, half, kept, Source::MirrorRescue, "mirrorrescue", 58, 1420},
      {"preferences gone", latest, latest, "", Source::Primary, "", 58, 1420},
      {"preferences and primary gone", "", latest, "", Source::Backup, "backup", 58, 1420},
      {"everything gone", "", "", "", Source::Fresh, "", 0, 0},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    Put(primary, one.primary);
    Put(backup, one.backup);
    Put(preferences, one.preferences);
    const PlayData loaded = Load();
    EXPECT_EQ(PlayData::LastLoadOutcome().source, one.source);
    EXPECT_EQ(PlayData::LastLoadOutcome().Reason(), one.reason);
    EXPECT_EQ(loaded.levelIndex, one.levelIndex);
    EXPECT_EQ(loaded.totalBindCount, one.total);
    // Loads once more within the same run, without BeginRun: the reason must still be reported
    // just once.
    PlayData::Load();
    EXPECT_EQ(reports, *one.reason ? std::vector<std::string>{one.reason} : std::vector<std::string>{});
  }
}

TEST_F(PlayDataTest, TheMirrorNeverOverrulesWholeFiles) {
  Played().Save();
  const std::string kept = Bytes(preferences);
  // The mirror now claims 800 more spent than the files do. They are whole, so their 120 stands.
  Preferences::SetInt("tn_pd_spent", 920);
  Preferences::Save();
  EXPECT_EQ(Load().spentBindCount, 120);
  Put(preferences, kept);
  // The bytes were put back on disk only; without this the preferences in memory would still say
  // 920 and be saved again below.
  Preferences::Reload();
  // A count missing from the mirror must not pull down the total in the files either.
  Preferences::Delete("tn_pd_bind");
  Preferences::Save();
  EXPECT_EQ(Load().totalBindCount, 1420);
}

TEST_F(PlayDataTest, KeepsUnreadableFilesUntilDeleted) {
  Put(primary, "something else");
  Put(backup, "and again");
  // Nothing can be read, so the load starts from nothing, and the save has to move the strange
  // files aside before it takes their names. The sequence number 1 below shows that the record is
  // a new one.
  Load().Save();
  EXPECT_EQ(Load().saveSeq, 1);
  EXPECT_EQ(Bytes(folder.path + "/tnplaydata.unreadable-1"), "something else");
  EXPECT_EQ(Bytes(folder.path + "/tnplaydata.unreadable-1.bak"), "and again");

  PlayData held = Load();
  // Deleting has to clear away this leftover as well, and the copies set aside above: the listing
  // below allows nothing but preferences.json.
  Put(backup + ".tmp", "a save that was interrupted");
  PlayData::Delete();
  EXPECT_FALSE(PlayData::Exists());
  held.Save();  // from before: must not bring the old progress back
  EXPECT_FALSE(PlayData::Exists());
  EXPECT_FALSE(PlayDataMirror::Read().has);
  EXPECT_FALSE(Preferences::Has("tn_save_salt"));
  EXPECT_EQ(Files::List(folder.path), std::vector<std::string>{"preferences.json"});
  // Only the record loaded before the deletion is refused; one created after it saves as usual.
  PlayData().Save();
  EXPECT_TRUE(PlayData::Exists());
}

TEST_F(PlayDataTest, WhatTheDeviceRefusedForAWhileComesBack) {
  PlayData before = Played();
  before.Save();
  // The second save takes the old record to sequence number 2, while the one begun anew below only
  // reaches 1.
  before.Save();
  const std::string record = Bytes(primary), mirror = Bytes(preferences);
  PlayData::Delete();
  PlayData().Save();  // begun anew meanwhile
  Put(folder.path + "/tnplaydata.unreadable-1", record);
  Put(folder.path + "/preferences.unreadable-1.json", mirror);
  Preferences::Reload();
  PlayData back = Load();
  EXPECT_EQ(back.levelIndex, 57);
  // Deleting removed the salt, so this verdict needs the old salt back from the preferences that
  // were set aside, not just the old record.
  EXPECT_EQ(PlayData::LastLoadOutcome().signature, PlayDataSigVerdict::Ok);
  back.levelIndex = 58;
  back.Save();
  EXPECT_EQ(Load().levelIndex, 58);

  // Progress deleted on purpose must stay gone, even with a readable mirror still lying aside;
  // otherwise level 57 would return.
  Put(folder.path + "/preferences.unreadable-1.json", mirror);
  PlayData::Delete();
  Preferences::Reload();
  EXPECT_EQ(Load().levelIndex, 0);
}

TEST_F(PlayDataTest, ShotsComeBackOnceAfterFilesWereRefusedForAMoment) {
  PlayData before = Played();
  before.Save();
  const std::string record = Bytes(primary);
  // Looks at the last entry, which is kind 1 with 7 shots in Played; no entry counts as 0 shots.
  const auto shots = [](const PlayData& data) { return data.bolaAmmo.empty() ? 0 : data.bolaAmmo.back().count; };
  ASSERT_EQ(shots(before), 7);
  Put(primary, "");
  Put(backup, "");
  PlayData rescued = Load();
  // The mirror brings the counts back but no ammunition, so the rescued record has none until the
  // old file turns up again.
  EXPECT_EQ(shots(rescued), 0);
  rescued.spentBindCount += 100;
  rescued.Save();

  Put(folder.path + "/tnplaydata.unreadable-1", record);
  // This load finds the old record, but its result is thrown away. Finding it must not use it up,
  // or the next load would miss the 7 shots.
  Load();  // and is killed before it saves anything
  PlayData back = Load();
  EXPECT_EQ(shots(back), 7);
  // Two records are merged: the shots come from the old one, the 220 spent from the newer one.
  // Going back to 120 would give 100 binds away.
  EXPECT_EQ(back.spentBindCount, rescued.spentBindCount);
  back.bolaAmmo.back().count = 3;
  back.Save();
  // Once the merged record is saved, the old file must not count again, or the 4 shots fired since
  // would be refilled at each start.
  EXPECT_EQ(shots(Load()), 3);
}

TEST_F(PlayDataTest, AFailedSaveLeavesTheOldOne) {
  PlayData data = Played();
  data.Save();
  // A save writes to a .tmp file first. A folder of that name with something in it can't be
  // written to as a file, so the save fails before it touches the old record.
  Files::CreateFolder(primary + ".tmp/in the way");
  data.levelIndex = 99;
  data.Save();
  EXPECT_EQ(Load().levelIndex, 57);
}

TEST_F(PlayDataTest, ItsFolderIsMadeAnew) {
  // Both the record and the mirror have to survive this: either save may be the first to find the
  // folder missing.
  std::filesystem::remove_all(folder.path);
  Played().Save();
  EXPECT_EQ(Load().levelIndex, 57);
  EXPECT_TRUE(PlayDataMirror::Read().has);
}

TEST_F(PlayDataTest, TellsWhatWasFoundBeforeAnybodyListened) {
  Played().Save();
  Put(primary, "");
  // Not BeginRun, as that would set a reporter before the load. The reason has to be kept until
  // one is set.
  World::Reset();
  PlayData::Load();
  PlayData::SetIntegrityReporter([this](const std::string& reason) { reports.push_back(reason); });
  EXPECT_EQ(reports, std::vector<std::string>{"backup"});
}

TEST_F(PlayDataTest, CountsCantOverflow) {
  using Rules = PlayDataReconcile;
  constexpr int Most = std::numeric_limits<int>::max(), Least = std::numeric_limits<int>::min();
  // Value, last known value, largest jump: 400 + 500 = 900 is just allowed and 901 is not. A
  // largest jump of 0 means no limit. From Least to Most the difference doesn't fit an int, so it
  // can't simply be subtracted as one.
  EXPECT_EQ(Rules::CheckMonotonic(900, 400, 500), PlayDataMonotonicVerdict::Normal);
  EXPECT_EQ(Rules::CheckMonotonic(901, 400, 500), PlayDataMonotonicVerdict::Jump);
  EXPECT_EQ(Rules::CheckMonotonic(300, 400, 500), PlayDataMonotonicVerdict::Rollback);
  EXPECT_EQ(Rules::CheckMonotonic(Most, Least, 500), PlayDataMonotonicVerdict::Jump);
  EXPECT_EQ(Rules::CheckMonotonic(Most, 0, 0), PlayDataMonotonicVerdict::Normal);
  // Only a jump is cut, to 400 + 500; a value below the last one is left as it is. Near the top
  // the sum itself would overflow, so Most has to come out.
  EXPECT_EQ(Rules::ResolveTotalBindCount(1000, 400, 500), 900);
  EXPECT_EQ(Rules::ResolveTotalBindCount(300, 400, 500), 300);
  EXPECT_EQ(Rules::ResolveTotalBindCount(Most, Most - 5, 500), Most);

  PlayData data;
  // Two saves from Most - 1 would count the sequence past the largest int and make it negative.
  // The level is cut on loading, so that there is room to add to it.
  data.levelIndex = data.saveSeq = data.totalBindCount = Most - 1;
  data.Save();
  data = Load();
  data.Save();
  EXPECT_GT(data.saveSeq, 0);
  EXPECT_LT(data.levelIndex, Most - 1000);

  data.levelIndex = data.bolaThrowCount = Least;
  data.Save();
  EXPECT_EQ(Load().levelIndex, 0);
  EXPECT_EQ(Load().bolaThrowCount, 0);
}

// The alarm ends the saving process wherever it happens to be.
TEST_F(PlayDataTest, KilledWhileSavingItKeepsTheLastOrTheOneBefore) {
  struct Progress {
    // The child writes begun before a save and ended after it. Whenever it dies, the file must
    // hold one of the two.
    volatile int begun, ended;
  };
  // Shared, so the parent sees what the child wrote; ordinary variables are copied by fork and the
  // child's values would die with it.
  auto* progress = static_cast<Progress*>(
      mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  ASSERT_NE(progress, MAP_FAILED);
  PlayData data = Played();
  data.Save();
  double fastest = 1;  // s; a busy machine shall not make the test longer
  for (int i = 0; i < 20; ++i) {
    const double before = Time::RealSinceStart();
    data.Save();
    fastest = std::min(fastest, Time::RealSinceStart() - before);
  }
  const int microseconds = std::max(static_cast<int>(fastest * 1e6), 20);
  progress->ended = data.saveSeq;

  RandomStream random(7);
  int survived = 0;
  for (int kill = 0; kill < 1000; ++kill) {
    // Drawn before the fork: a child would advance only its own copy of the random stream, and
    // each would get the same delay. Up to three times the fastest save lets the alarm fall
    // before, within and between saves. It must not be 0, which would switch the timer off and
    // leave the child looping forever.
    const itimerval alarm{{}, {0, random.Between(1, 3 * microseconds)}};
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    if (child == 0) {
      signal(SIGALRM, SIG_DFL);
      // Loaded before the timer starts, so the alarm hits the saving and not the loading.
      PlayData saved = PlayData::Load();
      setitimer(ITIMER_REAL, &alarm, nullptr);
      for (;;) {
        ++saved.levelIndex;
        progress->begun = saved.saveSeq + 1;
        saved.Save();
        progress->ended = saved.saveSeq;
      }
    }
    int status = 0;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    // Any other end, such as a crash or a failed check in the child, must not pass as a kill.
    ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM);

    Preferences::Reload();  // no new run for each: clearing a whole world after a fork takes long
    const PlayData found = PlayData::Load();
    ASSERT_TRUE(found.saveSeq == progress->begun || found.saveSeq == progress->ended) << found.saveSeq;
    ASSERT_EQ(found.levelIndex - found.saveSeq, data.levelIndex - data.saveSeq);  // whole: both grew together
    ASSERT_TRUE(reports.empty()) << reports[0];
    survived += found.saveSeq == progress->ended;
    // The next child goes on from this record, and if it dies before its first save is through,
    // this is the number that must be found.
    progress->ended = found.saveSeq;
  }
  EXPECT_GT(survived, 0);
  munmap(progress, sizeof(Progress));
}

}  // namespace
}  // namespace Doduva
