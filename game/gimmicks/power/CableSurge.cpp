/*
 * Plays pulses of light and sparks along cables from a timetable. Run works out all start times at
 * once and Send stores them as pulses and sparks; OnFrame then only compares them with the game
 * clock. TravelSeconds uses the same speed and the same split into trunk and branches as Run, so
 * its answer fits what is seen.
 */
#include "game/gimmicks/power/CableSurge.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(CableSurge);

void CableSurge::OnDisable() {
  // Emptied before ShowGlows, which then finds nothing to draw and clears the lines.
  pulses_.clear();
  sparks_.Clear();
  ShowGlows();
}

// ---- The way -----------------------------------------------------------------------------------------

Polyline CableSurge::Joined(int first, int last) const {
  Polyline way;
  // Clipped at the last cable; a first beyond the last gives an empty way.
  for (int i = first; i <= std::min(last, static_cast<int>(cables.size()) - 1); ++i)
    way.Append(Polyline::Of(cables[i].get()).Points());
  return way;
}

float CableSurge::SpeedFor(int stage) const {
  // Stage 1 has the plain speed; with 14 and 2 per stage, stage 3 runs at 18 m/s. The floor keeps
  // the divisions by it valid.
  return std::max(speed + std::max(speedPerStage, 0.0f) * static_cast<float>(std::max(stage - 1, 0)), 0.01f);
}

float CableSurge::TravelSeconds(int through, int stage) const {
  if (!IsBranched(through)) return Joined(0, through).Length() / SpeedFor(stage);
  float longest = 0;
  for (int i = branchStartIndex; i <= through; ++i) longest = std::max(longest, Joined(i, i).Length());
  // The longest branch counts: a 7 m trunk with branches of 14 and 21 m takes 28 / 14 = 2 s.
  return (Joined(0, branchStartIndex - 1).Length() + longest) / SpeedFor(stage);
}

// ---- The pulses --------------------------------------------------------------------------------------

void CableSurge::Run(int through, int stage) {
  const bool branched = IsBranched(through);
  const Polyline trunk = Joined(0, branched ? branchStartIndex - 1 : through);
  const float pace = SpeedFor(stage);
  const int count = std::max(pulseCount + std::max(pulseCountPerStage, 0) * std::max(stage - 1, 0), 1);
  for (int pulse = 0; pulse < count; ++pulse) {
    const float start = Time::Now() + std::max(pulseInterval, 0.0f) * static_cast<float>(pulse);
    Send(trunk, start, pace, pulse, false);
    if (!branched) continue;
    // Branches start when this pulse reaches the trunk's end, 0.5 s later for 7 m at 14 m/s. They
    // leave out their first spark, as the trunk's last one is at that spot.
    for (int i = branchStartIndex; i <= std::min(through, static_cast<int>(cables.size()) - 1); ++i)
      Send(Joined(i, i), start + trunk.Length() / pace, pace, pulse, true);
  }
}

void CableSurge::Send(const Polyline& way, float start, float pace, int pulse, bool skipsFirstSpark) {
  if (!way.IsWay()) return;
  // Stored before the prefab is checked, so the glow runs even without sparks.
  pulses_.push_back({way, start, pace});
  const float spacing = pulse > 0 && trainSparkSpacing > 0 ? trainSparkSpacing : sparkSpacing;
  if (!sparkFxPrefab) return;
  // The spacing is stretched to fit both ends: 4 m at 1.5 gives 3 sparks, 2 m apart. At least two
  // keep count - 1 above zero.
  const int count = spacing > 0 ? std::max(static_cast<int>(way.Length() / spacing) + 1, 2) : 2;
  const std::vector<Vec3> places = way.Even(count);
  for (int i = skipsFirstSpark ? 1 : 0; i < count; ++i) {
    const float passed = way.Length() * static_cast<float>(i) / static_cast<float>(count - 1);
    sparks_.Add({places[i], start + passed / pace, element, pulse == 0 && i < litSparks});
  }
}

void CableSurge::OnFrame() {
  if (pulses_.empty() && sparks_.Waiting().empty()) return;
  sparks_.Leap({sparkFxPrefab.get(), sparkScale, sparkLifetime});
  // Done before ShowGlows, so the line of a pulse that has arrived is freed in the same frame.
  std::erase_if(pulses_, [](const Pulse& pulse) { return pulse.way.Length() <= pulse.Front(Time::Now()); });
  ShowGlows();
}

void CableSurge::ShowGlows() {
  if (!glow) return;
  std::size_t shown = 0;
  for (const Pulse& pulse : pulses_) {
    const float head = pulse.Front(Time::Now());
    if (head < 0) continue;
    // The tail waits at the start until the head is a glow's length ahead: at 1 m it is at 0, at 5
    // m it is at 3.5.
    const float tail = std::max(head - std::max(glowLength, 0.01f), 0.0f);
    std::vector<Vec3>& points = Glow(shown++).points;
    points.clear();
    for (const float t : {0.0f, 1 / 3.0f, 2 / 3.0f, 1.0f}) points.push_back(pulse.way.PointAt(Lerp(tail, head, t)));
  }
  for (std::size_t i = shown; i < glows_.size(); ++i)
    if (glows_[i]) glows_[i]->points.clear();
}

// The lines are a pool that begins with the component's own glow and is not tied to particular
// pulses. The index may be at most one past the end, which counting up from 0 ensures.
LineRenderer& CableSurge::Glow(std::size_t index) {
  if (glows_.empty()) glows_.push_back(glow);
  if (index == glows_.size()) glows_.push_back(&InstantiateWith(*glow, glow->Owner().Parent()));
  return *glows_[index];
}

}  // namespace Doduva
