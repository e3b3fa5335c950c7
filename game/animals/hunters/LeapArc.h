// The way of a mouth that leaps out of the water: up one half of a parabola to its apex, down another one.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

struct LeapArc {
  Vec3 catchPoint{};            // the apex
  Vec3 dir = Right;             // unit, level
  float baseY = 0;              // height of both ends
  float halfIn = 0, tIn = 1;    // m along the ground and s, up to the apex
  float halfOut = 0, tOut = 1;  // and down again

  struct Crossing {
    float out, in;  // s since the start
  };

  Vec3 MouthPoint(float s) const;  // deeper and deeper beyond the end
  Vec3 MouthVelocity(float s) const;
  std::optional<Crossing> WaterCrossing(float waterY) const;  // none for a leap that stays below
  float Duration() const { return tIn + tOut; }

  // Caught at the apex, in the middle of the leap.
  static LeapArc Symmetric(Vec3 point, Vec3 dir, float baseY, float span, float seconds);
  // Caught at the apex; comes out of the water above the entry.
  static LeapArc FromEntry(Vec3 point, Vec3 entry, float baseY, float waterY, float approachSeconds, float halfOut,
                           float tOut);
  // Caught on the way up to an apex beyond, so many seconds after the start.
  struct Grab;
  static Grab Through(Vec3 start, Vec3 prey, float apexY, float riseSeconds, float halfOut, float tOut,
                      Vec3 fallbackDir);

 private:
  float Progress(float s) const { return s < tIn ? s / tIn - 1 : (s - tIn) / tOut; }  // −1 … 0 at the apex … 1
};

struct LeapArc::Grab {
  LeapArc arc;
  float seconds;
};

}  // namespace Doduva
