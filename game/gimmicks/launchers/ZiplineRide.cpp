/*
 * Slides a trolley down a wire and swings the person beneath it, all from a few numbers: the
 * trolley's along_ and speed_, and two pendulum angles. Physics steps advance those numbers, and
 * OnLateFrame turns them into poses for wire, trolley, hanger and rider. Bolas reported by the
 * element hub don't move the trolley themselves: they set stalled_, the gust or zap_, and the next
 * steps act on that. A rope, a gust or a shock ends the ride, and released_ keeps the rope's fall
 * from following one of the others.
 */
#include "game/gimmicks/launchers/ZiplineRide.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/power/PowerPoleSurge.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(ZiplineRide);

using Bola::BolaElementKind;

namespace {
constexpr float Gravity = 9.81f;
}

void ZiplineRide::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::ElementFieldHub::RegisterFlight(this);
}

void ZiplineRide::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::ElementFieldHub::UnregisterFlight(this);
}

void ZiplineRide::OnStart() {
  startTime_ = Time::Now() + startDelay;
  if (!rider) return;
  passenger_ = Passenger(rider.get());
  facing_ = rider->Owner().Rotation();
}

// ---- The wire ------------------------------------------------------------------------------------

float ZiplineRide::WireLength() const {
  // A missing pole counts as length 0. OnPhysicsStep, OnLateFrame and the element handlers turn
  // back below 0.01 m, because WireDirection and TrolleyPoint read both poles unchecked.
  return wireStart && wireEnd ? Engine::Distance(wireStart->Position(), wireEnd->Position()) : 0;
}

Vec3 ZiplineRide::WireDirection() const { return Normalize(wireEnd->Position() - wireStart->Position()); }
Vec3 ZiplineRide::FlatForward() const { return DirectionOr(Flat(WireDirection()), Forward); }

Vec3 ZiplineRide::WirePoint(Vec3 a, Vec3 b, float share, float sag) {
  const float u = Clamp01(share);
  // A parabola that is 0 at both ends and 1 in the middle: with a sag of 0.25 m the wire hangs
  // 0.19 m low at a quarter of its length and 0.25 m at half.
  return Lerp(a, b, u) - Up * (sag * 4 * u * (1 - u));
}

Vec3 ZiplineRide::TrolleyPoint() const {
  return WirePoint(wireStart->Position(), wireEnd->Position(), along_ / std::max(WireLength(), 1e-4f), loadedSag);
}

// It runs straight from either pole to the trolley.
Vec3 ZiplineRide::DrawnWirePoint(float along) const {
  // The distance is measured on the straight line between the poles, as along_ is, and then mapped
  // onto whichever of the two drawn pieces it falls on.
  if (along <= along_) return Lerp(wireStart->Position(), TrolleyPoint(), along / std::max(along_, 1e-4f));
  return Lerp(TrolleyPoint(), wireEnd->Position(), (along - along_) / std::max(WireLength() - along_, 1e-4f));
}

// ---- The ride ------------------------------------------------------------------------------------

void ZiplineRide::OnPhysicsStep() {
  if (WireLength() < 0.01f) return;
  const float dt = Time::Delta(), before = speed_;
  if (!arrived_ && Time::Now() >= startTime_) Slide(dt);
  // The trolley's change of speed in this step is what pushes the pendulum: from 5 to 4.9 m/s in
  // 0.02 s gives -5 m/s². It still swings after arrival, when Slide no longer runs.
  Swing((speed_ - before) / std::max(dt, 1e-4f), dt);
  if (!IsRiding()) {
    // He is gone without LetGo, so a rope or something else took him. The exchange lets this
    // happen once, and not at all after LetGo, which has set released_ already.
    if (passenger_.HasLeft() && !std::exchange(released_, true)) FallInRope();
  } else if (zap_ != ZapPhase::Holding && std::abs(swingSide_) * RadToDeg > blowOffDegrees) {
    BlowOff();
  }
  RunSparks(dt);
}

void ZiplineRide::Slide(float dt) {
  // The downward part of a unit vector, so the sine of the incline. A wire that climbs counts as
  // level.
  const float before = speed_, slope = std::max(-WireDirection().y, 0.0f);
  // Nothing here clears stalled_ again: once wind or current has set it, the trolley only loses
  // speed until it stands.
  if (stalled_)
    speed_ = MoveTowards(speed_, 0, windBrake * dt);
  else
    speed_ += (Gravity * slope - dragK * std::abs(speed_) * speed_) * dt;
  along_ += speed_ * dt;
  // Only on the way forward: after a rebound speed_ is negative, and gravity has to turn the
  // trolley round before it brakes again.
  if (speed_ > 0 && along_ >= StopperAt() - brakeDistance) Brake(before, dt);
  along_ = Clamp(along_, 0.0f, StopperAt());
}

// So that it would just come to rest at the stopper, which gives it a push back.
void ZiplineRide::Brake(float before, float dt) {
  constexpr float touch = 0.02f, crawl = 0.05f, leastRebound = 0.3f;  // m, m/s
  const float left = StopperAt() - along_;
  // Stopping from v within a distance d takes v²/2d: at 2 m/s with 0.5 m left that is 4 m/s²,
  // worked out anew in each step. The lower bound on d keeps the division finite at the stopper.
  speed_ = std::max(speed_ - speed_ * speed_ / (2 * std::max(left, touch)) * dt, 0.0f);
  if (left > touch && speed_ >= crawl) return;
  along_ = std::min(along_, StopperAt() - touch);
  // Uses the speed from the start of the step. With a rebound of 0.2, 2 m/s comes back as 0.4 and
  // rolls on, while 1 m/s comes back as 0.2, under the least rebound, and ends the slide for good.
  speed_ = -before * stopperRebound;
  arrived_ = std::abs(speed_) < leastRebound;
  if (arrived_) speed_ = 0;
}

// He trails behind while the trolley gains speed, swings on when it stops, and flutters in the wind.
void ZiplineRide::Swing(float pushed, float dt) {
  const float length = std::max(hangLength, 0.5f);
  const auto step = [&](float& angle, float& speed, float push) {
    // A damped pendulum whose pivot is pushed sideways. A steady push would hold it where
    // tan(angle) = push / g, about 55° for 14 m/s²; a sudden one swings past that. The speed is
    // updated before the angle, which keeps the swing from gaining energy step by step.
    speed += ((push * std::cos(angle) - Gravity * std::sin(angle)) / length - swingDamping * speed) * dt;
    angle += speed * dt;
  };
  const float flutter = 1 + 0.25f * std::sin(5 * Pi * Time::Now());
  step(swingAlong_, alongSpeed_, pushed);
  step(swingSide_, sideSpeed_, Time::Now() < gustUntil_ ? gustAccel_ * flutter : 0);
}

void ZiplineRide::OnLateFrame() {
  if (WireLength() < 0.01f) return;
  const Vec3 at = TrolleyPoint(), ahead = FlatForward();
  if (wireLine) {
    wireLine->worldSpace = true;
    wireLine->points = {wireStart->Position(), at, wireEnd->Position()};
  }
  // Positive angles carry his body backwards along the wire and towards Side(), so a trolley that
  // gains speed leaves him behind it.
  const Quat swing = AngleAxis(swingAlong_ * RadToDeg, Side()) * AngleAxis(swingSide_ * RadToDeg, ahead);
  if (trolley) trolley->SetPose(at, LookRotation(WireDirection()));
  if (hanger) hanger->SetPose(at, swing * LookRotation(ahead));
  if (!IsRiding()) return;
  constexpr float palm = 0.06f;  // m from the bar to his wrists
  const Vec3 shiver = zap_ == ZapPhase::Holding ? Random::InUnitSphere() * 0.03f : Zero;
  // His wrists hang below the wire along the tilted axis, 0.51 m by default, and he keeps the
  // facing he had at the start, tilted by the same swing.
  passenger_.HangAt(at - swing * Up * (gripDrop + palm) + shiver, swing * facing_);
}

// ---- Off it --------------------------------------------------------------------------------------

void ZiplineRide::FallInRope() {
  if (!rider->IsCaught()) return;  // something else has thrown him
  GimmickRagdoll::Drop(rider.get());
  // He keeps the trolley's speed as he falls.
  rider->controller->Nudge(WireDirection() * speed_);
}

void ZiplineRide::LetGo(Vec3 push, float tumbleDegPerSecond) {
  // Set before he leaves, or the next physics step would take him for someone caught by a rope.
  released_ = true;
  passenger_.Leave();
  GimmickRagdoll::Launch(rider.get(), push + WireDirection() * speed_, tumbleDegPerSecond);
}

void ZiplineRide::BlowOff() {
  constexpr float tumble = 240;  // degrees/s
  blownOff_ = true;
  LetGo(Side() * (Sign(swingSide_) * blowOffSpeed) + Up * blowOffUp, tumble);
  After(forfeitDelay, [this] { GimmickVehicleKit::NotifyForfeitIn(rider.get(), this, "zipline"); });
}

// ---- Elements ------------------------------------------------------------------------------------

void ZiplineRide::OnElementFlightSweep(Bola::BolaView&, Vec3 from, Vec3 to, const Element& element) {
  if (WireLength() < 0.01f) return;
  // Measured in space to the straight line between the poles, not to the sagging wire. The middle
  // of the step's path serves as the point struck.
  const float distance = GimmickRagdoll::DistanceSegmentToSegment(from, to, wireStart->Position(), wireEnd->Position());
  if (element->kind == BolaElementKind::Wind && distance <= windRadius) Gust((from + to) * 0.5f);
  if (element->kind == BolaElementKind::Electric && distance <= zapSweepRadius) StartZap((from + to) * 0.5f, element);
}

void ZiplineRide::React(Vec3 point, const Element& element) {
  if (WireLength() < 0.01f) return;
  const Vec3 a = wireStart->Position(), b = wireEnd->Position();
  // Level distance only, so a hit counts at whatever height of the pole it lands.
  const bool isAtPole = std::min(FlatDistance(point, a), FlatDistance(point, b)) <= zapPointRadius;
  if (element->kind == BolaElementKind::Wind &&
      GimmickVehicleKit::HorizontalDistanceToSegment(point, a, b) <= windRadius)
    Gust(point);
  if (element->kind == BolaElementKind::Electric &&
      (isAtPole || GimmickRagdoll::DistanceToSegment(point, a, b) <= zapPointRadius))
    StartZap(point, element);
}

float ZiplineRide::WindStrength(float distance, float radius, float least) {
  // Falls evenly from 1 beside him to the least share at the radius: with 0.4 there, half the
  // radius gives 0.7.
  return radius <= 1e-4f ? 1 : Lerp(1, Clamp01(least), distance / radius);
}

// A bola that flies by is felt in every step: all of that is one gust, as strong as its strongest.
void ZiplineRide::Gust(Vec3 point) {
  constexpr float together = 1, beside = 0.05f;  // s, m
  // Counted from the gust's beginning, not its latest step, so wind that lasts longer than a
  // second starts another one.
  const bool isNew = Time::Now() - gustSince_ >= together;
  if (isNew) {
    gustSince_ = Time::Now();
    LevelFx::SpawnOnGround(gustFx.get(), Flat(point));
  }
  stalled_ = true;
  const Vec3 away = Flat((rider ? GimmickRagdoll::BodyPoint(rider.get()) : Owner().Position()) - point);
  const float aside = Dot(Side(), away);
  // Blown away from the point. Straight under or over him there is no such side, so chance picks
  // one.
  const float side = std::abs(aside) > beside ? Sign(aside) : Random::Value() < 0.5f ? -1.0f : 1.0f;
  const float accel = side * windSideAccel * WindStrength(Length(away), windRadius, windFalloffMin);
  // Within one gust only a stronger push replaces the last and prolongs it; a new gust does so
  // even if weaker.
  if (!isNew && std::abs(accel) <= std::abs(gustAccel_)) return;
  gustAccel_ = accel;
  gustUntil_ = Time::Now() + gustSeconds;
}

bool ZiplineRide::StartZap(Vec3 point, const Element& element) {
  constexpr float foot = 0.5f;  // m below the top of a pole: from there sparks climb first
  // One zap per ride, since zap_ never returns to None.
  if (zap_ != ZapPhase::None || WireLength() < 0.01f) return false;
  zap_ = ZapPhase::Running;
  zapElement_ = element;
  zapEventId_ = Bola::ElementReactionApplier::ClaimFieldEventId();
  litSparks_ = 12;
  sparksFrom_ = Time::Now();
  sinceSpark_ = sparkSpacing;  // the first one leaps where it was struck

  const Polyline wire({wireStart->Position(), wireEnd->Position()});
  front_ = wire.Nearest(point).along;
  const Vec3 top = wire.PointAt(front_ < WireLength() * 0.5f ? 0 : WireLength());
  // Struck on the wire itself, or close under the top: the sparks set out from the nearest point
  // of the wire at once.
  if (FlatDistance(point, top) > zapPointRadius || point.y > top.y - foot) return true;
  front_ = front_ < WireLength() * 0.5f ? 0 : WireLength();
  const Polyline climb({{top.x, std::max(point.y, Owner().Position().y + 0.2f), top.z}, top});
  const auto places = climb.EvenPerMetre(1 / std::max(sparkSpacing, 0.05f));
  const int count = static_cast<int>(places.size());
  for (int i = 0; i < count; ++i)
    AddSpark(places[i], PowerPoleSurge::SparkTime(sparksFrom_, climb.Length(), i, count, sparkSpeed));
  sinceSpark_ = 0;
  // The run along the wire waits for the climb: 4 m at 8 m/s delays it by half a second.
  sparksFrom_ += climb.Length() / std::max(sparkSpeed, 0.01f);
  return true;
}

void ZiplineRide::AddSpark(Vec3 at, float time) { sparks_.Add({at, time, zapElement_, litSparks_-- > 0}); }

// Along the wire, after the trolley.
void ZiplineRide::RunSparks(float dt) {
  if (zap_ == ZapPhase::Running && Time::Now() >= sparksFrom_) {
    const float before = front_;
    // It chases a trolley that may still be moving. The equality below relies on the step ending
    // exactly on along_ once that is within reach.
    front_ = MoveTowards(front_, along_, sparkSpeed * dt);
    sinceSpark_ += std::abs(front_ - before);
    if (sinceSpark_ >= sparkSpacing) {
      sinceSpark_ = 0;
      AddSpark(DrawnWirePoint(front_), Time::Now());
    }
    if (front_ == along_) ShockRider();
  }
  sparks_.Leap({sparkFx.get(), sparkScale, sparkLifetime, true});
}

void ZiplineRide::ShockRider() {
  // While Holding he can't be blown off, however far he swings, so the shock decides how he falls.
  zap_ = ZapPhase::Holding;
  stalled_ = true;
  if (IsRiding())
    Bola::ElementReactionApplier::EnsureZap(rider.get(), zapElement_, GimmickRagdoll::BodyPoint(rider.get()), false,
                                            zapEventId_);
  After(zapHoldSeconds, [this] {
    zap_ = ZapPhase::Done;
    // Asked again, as a rope may have taken him during the hold.
    if (IsRiding()) LetGo(Zero, 0);
  });
}

}  // namespace Doduva
