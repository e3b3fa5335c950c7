/*
 * Sets several horses galloping at the camera in parallel lanes. Begin measures them all from one
 * camera view, hands out lanes and waiting times, and gives each horse a component that then runs
 * on its own. What they share is the RanchHerd: the view as it was at the start, the loosened
 * fence and the things already kicked. Each horse rears until its own delay is over, then steers
 * down its lane, throwing things and people aside until it is behind the camera.
 */
#include "game/animals/ranch/RanchHerd.h"

#include <numeric>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

// ---- The herd ----------------------------------------------------------------------------------

std::vector<float> RanchHerd::LaneOffsets(std::span<const float> laterals, float spacing) {
  // Sorts indices, not values, so that each offset goes back to the place of its horse. Laterals
  // {3, -1, 0} with spacing 2 give the order {1, 2, 0} and the offsets {2, -2, 0}. Horses level
  // with each other keep the order they came in.
  std::vector<std::size_t> order(laterals.size());
  std::iota(order.begin(), order.end(), 0u);
  std::ranges::stable_sort(order, {}, [&](std::size_t i) { return laterals[i]; });
  std::vector<float> offsets(laterals.size());
  for (std::size_t lane = 0; lane < order.size(); ++lane)
    offsets[order[lane]] = (static_cast<float>(lane) - static_cast<float>(order.size() - 1) / 2) * spacing;
  return offsets;
}

float RanchHerd::AlignDelay(float depth, float maxDepth, float speed, float cap) {
  // The time the deepest horse needs to draw level: at depth 9.5 with the deepest at 15 and 11
  // m/s, 0.5 s. A speed near zero would make the quotient useless, so nobody waits then.
  return speed <= 1e-4f ? 0 : Clamp((maxDepth - depth) / speed, 0.0f, std::max(cap, 0.0f));
}

void RanchHerd::Begin(std::span<HorseRunner* const> horses, const std::shared_ptr<const RanchStampedeTuning>& tuning) {
  if (horses.empty()) return;
  auto herd = std::make_shared<RanchHerd>();
  // The horse's position matters only if there is no camera. Lanes and depths all refer to this
  // one view, also when the camera moves during the run.
  herd->view = RanchView::Now(horses.front()->Owner().Position());
  std::vector<float> laterals, depths;
  for (const HorseRunner* horse : horses) {
    laterals.push_back(herd->view.Side(horse->Owner().Position()));
    depths.push_back(herd->view.Depth(horse->Owner().Position()));
  }
  const std::vector<float> lanes = LaneOffsets(laterals, tuning->herdLaneSpacing);
  const float deepest = std::ranges::max(depths);
  for (std::size_t i = 0; i < horses.size(); ++i) {
    auto& member = horses[i]->Owner().Add<RanchHerdHorse>();
    herd->members.emplace_back(&member);
    member.Begin(*horses[i], tuning, herd, lanes[i],
                 AlignDelay(depths[i], deepest, tuning->maxSpeed, tuning->herdAlignMaxDelay));
  }
  // The fence can be counted here because the first member's Begin has already loosened it.
  Log::Info(fmt::format("[RanchStampede] 案B 群れの暴走を始めた 頭数={} 柵={}区画 敵={}人", horses.size(),
                        herd->fence.size(), herd->members.front()->PeopleCount()));
}

// ---- One of them -------------------------------------------------------------------------------

void RanchHerdHorse::Begin(HorseRunner& horse, const Tuning& tuning, const std::shared_ptr<RanchHerd>& herd,
                           float laneOffset, float delay) {
  herd_ = herd;
  laneOffset_ = laneOffset;
  chargeDelay_ = delay;
  // Before LoosenFence, which reads the mass of a section from tuning_.
  TakeOver(horse, tuning);
  // TakeOver has taken on the speed of the body, but the herd rears on the spot.
  speed_ = 0;
  if (herd->fence.empty()) herd->fence = LoosenFence();
}

// On its lane, a little nearer to the camera than the horse.
Vec3 RanchHerdHorse::LanePoint() const {
  // The point moves on with the horse: at depth 10 with a look-ahead of 2 it lies at depth 8. So
  // the horse slants into its lane, then runs straight on past the camera.
  const RanchView& view = herd_->view;
  return view.position + view.right * laneOffset_ +
         view.forward * (view.Depth(Place()) - std::max(tuning_->herdLaneLookAhead, 0.0f));
}

void RanchHerdHorse::OnPhysicsStep() {
  if (!tuning_ || CurrentStage() == Stage::Gone) return;
  CountTime();
  // Also while it rears, so that it has begun to turn to its lane before it starts.
  heading_ = SteerHeading(heading_, LanePoint() - Place(), tuning_->herdTurnDegreesPerSecond, Time::Step());
  if (CurrentStage() == Stage::Rear && stageTime_ >= tuning_->herdRearSeconds + chargeDelay_) {
    // At full speed at once, because AlignDelay reckons with maxSpeed over the whole way.
    speed_ = tuning_->maxSpeed;
    Enter(Stage::Charge);
    Tell(fmt::format("案B {} が走り出した elapsed={:.2f}s 筋={:.1f}m", Owner().Name(), elapsed_, laneOffset_));
  }
  Gallop();
  if (CurrentStage() == Stage::Charge) {
    KickThings();
    KnockPeople();
  }
  spins_.Step();
  // Hiding the horse ends its steps, and with them spins_.Step, so it waits until the spins are
  // over; only maxSeconds cuts them short.
  const bool isPast = herd_->view.Depth(Place()) < -std::max(tuning_->herdHideBehindCamera, 0.0f) && spins_.AreOver();
  if (isPast || elapsed_ >= tuning_->maxSeconds) Hide();
}

void RanchHerdHorse::KickThings() {
  const Vec3 velocity = heading_ * (speed_ * tuning_->herdPropForwardScale) + Up * tuning_->herdPropUpSpeed;
  const auto among = [](const std::vector<Ref<Rigidbody>>& bodies, const Rigidbody* body) {
    return std::find(bodies.begin(), bodies.end(), body) != bodies.end();
  };
  for (Rigidbody* thing : ThingsAhead()) {
    // The list is the herd's, so a horse behind does not kick the same thing again. Bodies that
    // belong to a person are left to KnockPeople.
    if (among(herd_->kicked, thing) || GimmickRagdoll::OwnerOf(thing)) continue;
    if (thing->IsKinematic()) {
      // Of the things held in place, only fence sections may be torn loose; whatever is loose
      // already is simply kicked.
      if (!among(herd_->fence, thing)) continue;
      ++fenceWoken_;
    }
    GimmickVehicleKit::MakeDynamic(thing, velocity);
    thing->SetAngularVelocity(Random::OnUnitSphere() * tuning_->herdPropSpinRadPerSec);
    herd_->kicked.emplace_back(thing);
  }
}

void RanchHerdHorse::KnockPeople() {
  constexpr float overlap = 0.05f, deadZone = 0.15f;  // m
  // With lanes of 2 m and a fraction of 0.5 this is 1.05 m, so the boxes of neighbours overlap by
  // 0.1 m and nobody stands untouched between them.
  const float halfWidth = tuning_->herdLaneSpacing * tuning_->herdProbeWidthFraction + overlap;
  const Vec3 halfExtents{halfWidth, tuning_->probeHalfExtents.y, tuning_->probeHalfExtents.z};
  for (Person* person : StandingInWay(halfExtents)) {
    const float lateral = Dot(GimmickRagdoll::BodyPoint(person) - Place(), Cross(Up, heading_));
    const Vec3 velocity = GimmickVehicleKit::SideLaunchVelocity(
        heading_, ChargeKnock::SideSignFor(lateral, KnockedCount(), deadZone),
        ChargeKnock::SideSpeedFor(lateral, halfWidth, tuning_->herdKnockSideSpeed), tuning_->herdKnockForwardSpeed,
        tuning_->herdKnockUpSpeed);
    // No spin yet: spins_ gives it below, and only to somebody who really went down.
    if (!KnockOut(*person, velocity, 0)) continue;
    // Whoever is thrown sideways crosses the other lanes, so the other horses have to let them
    // through too.
    for (const Ref<RanchHerdHorse>& member : herd_->members)
      if (member && member != this) GimmickVehicleKit::PassThrough(member->Owner(), person->Owner());
    const float spin = spins_.Begin(*person, tuning_->HerdSpin());
    Tell(fmt::format("案B {} が {} を跳ね飛ばした v={} spin={:.1f}rad/s lateral={:.2f}m elapsed={:.2f}s",
                     Owner().Name(), person->Owner().Name(), ToText(velocity), spin, lateral, elapsed_));
  }
}

}  // namespace Doduva
