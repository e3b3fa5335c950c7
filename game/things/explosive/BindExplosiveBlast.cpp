// The explosion: the bundle flies, what stands round it is thrown, and nothing is left of the thing itself.
#include <array>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/RagdollSlipReaction.h"
#include "game/gimmicks/GimmickRagdoll.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/sound/SeManager.h"
#include "game/things/BindBlastMath.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/things/explosive/BindExplosive.h"
#include "game/things/explosive/ConsumedPropUntargetFeature.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

void BindExplosive::Explode() {
  if (std::exchange(hasExploded_, true)) return;
  armed_ = false;
  const Vec3 center = IgnitePoint();
  ShowExplosion(center);
  if (fuseEffect_) LevelFx::LetDieDown(fuseEffect_.get(), fuseEffectLingerSeconds);
  fuseEffect_ = nullptr;
  blink_.End();

  if (cluster_)
    for (const Ref<IClusterBindMember>& member : BindCluster::MemberList(cluster_->Members()))
      if (member) member->OnClusterExploded();
  ReactBundle(center);
  ThrowAround(center);
  if (hidesModel) BindExplosionUtil::Vanish(Owner());
  ConsumedPropUntargetFeature::ExcludeIfOn(*this, prop_.get());
  exploded_(center);
}

void BindExplosive::ShowExplosion(Vec3 center) const {
  if (SceneObject* effect = LevelFx::Spawn(explosionEffectPrefab.get(), center)) {
    LevelFx::Resize(*effect, explosionEffectScale);
    if (explosionEffectLifetime > 0) Destroy(effect, explosionEffectLifetime);
  }
  if (explosionSe) SeManager::Instance().Play(explosionSe, explosionSeVolume, 1);
}

// ---- Those bound with it ---------------------------------------------------------------------------

void BindExplosive::ReactBundle(Vec3 center) {
  if (bundleReaction == BundleReaction::None) return;
  const bool launches = bundleReaction == BundleReaction::LaunchTogether && cluster_;
  if (launches && !cluster_->HasPillar()) {
    LaunchBundle(center);
  } else {
    if (launches)
      Log::Info(fmt::format("[BindExplosive] {}: 柱に縛り付けられているため束ごと打ち上げできません（Joint "
                            "がワールド固定）。拘束を解いて散らします",
                            Owner().Name()),
                this);
    BindExplosionUtil::ReleaseAndScatter(prop_.get(), cluster_.get(), center, scatterSpeed, scatterUpSpeed);
  }
  cluster_ = nullptr;
}

void BindExplosive::LaunchBundle(Vec3 center) {
  cluster_->BeginFreeMotion();
  const Vec3 way = BindExplosionUtil::LevelWayFrom(center, cluster_->TryGetBundleCenterOfMass().value_or(center));
  cluster_->ApplyBundleRigidStep(way * launchOutwardSpeed + Up * launchUpSpeed,
                                 Random::OnUnitSphere() * (launchSpinDeg * DegToRad));
  BindExplosionUtil::ReleaseAndScatter(prop_.get(), cluster_.get(), center, launchReleaseSpread, 0);
}

// ---- What stands round it --------------------------------------------------------------------------

Vec3 BindExplosive::Blast::At(Vec3 center, Vec3 point) const {
  return BindBlastMath::Velocity(center, point, radius, speed, upSpeed, Random::OnUnitSphere());
}

void BindExplosive::ThrowAround(Vec3 center) const {
  const Blast blast = ignitedExternally_ ? Blast{externalBlastRadius, externalBlastSpeed, externalBlastUpSpeed}
                                         : Blast{blastRadius, blastSpeed, blastUpSpeed};
  if (blast.radius <= 0) return;
  std::array<Collider*, 1024> room;  // a person has 13
  std::vector<const Object*> thrown;
  const auto isFirst = [&](const Object* one) {
    if (std::find(thrown.begin(), thrown.end(), one) != thrown.end()) return false;
    thrown.push_back(one);
    return true;
  };
  for (const Collider* collider : Physics::OverlapSphere(room, center, blast.radius, blastLayers)) {
    Rigidbody* body = collider->Body();
    if (!body || &body->Owner() == &Owner() || !isFirst(body)) continue;
    auto* target = body->Owner().InParents<IBindable>();
    auto* person = dynamic_cast<RagdollBindable*>(target);
    if (person && !person->IsBound()) {
      if (isFirst(person)) KnockOver(*person, center, blast);
      continue;
    }
    if (body->IsKinematic()) continue;
    if (target && target->IsBound()) {
      if (person && ignitedExternally_ && externalBlastBlowsBound && isFirst(person)) BlowBound(*person, center, blast);
      continue;
    }
    const Vec3 velocity = blast.At(center, body->WorldCenterOfMass());
    if (velocity == Zero) continue;
    body->Wake();
    body->AddForce(velocity, Push::VelocityChange);
  }
}

void BindExplosive::KnockOver(RagdollBindable& person, Vec3 center, const Blast& blast) const {
  const Vec3 velocity = blast.At(center, GimmickRagdoll::BodyPoint(&person));
  if (velocity == Zero || !person.controller) return;
  if (RagdollSlipReaction::Trip(&person, blastDownSeconds, 0, 0))
    person.controller->LaunchBody(velocity);
  else
    person.controller->Nudge(velocity);  // who can't be tripped swings, unless they stand on their animation
}

void BindExplosive::BlowBound(RagdollBindable& person, Vec3 center, const Blast& blast) {
  const Rigidbody* hips = person.ClusterAnchorBody();
  const Vec3 velocity = hips ? blast.At(center, hips->Position()) : Zero;
  if (velocity == Zero) return;
  person.SuppressStandingSupport();
  person.Owner().GetOrAdd<RollsOver>();
  person.controller->LaunchBody(velocity);
}

}  // namespace Doduva::Bola
