/*
 * Watches for a flying bola near any resting bird, then sends the whole flock off and moves each
 * bird until it is out of the picture or out of time. Scatter draws a heading and a launch time
 * for each, and Fly uses them every frame, with the speed and the bend borrowed from
 * BirdFlockCarryAway. The phase only goes forward, from Resting through Flying to Gone, so a flock
 * takes off once.
 */
#include "game/animals/hunters/BirdFlockScatter.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/BirdFlockCarryAway.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(BirdFlockScatter);

void BirdFlockScatter::OnCreate() {
  // A list that is set is left as it is; otherwise only direct children are taken, though their
  // Animator may sit deeper.
  if (birds.empty())
    for (SceneObject* child : (flockRoot ? *flockRoot : Owner()).Children())
      if (child->InChildren<Animator>(Search::IncludeInactive)) birds.emplace_back(child);
  for (const Ref<SceneObject>& bird : birds)
    if (bird) flock_.push_back({bird});
}

void BirdFlockScatter::OnFrame() {
  if (phase_ == Phase::Resting && Time::Now() >= nextPoll_) {
    nextPoll_ = Time::Now() + pollSeconds;
    if (IsBolaNear()) Scatter();
  }
  // Asked again after the poll, so that the birds can start in the very frame that scattered them.
  if (phase_ != Phase::Flying) return;
  std::erase_if(flock_, [this](const Bird& bird) { return !Fly(bird); });
  if (flock_.empty()) phase_ = Phase::Gone;
}

bool BirdFlockScatter::IsBolaNear() const {
  for (const Bird& bird : flock_) {
    if (!bird.body || !bird.body->IsActiveInScene()) continue;
    const Bola::BolaView* bola = BolaNear(bird.body->Position() + Up * bodyHeight, triggerRadius);
    if (!bola) continue;
    const auto& rope = bola->Sim()->Rope().cur;
    Log::Info(fmt::format("[BirdFlockScatter] {}: 飛行中のボーラが {} から {}m 以内"
                          "（縄の中点 {}・飛行 {:.1f}m）",
                          Owner().Name(), bird.body->Name(), triggerRadius, ToText(rope[rope.size() / 2]),
                          bola->Sim()->TraveledDistance()),
              this);
    return true;
  }
  return false;
}

void BirdFlockScatter::Scatter() {
  if (phase_ != Phase::Resting) return;
  phase_ = Phase::Flying;
  BeHeard();
  const Camera* camera = Camera::Main();
  // Without a camera this is zero, and no bird gets the extra rise.
  const Vec3 away = camera ? camera->Owner().Forward() : Zero;
  for (Bird& bird : flock_) {
    if (!bird.body) continue;
    KeepLooksOnly(*bird.body);
    const float yaw = Random::Range(0.0f, 360.0f), rise = Random::Range(riseMin, riseMax);
    bird.heading = ScatterHeading(yaw, RiseFor(rise, yaw, away, awayRiseBoost));
    bird.launchAt = Time::Now() + Random::Range(0.0f, launchDelaySpread);
    TakeWing(*bird.body);
  }
}

bool BirdFlockScatter::Fly(const Bird& bird) const {
  if (!bird.body) return false;
  const float elapsed = Time::Now() - bird.launchAt;
  // Its launch is still to come: it counts as present, or it would be erased before it ever flew.
  if (elapsed <= 0) return true;
  const float speed = BirdFlockCarryAway::LeaveSpeed(elapsed, accelSeconds, flySpeed);
  const Vec3 way = BirdFlockCarryAway::LeaveDirection(elapsed, liftSeconds, bird.heading);
  bird.body->SetPosition(bird.body->Position() + way * speed * Time::Delta());
  Turn(*bird.body, bird.heading, turnDegPerSec * Time::Delta());

  const Camera* camera = Camera::Main();
  // While it is still bending away from straight up it counts as seen, so a bird that sat outside
  // the picture isn't removed the moment it starts. The time limit holds all the same.
  const bool isSeen = !camera || elapsed <= liftSeconds ||
                      !OutsideView(camera->WorldToViewport(bird.body->Position()), offscreenMargin);
  if (isSeen && elapsed < maxFlightSeconds) return true;
  bird.body->SetActive(false);
  return false;
}

// ---- Rules by themselves ---------------------------------------------------------------------------------

bool BirdFlockScatter::AnyPointWithin(std::span<const Vec3> points, Vec3 center, float radius) {
  return std::any_of(points.begin(), points.end(),
                     [&](Vec3 point) { return LengthSquared(point - center) <= radius * radius; });
}

bool BirdFlockScatter::OutsideView(Vec3 viewport, float margin) {
  const auto isOff = [margin](float share) { return share < -margin || share > 1 + margin; };
  // Depth is asked too, since a point behind the camera can still have x and y within the picture.
  // With a margin of 0.08, x and y may run from -0.08 to 1.08.
  return viewport.z <= 0 || isOff(viewport.x) || isOff(viewport.y);
}

Vec3 BirdFlockScatter::ScatterHeading(float yawDeg, float rise) {
  // The rise is per metre along the ground, so 1 climbs at 45 degrees. A negative one counts as
  // level.
  return Normalize(AngleAxis(yawDeg, Up) * Forward + Up * std::max(rise, 0.0f));
}

float BirdFlockScatter::RiseFor(float baseRise, float yawDeg, Vec3 camForward, float boost) {
  // The boost fades with the angle to the camera's view: a rise of 0.45 becomes 1.95 straight away
  // from it with a boost of 1.5, and stays 0.45 sideways or toward it.
  return baseRise + std::max(0.0f, Dot(ScatterHeading(yawDeg, 0), Normalize(Flat(camForward)))) * boost;
}

}  // namespace Doduva
