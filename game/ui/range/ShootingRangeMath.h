// The rules of the try-out range that need no scene: who may enter, which objects are targets, and when they come back.
#pragma once

#include <algorithm>
#include <string_view>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {

enum class ShootingRangeEntryVeto : int {
  None = 0,  // come in
  Disabled = 1,
  NotPlaying = 2,
  Completing = 3,
  BolaInFlight = 4,
  NotQuietYet = 5,  // what the last throw has brought about is still going on
  PointerDown = 6
};

class ShootingRangeGate {
 public:
  using Veto = ShootingRangeEntryVeto;
  // The defaults describe a moment that lets the player in, so a caller needs to fill in only what
  // may speak against it.
  struct Moment {
    bool featureEnabled = true, levelPlaying = true, completing = false;
    int liveBolaCount = 0;
    float secondsSinceLastBolaFinished = Infinity;
    bool pointerDown = false;
  };
  // The first reason that holds is the answer, so the order matters: a completing level with a
  // bola in flight gives Completing.
  static constexpr Veto Evaluate(const Moment& now, float quietSeconds) {
    if (!now.featureEnabled) return Veto::Disabled;
    if (!now.levelPlaying) return Veto::NotPlaying;
    if (now.completing) return Veto::Completing;
    if (now.liveBolaCount > 0) return Veto::BolaInFlight;
    // A quiet time of 0 or less turns this rule off. With 2 s, 1.5 s since the last bola is too
    // early and exactly 2 s is enough.
    if (quietSeconds > 0 && now.secondsSinceLastBolaFinished < quietSeconds) return Veto::NotQuietYet;
    return now.pointerDown ? Veto::PointerDown : Veto::None;
  }
  // A negative delay counts as 0, and a live bola holds the target back however long ago it was
  // bound.
  static constexpr bool CanRespawn(float secondsSinceBound, float respawnDelaySeconds, int liveBolaCount) {
    return liveBolaCount < 1 && secondsSinceBound >= std::max(respawnDelaySeconds, 0.0f);
  }
};

class ShootingRangeSlotMath {
 public:
  static constexpr std::string_view TemplateNamePrefix = "Template";
  static constexpr bool IsTemplateName(std::string_view name) { return name.starts_with(TemplateNamePrefix); }
};

class ShootingRangeJitterMath {
 public:
  // With a jitter of 0.5 m and a random 0.4 the target stands 0.2 m back. A jitter of 0 or less
  // gives no offset.
  static constexpr float ResolveBackwardOffset(float jitterMeters, float random01) {
    return jitterMeters > 0 ? Clamp01(random01) * jitterMeters : 0;
  }
};

class ShootingRangeReloadMath {
 public:
  using Kind = Bola::BolaElementKind;
  // An element without a group of its own falls back to None, which stands for the common targets.
  static constexpr Kind ResolveTargetSet(Kind kind, bool hasElementGroup) {
    return hasElementGroup ? kind : Kind::None;
  }
  static constexpr bool CanApply(int liveBolaCount, bool adPause) { return liveBolaCount < 1 && !adPause; }
};

}  // namespace Doduva
