/*
 * Turns a side and a rope length into a world point or direction. Up to LoopSMax the length is
 * walked along the section's outline from the impact, the two sides in opposite directions; beyond
 * it the tangle answers, with lengths counted from its own start. Both work in the section's frame
 * and are brought to world space last. A tangle is built onto the loop's end, so it fits only the
 * loop lengths given at construction.
 */
#include "game/rope/loop/VerticalLoopPath.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

VerticalLoopPath::VerticalLoopPath(std::shared_ptr<const VerticalLoopSection> section, float startArc, float sign,
                                   float sMax0, float sMax1)
    : section(std::move(section)),
      startArc(startArc),
      sign(Sign(sign)),
      loopSMax_{std::max(0.0f, sMax0), std::max(0.0f, sMax1)} {}

VerticalLoopPath VerticalLoopPath::FromImpact(std::shared_ptr<const VerticalLoopSection> section, Vec3 impactWorld,
                                              float sign, float lengthPerSide) {
  const Vec3 impact = section->frame.ToLocal(impactWorld);
  // The sideways part of the impact is dropped: the loop starts in the middle of its band,
  // wherever across it the hit was.
  const float startArc = section->NearestArc({impact.x, impact.y});
  return {std::move(section), startArc, sign, lengthPerSide, lengthPerSide};
}

void VerticalLoopPath::AttachTangle(std::optional<VerticalLoopTanglePlan> plan, float nominal0, float nominal1) {
  // Has to come before the builds, which read the plan from here. An empty plan removes both
  // tangles.
  tanglePlan = plan;
  tangles_[0] = BuildTangle(0, nominal0);
  tangles_[1] = BuildTangle(1, nominal1);
}

std::shared_ptr<const VerticalLoopTangle> VerticalLoopPath::BuildTangle(int side, float nominal) const {
  if (!tanglePlan) return nullptr;
  const VerticalLoopFrame& frame = section->frame;
  const float end = LoopSMax(side);
  // The tangle takes over the loop's last point and direction, so that the rope runs on without a
  // kink.
  return VerticalLoopTangle::Build(*section, {.start = frame.ToLocal(EvalLoop(side, end)),
                                              .startTangent = frame.DirectionToLocal(LoopTangent(side, end)),
                                              .rings = tanglePlan->rings[side],
                                              .slacks = tanglePlan->slacks[side],
                                              .seed = tanglePlan->SeedOf(side),
                                              .nominalLength = nominal,
                                              .catchMask = tanglePlan->CatchOf(side),
                                              .armPick = tanglePlan->armPick,
                                              .sag = frame.DirectionToLocal(tangleSagWorld)});
}

float VerticalLoopPath::SMax(int side) const {
  const VerticalLoopTangle* tangle = TangleOf(side);
  return LoopSMax(side) + (tangle ? tangle->NominalLength() : 0.0f);
}

Vec3 VerticalLoopPath::Eval(int side, float s) const {
  const float loop = LoopSMax(side);
  // With 1.2 m of loop and 0.8 m of tangle, s = 1.5 asks the tangle for 0.3, and s = 2.5 is cut to
  // 2.0 and asks for 0.8.
  s = Clamp(s, 0.0f, SMax(side));
  const VerticalLoopTangle* tangle = TangleOf(side);
  return tangle && s > loop ? section->frame.ToWorld(tangle->EvalLocal(s - loop)) : EvalLoop(side, s);
}

Vec3 VerticalLoopPath::Tangent(int side, float s) const {
  const float loop = LoopSMax(side);
  const VerticalLoopTangle* tangle = TangleOf(side);
  if (!tangle || !(s > loop)) return LoopTangent(side, s);
  const Vec3 tangent = Normalize(section->frame.DirectionToWorld(tangle->TangentLocal(s - loop)));
  // Where the tangle yields no direction, the body's axis stands in, so that the result keeps unit
  // length.
  return tangent == Vec3() ? section->frame.up : tangent;
}

void VerticalLoopPath::Sample(int side, int count, std::vector<Vec3>& into) const {
  const int last = std::max(count, 2) - 1;
  for (int i = 0; i <= last; ++i)
    into.push_back(Eval(side, SMax(side) * static_cast<float>(i) / static_cast<float>(last)));
}

// The two sides drift apart to half the band's width each, so that the rope doesn't lie on itself.
float VerticalLoopPath::Spread(int side) const { return (side == 0 ? 0.5f : -0.5f) * section->BandWidth(); }

Vec3 VerticalLoopPath::EvalLoop(int side, float s) const {
  const Vec2 uv = section->EvalArc(startArc + Dir(side) * s);
  // The drift grows evenly from nothing at the impact, where the sides must meet. In a band 0.04
  // wide, side 0 is 0.01 off the middle halfway along its loop. A loop without length doesn't
  // drift.
  const float loop = LoopSMax(side), share = loop > 1e-6f ? Clamp01(s / loop) : 0.0f;
  return section->frame.ToWorld(uv.x, uv.y, section->band.At(uv.y) + Spread(side) * share);
}

Vec3 VerticalLoopPath::LoopTangent(int side, float s) const {
  const float loop = LoopSMax(side);
  s = Clamp(s, 0.0f, loop);
  const float arc = startArc + Dir(side) * s;
  // The section's tangent points toward growing arc; the side that runs the other way needs it
  // reversed.
  const Vec2 along = section->TangentArc(arc) * Dir(side);
  const float v = section->EvalArc(arc).y;
  const float spreadRate = loop > 1e-6f && s < loop ? Spread(side) / loop : 0.0f;
  const float bandSlope = section->band.CenterSlopeAt(v) + section->band.TiltSlopeAt(v);
  // The derivative of EvalLoop: the sideways part is the drift per metre plus the band's own
  // shift, its slope by height times the height gained per metre. A change to the offsets there
  // has to be followed here.
  return Normalize(section->frame.DirectionToWorld({along.x, along.y, spreadRate + along.y * bandSlope}));
}

}  // namespace Doduva::Bola::Sim
