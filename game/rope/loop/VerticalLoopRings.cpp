/*
 * Chooses the tilted rings in which a tangle winds round the body and then adjusts them. Around
 * the body a ring's height follows a cosine about v0, highest at az. ChooseRings makes candidates
 * at set shares of the neck's height and of the body's bottom, and takes them in an order drawn
 * from the seed, those clear of the arms first. Soften and CapAmp keep amp and tiltDeg in step,
 * but Soften works amp out afresh at a new height, so a cap set before it may not hold. OrderFrom
 * goes by the heights as they then are.
 */
#include "game/rope/loop/VerticalLoopRings.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "game/rope/loop/VerticalLoopSection.h"
#include "game/rope/loop/VerticalLoopTanglePlan.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float TiltMinDeg = 18, TiltMaxDeg = 42;
constexpr float SlackTiltMinDeg = 25, SlackTiltMaxDeg = 45;
constexpr float MinTiltDiffDeg = 4;     // between two rings
constexpr float AzSpreadDeg = 35;       // of the high side about the body's side
constexpr float MinRingGapFrac = 0.1f;  // least height between two rings, in body heights
constexpr float ThighRingFrac = 0.18f;  // height of the ring that catches the thighs, of the way down to the feet
constexpr float ArmMargin = 0.005f;     // metres
constexpr int NeckSamples = 24;
constexpr int ClearanceSamples = 32;

float Hash(float seed, float channel) { return VerticalLoopTanglePlan::Hash01(seed, channel); }

// One of count choices.
int Pick(float seed, float channel, int count) {
  // The min keeps a hash of exactly 1 in range. With 4 choices, 0.7 gives 2.
  return std::min(count - 1, static_cast<int>(Hash(seed, channel) * static_cast<float>(count)));
}

float DistanceToSegment(Vec3 point, Vec3 a, Vec3 b) {
  const Vec3 way = b - a;
  const float t = Clamp01(Dot(point - a, way) / std::max(LengthSquared(way), 1e-12f));
  return Distance(point, a + way * t);
}

float AmpOf(const VerticalLoopSection& section, float tiltDeg, float height) {
  // How far the ring rises above and falls below its middle: at 30 degrees round a radius of 0.15,
  // about 0.087.
  return std::tan(tiltDeg * DegToRad) * section.MeanBodyRadiusAt(height);
}

// Smallest gap between a ring and an arm, metres; negative when the ring would cut through one.
float ArmClearance(const VerticalLoopSection& section, const VerticalLoopRing& ring) {
  // Without arms this stays infinite, and the ring counts as clear.
  float clearance = Infinity;
  if (section.armsLocal.empty()) return clearance;
  for (int k = 0; k < ClearanceSamples; ++k) {
    const float angle = static_cast<float>(k) * 2.0f * Pi / ClearanceSamples;
    const float v = ring.HeightAt(angle);
    const float radius = section.BodyRadiusAt(v, angle) + section.ropeRadius;
    // Frame coordinates (u, v, x): angle 0 is the front, a quarter turn the +x side.
    const Vec3 point{radius * std::cos(angle), v, section.axisLateral + radius * std::sin(angle)};
    for (const VerticalLoopArm& arm : section.armsLocal) {
      const float distance =
          std::min(DistanceToSegment(point, arm.shoulder, arm.elbow), DistanceToSegment(point, arm.elbow, arm.hand));
      // The point is the middle of the rope, so both radii come off. A distance of 0.06 from an
      // arm of 0.04 leaves 0.01 for a rope of 0.005.
      clearance = std::min(clearance, distance - arm.radius - section.ropeRadius - ArmMargin);
    }
  }
  return clearance;
}

// The high side faces one side of the body, the one toward which the loop leans.
float RingAzimuth(const VerticalLoopSection& section, float seed, float channel) {
  const float slope = section.band.tiltSlope;
  // An upright loop has no leaning side, so the seed picks one. The channel is fixed, not the
  // ring's own, so that rings of one seed face the same side.
  const bool toLateral = slope == 0.0f ? Hash(seed, 81.7f) < 0.5f : slope > 0.0f;
  const float spread = (2.0f * Hash(seed, channel + 0.5f) - 1.0f) * AzSpreadDeg * DegToRad;
  return (toLateral ? 0.5f : -0.5f) * Pi + spread;
}

VerticalLoopRing MakeRing(const VerticalLoopSection& section, float height, float seed, float channel, bool slack) {
  // The tilt draws on channel and the azimuth on channel + 0.5, so the channels of two rings
  // shouldn't lie half a unit apart.
  const float t = Hash(seed, channel);
  VerticalLoopRing ring;
  ring.v0 = height;
  ring.tiltDeg = slack ? LerpUnclamped(SlackTiltMinDeg, SlackTiltMaxDeg, t) : LerpUnclamped(TiltMinDeg, TiltMaxDeg, t);
  ring.amp = AmpOf(section, ring.tiltDeg, height);
  ring.az = RingAzimuth(section, seed, channel);
  ring.slack = slack;
  return ring;
}

bool TooClose(const std::vector<VerticalLoopRing>& chosen, float v, float gap) {
  return std::any_of(chosen.begin(), chosen.end(),
                     [&](const VerticalLoopRing& ring) { return !ring.slack && std::abs(ring.v0 - v) < gap; });
}

}  // namespace

float VerticalLoopRing::HeightAt(float angle) const { return v0 + amp * std::cos(angle - az); }

float VerticalLoopRing::SlackAt(float angle) const {
  if (!slack) return 0.0f;
  // Slack hangs from the lower half alone. Squaring lets it set in softly: 60 degrees from the
  // lowest point it is a quarter of strength.
  const float low = std::max(0.0f, -std::cos(angle - az));
  return strength * low * low;
}

float VerticalLoopRings::FindNeck(const VerticalLoopSection& section, float bodyHeight) {
  const float head = section.band.headHeight;
  // A head height under a fifth of the body's isn't used. At a body height of 1.6 the search then
  // runs from 0.72 to 1.36.
  const float top = head > 0.2f * bodyHeight ? head : 0.85f * bodyHeight, low = 0.45f * bodyHeight;
  if (top <= low) return 0.75f * bodyHeight;
  float neck = low, thinnest = Infinity;
  for (int i = 0; i <= NeckSamples; ++i) {
    const float v = low + (top - low) * static_cast<float>(i) / NeckSamples;
    const float radius = section.MeanBodyRadiusAt(v);
    if (radius >= thinnest - 1e-4f) continue;  // of heights equally thin, the lowest
    thinnest = radius;
    neck = v;
  }
  return neck;
}

VerticalLoopRing VerticalLoopRings::DistinctTilt(const VerticalLoopSection& section,
                                                 const std::vector<VerticalLoopRing>& chosen, VerticalLoopRing ring) {
  const auto alike = [&](const VerticalLoopRing& other) {
    return !other.slack && std::abs(other.tiltDeg - ring.tiltDeg) < MinTiltDiffDeg;
  };
  for (int changes = 0; changes < 3 && std::any_of(chosen.begin(), chosen.end(), alike); ++changes) {
    ring.tiltDeg += 2.0f * MinTiltDiffDeg;
    // Wraps round within the allowed tilts: 38 beside a ring of 37 becomes 46 and so 22. After
    // three changes the tilt stays as it is, even if still alike.
    if (ring.tiltDeg > TiltMaxDeg) ring.tiltDeg -= TiltMaxDeg - TiltMinDeg;
    ring.amp = AmpOf(section, ring.tiltDeg, ring.v0);
  }
  return ring;
}

std::vector<VerticalLoopRing> VerticalLoopRings::ChooseRings(const VerticalLoopSection& section, int rings, int slacks,
                                                             float seed, float bodyHeight, bool catchThighs) {
  constexpr int Places = 7, FirstThighPlace = 5;
  const float neck = FindNeck(section, bodyHeight);
  // Five places from the neck down the trunk, then two at the thighs, which start at
  // FirstThighPlace.
  const float heights[Places] = {neck,
                                 0.82f * neck,
                                 0.64f * neck,
                                 0.45f * neck,
                                 0.24f * neck,
                                 0.18f * section.bodyBottom,
                                 0.32f * section.bodyBottom};
  std::array<VerticalLoopRing, Places> candidates;
  std::array<float, Places> clearances;
  for (int i = 0; i < Places; ++i) {
    candidates[i] = MakeRing(section, heights[i], seed, 7.3f + 2.9f * static_cast<float>(i), false);
    clearances[i] = ArmClearance(section, candidates[i]);
  }

  std::array<int, Places> order;
  std::iota(order.begin(), order.end(), 0);
  // A shuffle in which the seed alone decides the order.
  for (int k = Places - 1; k >= 1; --k) std::swap(order[k], order[Pick(seed, static_cast<float>(k) + 13.7f, k + 1)]);

  std::vector<VerticalLoopRing> chosen;
  chosen.reserve(rings + slacks);
  // Counts as one of the rings. It has the height of the candidate at place 5, which TooClose then
  // turns away.
  if (rings > 0 && catchThighs)
    chosen.push_back(MakeRing(section, ThighRingFrac * section.bodyBottom, seed, 21.8f, false));

  const auto take = [&](auto&& suits) {
    for (const int i : order) {
      if (static_cast<int>(chosen.size()) >= rings) return;
      // TooClose also keeps a candidate from being taken twice, as it lies at no distance from
      // itself. It holds in the last pass too, so fewer rings than asked for may come out.
      if (suits(i) && !TooClose(chosen, candidates[i].v0, MinRingGapFrac * bodyHeight))
        chosen.push_back(DistinctTilt(section, chosen, candidates[i]));
    }
  };
  // Round neck and trunk first, then round the thighs, and only at last where an arm is in the way.
  take([&](int i) { return clearances[i] >= 0.0f && (catchThighs || i < FirstThighPlace); });
  take([&](int i) { return clearances[i] >= 0.0f && i >= FirstThighPlace; });
  // If a ring must meet an arm, the one that cuts in least comes first.
  std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return clearances[a] > clearances[b]; });
  take([](int) { return true; });

  for (int i = 0; i < slacks; ++i) {
    const float n = static_cast<float>(i);
    // Places 3 to 6 when thighs are caught, otherwise 3 or 4. Slack rings may lie close to others.
    const int place = 3 + Pick(seed, n + 41.3f, catchThighs ? 4 : 2);
    chosen.push_back(MakeRing(section, heights[place], seed, 51.7f + 3.3f * n, true));
  }
  return chosen;
}

void VerticalLoopRings::Soften(const VerticalLoopSection& section, std::vector<VerticalLoopRing>& rings, float startV,
                               float strength) {
  for (VerticalLoopRing& ring : rings) {
    ring.tiltDeg *= strength;
    // Strength 0.5 brings a ring from 1.2 to 1.0 when startV is 0.8, and halves its tilt. A second
    // call would weaken it further.
    ring.v0 = Lerp(startV, ring.v0, strength);
    ring.amp = AmpOf(section, ring.tiltDeg, ring.v0);
    ring.strength = strength;
  }
}

void VerticalLoopRings::CapAmp(const VerticalLoopSection& section, std::vector<VerticalLoopRing>& rings, float maxAmp) {
  for (VerticalLoopRing& ring : rings) {
    if (ring.amp <= maxAmp) continue;
    ring.amp = maxAmp;
    const float radius = section.MeanBodyRadiusAt(ring.v0);
    // The reverse of AmpOf: an amp of 0.05 round a radius of 0.15 is a tilt of 18.4 degrees.
    if (radius > 1e-4f) ring.tiltDeg = std::atan(maxAmp / radius) * RadToDeg;
  }
}

void VerticalLoopRings::AimSlackLowSide(std::vector<VerticalLoopRing>& rings, Vec3 sagLocal) {
  // A sag straight along the body points to no side, so the rings keep theirs.
  if (sagLocal.x * sagLocal.x + sagLocal.z * sagLocal.z < 1e-6f) return;
  // az is the high side, hence the half turn: the low side, where the slack hangs, comes to face
  // the sag.
  for (VerticalLoopRing& ring : rings)
    if (ring.slack) ring.az = std::atan2(sagLocal.z, sagLocal.x) + Pi;
}

// Goes to the nearest ring each time, to keep the way between rings short. From 1.0, heights 1.4,
// 0.9 and 0.5 come out as 0.9, 0.5, 1.4. Slack rings go last, in the order they had.
void VerticalLoopRings::OrderFrom(std::vector<VerticalLoopRing>& rings, float startV) {
  const auto slacks = std::stable_partition(rings.begin(), rings.end(), [](const auto& ring) { return !ring.slack; });
  float v = startV;
  for (auto next = rings.begin(); next != slacks; ++next) {
    const auto nearest = std::min_element(
        next, slacks, [&](const auto& a, const auto& b) { return std::abs(a.v0 - v) < std::abs(b.v0 - v); });
    std::rotate(next, nearest, nearest + 1);  // the others keep their order
    v = next->v0;
  }
}

}  // namespace Doduva::Bola::Sim
