/*
 * Carries a visible projectile along a straight line by setting its position each frame, without
 * physics. Launch sets pose, velocity and time to live and switches the object on; OnFrame moves
 * it until the time is up. Retire only switches it off, so the same object can be launched again.
 */
#include "game/people/kinds/gunner/GunBullet.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/people/kinds/gunner/GunProfile.h"

namespace Doduva::Bola::Guns {

COMPONENT(GunBullet);

void GunBullet::EnsureTrail(const GunProfile& profile) {
  auto& trail = Owner().GetOrAdd<TrailRenderer>();
  trail.seconds = std::max(profile.bulletTrailTime, 0.01f);
  trail.startWidth = std::max(profile.bulletTrailWidth, 0.001f);
  trail.leastDistance = 0.02f;
  trail.castShadows = trail.receiveShadows = false;
  trail.gradient = Gradient::Of(Color(1, 1, 1, 1), Color(1, 1, 1, 0));
  if (profile.bulletTrailMaterial) trail.SetMaterial(profile.bulletTrailMaterial);
}

void GunBullet::Launch(Vec3 position, Vec3 direction, float speed, float lifetime, float scale) {
  direction = DirectionOr(direction, Forward);
  Owner().SetActive(false);  // the trail begins anew
  // The extra quarter turn lays the model's local +Y along the flight.
  Owner().SetPose(position, LookRotation(direction) * AngleAxis(90, Right));
  Owner().SetLocalScale(std::max(scale, 0.01f));
  velocity_ = direction * speed;
  remaining_ = std::max(lifetime, 0.01f);
  Owner().SetActive(true);
}

void GunBullet::Retire() { Owner().SetActive(false); }

void GunBullet::OnFrame() {
  // Range is speed times lifetime: 40 m/s for 2 s ends after about 80 m.
  Owner().SetPosition(Owner().Position() + velocity_ * Time::Delta());
  remaining_ -= Time::Delta();
  if (remaining_ <= 0) Retire();
}

}  // namespace Doduva::Bola::Guns
