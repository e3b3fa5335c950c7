/*
 * Runs a flock of pigeons through one attack on the person who feeds them. OnStart sets the birds
 * round him, OnFrame polls for a flying bola near a resting bird, and Attack then picks diving or
 * circling for the whole flock. From there phase_ decides which step runs each frame, and it never
 * goes back to Resting. Both ways of losing him meet in outAt_, which stays negative until he has
 * fallen or left the picture. A rope on him makes the birds break off, and the phase ends once
 * every bird is gone.
 */
#include "game/animals/hunters/PigeonFeederAttack.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/BirdFlockCarryAway.h"
#include "game/animals/hunters/BirdFlockScatter.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/held/HeldItem.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(PigeonFeederAttack);

using ActiveRagdoll::RagdollPartId;
using ActiveRagdoll::RagdollWalker;
using Bird = FeederPigeon::Phase;
using Variant = ExclusiveKeys<LevelFeatureKeys::PigeonAttackA, LevelFeatureKeys::PigeonAttackB>;

// Angles are even, while the radius jumps by the golden ratio's fraction so that neighbours don't
// stand on one circle. With 0.5 to 0.95 m the first three stand at 0.5, 0.78 and 0.61 m. An n of 0
// counts as 1, which avoids dividing by zero.
Vec3 PigeonFeederAttack::RingSlot(int i, int n, float radiusMin, float radiusMax) {
  const float order = static_cast<float>(i), angle = 2 * Pi * order / static_cast<float>(std::max(n, 1)) + 0.3f;
  const float radius = LerpUnclamped(radiusMin, radiusMax, std::fmod(order * 0.618034f, 1.0f));
  return {radius * std::cos(angle), 0, radius * std::sin(angle)};
}

void PigeonFeederAttack::OnCreate() {
  // Pairs the two lists by index and stops at the shorter one; empty references are skipped but
  // keep their place.
  for (std::size_t i = 0; i < std::min(relocate.size(), relocateTo.size()); ++i)
    if (relocate[i]) relocate[i]->SetLocalPosition(relocateTo[i]);
  if (!relocate.empty()) Physics::SyncTransforms();
}

void PigeonFeederAttack::OnStart() {
  if (!feeder || !birdPrefab) return;
  feeder->BindStartedEvent.Add(this, &PigeonFeederAttack::OnRopeHit);
  for (int i = 0; i < count; ++i) {
    const Vec3 slot = RingSlot(i, count, ringRadiusMin, ringRadiusMax);
    // Spreads the birds' looks without chance, from −35 to 34: the first four get −35, 2, −31 and
    // 6.
    const float aside = static_cast<float>(37 * i % 70 - 35);  // degrees past him
    SceneObject& bird = Instantiate(*birdPrefab, feeder->Owner().Position() + slot,
                                    AngleAxis(aside, Up) * LookRotation(-slot), &Owner());
    bird.SetLocalScale(bird.LocalScale() * birdScale);
    bird.SetName(fmt::format("FeederPigeon{}", i));
    KeepLooksOnly(bird);
    flock_.emplace_back(*this, bird);
  }
}

void PigeonFeederAttack::OnDestroy() { Destroy(fleeGoal_.get()); }

void PigeonFeederAttack::Tell(const std::string& what) const {
  Log::Info(fmt::format("[PigeonFeederAttack] {}: {}", Owner().Name(), what), this);
}

void PigeonFeederAttack::OnFrame() {
  // Stands before the return for Done, since the birds may all be gone before carryDelay has run
  // out.
  CallCarriers();
  if (phase_ == Phase::Resting)
    for (FeederPigeon& bird : flock_) bird.StepPeck();
  if (phase_ == Phase::Resting && Time::Now() >= nextPoll_) {
    nextPoll_ = Time::Now() + pollSeconds;
    if (IsBolaNear()) Attack();
  }
  // Attack may have changed the phase just above, so the first step of the dive or circle falls in
  // the same frame.
  if (phase_ == Phase::Diving) StepDives();
  if (phase_ == Phase::Circling) StepCircles();
  if (phase_ == Phase::Resting || phase_ == Phase::Done) return;
  for (FeederPigeon& bird : flock_) bird.StepLeave();
  if (std::ranges::all_of(flock_, [](const FeederPigeon& bird) { return bird.CurrentPhase() == Bird::Gone; }))
    phase_ = Phase::Done;
}

bool PigeonFeederAttack::IsBolaNear() const {
  return std::ranges::any_of(flock_, [this](const FeederPigeon& bird) {
    // Birds that have left their place no longer set anything off. The search ends at the first
    // bird with a bola near it, so one line is logged for each alarm.
    if (bird.CurrentPhase() != Bird::Resting) return false;
    const Bola::BolaView* bola = BolaNear(bird.Position() + Up * bodyHeight, triggerRadius);
    if (bola)
      Tell(fmt::format("飛行中のボーラが {} から {}m 以内（飛行 {:.1f}m）", bird.Name(), triggerRadius,
                       bola->Sim()->TraveledDistance()));
    return bola != nullptr;
  });
}

void PigeonFeederAttack::Attack() {
  if (phase_ != Phase::Resting) return;
  const bool isBound = !feeder || feeder->IsCaught();
  // Returns before phase_ changes, so the flock stays Resting and a later poll can still start the
  // attack.
  if (!isBound && feeder->StandingSupportSuppressed()) return;  // she may have slipped, and stands up again
  // If he is bound already, or there is no feeder, the attack is used up without a bird taking
  // off.
  phase_ = Phase::Done;
  if (isBound) return;
  const bool circle = Variant::ResolveArm(this) == FeatureArm::B;
  phase_ = circle ? Phase::Circling : Phase::Diving;
  attackedAt_ = Time::Now();
  float at = attackedAt_;
  for (FeederPigeon& bird : flock_) {
    // The random delay is at most 0.3 of the interval between two divers, so they still start in
    // the order of the flock. Circling birds start at exact intervals.
    bird.TakeOff(circle ? Bird::Circling : Bird::Rising, circle ? at : at + Random::Range(0.0f, 0.3f * launchInterval));
    at += circle ? orbitLaunchInterval : launchInterval;
  }
  BeHeard();
  if (circle) Cower();
}

// Whom it finds cowering goes on cowering, as everywhere; whom it finds running stops there.
void PigeonFeederAttack::OnRopeHit() {
  // Once he is out, a rope changes nothing: his fall or flight has already been counted.
  if (phase_ == Phase::Done || IsOut()) return;
  Tell(fmt::format("餌やりに縄が掛かった＝攻撃をやめる（当たり {} 発）", hits_));
  // Keeps StepCircles from letting him run, or from counting him out, after the rope has caught
  // him.
  ropeHit_ = true;
  // Only a flock that hasn't started is done at once. In the other phases OnFrame has to go on
  // stepping the birds until they are gone.
  if (phase_ == Phase::Resting) phase_ = Phase::Done;
  for (FeederPigeon& bird : flock_) bird.BreakOff();
  auto* walker = feeder->Owner().Get<RagdollWalker>();
  if (walker && fleeGoal_) walker->StopAdvancing();
}

// ---- They dive at him ------------------------------------------------------------------------------------

void PigeonFeederAttack::StepDives() {
  for (std::size_t i = 0; i < flock_.size(); ++i) {
    if (flock_[i].CurrentPhase() == Bird::Gone) continue;
    // Birds with an even index go for the head, those with an odd one for the torso.
    auto* target = KnockDown::PartBodyOf(feeder.get(), i % 2 ? RagdollPartId::Torso : RagdollPartId::Head);
    // Taken before StepDive, so the push follows the way from where the bird was at the start of
    // this step.
    const Vec3 from = flock_[i].Position();
    if (flock_[i].StepDive(target)) Hit(*target, DirectionOr(target->WorldCenterOfMass() - from, Forward));
  }
}

void PigeonFeederAttack::Hit(Rigidbody& body, Vec3 direction) {
  // A bound feeder who is still in play takes no more hits. One who is out does, so late divers
  // still push him about.
  if (feeder->IsCaught() && !IsOut()) return;
  // The first hit has to make him dynamic and stop his walking before the impulse below is
  // applied.
  if (hits_ == 0) {
    feeder->controller->EnsureDynamicMode();
    if (auto* walker = feeder->Owner().Get<RagdollWalker>()) walker->Stop();
  }
  // Normalizing after the upward part is added keeps the impulse at hitImpulse; a level hit with a
  // ratio of 0.25 goes up by about 14°. It acts hitRadius short of the centre of mass, on the side
  // the bird came from.
  body.AddForceAt(Normalize(direction + Up * hitUpRatio) * hitImpulse, body.WorldCenterOfMass() - direction * hitRadius,
                  Push::Impulse);
  ++hits_;
  // Summed over all hits, so that KnockOver can throw him along their common direction instead of
  // the last one.
  hitDirections_ += direction;
  if (IsOut()) return;
  const float tilt = Angle(HeadCenter() - KnockDown::HipsOf(feeder.get())->WorldCenterOfMass(), Up);
  Tell(fmt::format("当たり {} 発目（{}・傾き {:.0f}°）", hits_, body.Owner().Name(), tilt));
  // With the defaults he falls at the fourth hit, or at an earlier one that finds him leaning 35°
  // or more.
  if (ShouldFall(hits_, hitsToFall, tilt, fallTiltDeg)) KnockOver();
}

void PigeonFeederAttack::KnockOver() {
  const Vec3 velocity = Normalize(Flat(hitDirections_)) * fallSpeed + Up * fallUpSpeed;
  // When this is refused, outAt_ stays negative and he stays in play; the next hit that passes
  // ShouldFall tries again.
  if (!KnockDown::KnockOutStanding(feeder.get(), velocity, fallSpinRadPerSec, scream, screamVolume, this,
                                   Bola::ForfeitReasons::Pigeon))
    return;
  if (heldItem) heldItem->ReleaseNow();
  outAt_ = Time::Now();
  Tell(fmt::format("餌やりが倒れて脱落（当たり {} 発・引き金から {:.2f} 秒）", hits_, outAt_ - attackedAt_));
}

void PigeonFeederAttack::CallCarriers() {
  // The exchange comes last so that the flag is set only when everything before it has let the
  // call through. The flock is therefore asked once, even if it doesn't come. Someone who ran away
  // has a fleeGoal_ and isn't fetched.
  if (!IsOut() || fleeGoal_ || Time::Now() - outAt_ < carryDelay || std::exchange(carriersCalled_, true)) return;
  const bool come = carryAway && carryAway->CarryOff(feeder.get());
  Tell(fmt::format("倒れた餌やりの連れ去りを群れに頼んだ（{}）", come ? "出た" : "出ない＝群れが無いか運び済み"));
}

// ---- They circle his head --------------------------------------------------------------------------------

Vec3 PigeonFeederAttack::HeadCenter() const {
  constexpr float usual = 1.6f;  // m
  const Rigidbody* head = KnockDown::HeadOf(feeder.get());
  // Without a head body it takes a point 1.6 m above the feeder, or above this object when there
  // is no feeder.
  return head ? head->WorldCenterOfMass() : (feeder ? feeder->Owner() : Owner()).Position() + Up * usual;
}

void PigeonFeederAttack::Cower() {
  constexpr float jitter = 0.008f;  // m
  if (auto* feelings = feeder->Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
  // A pose index beyond the walker's poses is handed over as −1.
  if (auto* walker = feeder->Owner().Get<RagdollWalker>())
    walker->Hold(*this, {.alert = true, .pose = cowerPoseIndex < walker->PoseCount() ? int{cowerPoseIndex} : -1});
  feeder->Owner().GetOrAdd<Bola::RagdollZapVibration>().Play(cowerSeconds, trembleHz, trembleAmpDeg, 0, jitter);
  KnockDown::Terrify(feeder.get(), scream, screamVolume);
  Tell(fmt::format("案B 鳩が頭を囲む（{} 羽）", flock_.size()));
}

void PigeonFeederAttack::StepCircles() {
  const float now = Time::Now();
  // fleeGoal_ also marks that he has started, so he is sent off once.
  if (!ropeHit_ && !fleeGoal_ && now >= attackedAt_ + cowerSeconds) Flee();
  const Vec3 head = HeadCenter();
  // Leaving the picture counts only after he has started to run, so a feeder who stands outside it
  // from the beginning isn't lost at once.
  if (!ropeHit_ && !IsOut() && fleeGoal_ && HasLeftPicture(head)) {
    outAt_ = now;
    GimmickVehicleKit::NotifyForfeitIn(feeder.get(), this, Bola::ForfeitReasons::Pigeon);
    Tell(fmt::format("案B 餌やりが画面外へ逃げて脱落（引き金から {:.2f} 秒）", now - attackedAt_));
  }
  // Birds go on round him for orbitLingerSeconds after he is out, then break off; OnFrame steps
  // their leaving.
  const bool isOver = IsOut() && now - outAt_ >= orbitLingerSeconds;
  for (int i = 0; i < static_cast<int>(flock_.size()); ++i) {
    FeederPigeon& bird = flock_[static_cast<std::size_t>(i)];
    if (bird.CurrentPhase() != Bird::Circling) continue;
    if (isOver)
      bird.BreakOff();
    else
      bird.StepCircle(head, FeederPigeon::OrbitOffset(*this, i, count, now - attackedAt_));
  }
}

void PigeonFeederAttack::Flee() {
  auto* walker = feeder ? feeder->Owner().Get<RagdollWalker>() : nullptr;
  if (!walker) return;
  const Camera* camera = Camera::Main();
  // The camera's right is laid flat on the ground, so a tilted camera doesn't lift or sink the
  // goal. The world's right stands in when there is no camera or nothing is left of the direction.
  const Vec3 right = camera ? DirectionOr(Flat(camera->Owner().Right()), Right) : Right;
  fleeGoal_ = new SceneObject("FleeGoal_" + feeder->Owner().Name(), &Owner());
  // Only the sign of fleeSide matters: 0.2 sends him as far as 1.
  fleeGoal_->SetPosition(feeder->Owner().Position() + right * (Sign(fleeSide) * fleeDistance));
  if (fleeRunSet) walker->SetLocomotion(fleeRunSet, ActiveRagdoll::Gait::Run);
  walker->Hold(*this, {.lock = false, .speed = fleeSpeedMultiplier, .toward = fleeGoal_, .turnSpeed = fleeTurnDeg});
  Tell(fmt::format("案B 餌やりが逃げ出す（引き金から {:.2f} 秒）", Time::Now() - attackedAt_));
}

bool PigeonFeederAttack::HasLeftPicture(Vec3 head) const {
  const Camera* camera = Camera::Main();
  // Without a main camera he can't leave the picture, and so isn't counted out by running.
  return camera && BirdFlockScatter::OutsideView(camera->WorldToViewport(head), forfeitMargin);
}

}  // namespace Doduva
