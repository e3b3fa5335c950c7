/*
 * Keeps a fixed set of places for the targets to which lines are drawn. Update first gives free
 * places to newly pulled targets, then ages the links, follows those still pulled and fades out
 * the rest.
 */
#include "game/elements/magnet/MagnetLinks.h"

#include "game/elements/magnet/MagnetAttractor.h"

namespace Doduva::Bola {

const std::vector<MagnetLinks::Link>& MagnetLinks::Update(const MagnetAttractor& magnet, float seconds,
                                                          float fadeSeconds) {
  if (magnet.IsPulling()) TakeNew(magnet);
  for (Link& link : links_) {
    if (!link.IsUsed()) continue;
    link.age += seconds;
    const auto anchor = magnet.TryGetEntryAnchor(link.entry);
    if (anchor && anchor->pulling) {
      link.target = anchor->position;
      // A target pulled again during its fade is back at full strength at once.
      link.faded = 0;
    } else {
      link.faded += seconds / std::max(fadeSeconds, 0.01f);
      // Freed in place and not erased, so the other links keep their positions.
      if (link.faded >= 1) link = {};
    }
  }
  return links_;
}

void MagnetLinks::TakeNew(const MagnetAttractor& magnet) {
  for (int entry = 0; entry < magnet.TargetCount(); ++entry) {
    const auto anchor = magnet.TryGetEntryAnchor(entry);
    if (!anchor || !anchor->pulling || std::ranges::find(links_, entry, &Link::entry) != links_.end()) continue;
    const auto free = std::ranges::find(links_, -1, &Link::entry);
    // With no place free, the remaining targets wait for a later Update.
    if (free == links_.end()) return;
    *free = {.entry = entry, .target = anchor->position};
  }
}

}  // namespace Doduva::Bola
