/*
 * Makes a plant shoot up once when water comes within 1.2 m of it across the floor. Drink notes
 * the time and the scale, and OnFrame works out the size from these two until the growth is done.
 */
#include "game/things/ThirstyPlant.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"

namespace Doduva::Bola {

COMPONENT(ThirstyPlant);

void ThirstyPlant::OnEnable() { ElementFieldHub::Register(this); }
void ThirstyPlant::OnDisable() { ElementFieldHub::Unregister(this); }

void ThirstyPlant::Reach(Vec3 point, const Element& element) {
  constexpr float radius = 1.2f;  // m
  const bool isWater = element && element->kind == BolaElementKind::Water;
  if (isWater && IgniteOnElement::WithinCircleXZ(point, Owner().Position(), radius)) Drink();
}

void ThirstyPlant::Drink() {
  if (HasDrunk()) return;
  drunkAt_ = Time::Now();
  // Every later frame multiplies this scale and not the current one, or the growth would compound.
  dryScale_ = Owner().LocalScale();
}

void ThirstyPlant::OnFrame() {
  if (!HasDrunk()) return;
  constexpr float seconds = 0.7f, spring = 1.7f;  // past its size and back again
  const float t = Clamp01((Time::Now() - *drunkAt_) / seconds);
  // Runs from 0 at t = 0 to 1 at t = 1, with a peak of about 1.1 near t = 0.58. With growth 3 the
  // plant thus reaches 3.2 times its size and settles at 3.
  const float left = t - 1, grown = 1 + left * left * ((spring + 1) * left + spring);
  Owner().SetLocalScale(dryScale_ * (1 + (growth - 1) * grown));
  if (t >= 1) SetEnabled(false);
}

}  // namespace Doduva::Bola
