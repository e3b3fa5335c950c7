/*
 * Gives birds their flying animation, strips them to what is drawn and animated, finds a flying
 * bola near a point and turns a bird toward its heading.
 */
#include "game/animals/hunters/FlyingBird.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/BirdFlockScatter.h"
#include "game/rope/BolaSimulation.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

void FlyingBird::BeHeard() const { SeManager::Instance().PlayVaried(flockSe, 0.8f, 0.9f, 1.1f); }

void FlyingBird::TakeWing(const SceneObject& bird) const {
  auto* animator = bird.InChildren<Animator>(Search::IncludeInactive);
  if (!animator) return;
  animator->speed = flyAnimSpeed;
  animator->SetBool(flyBool, true);
  if (!flyState.empty()) animator->Play(flyState, Random::Value());
}

void FlyingBird::KeepLooksOnly(const SceneObject& bird) {
  for (Component* component : bird.AllInChildren<Component>(Search::IncludeInactive))
    if (!dynamic_cast<Renderer*>(component) && !dynamic_cast<Animator*>(component)) DestroyNow(component);
}

const Bola::BolaView* FlyingBird::BolaNear(Vec3 point, float radius) {
  std::vector<Bola::BolaView*> bolas;
  FindAll(bolas);
  // The first match, not the nearest. Whether it flies is asked first, so the rope of a resting
  // one isn't looked at.
  const auto near = std::ranges::find_if(bolas, [&](const Bola::BolaView* bola) {
    return bola->IsFlying() && BirdFlockScatter::AnyPointWithin(bola->Sim()->Rope().cur, point, radius);
  });
  return near == bolas.end() ? nullptr : *near;
}

void FlyingBird::Turn(SceneObject& bird, Vec3 heading, float degrees) {
  // A heading shorter than 0.0001 has no usable direction, so the bird keeps its rotation.
  if (LengthSquared(heading) > 1e-8f) bird.SetRotation(RotateTowards(bird.Rotation(), LookRotation(heading), degrees));
}

}  // namespace Doduva
