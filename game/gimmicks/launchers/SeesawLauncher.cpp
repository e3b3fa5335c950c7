/*
 * Tips a board from one tilt to the other and throws up whoever is on the end that rises. A
 * physics step either carries on a running flip or weighs the raised end; loads, gusts and magnets
 * all have to pass TryFlip, which refuses during a flip and its cooldown. TryFlip changes downSide
 * at once, so while the board turns, and when LaunchRisen runs at the end of it, the rising end is
 * already −DownSide(). Passengers are set onto the board again in the late frame, and those thrown
 * may then be followed until they land.
 */
#include "game/gimmicks/launchers/SeesawLauncher.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/shape/PersonShape.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(SeesawLauncher);

void SeesawLauncher::OnEnable() { Bola::ElementFieldHub::Register(this); }
void SeesawLauncher::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void SeesawLauncher::OnStart() {
  // This and the riders' places must be taken before the board is tilted below. BoardAt turns from
  // level_, so a tilt caught in it would be added to every later angle.
  level_ = Owner().LocalRotation();
  for (const auto& rider : riders)
    if (rider) passengers_.emplace_back(rider.get(), Board());
  Owner().SetRotation(BoardAt(AngleFor(downSide, tiltDegrees)));
}

// Angles count from level_, not from the present rotation, so repeated turns don't pile up. With
// 14 degrees, downSide 1 means −14 and downSide −1 means 14.
Quat SeesawLauncher::BoardAt(float degrees) const {
  const Quat parent = Owner().Parent() ? Owner().Parent()->Rotation() : Quat();
  return parent * level_ * AngleAxis(degrees, Forward);
}

void SeesawLauncher::OnLateFrame() {
  for (Passenger& passenger : passengers_)
    if (passenger.Rides()) passenger.StandOn(Board());
}

void SeesawLauncher::OnPhysicsStep() {
  if (IsFlipping())
    Flip();
  else
    Weigh();
  // TryFlip ends a wobble, and a gust starts one only while nothing flips, so Flip and Wobble
  // don't both turn the body in one step.
  if (wobbled_ >= 0) Wobble();
  WatchFlights();
}

// ---- The board -----------------------------------------------------------------------------------

bool SeesawLauncher::TryFlip(float gain) {
  if (IsFlipping() || Time::Now() < nextFlipTime_) return false;
  downSide = -DownSide();
  gain_ = gain;
  flipped_ = 0;
  wobbled_ = -1;
  ++flipCount_;
  for (Person* person : BoundOnBoard()) GimmickRagdoll::Drop(person);  // crystals, too, would stay where they are
  SeManager::Instance().PlayVaried(flipSe, 1, 0.94f, 1.06f);
  return true;
}

// Ever faster, until its end strikes the ground.
void SeesawLauncher::Flip() {
  flipped_ += Time::Delta();
  const float share = Clamp01(flipped_ / std::max(flipSeconds, 0.01f));
  // Squaring the share gives the growing speed. Turning from 14 to −14 degrees, the board is only
  // at 7 after half the time.
  const Quat board = BoardAt(Lerp(AngleFor(-DownSide(), tiltDegrees), AngleFor(downSide, tiltDegrees), share * share));
  Owner().Get<Rigidbody>()->TurnTo(board);
  if (share < 1) return;
  flipped_ = -1;
  // The cooldown counts from the end of the turn, not from its start.
  nextFlipTime_ = Time::Now() + cooldownSeconds;
  LaunchRisen();
}

// The lowered end lifts three times, less and less.
void SeesawLauncher::Wobble() {
  constexpr float seconds = 0.9f;
  wobbled_ += Time::Delta();
  const float share = std::min(wobbled_ / seconds, 1.0f);
  // The sine's absolute value makes three humps, and the factor before it shrinks them: with 5
  // degrees the middle one reaches 2.5. It is zero at both ends, so the board leaves its resting
  // angle and returns to it without a jump.
  const float lifted = (1 - share) * windWobbleDegrees * std::abs(std::sin(3 * Pi * share));
  Owner().Get<Rigidbody>()->TurnTo(BoardAt(AngleFor(downSide, tiltDegrees) + lifted * static_cast<float>(DownSide())));
  if (share >= 1) wobbled_ = -1;
}

// ---- What flips it -------------------------------------------------------------------------------

bool SeesawLauncher::IsLoad(const Rigidbody& body) const {
  using Part = KnockDown::PartId;
  if (body.IsKinematic() || &body == Owner().Get<Rigidbody>()) return false;
  const Person* person = GimmickRagdoll::OwnerOf(&body);
  if (!person) return body.Mass() >= heavyMass;
  // A person counts by hips or torso alone, so an arm or a leg hanging over the raised end is no
  // load, nor is somebody who can still stand.
  const bool isTrunk =
      &body == KnockDown::PartBodyOf(person, Part::Hips) || &body == KnockDown::PartBodyOf(person, Part::Torso);
  return isTrunk && (person->IsBound() || person->StandingSupportSuppressed());
}

void SeesawLauncher::Weigh() {
  constexpr float high = 0.5f, wide = 1;  // m: who stands there doesn't lie there
  // With a half length of 1.8 and an end zone of 0.3 the box reaches from 0.54 to 1.8 m, on the
  // raised side only.
  const float inner = halfLength * endZone01, up = static_cast<float>(-DownSide());
  const Vec3 middle = Owner().PointToWorld({up * (inner + halfLength) * 0.5f, high * 0.5f, 0});
  std::array<Collider*, 256> room;
  bool isLoaded = false;
  for (const Collider* other :
       Physics::OverlapBox(room, middle, Vec3(halfLength - inner, high, wide) * 0.5f, Owner().Rotation())) {
    const Rigidbody* body = other->Body();
    const bool isIce = other->Owner().InParents<Bola::IceCrystalKnockback>() != nullptr;
    if (!body || !(isIce || IsLoad(*body))) continue;
    // If the flip is refused, the slamming body still counts as an ordinary load below.
    if (-body->Velocity().y >= slamSpeed && TryFlip(1)) return;
    isLoaded = true;
  }
  loadedFor_ = isLoaded ? loadedFor_ + Time::Delta() : 0;
  // The time is kept when TryFlip refuses, so a load that lies there through the cooldown flips
  // the board as soon as that is over.
  if (loadedFor_ >= loadSeconds && TryFlip(1)) loadedFor_ = 0;
}

void SeesawLauncher::React(Vec3 point, const Element& element) {
  if (FlatDistance(point, Owner().Position()) > elementRadius) return;
  if (element->kind == Bola::BolaElementKind::Wind) Gust(point);
  if (element->kind == Bola::BolaElementKind::Magnet && NormalizeSide(metalSide) != DownSide())
    After(magnetDelay, [this] { TryFlip(1); });
}

int SeesawLauncher::LightSide(int onNegative, int onPositive, int downSide) {
  if (onNegative == onPositive) return NormalizeSide(downSide);
  return onNegative < onPositive ? -1 : 1;
}

void SeesawLauncher::Gust(Vec3 point) {
  constexpr float delay = 0.1f;  // s
  LevelFx::SpawnOnGround(gustFx.get(), point);
  int onNegative = 0, onPositive = 0;
  for (Passenger& passenger : passengers_)
    if (passenger.Rides()) ++(passenger.Spot().x < 0 ? onNegative : onPositive);
  // Wind can lift the lowered end only if no more riders are on it than on the other. With
  // downSide 1, two riders at negative x and one at positive x give 1, and it flips; with the
  // numbers swapped it wobbles.
  if (LightSide(onNegative, onPositive, downSide) == DownSide())
    After(delay, [this] { TryFlip(windGain); });
  else if (!IsFlipping())
    wobbled_ = 0;
}

// ---- Whom it throws ------------------------------------------------------------------------------

float SeesawLauncher::FlipLaunchSpeed(float radians, float flipSeconds, float halfLength, float gain, Vec2 range) {
  // The 2 is there because a turn that speeds up evenly ends at twice its mean speed. For 28
  // degrees in 0.2 s, 1.8 m and a gain of 1.1 that makes about 9.7 m/s, cut to 9.5; with the
  // wind's 0.8 on top it is about 7.7.
  return Clamp(gain * halfLength * 2 * std::abs(radians) / std::max(flipSeconds, 0.01f), range.x, range.y);
}

// Or frozen, or whoever else doesn't ride.
std::vector<SeesawLauncher::Person*> SeesawLauncher::BoundOnBoard() {
  constexpr float high = 0.6f, wide = 1;  // m
  auto people = GimmickRagdoll::WithinBox(Owner().PointToWorld({0, high * 0.5f, 0}),
                                          Vec3(2 * halfLength, high, wide) * 0.5f, Owner().Rotation());
  // Passengers still riding are taken out, since LaunchRisen throws them in a loop of its own,
  // with the push inward and the count.
  std::erase_if(people, [this](const Person* person) {
    return std::ranges::any_of(passengers_,
                               [&](Passenger& passenger) { return passenger.Who() == person && passenger.Rides(); });
  });
  return people;
}

void SeesawLauncher::LaunchRisen() {
  const float speed =
      FlipLaunchSpeed(2 * tiltDegrees * DegToRad, flipSeconds, halfLength, launchGain * gain_, launchSpeedRange);
  // Worked out from the final angle, so it doesn't matter whether the body has already taken up
  // the last turn.
  const Pose board{Owner().Position(), BoardAt(AngleFor(downSide, tiltDegrees))};
  const auto hasRisen = [this](Vec3 onBoard) { return onBoard.x * static_cast<float>(DownSide()) < 0; };
  for (Person* person : BoundOnBoard())
    if (hasRisen(board.ToLocal(GimmickRagdoll::BodyPoint(person))))
      GimmickRagdoll::Launch(person, Up * speed, tumbleDegPerSecond, {.bound = false});
  for (Passenger& passenger : passengers_) {
    if (!hasRisen(passenger.Spot()) || !passenger.Rides()) continue;
    Person* person = passenger.Who();
    passenger.StandOn(board);
    // He has to leave before he is launched, or OnLateFrame would set him back onto the board.
    passenger.Leave();
    const Vec3 inward = DirectionOr(Flat(Owner().Position() - person->Owner().Position()), Zero) * inwardSpeed;
    if (!GimmickRagdoll::Launch(person, Up * speed + inward, tumbleDegPerSecond)) continue;
    ++launchCount_;
    if (forfeitOnLand) flights_.push_back({person, Time::Now() + landForfeitFallbackSeconds});
  }
}

// He has landed once something slows down his fall.
void SeesawLauncher::WatchFlights() {
  constexpr float slowed = 1;  // m/s within a step
  std::erase_if(flights_, [this](Flight& flight) {
    if (!flight.person || flight.person->IsCaught()) return true;
    const float fallSpeed = -flight.person->shape.AverageVelocity().y;
    // A fall of 6 m/s that is 4.5 one step later has been stopped by something; 6 to 5.5 has not.
    // On the way up the fall speed is negative, so the throw itself doesn't count as landing.
    const bool hasLanded = flight.fallSpeed > slowed && fallSpeed < flight.fallSpeed - slowed;
    flight.fallSpeed = fallSpeed;
    if (!hasLanded && Time::Now() < flight.latest) return false;
    SeManager::Instance().PlayVaried(landScream, landScreamVolume, 0.92f, 1.12f);
    KnockDown::Terrify(flight.person.get(), nullptr, 0);
    GimmickVehicleKit::NotifyForfeitIn(flight.person.get(), this, "seesaw");
    return true;
  });
}

}  // namespace Doduva
