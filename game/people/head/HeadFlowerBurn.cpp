/*
 * Lets the flower on a head wilt, char and carry a flame while its wearer burns. OnBurnStarted
 * takes hold of the flower and its size, OnFrame advances the damage by the share of the burn that
 * has passed, and OnBurnEnded puts out the flame but leaves the damage.
 */
#include "game/people/head/HeadFlowerBurn.h"

#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/LevelFx.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(HeadFlowerBurn);

bool HeadFlowerBurn::ShouldReact(const Element* element, bool featureOn, const SceneObject* flower) {
  return element && featureOn && element->kind == Bola::BolaElementKind::Fire && flower;
}

bool HeadFlowerBurn::ResolveFeatureOn(const Level* level, const LevelTable* table) {
  return FeatureKeys::IsOn(LevelFeatureKeys::HeadFlowerBurn, level, table);
}

bool HeadFlowerBurn::Chars(const SceneObject& part) const {
  const SceneObject* flower = Owner().Get<RagdollHeadFlower>()->SpawnedFlower();
  return charredMaterial && flower && part.IsBelow(*flower) &&
         FeatureKeys::IsOnFor(LevelFeatureKeys::HeadFlowerBurn, this);
}

void HeadFlowerBurn::OnBurnStarted(const std::shared_ptr<Element>& element) {
  SceneObject* flower = Owner().Get<RagdollHeadFlower>()->SpawnedFlower();
  if (!ShouldReact(element.get(), FeatureKeys::IsOnFor(LevelFeatureKeys::HeadFlowerBurn, this), flower)) return;
  element_ = element;
  // Only a new flower starts afresh. For the same one the size must not be read again, since it
  // may have shrunk already and would wilt twice over.
  if (flower_ != flower) {
    flower_ = flower;
    baseScale_ = flower->LocalScale();
    charred_ = false;
    wiltProgress_ = 0;
  }
  elapsed_ = 0;
  burning_ = true;
  // The old flame has to go first, because LightFlame overwrites the only reference to it.
  StopFlame();
  LightFlame();
}

void HeadFlowerBurn::OnBurnEnded() {
  burning_ = false;
  StopFlame();
}

void HeadFlowerBurn::OnFrame() {
  if (!burning_) return;
  if (!flower_) return OnBurnEnded();
  elapsed_ += Time::Delta();
  // One second into a burn of four gives 0.25; a duration of zero counts as burnt through at once.
  Wilt(element_->burn.burnDuration > 0 ? Clamp01(elapsed_ / element_->burn.burnDuration) : 1);
  if (flame_) flame_->SetPosition(flower_->Position());
}

// It never recovers.
void HeadFlowerBurn::Wilt(float burn01) {
  // A second burn counts from zero again, so it changes nothing until it passes the wilting
  // already reached.
  if (const float wilted = WiltProgressOf(burn01, wiltBy01); wilted > wiltProgress_) {
    wiltProgress_ = wilted;
    flower_->SetLocalScale(WiltScale(baseScale_, wilted, wiltScaleXZ, wiltScaleY));
  }
  if (ShouldChar(burn01, charAt01, charred_)) Char();
}

void HeadFlowerBurn::Char() {
  charred_ = true;
  if (!charredMaterial) return;
  // Every slot gets the charred material, and a renderer without materials gets one slot.
  // Particles keep their own look.
  for (Renderer* renderer : flower_->AllInChildren<Renderer>(Search::IncludeInactive))
    if (!dynamic_cast<ParticleRenderer*>(renderer))
      renderer->SetMaterials(std::vector(std::max<std::size_t>(renderer->Materials().size(), 1), charredMaterial));
}

void HeadFlowerBurn::LightFlame() {
  SceneObject* flame = LevelFx::Spawn(element_->burn.burnFxPrefab.get(), flower_->Position());
  if (!flame) return;
  LevelFx::Resize(*flame, flameScale);
  Bola::ElementFxLighting::Apply(flame);
  // Hangs beside the flower, not below it, so that wilting does not shrink the flame; OnFrame
  // therefore moves it along.
  flame->SetParent(flower_->Parent());
  flame_ = flame;
}

void HeadFlowerBurn::StopFlame() {
  LevelFx::LetDieDown(std::exchange(flame_, nullptr).get(), element_ ? element_->smokeLingerSeconds : 1);
}

}  // namespace Doduva::ActiveRagdoll
