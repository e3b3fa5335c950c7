// The explosion: the bundle flies, what stands round it is thrown, and nothing is left of the thing itself.
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/things/explosive/BindExplosive.h"
#include "game/things/explosive/Blast.h"
#include "game/things/explosive/ConsumedPropUntargetFeature.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

// Keep the order: the bundle is looked up, told and thrown while it still holds together, since
// ReactBundle() may release its members and Vanish() takes the prop out of its bundles.
void BindExplosive::Explode() {
  // The flag is set before anything else happens, so a call that leads back here through an event
  // or the blast returns at once.
  if (std::exchange(hasExploded_, true)) return;
  armed_ = false;
  const Vec3 center = IgnitePoint();
  LevelFx::Spawn(explosionEffectPrefab.get(), center, explosionEffectScale, explosionEffectLifetime);
  if (explosionSe) SeManager::Instance().Play(explosionSe, explosionSeVolume, 1);
  if (fuseEffect_) LevelFx::LetDieDown(fuseEffect_.get(), fuseEffectLingerSeconds);
  fuseEffect_ = nullptr;
  blink_.End();

  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(prop_.get());
  if (bundle)
    for (const Ref<IClusterBindMember>& member : BindCluster::MemberList(bundle->Members()))
      if (member) member->OnClusterExploded();
  ReactBundle(bundle, center);
  BlastAt(center).GoOff();
  if (hidesModel) BindExplosionUtil::Vanish(Owner());
  ConsumedPropUntargetFeature::ExcludeIfOn(*this, prop_.get());
}

// ---- Those bound with it ---------------------------------------------------------------------------

void BindExplosive::ReactBundle(BindCluster* bundle, Vec3 center) const {
  if (bundleReaction == BundleReaction::None) return;
  // Without a bundle LaunchTogether becomes a scatter too, which then does no more than destroy
  // the coils on the prop.
  const bool launches = bundleReaction == BundleReaction::LaunchTogether && bundle;
  // A pillar's joint is fixed to the world, so that bundle can't fly as one; its members are
  // released and scattered instead.
  if (launches && !bundle->HasPillar()) {
    LaunchBundle(*bundle, center);
  } else {
    if (launches)
      Log::Info(fmt::format("[BindExplosive] {}: 柱に縛り付けられているため束ごと打ち上げできません（Joint "
                            "がワールド固定）。拘束を解いて散らします",
                            Owner().Name()),
                this);
    BindExplosionUtil::ReleaseAndScatter(prop_.get(), bundle, center, scatterSpeed, scatterUpSpeed);
  }
}

// Gives the bundle its motion while it is still tied, then unties it at once, so that its members
// share one flight and drift apart by launchReleaseSpread.
void BindExplosive::LaunchBundle(BindCluster& bundle, Vec3 center) const {
  bundle.BeginFreeMotion();
  // If the bundle has no centre of mass, the explosion's centre stands in, and LevelWayFrom() then
  // draws a random direction.
  const Vec3 way = BindExplosionUtil::LevelWayFrom(center, bundle.TryGetBundleCenterOfMass().value_or(center));
  // With the defaults and a way of (1, 0, 0) this is (2, 8, 0).
  const Vec3 flight = way * launchOutwardSpeed + Up * launchUpSpeed;
  bundle.ApplyBundleRigidStep(flight, Random::OnUnitSphere() * (launchSpinDeg * DegToRad));
  // The upward speed is 0 here because flight already contains the rise.
  BindExplosionUtil::ReleaseAndScatter(prop_.get(), &bundle, center, launchReleaseSpread, 0, flight);
}

Blast BindExplosive::BlastAt(Vec3 center) const {
  Blast blast{center, &Owner(), blastRadius, blastSpeed, blastUpSpeed, {}, blastLayers};
  // The bind's blast has radius 0 unless blastRadius is set, and then throws nobody. The layers
  // are the same for both kinds.
  if (!ignitedExternally_) return blast;
  blast.radius = externalBlastRadius;
  blast.speed = externalBlastSpeed;
  blast.upSpeed = externalBlastUpSpeed;
  // Inverted, because the field says whether to throw the bound and spares says whom to leave
  // alone.
  blast.spares.bound = !externalBlastBlowsBound;
  return blast;
}

}  // namespace Doduva::Bola
