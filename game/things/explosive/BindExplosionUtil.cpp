/*
 * Frees what was bound to an exploding thing, throws it outward and removes the thing itself from
 * play. ReleaseAndScatter() empties the bundle and hands its members, except the carrier, to
 * Scatter(), which takes its level direction from LevelWayFrom(). Vanish() hides and stills the
 * thing and releases it from its bundles.
 */
#include "game/things/explosive/BindExplosionUtil.h"

#include "engine/base/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/things/BindableProp.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

Vec3 BindExplosionUtil::LevelWayFrom(Vec3 center, Vec3 point) {
  const Vec3 way = Flat(point - center);
  // This is a squared length: closer than 1 cm on the level there is no usable direction, and a
  // random one steps in.
  if (LengthSquared(way) > 1e-4f) return Normalize(way);
  const float angle = Random::Range(0, 360) * DegToRad;
  return {std::cos(angle), 0, std::sin(angle)};
}

void BindExplosionUtil::ReleaseAndScatter(BindableProp* self, BindCluster* cluster, Vec3 center, float speed,
                                          float upSpeed, Vec3 flight) {
  if (!cluster) return DestroyAttachedCoils(self);
  for (const Ref<IClusterBindMember>& member : cluster->ReleaseAllMembers()) {
    if (member && member.get() != self) Scatter(*member, center, speed, upSpeed, flight);
  }
}

void BindExplosionUtil::Scatter(IClusterBindMember& member, Vec3 center, float speed, float upSpeed, Vec3 flight) {
  // From centre (0, 0, 0) to a member at (3, 2, 4), with speed 9 and upSpeed 5, the way is (0.6,
  // 0, 0.8) and the velocity (5.4, 5, 7.2).
  const Vec3 velocity = LevelWayFrom(center, member.ClusterCenterOfMass()) * speed + Up * upSpeed;
  if (auto* person = dynamic_cast<RagdollBindable*>(&member))
    GimmickRagdoll::BlowOutOfRope(person, velocity, flight);
  else
    member.ReleaseBindAndLaunch(velocity);
}

void BindExplosionUtil::DestroyAttachedCoils(BindableProp* prop) {
  SceneObject* root = prop ? prop->AttachRoot() : nullptr;
  if (!root) return;
  // The loop runs over a copy, so it stays valid if Destroy changes the list of children.
  for (SceneObject* rope : std::vector(root->Children())) Destroy(rope);
}

void BindExplosionUtil::Vanish(SceneObject& thing) {
  for (Renderer* renderer : thing.AllInChildren<Renderer>(Search::IncludeInactive)) renderer->SetEnabled(false);
  for (Collider* collider : thing.AllInChildren<Collider>(Search::IncludeInactive)) collider->SetEnabled(false);
  if (auto* body = thing.Get<Rigidbody>()) {
    if (!body->IsKinematic()) {
      // Clear the speeds before the switch to kinematic, while the body still moves by them.
      body->SetVelocity(Zero);
      body->SetAngularVelocity(Zero);
    }
    body->SetKinematic(true);
  }
  auto* prop = thing.Get<BindableProp>();
  if (!prop) return;
  // Also one that still forms: nobody hangs on a barrel that is gone.
  for (const Ref<BindCluster>& bundle : InLevel::All<BindCluster>(*prop))
    if (bundle) bundle->ReleaseMember(*prop);
  DestroyAttachedCoils(prop);
  prop->ExcludeFromWrapTargeting();
}

}  // namespace Doduva::Bola
