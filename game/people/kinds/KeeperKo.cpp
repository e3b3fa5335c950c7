/*
 * Lets a kicked ball knock a goalkeeper down and takes him out of play. ApplyIfOn prepares the
 * keeper and the goal's net; AttachIfOn later makes a loose ball able to hit him, and the ball's
 * contact calls TryKnockout. From then on OnFrame waits until he has lain long enough and makes
 * him faint. In arm A the push follows the ball's momentum and he drops out at the end; in arm B
 * he flies at a fixed speed and the forfeit is reported at the hit.
 */
#include "game/people/kinds/KeeperKo.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/DownedForfeitMath.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/SoccerHeadKickReceiver.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"

namespace Doduva::Bola {

ASSET(KeeperKoTuning);
COMPONENT(KeeperKoTarget);
COMPONENT(KeeperKoBall);

// ---- The keeper --------------------------------------------------------------------------------

void KeeperKoTarget::ApplyIfOn(RagdollBindable& person) {
  const FeatureArm arm = Who.Have(person) ? ResolveArm(&person) : FeatureArm::None;
  if (arm == FeatureArm::None) return;
  auto tuning = Assets::Load<KeeperKoTuning>("KeeperKoTuning");
  if (!tuning) return Log::Warning("[KeeperKoFeature] Resources/KeeperKoTuning が無い。キーパーは倒れない", &person);
  auto& target = person.Owner().GetOrAdd<KeeperKoTarget>();
  target.keeper_ = &person;
  target.arm_ = arm;
  target.tuning_ = std::move(tuning);
  if (SceneObject* goal = InLevel::RootOf(person).Child(GoalName)) EnsureNet(*goal, target.tuning_->netThickness);
}

void KeeperKoTarget::EnsureNet(SceneObject& goal, float thickness) {
  const auto shown = goal.AllInChildren<Renderer>();
  // A net already there is kept, so a second call adds no panels. Without renderers there is no
  // box to build around.
  if (goal.Child(NetName) || shown.empty()) return;
  Bounds box = shown.front()->WorldBounds();
  for (const Renderer* renderer : shown) box.Include(renderer->WorldBounds());

  auto& net = *new SceneObject(std::string(NetName), &goal);
  net.SetLayer(Layers::Named("Debris"));
  // World axes, to match the world bounds from which the panels are measured.
  net.SetPose(Zero, Quat());
  const Vec3 half = box.extents, size = net.Scale();
  const float h = std::max(thickness, 0.01f) / 2;
  // Back, top and both sides; the front at -z and the ground stay open. With half.z 1 and
  // thickness 0.1, the back panel is centred at 1.05 and reaches from 1.0 to 1.1, just outside the
  // visible goal.
  for (const auto& [offset, extents] : {std::pair(Vec3(0, 0, half.z + h), Vec3(half.x, half.y, h)),
                                        std::pair(Vec3(0, half.y + h, 0), Vec3(half.x, h, half.z)),
                                        std::pair(Vec3(-half.x - h, 0, 0), Vec3(h, half.y, half.z)),
                                        std::pair(Vec3(half.x + h, 0, 0), Vec3(h, half.y, half.z))}) {
    auto& panel = net.Add<BoxCollider>();
    panel.SetCenter(net.PointToLocal(box.center + offset));
    // The collider's size is scaled by its object: 4 m in the world at a scale of 2 needs 2 here.
    panel.SetSize(extents * 2.0f / glm::abs(size));
  }
}

bool KeeperKoTarget::TryKnockout(Rigidbody* hitBody, Vec3 ballVelocity, float ballMass, bool ballKicked) {
  if (!IsStanding() || !ballKicked) return false;
  // Measured against the part that was hit, so a keeper moving with the ball takes less of it.
  // Without a body he counts as still.
  const Vec3 relative = ballVelocity - (hitBody ? hitBody->Velocity() : Zero);
  if (Length(relative) < tuning_->knockoutSpeedThreshold) return false;

  const bool isA = arm_ == FeatureArm::A;
  const Vec3 velocity = isA ? ComputeBodyDeltaVA(ballMass, relative, tuning_->momentumMultiplier,
                                                 keeper_->ClusterTotalMass(), tuning_->maxBodySpeed)
                            : ComputeLaunchB(Owner().Forward(), tuning_->launchBackSpeed, tuning_->launchUpSpeed);
  // A launch that fails leaves no trace, and a later contact may try again.
  if (!GimmickRagdoll::Launch(keeper_.get(), velocity, isA ? 0 : tuning_->launchTumbleDeg)) return false;
  knockedOutAt_ = Time::Now();
  SeManager::Instance().PlayVaried(tuning_->screamClips, tuning_->screamVolume, tuning_->screamPitchMin,
                                   tuning_->screamPitchMax);
  if (isA) {
    // The part that was hit gets an extra push on top of the body's, but only if it is the
    // keeper's own.
    if (GimmickRagdoll::OwnerOf(hitBody) == keeper_.get())
      hitBody->AddForce(velocity * tuning_->hitPartBoost, Push::VelocityChange);
    Log::Info(fmt::format("[KeeperKo] A: {} に相対 {:.1f}m/s で当たり、体へ Δv {:.2f}m/s（部位 {}）", Owner().Name(),
                          Length(relative), Length(velocity), hitBody ? hitBody->Owner().Name() : "-"),
              this);
  } else {
    SoccerHeadFeature::HoldShocked(*keeper_);
    GimmickVehicleKit::NotifyForfeitIn(keeper_.get(), this, ForfeitReasons::Keeper);
    Log::Info(fmt::format("[KeeperKo] B: {} に相対 {:.1f}m/s で当たり、{} で吹っ飛ばして脱落", Owner().Name(),
                          Length(relative), ToText(velocity)),
              this);
  }
  return true;
}

Vec3 KeeperKoTarget::ComputeBodyDeltaVA(float ballMass, Vec3 relativeVelocity, float momentumMultiplier, float bodyMass,
                                        float maxSpeed) {
  if (bodyMass <= 1e-4f) return Zero;
  // The ball's momentum spread over the body: 1 kg at 20 m/s, multiplier 7 and 70 kg give 2 m/s,
  // cut to maxSpeed if that is lower.
  return ClampLength(relativeVelocity * (ballMass * std::max(momentumMultiplier, 0.0f) / bodyMass),
                     std::max(maxSpeed, 0.0f));
}

Vec3 KeeperKoTarget::ComputeLaunchB(Vec3 keeperForward, float backSpeed, float upSpeed) {
  // Backwards from where he faces, along the ground. If he faces straight up or down, the world's
  // forward is taken.
  return Up * upSpeed + DirectionOr(Flat(-keeperForward), Forward) * backSpeed;
}

// He faints where he comes to lie. Whoever is bound before counts by that.
void KeeperKoTarget::OnFrame() {
  if (!KnockedOut() || settled_ || !keeper_) return;
  // Bound before he faints, he is settled without the forfeit's look.
  settled_ = keeper_->IsBound();
  if (settled_) return;
  const bool isDown = DownedForfeitMath::IsDown(keeper_->GetHitLine().axis, tuning_->downTiltDeg);
  // Back to zero as soon as he is up: 0.6 s down, a rise and another 0.6 s count as 0.6 s.
  downSeconds_ = isDown ? downSeconds_ + Time::Delta() : 0;
  const float sinceHit = Time::Now() - knockedOutAt_;
  // The second limit ends the wait for a keeper who never lies still enough.
  if (downSeconds_ < tuning_->downSeconds && sinceHit < tuning_->forceForfeitSeconds) return;
  // Set before the outcome is known, so the end is tried only once, even if DropOut refuses.
  settled_ = true;
  if (arm_ == FeatureArm::A) {
    if (!ForfeitFaint::DropOut(*keeper_, ForfeitReasons::Keeper)) return;
  } else {
    const auto* game = GimmickVehicleKit::GameOf(this);
    // Only the look is left to do here, as the forfeit was reported at the hit.
    ForfeitFaint::Apply(keeper_.get(), game ? game->config.get() : nullptr, InLevel::RootOf(*this));
    SoccerHeadFeature::HoldShocked(*keeper_);
  }
  Log::Info(fmt::format("[KeeperKo] {} を脱落の見た目に（倒れて {:.2f}s・当たりから {:.2f}s）", Owner().Name(),
                        downSeconds_, sinceHit),
            this);
}

// ---- The ball ----------------------------------------------------------------------------------

// It has left a person, and so passes through everybody; from now on the keeper is in its way.
void KeeperKoBall::AttachIfOn(SceneObject& ball, const Component& formerOwner) {
  const SceneObject* keeper = InLevel::RootOf(formerOwner).Descendant(KeeperKoTarget::Who.person);
  auto* shape = ball.Get<SphereCollider>();
  // The keeper must have his component by now; a ball attached earlier would go on passing through
  // him.
  if (!shape || !keeper || !keeper->Get<KeeperKoTarget>()) return;
  ball.GetOrAdd<KeeperKoBall>();
  // Parts whose bounds overlap the ball's stay ignored, because switching on a contact between
  // shapes that already overlap would throw them apart.
  for (Collider* part : keeper->AllInChildren<Collider>(Search::IncludeInactive))
    if (!part->IsTrigger() && part->Body() && !part->WorldBounds().Overlaps(shape->WorldBounds()))
      Physics::IgnorePair(*shape, *part, false);
}

void KeeperKoBall::OnContactBegin(const Contact& contact) {
  const auto* person = GimmickRagdoll::OwnerOf(contact.otherBody);
  auto* keeper = person ? person->Owner().Get<KeeperKoTarget>() : nullptr;
  const auto* kicks = Owner().Get<SoccerHeadKickReceiver>();
  // A ball without a kick receiver, or never kicked, knocks nobody out. The speed comes from
  // velocity_, since the body's own may already be changed by the impact.
  if (keeper)
    keeper->TryKnockout(contact.otherBody, velocity_, Owner().Get<Rigidbody>()->Mass(),
                        kicks && kicks->KickCount() > 0);
}

}  // namespace Doduva::Bola
