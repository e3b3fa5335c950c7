/*
 * Sends one body off, once, either by a blast heard while enabled, which reach and delay can hold
 * back, or by Launch, which skips both. The two ways share one flag and end in Fly, which switches
 * components and colliders, frees the body with its velocity and spin, and then shows the effect.
 */
#include "game/gimmicks/towers/BlastLiftOff.h"

#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

COMPONENT(BlastLiftOff);

void BlastLiftOff::OnEnable() {
  Bola::Blast::WentOff->Add(this, [this](const Bola::Blast& blast) {
    if (blast.IsOneOf(explosives)) OnBlast(blast.center);
  });
}

void BlastLiftOff::OnDisable() { Bola::Blast::WentOff->Remove(this); }

void BlastLiftOff::OnBlast(Vec3 center) {
  if (launched_ || !body) return;
  // Height is left out, so a blast far below a roof still reaches it.
  if (reachRadius > 0 && FlatDistance(body->WorldCenterOfMass(), center) > reachRadius) return;
  if (delaySeconds <= 0) return Launch(center);
  // Set before the wait, so that neither another blast nor a call to Launch starts a second
  // flight.
  launched_ = true;
  After(delaySeconds, [this, center] { Fly(center); });
}

void BlastLiftOff::Launch(Vec3 blastCenter) {
  if (launched_ || !body) return;
  launched_ = true;
  Fly(blastCenter);
}

Vec3 BlastLiftOff::HeadingFrom(Vec3 blastCenter) const {
  const Vec3 away = DirectionOr(Flat(body->WorldCenterOfMass() - blastCenter), Forward);
  return DirectionOr(Flat(headingOverride), away);
}

void BlastLiftOff::Fly(Vec3 blastCenter) {
  // The body may have gone during the delay.
  if (!body) return;
  // Read before the parts are disabled, as what turns the ride may be among them.
  const Vec3 rideSpin = inheritSpinFrom ? inheritSpinFrom->WorldAngularVelocity() * inheritSpinScale : Zero;
  for (const auto& part : disableOnLaunch)
    if (part) part->SetEnabled(false);
  for (const auto& collider : enableOnLaunch)
    if (collider) collider->SetEnabled(true);
  if (motion == Motion::Topple) {
    body->ResetCenterOfMass();
    body->ResetInertia();
  }
  const Vec3 heading = HeadingFrom(blastCenter);
  const Vec3 spin = Cross(Up, heading) * (std::max(spinDegPerSecond, 0.0f) * DegToRad);
  Vec3 velocity = Up * std::max(upSpeed, 0.0f) + heading * std::max(outSpeed, 0.0f);
  // Makes the body's origin the pivot by giving the centre of mass the speed of a turn about it.
  // With the centre 2 m straight above and 1 rad/s, that adds 2 m/s along the heading.
  if (motion == Motion::Topple) velocity += Cross(spin, body->WorldCenterOfMass() - body->Position());
  GimmickVehicleKit::MakeDynamic(body.get(), velocity);
  body->SetAngularVelocity(spin + rideSpin);
  ShowBlast();
}

void BlastLiftOff::ShowBlast() const {
  const Vec3 at = blastFxPoint ? blastFxPoint->Position() : body->WorldCenterOfMass();
  LevelFx::Spawn(blastFxPrefab.get(), at, blastFxScale, 0);
  SeManager::Instance().Play(blastSe, blastSeVolume);
}

}  // namespace Doduva
