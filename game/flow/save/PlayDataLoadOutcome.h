// What was found when the progress record was loaded.
#pragma once

#include <string>

namespace Doduva {

enum class PlayDataSigVerdict : int { Ok = 0, Mismatch = 1, Unverifiable = 2 };
enum class PlayDataLoadSource : int {
  Fresh = 0,  // nothing was stored
  Primary = 1,
  Backup = 2,        // also when the other file had to stand in for one without a signature that holds
  MirrorRescue = 3,  // no file; made from the mirror in the preferences
};
enum class PlayDataMonotonicVerdict : int {
  Normal = 0,
  Rollback = 1,  // fewer binds than were seen before
  Jump = 2,      // many more than could have been made since
};

struct PlayDataLoadOutcome {
  PlayDataLoadSource source = PlayDataLoadSource::Fresh;
  PlayDataSigVerdict signature = PlayDataSigVerdict::Ok;
  PlayDataMonotonicVerdict monotonic = PlayDataMonotonicVerdict::Normal;

  std::string Reason() const;  // "backup_sig"; empty when there is nothing to report
};

}  // namespace Doduva
