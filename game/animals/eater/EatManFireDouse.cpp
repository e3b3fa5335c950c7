/*
 * Listens for elements that land and puts the eater's fire out when water comes down close enough;
 * DouseAllWithin does the same for whoever burns inside a cone. Both go through Douse, which asks
 * the reaction and adds the steam.
 */
#include "game/animals/eater/EatManFireDouse.h"

#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(EatManFireDouse);

void EatManFireDouse::OnCreate() { reaction_ = Owner().Get<EatManSwallowReaction>(); }
void EatManFireDouse::OnEnable() { Bola::ElementFieldHub::Register(this); }
void EatManFireDouse::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void EatManFireDouse::OnElementLanded(Bola::BolaView&, Vec3 point, const Element& element) {
  if (element->kind != Bola::BolaElementKind::Water || !reaction_) return;
  if (FlatDistance(point, reaction_->FireBreathOrigin()) <= landingRadius) Douse(element);
}

bool EatManFireDouse::Douse(const Element& element) {
  // When DouseFire says no, nothing was put out, so no steam rises and DouseAllWithin doesn't
  // count him.
  if (!reaction_ || !reaction_->DouseFire()) return false;
  constexpr float seconds = 3;
  const SceneObject* steam = steamPrefab ? steamPrefab.get() : element ? element->smokePrefab.get() : nullptr;
  if (SceneObject* cloud = LevelFx::SpawnOnGround(steam, reaction_->FireBreathOrigin())) {
    LevelFx::Resize(*cloud, steamScale);
    Destroy(cloud, seconds);
  }
  return true;
}

int EatManFireDouse::DouseAllWithin(Vec3 origin, Vec3 direction, float range, float cosHalfAngle,
                                    const Element& element) {
  static std::vector<EatManFireDouse*> all;
  FindAll(all);
  // The test does the work as it counts. Douse stands last, so it is reached just by those that
  // are enabled, breathe fire and have a weight in the cone.
  return static_cast<int>(std::count_if(all.begin(), all.end(), [&](EatManFireDouse* one) {
    return one->IsEnabled() && one->reaction_ && one->reaction_->IsBreathingFire() &&
           Bola::WaterJetMath::ConeWeight(origin, direction, one->reaction_->FireBreathOrigin(), range, cosHalfAngle) >
               0 &&
           one->Douse(element);
  }));
}

}  // namespace Doduva
