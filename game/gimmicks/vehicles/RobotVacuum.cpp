/*
 * Drives a kinematic body about a rectangle round its starting place. On a physics step Scan, run
 * ten times a second, refreshes what it is after; Arena picks the bounds, Steer changes yaw_ and
 * gives a speed, and Drive moves the body or calls Bounce. A bounce just sets turning_ and a
 * target yaw, and the following steps turn on the spot until that is reached. Water starts a timed
 * haywire spell that overrules steering, while a magnet sets stuck_, which ends driving for good
 * and hands the body to physics.
 */
#include "game/gimmicks/vehicles/RobotVacuum.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(RobotVacuum);

void RobotVacuum::OnCreate() {
  body_ = Owner().Get<Rigidbody>();
  body_->SetKinematic(true);
  body_->SetInterpolate(true);
  random_ = std::make_unique<RandomStream>(randomSeed ? static_cast<std::uint64_t>(randomSeed) : Random::ClockSeed());
  arenaCenter_ = Owner().Position();
  yaw_ = YawOf(Owner().Forward());
}

void RobotVacuum::OnEnable() { Bola::ElementFieldHub::Register(this); }
void RobotVacuum::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

bool RobotVacuum::Haywire() const { return Time::Now() < haywireUntil_; }
bool RobotVacuum::SeekSteerAllowed() const { return Time::Now() >= seekPauseUntil_; }

void RobotVacuum::OnPhysicsStep() {
  // Comes before the test of stuck_, so the leashes are still looked after once the vacuum is
  // loose, whereas everything below stops then, the spilling of tipped cans included.
  leashes.LetGoOfFrozen();
  if (stuck_) return;
  const float dt = Time::Delta();
  if (Haywire()) Sputter();
  if (Time::Now() >= nextScan_) Scan();
  SpillCans();
  if (turning_) return TurnOnTheSpot(dt);
  const Vec2 arena = Arena();
  float wanted = std::min(Steer(arena, dt), rush.SpeedLimit());
  if (pushTimer_ > 0) wanted = std::min(wanted, speed);
  // One rate serves speeding up and slowing down: from rest to rushSpeed takes rushAccelSeconds.
  // The floor of 0.01 keeps a setting of zero from dividing by zero.
  currentSpeed_ = MoveTowards(currentSpeed_, wanted, dt * rushSpeed / std::max(rushAccelSeconds, 0.01f));
  Drive(arena, dt);
}

void RobotVacuum::Scan() {
  constexpr float interval = 0.1f;  // s
  nextScan_ = Time::Now() + interval;
  // With no nozzle or no free leash there is nobody to go for, so the rush is dropped. A capture
  // ends it too and turns the vacuum away at once, but without setting bounced_, so it starts no
  // seek pause of its own.
  if (!nozzle || !leashes.HasRoom())
    rush.Clear();
  else if (leashes.TryCapture()) {
    rush.Clear();
    turning_ = true;
    targetYaw_ = BounceYaw(yaw_, Chance());
  } else
    rush.Pick();
  bag.Scan(!IsExcited());
  route.Scan();
}

// ---- Where it may go -----------------------------------------------------------------------------

bool RobotVacuum::IsInsideArena(Vec3 at, Vec3 center, Vec2 half) {
  return std::abs(at.x - center.x) <= half.x && std::abs(at.z - center.z) <= half.y;
}

Vec2 RobotVacuum::ArenaHalf(Vec2 half, float inset) {
  constexpr float least = 0.2f;  // m
  return glm::max(half - Vec2(std::max(inset, 0.0f)), Vec2(least));
}

// The reach is added on both axes, even if the point lies inside already. Halves of 1.8 and 2, a
// point 3 m off along x and 0.5 m along z, and a reach of 0.8 give 3.8 and 2.8.
Vec2 RobotVacuum::ArenaReaching(Vec2 half, Vec3 center, Vec3 point, float reach) {
  const Vec3 away = glm::abs(point - center);
  return glm::max(half, Vec2{away.x, away.z}) + Vec2(std::max(reach, 0.0f));
}

Vec2 RobotVacuum::Arena() const {
  const Vec2 dragging = route.Half();
  if (rush.IsOn() || rush.IsRamming())
    return ArenaReaching(leashes.Any() ? glm::max(arenaHalfExtents, dragging) : arenaHalfExtents, arenaCenter_,
                         rush.Anchor(), seekArenaReach);
  if (leashes.Any()) return dragging;
  const Rigidbody* litter = bag.Target();
  return litter ? ArenaReaching(arenaHalfExtents, arenaCenter_, litter->WorldCenterOfMass(), suckRadius)
                : arenaHalfExtents;
}

// ---- Driving -------------------------------------------------------------------------------------

float RobotVacuum::InwardYaw(Vec3 from, Vec3 center, float chance) {
  // Degrees in all: a chance of 0.5 aims straight at the centre, 0 and 1 aim 50 degrees to either
  // side of it.
  constexpr float spread = 100;
  return Repeat(GimmickVehicleKit::YawToward(from, center) + (Clamp01(chance) - 0.5f) * spread, 360);
}

void RobotVacuum::TurnTo(Vec3 point, float degrees) {
  yaw_ = MoveTowardsAngle(yaw_, GimmickVehicleKit::YawToward(At(), point), degrees);
}

void RobotVacuum::TurnOnTheSpot(float dt) {
  constexpr float madder = 1.8f, there = 0.5f;  // degrees
  currentSpeed_ = 0;
  const float rate = turnDegreesPerSecond * (IsExcited() ? rushTurnScale : 1) * (Haywire() ? madder : 1);
  yaw_ = MoveTowardsAngle(yaw_, targetYaw_, dt * rate);
  body_->TurnTo(AngleAxis(yaw_, Up));
  // Half a degree off counts as there. A turn that came from Bounce also starts the pause in which
  // Steer leaves litter alone, so that it first drives clear of what it met.
  if (std::abs(DeltaAngle(yaw_, targetYaw_)) >= there) return;
  turning_ = false;
  if (std::exchange(bounced_, false)) seekPauseUntil_ = Time::Now() + debrisBouncePause;
}

// The first case that applies wins: haywire, rush, dragging, litter. The turn per step is limited,
// so it curves towards its goal while driving; without a goal yaw_ stays and it goes straight on.
float RobotVacuum::Steer(Vec2 arena, float dt) {
  if (Haywire()) {
    yaw_ = Repeat(yaw_ + dt * wobbleRate_, 360);
    return speed * haywireSpeedMultiplier;
  }
  const float degrees = dt * turnDegreesPerSecond, sharply = degrees * rushTurnScale;
  if (rush.IsOn()) {
    TurnTo(leashes.Any() && route.IsNearEdge() ? arenaCenter_ : rush.Aim(), sharply);
    return rushSpeed;
  }
  if (leashes.Any()) {
    if (const auto goal = route.Goal(arena)) TurnTo(*goal, sharply);
    return dragSpeed;
  }
  if (bag.Target() && SeekSteerAllowed()) TurnTo(bag.Target()->WorldCenterOfMass(), degrees);
  return speed;
}

void RobotVacuum::Drive(Vec2 arena, float dt) {
  const Vec3 here = At(), heading = Heading(), next = here + heading * (currentSpeed_ * dt);
  // A step that ends outside is still allowed if it leads nearer to the centre. The arena can
  // shrink round the vacuum, as when a rush ends far out, and without this it would bounce again
  // and again and never get back in.
  const bool isInward = FlatDistance(next, arenaCenter_) < FlatDistance(here, arenaCenter_);
  if (!IsInsideArena(next, arenaCenter_, arena) && !isInward) return Bounce(InwardYaw(here, arenaCenter_, Chance()));
  if (leashes.HoldsBack(heading)) return Bounce(BounceYaw(yaw_, Chance()));
  if (const Collider* obstacle = Probe(currentSpeed_ * dt)) {
    Topple(*obstacle);
    if (!ShovesAside(*obstacle) && !PushesOn(KnockDown::EnemyOf(obstacle), dt))
      return Bounce(BounceYaw(yaw_, Chance()));
  } else {
    pushTimer_ = 0;
  }
  body_->MoveTo({next.x, FloorY(), next.z}, AngleAxis(yaw_, Up));
}

void RobotVacuum::Bounce(float yaw) {
  pushTimer_ = 0;
  targetYaw_ = yaw;
  turning_ = bounced_ = true;
}

// ---- What is in its way --------------------------------------------------------------------------

Collider* RobotVacuum::Probe(float distance) const {
  std::array<Hit, 64> room;
  // The box starts at the middle of the body, which is why bodyRadius is part of the cast's
  // length. By default it spans about 0.03 to 0.10 m above At(), so flatter things go unnoticed.
  const Vec3 heading = Heading(), from = At() + Up * (0.02f + bodyHeight * 0.5f);
  for (const Hit& hit : Physics::BoxCastAll(room, from, {bodyRadius * 0.9f, bodyHeight * 0.4f, 0.02f},
                                            LookRotation(heading), heading, bodyRadius + probeDistance + distance)) {
    if (hit.distance <= 0 || hit.collider->Owner().IsBelow(Owner()) ||
        leashes.IsLeashing(KnockDown::EnemyOf(hit.collider)) ||
        (hit.body && (!hit.body->Current().detectCollisions || bag.IsSuckable(*hit.body))))
      continue;
    return hit.collider;
  }
  return nullptr;
}

// Mirrors the outward part of the heading and keeps the sideways one. With heading (1, 0, 0) and
// inward (-1, 0, 0), along is -1 and the result (-1, 0, 0). A body right on the centre has no
// inward direction, and the heading stays as it is.
Vec3 RobotVacuum::ToppleDirection(Vec3 heading, Vec3 body, Vec3 center) {
  const Vec3 inward = DirectionOr(Flat(center - body), Zero), way = Flat(heading);
  const float along = Dot(inward, way);
  return along < 0 ? way - inward * (2 * along) : way;
}

// Nothing loose stops it on its way to somebody, or with him: between a bin and its lid it would never get there.
bool RobotVacuum::ShovesAside(const Collider& obstacle) const {
  return IsExcited() && obstacle.Body() && !obstacle.Body()->IsKinematic() && !KnockDown::EnemyOf(&obstacle);
}

// True means go on pushing, false makes Drive bounce. The time adds up in pushTimer_ over the
// steps until pushSeconds, or outwardPushSeconds on the way out, is used up; then the person is
// marked as rammed.
bool RobotVacuum::PushesOn(Person* person, float dt) {
  if (!person || !person->IsBound()) return false;
  const bool isDone = rush.CountRam(*person, dt) || rush.IsRammed(*person);
  const Vec3 hips = GimmickRagdoll::BodyPoint(person), heading = Heading();
  const bool isOutward =
      Dot(arenaCenter_ - hips, heading) < 0 && !Bola::BindClusterRegistry::TryGetBoundCluster(person);
  if (isDone || pushTimer_ >= (isOutward ? outwardPushSeconds : pushSeconds)) {
    rush.MarkRammed(*person);
    return false;
  }
  const Vec3 velocity = ToppleDirection(heading, hips, arenaCenter_) * toppleSpeed + Up * toppleUpSpeed;
  // Remembered only if the topple worked: a failed one is tried again on the next step, a
  // successful one isn't repeated.
  if (!toppled_.contains(person) && KnockDown::ToppleBound(person, velocity)) toppled_.insert(person);
  pushTimer_ += dt;
  return true;
}

void RobotVacuum::Topple(const Collider& obstacle) {
  auto* can = toppleCans ? obstacle.Owner().InParents<Bola::TrashCanBurst>() : nullptr;
  if (!can || can->HasBurst() || !toppledCans_.insert(can).second) return;
  if (auto* body = can->Owner().Get<Rigidbody>(); body && !body->IsKinematic()) {
    const Vec3 way = Normalize(ToppleDirection(Heading(), can->Owner().Position(), arenaCenter_));
    body->Wake();
    body->SetVelocity(body->Velocity() + way * canTopplePush);
    body->SetAngularVelocity(Cross(Up, way) * (canToppleDegPerSecond * DegToRad));
  }
  // A can without a body, or with a kinematic one, gets no push but is listed too, and spills once
  // canSpillTimeout is over at the latest.
  tipping_.push_back({can, Time::Now()});
  Log::Info(fmt::format("[RobotVacuum] {}: ゴミ箱 {} を倒す", Owner().Name(), can->Owner().Name()), this);
}

void RobotVacuum::SpillCans() {
  std::erase_if(tipping_, [this](const Can& tipping) {
    if (!tipping.can || tipping.can->HasBurst()) return true;
    if (Angle(tipping.can->Owner().Up(), Up) < canSpillTiltDeg && Time::Now() - tipping.since < canSpillTimeout)
      return false;
    tipping.can->Burst("vacuum", canSpillSpeedScale);
    return true;
  });
}

// ---- Water and magnets ---------------------------------------------------------------------------

void RobotVacuum::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  if (element->kind != Bola::BolaElementKind::Magnet) return HearOfWater(bola.ShotId(), point, element);
  if (GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId())) ReleaseToPhysics();
}

void RobotVacuum::OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) {
  HearOfWater(bola.ShotId(), point, element);
}

void RobotVacuum::OnBolaObstacleHit(const Strike& strike) {
  if (strike.element && strike.element->kind == Bola::BolaElementKind::Water) GoHaywire();
}

void RobotVacuum::HearOfWater(int shotId, Vec3 point, const Element& element) {
  // The claim stands last, so a shot that isn't water or comes down too far off doesn't get as far
  // as claiming handledShotId_.
  if (element->kind == Bola::BolaElementKind::Water && FlatDistance(point, At()) <= reactRadius &&
      GimmickVehicleKit::TryClaimShot(handledShotId_, shotId))
    GoHaywire();
}

void RobotVacuum::GoHaywire() {
  if (stuck_) return;
  // Another splash starts the time afresh instead of adding to it. Zeroing nextWobble_ makes
  // Sputter pick a new swerve on the next step.
  haywireUntil_ = Time::Now() + haywireSeconds;
  nextWobble_ = 0;
  LevelFx::Spawn(splashFx.get(), At() + Up * 0.1f, splashFxScale, 2);
}

void RobotVacuum::Sputter() {
  constexpr float wobbleInterval = 0.35f, sparkInterval = 0.5f;  // s
  if (Time::Now() >= nextWobble_) {
    nextWobble_ = Time::Now() + wobbleInterval;
    // Spreads 0..1 over both directions: at 320, a chance of 0.75 gives +160 degrees/s and 0.25
    // gives -160.
    wobbleRate_ = haywireWobbleDegrees * (2 * Chance() - 1);
  }
  if (Time::Now() >= nextSpark_) {
    nextSpark_ = Time::Now() + sparkInterval;
    LevelFx::Spawn(sparkFx.get(), At() + Up * (bodyHeight + 0.05f), sparkFxScale, 1);
  }
}

void RobotVacuum::ReleaseToPhysics() {
  if (std::exchange(stuck_, true)) return;
  GimmickVehicleKit::MakeDynamic(body_.get(), Heading() * speed);
}

// ---- Looks ---------------------------------------------------------------------------------------

void RobotVacuum::OnFrame() {
  bag.Show();
  if (stuck_) return;
  ShowLamp();
  SpinBrushes();
}

void RobotVacuum::ShowLamp() {
  constexpr float dim = 0.2f;
  if (!statusLamp) return;
  Color color = Haywire() ? lampHaywire : IsExcited() ? lampRush : lampNormal;
  // Bright for the first half of each cycle: at 6 Hz about 0.083 s bright, then as long dim. Zero
  // Hz means a steady lamp.
  const bool isDark = lampBlinkHz > 0 && Repeat(Time::Now() * lampBlinkHz, 1) >= 0.5f;
  if (!Haywire() && IsExcited() && isDark) color = (color * dim).WithAlpha(color.a);
  PropertyBlock look = statusLamp->Block();
  if (SameColor(look.GetColor("_BaseColor"), color)) return;
  look.SetColor("_BaseColor", color);
  statusLamp->SetBlock(look);
}

void RobotVacuum::SpinBrushes() const {
  constexpr float madder = 2.5f;
  float degrees = brushDegreesPerSecond * (Haywire() ? madder : IsExcited() ? rushBrushScale : 1) * Time::Delta();
  for (const Ref<SceneObject>& brush : sideBrushes) {
    if (brush) brush->SetLocalRotation(brush->LocalRotation() * AngleAxis(degrees, Up));
    // Flips for an empty slot too, so a brush's direction depends on its place in the list and not
    // on its neighbours.
    degrees = -degrees;
  }
}

}  // namespace Doduva
