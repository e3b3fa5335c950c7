/*
 * Joins the findings of a load with underscores, in a fixed order: source, signature, then count.
 * A mirror rescue with a rollback gives "mirrorrescue_rollback"; an unverifiable signature adds
 * nothing.
 */
#include "game/flow/save/PlayDataLoadOutcome.h"

namespace Doduva {

std::string PlayDataLoadOutcome::Reason() const {
  std::string reason;
  const auto add = [&](const char* word) {
    if (!reason.empty()) reason += '_';
    reason += word;
  };
  if (source == PlayDataLoadSource::Backup) add("backup");
  if (source == PlayDataLoadSource::MirrorRescue) add("mirrorrescue");
  if (signature == PlayDataSigVerdict::Mismatch) add("sig");
  if (monotonic == PlayDataMonotonicVerdict::Rollback) add("rollback");
  if (monotonic == PlayDataMonotonicVerdict::Jump) add("jump");
  return reason;
}

}  // namespace Doduva
