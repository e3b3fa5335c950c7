/*
 * A tower goes from standing through toppling to broken, and never back. Topple settles the
 * direction, throws the people off the deck and hangs the parts on a kinematic hinge. Each physics
 * step then adds to the angle of a falling rod, turns the hinge by it and strikes people in the
 * way, until the angle or the ground ends the fall in Break. Riders and bystanders share struck_,
 * so that nobody thrown off the deck is struck again on the way down.
 */
#include "game/gimmicks/towers/ToppleTower.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/towers/CollapseKit.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ToppleTower);

// Works on level directions only. With a blend of 0.3, an aim of (0, 0, 1) and a shot of (1, 0, 0)
// it falls along (0.3, 0, 0.7), some 23 degrees off the aim. Where the two cancel out the aim
// wins, and with neither it falls Forward.
Vec3 ToppleTower::ResolveFallDirection(Vec3 towardTarget, Vec3 shotDirection, float blend) {
  const Vec3 shot = DirectionOr(Flat(shotDirection), Zero), aim = DirectionOr(Flat(towardTarget), Zero);
  if (aim == Zero) return shot == Zero ? Forward : shot;
  return DirectionOr(Lerp(aim, shot, blend), aim);
}

bool ToppleTower::IsOnDeck(Bola::RagdollBindable& person, float margin) const {
  return riderDeck && CollapseKit::IsFootOnDeck(CollapseKit::FootOf(person), riderDeck->WorldBounds(), margin);
}

bool ToppleTower::Topple(Vec3 shotDirection) {
  if (!IsStanding()) return false;
  state_ = State::Toppling;
  const SceneObject& foot = pivot ? *pivot : Owner();
  const Vec3 towardTarget = fallToward ? fallToward->Position() - foot.Position() : Zero;
  fallDirection_ = ResolveFallDirection(towardTarget, shotDirection, shotBlend);
  constexpr float leastKick = 0.1f;  // rad/s; upright it would stand there for ever
  angularSpeed_ = std::max(kickAngularSpeed, leastKick);
  DropRiders();
  for (Collider* betweenPosts : Owner().GetAll<Collider>()) betweenPosts->SetEnabled(false);
  HangOnHinge();
  SeManager::Instance().PlayVaried(toppleSe, seVolume, 0.94f, 1.06f);
  ToppleStarted(*this);
  return true;
}

void ToppleTower::DropRiders() {
  if (!riderDeck) return;
  const Vec3 launch = fallDirection_ * riderLaunch.x + Up * riderLaunch.y;
  for (const auto& rider : CollapseKit::PeopleOn(*this, riderDeck->WorldBounds(), riderMargin)) {
    if (CollapseKit::ThrowOff(*rider, launch, riderTumbleDeg)) ++droppedRiders_;
    // Noted even if ThrowOff fails, or the falling tower would strike its own riders.
    struck_.insert(rider);
  }
}

void ToppleTower::HangOnHinge() {
  auto& hinge = *new SceneObject("Hinge", &Owner());
  // It starts unturned, as OnPhysicsStep gives it the whole angle from upright each time, not the
  // step's share.
  hinge.SetPose((pivot ? *pivot : Owner()).Position(), Quat());
  hinge_ = &hinge.Add<Rigidbody>();
  hinge_->SetKinematic(true);
  for (const auto& part : parts)
    if (part) part->SetParent(&hinge);
}

Vec3 ToppleTower::FallSpin() const { return KnockDown::RunOverSpinAxis(fallDirection_) * angularSpeed_; }

void ToppleTower::OnPhysicsStep() {
  if (!IsToppling() || !hinge_) return;
  constexpr float gravity = 9.81f;
  // A uniform rod turning about its end speeds up by 1.5 g / length * sin(angle): at 2.84 m that
  // is 2.6 rad/s² at 30 degrees and 5.2 when level.
  angularSpeed_ += Time::Delta() * std::sin(angle_) * 1.5f * gravity / std::max(rodLength, 0.1f);
  angle_ += Time::Delta() * angularSpeed_;
  hinge_->TurnTo(AngleAxis(angle_ * RadToDeg, FallSpin()));
  StrikeBystanders();
  if (angle_ * RadToDeg >= maxAngleDeg || TouchesGround()) Break();
}

// Whoever it comes down on goes with it; beside its foot it only brushes past.
void ToppleTower::StrikeBystanders() {
  constexpr float reach = 0.5f, harmless = 0.8f;  // m from its middle line, and from its foot
  const Vec3 foot = hinge_->Position(), along = AngleAxis(angle_ * RadToDeg, FallSpin()) * Up;
  for (auto* person : GimmickRagdoll::WithinCapsule(foot + along * harmless, foot + along * rodLength, reach)) {
    if (struck_.contains(person)) continue;
    const Vec3 velocity = Flat(Cross(FallSpin(), GimmickRagdoll::BodyPoint(person) - foot));
    // Only a hit that took effect is noted, so whoever both calls refuse is tried again in the
    // next step.
    if (KnockDown::KnockOutStanding(person, velocity, 2, nullptr, 0, this, "heavy") ||
        GimmickRagdoll::Launch(person, velocity, 0, {.bound = false}))
      struck_.insert(person);
  }
}

// Without a deck only maxAngleDeg ends the fall.
bool ToppleTower::TouchesGround() const {
  constexpr float touch = 0.02f;  // m
  return riderDeck && riderDeck->WorldBounds().Min().y <= groundY + touch;
}

void ToppleTower::Break() {
  state_ = State::Broken;
  const Vec3 foot = hinge_->Position(), tip = foot + fallDirection_ * rodLength;
  const Vec3 crash = riderDeck ? riderDeck->WorldBounds().center : tip;
  pieces_ = CollapseKit::ComeApart(parts, Owner(), {partMass, partLinearDamping, partAngularDamping, debrisLayerName});
  for (const auto& piece : pieces_) {
    // Each piece goes on as fast as its place on the rod moved: 2 m from the foot at 3 rad/s makes
    // 6 m/s.
    piece->SetVelocity(Cross(FallSpin(), piece->WorldCenterOfMass() - foot));
    piece->SetAngularVelocity(FallSpin() * partSpinKeep);
  }
  Destroy(&hinge_->Owner());
  LevelFx::Spawn(crashFx.get(), {crash.x, groundY, crash.z}, crashFxScale, 3);
  SeManager::Instance().PlayVaried(crashSe, seVolume, 0.94f, 1.06f);
  // Comes last, so that listeners already find the pieces in PartBodies.
  Broken(*this);
}

}  // namespace Doduva
