// Strands that twist round the straight line from a magnet to what it pulls.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct MagnetTuning;

class MagnetStrandMath {
 public:
  struct Frame {
    Vec3 u, v;  // across the direction
  };
  static Frame BuildFrame(Vec3 direction);
  static float PinEnvelope(float share, float pin);  // 0 at both ends, 1 between them

  // One of so many strands, from end to end, at that many seconds.
  static void Fill(Vec3 from, Vec3 to, int strand, int strandCount, float time, const MagnetTuning& tuning,
                   std::span<Vec3> points);

 private:
  static float Wobble(float angle, float seed);
};

}  // namespace Doduva::Bola
