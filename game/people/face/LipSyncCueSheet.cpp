/*
 * Resolves where a cue sheet ends: a positive endSeconds, else the clip's length, else 0.
 */
#include "game/people/face/LipSyncCueSheet.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(LipSyncCueSheet);

float LipSyncCueSheet::ResolveEndSeconds() const { return endSeconds > 0 ? endSeconds : clip ? clip->Length() : 0; }

}  // namespace Doduva
