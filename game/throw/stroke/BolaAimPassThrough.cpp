/*
 * Picks the one target a stroke points at and lets the rope through certain others before it.
 * Apply projects the targets into candidates, chooses the aimed one among them and then marks the
 * yieldable ones that come earlier along the flight. Candidates keep the places of their targets,
 * so an index is also the id given to the simulation.
 */
#include "game/throw/stroke/BolaAimPassThrough.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/StrokeDistanceMath.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/stroke/ScreenSilhouette.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

COMPONENT(BolaAimPassThrough);

int BolaAimPassThrough::Apply(Sim::BolaSimulation& simulation, std::span<const Ref<IBindable>> targets,
                              std::span<const Vec2> stroke, const Camera& camera, Vec3 flightDirection) const {
  const std::vector<Candidate> candidates = BuildCandidates(targets, camera, flightDirection);
  const int aimed = ResolveAimedIndex(stroke, candidates, aimMarginNorm * Graphics::ScreenSize().y);
  for (const int id : CollectPassThrough(candidates, aimed)) simulation.SetTargetPassThrough(id, true);
  return aimed;
}

std::vector<BolaAimPassThrough::Candidate> BolaAimPassThrough::BuildCandidates(std::span<const Ref<IBindable>> targets,
                                                                               const Camera& camera,
                                                                               Vec3 flightDirection) {
  std::vector<Candidate> candidates;
  for (const auto& target : targets) {
    Candidate& candidate = candidates.emplace_back();  // a missing one keeps its place
    if (!target) continue;
    const Sim::CylinderSurface surface = target->GetHitSurface();
    const auto seen = ScreenSilhouette::Of(surface, camera);
    // A blank candidate is neither aimable nor yieldable, so both later steps pass over it.
    if (!seen) continue;
    const auto* anchor = dynamic_cast<const IStaticBindAnchor*>(target.get());
    candidate.screenA = seen->a;
    candidate.screenB = seen->b;
    candidate.screenRadius = seen->radius;
    // Taken at the middle of the axis and along the flight rather than the view, so that depths
    // follow the order in which the rope gets there.
    candidate.depth = Dot(surface.AxisPointAt(surface.height * 0.5f) - camera.Owner().Position(), flightDirection);
    candidate.yieldable = target->IsBound() || (anchor && anchor->IsStaticAnchor());
    // The two flags exclude each other: what may be passed can't be aimed at.
    candidate.aimable = !candidate.yieldable && WrapTargetGate::Accepts(*target);
  }
  return candidates;
}

// Of those that the stroke touches, the one nearest its middle.
int BolaAimPassThrough::ResolveAimedIndex(std::span<const Vec2> stroke, std::span<const Candidate> candidates,
                                          float marginPx) {
  using Distance = Sim::StrokeDistanceMath;
  if (stroke.empty()) return -1;
  Vec2 middle{};
  for (const Vec2 point : stroke) middle += point / static_cast<float>(stroke.size());

  int aimed = -1;
  float best = std::numeric_limits<float>::max();
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    const Candidate& candidate = candidates[i];
    if (!candidate.aimable) continue;
    // Whether a target is touched depends on the whole stroke, its radius and the margin; the
    // choice among those touched goes by the middle's distance to the axis alone. With axes 30 and
    // 12 pixels from the middle, the second wins, however thick the first is.
    if (Distance::DistanceStrokeToSegment(stroke, candidate.screenA, candidate.screenB) >
        candidate.screenRadius + marginPx)
      continue;
    const float distance = Distance::DistancePointSegment(middle, candidate.screenA, candidate.screenB);
    if (distance >= best) continue;
    best = distance;
    aimed = static_cast<int>(i);
  }
  return aimed;
}

std::vector<int> BolaAimPassThrough::CollectPassThrough(std::span<const Candidate> candidates, int aimedIndex) {
  std::vector<int> passed;
  // Without an aimed target there is no depth to compare with, so nothing is passed.
  if (aimedIndex < 0) return passed;
  const float aimedDepth = candidates[static_cast<std::size_t>(aimedIndex)].depth;
  // With the aimed target at depth 6, a pillar at 4 is passed and a bound target at 9 is not.
  for (std::size_t i = 0; i < candidates.size(); ++i)
    if (candidates[i].yieldable && candidates[i].depth < aimedDepth) passed.push_back(static_cast<int>(i));
  return passed;
}

}  // namespace Doduva::Bola
