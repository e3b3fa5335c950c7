// The way of a rope that loops over a person's head and between the legs. It starts at the impact and runs both
// ways round the body, one way for each side of the rope; either side may end in a tangle.
// Sides are 0 and 1, and s is the rope length from the impact.
#pragma once

#include <memory>
#include <optional>

#include "game/rope/loop/VerticalLoopSection.h"
#include "game/rope/loop/VerticalLoopTangle.h"
#include "game/rope/loop/VerticalLoopTanglePlan.h"

namespace Doduva::Bola::Sim {

class VerticalLoopPath {
 public:
  std::shared_ptr<const VerticalLoopSection> section;
  float startArc = 0;                                // of the impact on the section
  float sign = 1;                                    // which way side 0 runs along the section, +1 or −1
  Vec3 tangleSagWorld{};                             // in which slack rings hang; zero: down the body
  std::optional<VerticalLoopTanglePlan> tanglePlan;  // of the last AttachTangle

  // sMax: rope length of each side on the loop.
  VerticalLoopPath(std::shared_ptr<const VerticalLoopSection> section, float startArc, float sign, float sMax0,
                   float sMax1);
  static VerticalLoopPath FromImpact(std::shared_ptr<const VerticalLoopSection> section, Vec3 impactWorld, float sign,
                                     float lengthPerSide);

  // Tangles the ends after the plan, if the section knows its body. Nominal lengths of 0 or less let the
  // tangles choose. The sag direction must be set before.
  void AttachTangle(std::optional<VerticalLoopTanglePlan> plan, float nominal0 = -1, float nominal1 = -1);
  const VerticalLoopTangle* TangleOf(int side) const { return tangles_[side != 0].get(); }  // null without one

  float LoopSMax(int side) const { return loopSMax_[side != 0]; }
  float SMax(int side) const;  // the tangle included

  Vec3 Eval(int side, float s) const;                               // world
  Vec3 Tangent(int side, float s) const;                            // world, unit
  void Sample(int side, int count, std::vector<Vec3>& into) const;  // adds so many points, at least two, end to end

 private:
  float Dir(int side) const { return side == 0 ? sign : -sign; }
  float Spread(int side) const;  // x by which a side drifts off the middle until its loop ends
  Vec3 EvalLoop(int side, float s) const;
  Vec3 LoopTangent(int side, float s) const;
  std::shared_ptr<const VerticalLoopTangle> BuildTangle(int side, float nominal) const;

  float loopSMax_[2];
  std::shared_ptr<const VerticalLoopTangle> tangles_[2];
};

}  // namespace Doduva::Bola::Sim
