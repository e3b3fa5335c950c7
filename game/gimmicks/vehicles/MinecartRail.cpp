/*
 * Moves a kinematic cart along its rail by a single coordinate, s_, measured from the rail's
 * middle, and turns it round by flipping direction_. Speed is counted along the current direction,
 * so a negative speed_ means that the cart still rolls the old way after a Toggle. Each driving
 * step updates speed, then s_, then either lets the cart loose or stops it at an end, and only
 * then places it and pushes people. Ice sets frozen_, which takes away the stop at the ends.
 */
#include "game/gimmicks/vehicles/MinecartRail.h"

#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(MinecartRail);

void MinecartRail::OnCreate() {
  if (!cart) return;
  const SceneObject& object = cart->Owner();
  // Kept relative to the rail: later only z is replaced by s_, so the sideways offset, height and
  // tilt with which the cart was placed survive.
  local_ = {Owner().PointToLocal(object.Position()), Inverse(Owner().Rotation()) * object.Rotation()};
  s_ = local_.position.z;
  direction_ = InitialDirection(autoShuttle, s_, TravelHalf(railLength, cartHalfLength), startDirection);
  cart->SetKinematic(true);
  cart->SetInterpolate(true);
  commanded_ = {object.Position(), object.Rotation()};
}

// The cart's middle stops short of the rail's end by half its own length: 8 m and 0.7 m give 3.3 m
// to either side. A cart longer than its rail gets 0, never a negative range.
float MinecartRail::TravelHalf(float railLength, float cartHalfLength) {
  return std::max(railLength * 0.5f - std::max(cartHalfLength, 0.0f), 0.0f);
}

int MinecartRail::InitialDirection(bool autoShuttle, float position, float half, int startDirection) {
  constexpr float atEnd = 0.01f;  // m
  const int wanted = startDirection < 0 ? -1 : 1;
  if (half <= 0 || autoShuttle) return wanted;
  // A waiting cart takes the direction of the end at which it stands, because Toggle flips it
  // before it leaves: at 3.3 of 3.3 it gets 1, and the first Toggle sends it towards -1.
  if (position >= half - atEnd) return 1;
  return position <= atEnd - half ? -1 : wanted;
}

Pose MinecartRail::GetCartPose() const {
  if (!cart) return {Owner().Position(), Owner().Rotation()};
  // On the rail this is the pose commanded for the step, which the body may not have reached yet;
  // a loose cart is moved by physics, so only its body knows.
  return loose_ ? Pose{cart->Position(), cart->Rotation()} : commanded_;
}

Vec3 MinecartRail::Heading() const {
  return DirectionOr(Flat(Owner().Forward()) * static_cast<float>(direction_), Forward);
}

// ---- To and fro --------------------------------------------------------------------------------

void MinecartRail::SetDirection(int direction) {
  direction_ = direction < 0 ? -1 : 1;
  directionChanged_(direction_);
}

// On its way it keeps its momentum, and eases over.
void MinecartRail::Toggle() {
  if (loose_ || !cart) return;
  // Direction and speed change sign together, so the motion itself doesn't jump: 2 m/s towards 1
  // becomes -2 m/s towards -1.
  speed_ = autoShuttle && dwell_ > 0 ? 0 : -speed_;
  dwell_ = 0;
  running_ = true;
  SetDirection(-direction_);
}

void MinecartRail::Drive(float dt) {
  if (autoShuttle && dwell_ > 0) {
    dwell_ -= dt;
    if (dwell_ > 0) return;
    SetDirection(-direction_);
  }
  if (!autoShuttle && !running_) return;
  const float half = TravelHalf(railLength, cartHalfLength);
  const bool braking = Accelerate(cruiseSpeed, RemainingToEnd(s_, direction_, half), !frozen_, dt);
  const float way = speed_ * dt * static_cast<float>(direction_);
  s_ += way;
  // Tested before Place, so that a cart past its end isn't put back on the rail. The absolute
  // value covers rolling backwards off the other end too.
  if (frozen_ && std::abs(s_) > half) return Derail(Velocity() + Up * derailUpSpeed);
  if (!frozen_) StopAtEnds(half, braking);
  Place();
  Roll(way);
  PushPeople(Heading() * Sign(speed_), cartHalfLength, std::abs(speed_));
}

void MinecartRail::StopAtEnds(float half, bool braking) {
  // It may still roll back into the end that it was told to leave. There it is only stopped and
  // clamped; running_ stays set, so the next step drives it forward.
  const bool isBackAtStart = speed_ < 0 && s_ * static_cast<float>(direction_) <= -half;
  const bool hasArrived = HasArrived(RemainingToEnd(s_, direction_, half), braking);
  if (!isBackAtStart && !hasArrived) return;
  speed_ = 0;
  s_ = Clamp(s_, -half, half);
  if (!hasArrived) return;
  running_ = false;
  // Never 0, since a positive dwell_ is what makes Drive turn the cart round when it runs out.
  if (autoShuttle) dwell_ = std::max(dwellSeconds, 0.01f);
}

void MinecartRail::Place() {
  commanded_ = {Owner().PointToWorld({local_.position.x, local_.position.y, s_}), Owner().Rotation() * local_.rotation};
  cart->MoveTo(commanded_.position, commanded_.rotation);
}

bool MinecartRail::Push(Person& person, Vec3 way, float speed) {
  if (!runOverKills) return TrackMachine::Push(person, way, speed);
  const Vec3 velocity = KnockDown::RunOverVelocity(cart->Position(), GimmickRagdoll::BodyPoint(&person), way,
                                                   runOverLaunchSpeed + speed * runOverSpeedGain, runOverUpSpeed);
  return KnockDown::KnockOutStanding(&person, velocity, runOverSpinRadPerSec, runOverScream, runOverScreamVolume, this,
                                     "minecart");
}

// ---- Elements ----------------------------------------------------------------------------------

bool MinecartRail::Reaches(Kind kind, Vec3 point) const {
  // Ice counts anywhere along the rail, not just near the cart.
  if (kind != Kind::Ice) return TrackMachine::Reaches(kind, point);
  const Vec3 end{0, 0, railLength * 0.5f};
  return GimmickVehicleKit::HorizontalDistanceToSegment(point, Owner().PointToWorld(-end), Owner().PointToWorld(end)) <=
         iceRadius;
}

void MinecartRail::Feel(Kind kind) {
  if (kind == Kind::Ice) return FreezeRail();
  TrackMachine::Feel(kind);
}

void MinecartRail::Boost() {
  if (loose_ || !cart) return;
  // A shuttling cart that dwells isn't running either, so a boost cuts its wait short.
  if (!Running()) Toggle();
  StartBoost(cart->Position());
}

void MinecartRail::FreezeRail() {
  if (loose_ || std::exchange(frozen_, true)) return;
  for (const Ref<Renderer>& rail : railRenderers) {
    if (!rail) continue;
    PropertyBlock block = rail->Block();
    block.SetColor("_BaseColor", frostColor);
    rail->SetBlock(std::move(block));
  }
  for (const float share : {-0.3f, 0.0f, 0.3f})
    LevelFx::Spawn(iceFx.get(), Owner().PointToWorld({0, 0.05f, railLength * share}), iceFxScale, 2.5f);
  if (autoShuttle && dwell_ > 0) Toggle();
}

}  // namespace Doduva
