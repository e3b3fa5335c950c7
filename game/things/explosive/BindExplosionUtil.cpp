#include "game/things/explosive/BindExplosionUtil.h"

#include "engine/base/Random.h"
#include "game/levels/InLevel.h"
#include "game/things/BindableProp.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

namespace {
// They hang on the pillar and would stay there.
void DestroyPillarRopes(const BindCluster& cluster) {
  const auto isTied = [&](const Ref<IBindable>& bound) {
    const auto* member = dynamic_cast<IClusterBindMember*>(bound.get());
    const auto& tied = cluster.Members();
    return member && std::any_of(tied.begin(), tied.end(), [&](const auto& other) { return other.get() == member; });
  };
  for (const Ref<BolaView>& rope : InLevel::All<BolaView>(cluster)) {
    const auto bound = rope->BoundMembers();
    if (rope->ClusterPillar() && std::any_of(bound.begin(), bound.end(), isTied)) Destroy(&rope->Owner());
  }
}
}  // namespace

Vec3 BindExplosionUtil::LevelWayFrom(Vec3 center, Vec3 point) {
  const Vec3 way = Flat(point - center);
  if (LengthSquared(way) > 1e-4f) return Normalize(way);
  const float angle = Random::Range(0, 360) * DegToRad;
  return {std::cos(angle), 0, std::sin(angle)};
}

void BindExplosionUtil::ReleaseAndScatter(BindableProp* self, BindCluster* cluster, Vec3 center, float speed,
                                          float upSpeed) {
  if (!cluster) return DestroyAttachedCoils(self);
  if (cluster->HasPillar()) DestroyPillarRopes(*cluster);
  for (const Ref<IClusterBindMember>& member : cluster->ReleaseAllMembers()) {
    if (!member || member.get() == self) continue;
    member->ReleaseBindAndLaunch(LevelWayFrom(center, member->ClusterCenterOfMass()) * speed + Up * upSpeed);
  }
}

void BindExplosionUtil::DestroyAttachedCoils(BindableProp* prop) {
  SceneObject* root = prop ? prop->AttachRoot() : nullptr;
  if (!root) return;
  for (SceneObject* rope : std::vector(root->Children())) Destroy(rope);
}

}  // namespace Doduva::Bola
