// The explosion: the bundle flies, what stands round it is thrown, and nothing is left of the thing itself.
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/things/explosive/BindExplosive.h"
#include "game/things/explosive/Blast.h"
#include "game/things/explosive/ConsumedPropUntargetFeature.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

void BindExplosive::Explode() {
  if (std::exchange(hasExploded_, true)) return;
  armed_ = false;
  const Vec3 center = IgnitePoint();
  GimmickVehicleKit::SpawnFx(explosionEffectPrefab.get(), center, explosionEffectScale, explosionEffectLifetime);
  if (explosionSe) SeManager::Instance().Play(explosionSe, explosionSeVolume, 1);
  if (fuseEffect_) LevelFx::LetDieDown(fuseEffect_.get(), fuseEffectLingerSeconds);
  fuseEffect_ = nullptr;
  blink_.End();

  if (cluster_)
    for (const Ref<IClusterBindMember>& member : BindCluster::MemberList(cluster_->Members()))
      if (member) member->OnClusterExploded();
  ReactBundle(center);
  BlastAt(center).GoOff();
  if (hidesModel) BindExplosionUtil::Vanish(Owner());
  ConsumedPropUntargetFeature::ExcludeIfOn(*this, prop_.get());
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
  const Vec3 flight = way * launchOutwardSpeed + Up * launchUpSpeed;
  cluster_->ApplyBundleRigidStep(flight, Random::OnUnitSphere() * (launchSpinDeg * DegToRad));
  BindExplosionUtil::ReleaseAndScatter(prop_.get(), cluster_.get(), center, launchReleaseSpread, 0, flight);
}

Blast BindExplosive::BlastAt(Vec3 center) const {
  Blast blast{center, &Owner(), blastRadius, blastSpeed, blastUpSpeed, {}, blastLayers};
  if (!ignitedExternally_) return blast;
  blast.radius = externalBlastRadius;
  blast.speed = externalBlastSpeed;
  blast.upSpeed = externalBlastUpSpeed;
  blast.spares.bound = !externalBlastBlowsBound;
  return blast;
}

}  // namespace Doduva::Bola
