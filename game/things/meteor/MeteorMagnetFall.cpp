/*
 * Lets a meteor fall near the bind point when the element is Magnet, and throws people about where
 * it lands. Trigger fixes both ends of the fall, OnFrame places the meteor between them by the
 * time gone by, and Land ends it with effects and one blast.
 */
#include "game/things/meteor/MeteorMagnetFall.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"
#include "game/things/BindBlastMath.h"

namespace Doduva::Bola {

COMPONENT(MeteorMagnetFall);

Vec3 MeteorMagnetFall::FallPosition(Vec3 start, Vec3 end, float t) {
  const float share = Clamp01(t);
  // Squaring makes it start at rest and speed up evenly: after half the time it has covered a
  // quarter of the way.
  return start + (end - start) * (share * share);
}

Vec3 MeteorMagnetFall::BlastVelocity(Vec3 center, Vec3 anchor, Vec3 body, float radius, float pushSpeed,
                                     float upSpeed) {
  const Vec3 way = Flat(anchor - body);
  const Vec3 inward = Length(way) > 1e-3f ? Normalize(way) : Forward;
  // The push goes toward the anchor, not away from the impact; the distance to the impact only
  // sets the strength. A body at the anchor has no direction and goes Forward.
  return (inward * pushSpeed + Up * upSpeed) * BindBlastMath::Falloff(Distance(center, body), radius);
}

bool MeteorMagnetFall::IsGateOpen() const {
  // Shut from the trigger until settleSeconds after the landing, unless the meteor is shattered.
  return !Triggered() || IsShattered() || (Landed() && Time::Now() - landedTime_ >= std::max(settleSeconds, 0.0f));
}

void MeteorMagnetFall::OnEnable() { ElementFieldHub::Register(this); }
void MeteorMagnetFall::OnDisable() { ElementFieldHub::Unregister(this); }

void MeteorMagnetFall::Trigger(Vec3 bindPoint, const Element& element) {
  if (Triggered() || IsShattered() || !element || element->kind != BolaElementKind::Magnet) return;
  triggerTime_ = Time::Now();
  SeManager::Instance().PlayVaried(fallSe, 1, 0.7f, 0.75f);
  fallStart_ = meteor->Position();
  // The height comes from this object, so a high bind point doesn't leave the meteor hanging in
  // the air.
  fallEnd_ = Flat(bindPoint + landingOffset) + Up * (Owner().Position().y + restHeight);
  const Vec3 way = Flat(fallEnd_ - fallStart_);
  if (LengthSquared(way) > 1e-4f) tumbleAxis_ = Cross(Up, Normalize(way));  // it rolls along its way
}

void MeteorMagnetFall::OnFrame() {
  if (!Triggered() || Landed() || IsShattered()) return;
  // Below zero during the delay, so the meteor waits in place. With a delay of 0.5 s and a
  // duration of 2 s, t is 0.5 at 1.5 s after the trigger.
  const float t = (Time::Now() - triggerTime_ - std::max(startDelay, 0.0f)) / std::max(fallDuration, 0.01f);
  if (t < 0) return;
  if (t >= 1) return Land();
  meteor->SetPosition(FallPosition(fallStart_, fallEnd_, t));
  meteor->SetRotation(AngleAxis(tumbleDegPerSec * Time::Delta(), tumbleAxis_) * meteor->Rotation());
}

void MeteorMagnetFall::Land() {
  landedTime_ = Time::Now();
  meteor->SetPosition(fallEnd_);
  // Effects and blast start at this object's height, not at the meteor's middle, which rests
  // restHeight above it.
  const Vec3 at(fallEnd_.x, Owner().Position().y, fallEnd_.z);
  LevelFx::SpawnOnGround(impactFxPrefab.get(), at, impactFxScale, impactFxLifetime);
  SeManager::Instance().PlayVaried(impactSe, 1, 0.7f, 0.8f);
  lastBlastedCount_ = Blast(at);
}

int MeteorMagnetFall::Blast(Vec3 at) const {
  const Vec3 anchor = Owner().PointToWorld(blastAnchor);
  const auto* rock = meteor->InChildren<MeshRenderer>();
  const float radius = rock ? rock->WorldBounds().extents.x : 0;
  int thrown = 0;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    const Rigidbody* hips = KnockDown::HipsOf(person.get());
    if (!hips) continue;
    const Vec3 body = hips->Position(),
               blast = BlastVelocity(at, anchor, body, blastRadius, blastPushSpeed, blastUpSpeed);
    // Tested before the squeeze is added, so a person whom the blast doesn't reach isn't launched
    // by the rock's size alone.
    if (blast == Zero) continue;
    const Vec3 velocity = blast + KnockDown::SqueezeOut(at, radius, body);
    if (GimmickRagdoll::Launch(person.get(), velocity, 0, {.bound = false})) ++thrown;
  }
  return thrown;
}

}  // namespace Doduva::Bola
