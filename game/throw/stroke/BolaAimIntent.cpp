/*
 * Turns a drawn stroke into roles for the simulation's targets. Apply first records how each
 * target lies to the stroke on the screen and whether the rope can take it; ResolveRoles then
 * judges all records together, and the roles other than None go to the simulation. A target's
 * place in the span serves as its id there, so both must keep the same order.
 */
#include "game/throw/stroke/BolaAimIntent.h"

#include "engine/picture/Graphics.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/StrokeDistanceMath.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/stroke/ScreenSilhouette.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/IPersonTarget.h"
#include "game/throw/targets/WrapTargetGate.h"
#include "game/view/camera/LevelFovFitter.h"

namespace Doduva::Bola {

using Sim::AimIntentRole;

int BolaAimIntent::Apply(Sim::BolaSimulation& simulation, std::span<const Ref<IBindable>> targets,
                         std::span<const Vec2> stroke, const Camera& camera, float lineMarginNorm, float onScreenMin) {
  if (stroke.empty()) return 0;
  // A share of the height, so the margin scales with the screen: 0.02 at 1080 pixels gives 21.6.
  const float marginPx = Graphics::ScreenSize().y * lineMarginNorm;
  std::vector<ShotRecord> records;
  for (const auto& target : targets)
    records.push_back(
        Record(simulation, target.get(), static_cast<int>(records.size()), stroke, camera, marginPx, onScreenMin));

  int aimed = 0;
  const std::vector<AimIntentRole> roles = ResolveRoles(records);
  for (std::size_t id = 0; id < roles.size(); ++id) {
    if (roles[id] != AimIntentRole::None) simulation.SetAimIntentRole(static_cast<int>(id), roles[id]);
    if (roles[id] == AimIntentRole::Aimed) ++aimed;
  }
  return aimed;
}

BolaAimIntent::ShotRecord BolaAimIntent::Record(const Sim::BolaSimulation& simulation, IBindable* target, int id,
                                                std::span<const Vec2> stroke, const Camera& camera, float marginPx,
                                                float onScreenMin) {
  ShotRecord record;
  const bool isEnemy = IsTargetEnemy(target);
  // A null target fails both tests and leaves here with a blank record before anything is read
  // from it. The blank record keeps the later ids in step.
  if (!isEnemy && !IsLooseThing(target)) return record;
  const Sim::CylinderSurface surface = target->GetHitSurface();
  // Set for things too, so that ResolveRoles treats them like people; a thing that isn't aimed at
  // loses its record again below.
  record.isEnemy = true;
  record.wrappable = WrapTargetGate::Accepts(*target);
  record.reachable = simulation.CanReachTarget(id);
  record.onScreen = LevelFovFitter::ComputeVisibility01(&camera, target) > onScreenMin;
  if (const auto seen = ScreenSilhouette::Of(surface, camera)) {
    // Measured to the silhouette's edge, so it is negative where the stroke runs well inside.
    // Without a silhouette the distance stays at its maximum.
    record.lineDistancePx = Sim::StrokeDistanceMath::DistanceStrokeToSegment(stroke, seen->a, seen->b) - seen->radius;
    record.lineOverlap = record.lineDistancePx <= marginPx;
  }
  const bool isAimed = record.wrappable && record.reachable && record.onScreen && record.lineOverlap;
  return isEnemy || isAimed ? record : ShotRecord{};  // the rope passes no thing by
}

bool BolaAimIntent::IsTargetEnemy(const IBindable* target) {
  return dynamic_cast<const IPersonTarget*>(target) && !dynamic_cast<const IClearCountExempt*>(target);
}

bool BolaAimIntent::IsLooseThing(const IBindable* target) {
  const auto* pillar = dynamic_cast<const IStaticBindAnchor*>(target);
  return target && !target->IsBound() && !(pillar && pillar->IsStaticAnchor());
}

// Nobody under the stroke: then it is meant for the one beside it.
std::vector<AimIntentRole> BolaAimIntent::ResolveRoles(std::span<const ShotRecord> records) {
  std::vector<AimIntentRole> roles;
  int nearest = -1;
  bool anyAimed = false;
  for (const ShotRecord& record : records) {
    const bool isCandidate = record.isEnemy && record.onScreen && record.wrappable && record.reachable;
    const float best =
        nearest < 0 ? std::numeric_limits<float>::max() : records[static_cast<std::size_t>(nearest)].lineDistancePx;
    // The strict comparison leaves a tie to the earlier target and keeps out one whose distance is
    // still the maximum.
    if (isCandidate && record.lineDistancePx < best) nearest = static_cast<int>(roles.size());

    roles.push_back(!record.isEnemy                     ? AimIntentRole::None
                    : !record.onScreen                  ? AimIntentRole::Offscreen
                    : isCandidate && record.lineOverlap ? AimIntentRole::Aimed
                                                        : AimIntentRole::Other);
    anyAimed |= roles.back() == AimIntentRole::Aimed;
  }
  // For example, with candidates 40 and 25 pixels away and a margin of 21.6, neither overlaps, so
  // the second changes from Other to Aimed.
  if (!anyAimed && nearest >= 0) roles[static_cast<std::size_t>(nearest)] = AimIntentRole::Aimed;
  return roles;
}

}  // namespace Doduva::Bola
