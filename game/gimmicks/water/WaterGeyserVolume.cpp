/*
 * Turns a wind strike on the water into a column that throws people, shows its effects and raises
 * an alarm. The hub reports the strike, Erupt checks element, cooldown and place, and then
 * LaunchPeople, the effects and Frighten all work from one foot point on the surface. OnFrame ends
 * the alarm when the column's time is over.
 */
#include "game/gimmicks/water/WaterGeyserVolume.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/HazardPerceptionFeature.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/BindBlastMath.h"

namespace Doduva {

COMPONENT(WaterGeyserVolume);

using Emotion::HazardPerceptionFeature;

void WaterGeyserVolume::OnEnable() { Bola::ElementFieldHub::Register(this); }

void WaterGeyserVolume::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  // OnFrame no longer runs once this is disabled, so the alarm has to end here.
  HazardPerceptionFeature::Disarm(hazard_);
}

// WaterCurrent asks this too before it sweeps somebody away.
bool WaterGeyserVolume::ShouldLaunch(const Person& person) {
  const auto* walker = person.Owner().Get<ActiveRagdoll::RagdollWalker>();
  return !person.IsBound() && !(walker && walker->PreserveIdleMotion());
}

void WaterGeyserVolume::Erupt(Vec3 point, const Bola::BolaElementDefinition* element) {
  auto& water = *Owner().Get<WaterBody>();
  const Bounds box = water.WorldBounds();
  if (!element || element->kind != Bola::BolaElementKind::Wind || Time::Now() < nextEruptTime_) return;
  if (!WaterBody::ExpandUpward(box, strikeVerticalMargin).Contains(point)) return;
  nextEruptTime_ = Time::Now() + reEruptCooldown;

  // The margin counts only for the strike test; the foot is brought back into the real box and
  // onto the surface.
  Vec3 foot = box.ClosestPoint(point);
  foot.y = water.SurfaceY();
  // Before the splash, which comes only when somebody was thrown.
  lastLaunchedCount_ = LaunchPeople(foot);
  LevelFx::SpawnOnGround(columnFxPrefab.get(), foot, columnFxScale, columnFxLifetime);
  if (lastLaunchedCount_ > 0) water.SpawnSplash(foot);
  Frighten(foot);
}

int WaterGeyserVolume::LaunchPeople(Vec3 foot) const {
  constexpr float tumble = 90;  // degrees/s
  int launched = 0;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    if (!ShouldLaunch(*person) || !Owner().Get<WaterBody>()->Holds(*person)) continue;
    const Vec3 velocity = Bola::BindBlastMath::Velocity(foot, GimmickRagdoll::BodyPoint(person.get()), eruptRadius,
                                                        outwardSpeed, upSpeed, Random::OnUnitSphere());
    // Zero means no throw, and only launches that worked are counted.
    if (velocity != Zero && GimmickRagdoll::Launch(person.get(), velocity, tumble)) ++launched;
  }
  return launched;
}

void WaterGeyserVolume::Frighten(Vec3 foot) {
  if (!HazardPerceptionFeature::ResolveOn(this)) return;
  // A second column during the alarm gives a fresh burst instead of arming another hazard, and
  // puts off the calm.
  if (hazard_)
    HazardPerceptionFeature::Burst(foot);
  else
    hazard_ = HazardPerceptionFeature::Arm(&Owner(), foot);
  calmAt_ = Time::Now() + columnFxLifetime;
}

void WaterGeyserVolume::OnFrame() {
  if (hazard_ && Time::Now() >= calmAt_) HazardPerceptionFeature::Disarm(hazard_);
}

}  // namespace Doduva
