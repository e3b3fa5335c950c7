/*
 * Lets a bola kick a ball that was somebody's head. MakeKickable adds the receiver and configures
 * it, and each strike then becomes a change of velocity: arm A works it out as a collision, arm B
 * uses fixed speeds and may aim at a standing keeper. For a while after a kick the ball has its
 * own flight damping, then the rolling values noted in Configure come back.
 */
#include "game/people/kinds/SoccerHeadKickReceiver.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "game/levels/InLevel.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/KeeperKo.h"

namespace Doduva::Bola {

ASSET(SoccerHeadKickTuning);
COMPONENT(SoccerHeadKickReceiver);

SoccerHeadKickReceiver* SoccerHeadKickReceiver::MakeKickable(SceneObject* ball, FeatureArm arm) {
  if (arm == FeatureArm::None || !ball) return nullptr;
  auto tuning = Assets::Load<SoccerHeadKickTuning>("SoccerHeadKickTuning");
  if (!tuning) {
    Log::Warning("[SoccerHeadFeature] Resources/SoccerHeadKickTuning が無い。頭は弾けない", ball);
    return nullptr;
  }
  auto& receiver = ball->GetOrAdd<SoccerHeadKickReceiver>();
  receiver.Configure(arm, std::move(tuning));
  return &receiver;
}

void SoccerHeadKickReceiver::Configure(FeatureArm arm, std::shared_ptr<const SoccerHeadKickTuning> tuning) {
  arm_ = arm;
  tuning_ = std::move(tuning);
  auto& body = *Owner().Get<Rigidbody>();
  // To be read while the ball still rolls: during a kick these would be the flight values, and the
  // ball would keep them.
  rollDamping_ = body.Damping();
  rollAngularDamping_ = body.AngularDamping();
  body.SetDetection(CollisionDetection::ContinuousDynamic);
  body.SetMaxAngularSpeed(tuning_->maxAngularVelocity);
  auto* shape = Owner().Get<SphereCollider>();
  if (arm != FeatureArm::A || tuning_->headBounciness <= 0 || !shape) return;
  // A copy, so that other colliders with the same material keep their bounce. Maximum lets the
  // ball's bounce win over a duller floor.
  auto bouncy = std::make_shared<PhysicsMaterial>(shape->Material() ? *shape->Material() : PhysicsMaterial());
  bouncy->bounce = tuning_->headBounciness;
  bouncy->bounceCombine = Combine::Maximum;
  shape->SetMaterial(std::move(bouncy));
}

void SoccerHeadKickReceiver::OnBolaObstacleHit(const Strike& strike) {
  // Further contacts of the same throw would otherwise kick again.
  if (!tuning_ || Time::Now() - lastKickAt_ < tuning_->hitCooldown) return;
  auto& body = *Owner().Get<Rigidbody>();
  const float speed = strike.speed > 0 ? strike.speed : tuning_->fallbackBolaSpeed;
  const bool isB = arm_ == FeatureArm::B;
  const Vec3 way = isB ? AimAtKeeper(strike.direction) : strike.direction;
  const Vec3 kick = isB ? ComputeKickB(way, tuning_->kickHorizSpeed, tuning_->kickUpSpeed)
                        : ComputeKickA(body.WorldCenterOfMass(), body.Velocity(), strike.point, Normalize(way) * speed,
                                       tuning_->bolaEffectiveMass, body.Mass(), tuning_->restitution);
  // Below 1 mm/s it is no kick, and the cooldown doesn't start. Arm A gets here when the bola
  // isn't closing in on the ball.
  if (LengthSquared(kick) < 1e-6f) return;
  lastKickAt_ = Time::Now();
  ++kickCount_;
  body.AddForce(kick, Push::VelocityChange);
  if (isB) body.AddTorque(ComputeForwardSpin(way, tuning_->kickSpinDeg), Push::VelocityChange);

  body.SetDamping(tuning_->kickLinearDamping);
  body.SetAngularDamping(tuning_->kickAngularDamping);
  After(tuning_->kickDampingSeconds, [this, kicks = kickCount_] {
    // If kick 2 comes before the timer of kick 1 ends, that timer finds 2 instead of 1 and leaves
    // the damping alone; the timer of kick 2 restores it.
    if (kicks != kickCount_) return;  // it flies again
    Owner().Get<Rigidbody>()->SetDamping(rollDamping_);
    Owner().Get<Rigidbody>()->SetAngularDamping(rollAngularDamping_);
  });
}

Vec3 SoccerHeadKickReceiver::AimAtKeeper(Vec3 direction) const {
  for (const auto& keeper : InLevel::All<KeeperKoTarget>(*this, Search::Active)) {
    const Vec3 toKeeper = Flat(GimmickRagdoll::BodyPoint(keeper->Owner().Get<RagdollBindable>()) - Owner().Position());
    // The first standing keeper within the angle is taken, not the nearest. The result keeps its
    // length in metres, which is no matter, as arm B uses only its direction.
    if (keeper->IsStanding() && Angle(toKeeper, Flat(direction)) <= tuning_->keeperAimDeg) return toKeeper;
  }
  return direction;
}

Vec3 SoccerHeadKickReceiver::ComputeKickA(Vec3 headCenter, Vec3 headVelocity, Vec3 contactPoint, Vec3 bolaVelocity,
                                          float bolaMass, float headMass, float restitution) {
  // The push goes from the contact through the centre, and only the closing speed along that line
  // counts, so a glancing hit kicks less. With 1 kg each, restitution 0.5 and 10 m/s head on, the
  // ball gains 1.5 * 0.5 * 10 = 7.5 m/s. The floors on the masses prevent a division by zero.
  const Vec3 line = DirectionOr(headCenter - contactPoint, Normalize(bolaVelocity));
  const float closing = std::max(Dot(bolaVelocity - headVelocity, line), 0.0f);
  bolaMass = std::max(bolaMass, 1e-4f);
  return line * ((1 + Clamp01(restitution)) * bolaMass / (bolaMass + std::max(headMass, 1e-4f)) * closing);
}

Vec3 SoccerHeadKickReceiver::ComputeKickB(Vec3 direction, float horizSpeed, float upSpeed) {
  return Up * upSpeed + DirectionOr(Flat(direction), Forward) * horizSpeed;
}

Vec3 SoccerHeadKickReceiver::ComputeForwardSpin(Vec3 direction, float spinDeg) {
  // About this axis the top of the ball moves the way it flies, as when rolling.
  return Cross(Up, DirectionOr(Flat(direction), Forward)) * (spinDeg * DegToRad);
}

}  // namespace Doduva::Bola
