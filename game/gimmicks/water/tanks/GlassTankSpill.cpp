/*
 * Turns the break of a glass into a spill. HandleBroken fixes the time and the direction of flow,
 * on which all later steps build, then starts the water and schedules the creatures. OnFrame lets
 * these go when they are due, drops the parts and spreads the flood once the water has arrived.
 * People whom the water knocks over are collected through an event and pushed along in the physics
 * step.
 */
#include "game/gimmicks/water/tanks/GlassTankSpill.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/water/tanks/ShatterGlassPane.h"
#include "game/gimmicks/water/tanks/SpilledCreature.h"
#include "game/levels/InLevel.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/shape/PersonShape.h"

namespace Doduva {

COMPONENT(GlassTankSpill);

GlassTankSpill::GlassTankSpill() {  // there is less in it than in a water tower
  startHalfWidth = 0.4f;
  spreadLength = 2.5f;
  floodSeconds = 1.1f;
  surgeSeconds = 2.3f;
  floodFallbackSeconds = 1.2f;
}

void GlassTankSpill::OnEnable() {
  if (glass)
    glass->Broken.Add(this, [this](ShatterGlassPane&, Vec3 point, Vec3 direction) { HandleBroken(point, direction); });
  water_.Knocked.Add(this, [this](Bola::RagdollBindable& person) { sliding_.push_back({&person}); });
}

void GlassTankSpill::OnDisable() {
  if (glass) glass->Broken.Remove(this);
  water_.Knocked.Remove(this);
}

Vec3 GlassTankSpill::SpillDirection(Vec3 axis, Vec3 point, Vec3 fallback) {
  // With the axis at (0, 0, 0) and a break at (0.6, 1, 0) this is (1, 0, 0). A point right on the
  // axis gives no direction, so the fallback decides, and if that is upright, -Forward.
  return DirectionOr(Flat(point - axis), DirectionOr(Flat(fallback), -Forward));
}

void GlassTankSpill::HandleBroken(Vec3 point, Vec3 direction) {
  if (HasSpilled()) return;
  brokeAt_ = Time::Now();
  // The blow goes into the tank but the water comes out of it, hence the minus for the fallback.
  flowDirection_ = SpillDirection(Owner().Position(), point, -direction);
  // Needs the direction of flow and comes before Pour, so that the water starts from the right
  // place.
  PlaceMouth(point);
  water_.Pour(flowDirection_, floorY);
  WashOut(point);
  for (const auto& object : hideOnBreak)
    if (object) object->SetActive(false);
}

// At the rim, but no higher than there is much water.
void GlassTankSpill::PlaceMouth(Vec3 point) const {
  if (!gush || !gush->mouth) return;
  Vec3 at = Owner().Position() + flowDirection_ * tankRadius;
  // A break 2 m above the floor pours from 1.4 m, one at 0.1 m from 0.35 m. The inner max keeps
  // the range valid if the upper limit is set below the lower.
  at.y = floorY + Clamp(point.y - floorY, minMouthHeight, std::max(minMouthHeight, maxMouthHeight));
  gush->mouth->SetPose(at, FromToRotation(Up, flowDirection_));
}

void GlassTankSpill::OnFrame() {
  if (!HasSpilled()) return;
  ReleaseContents();
  if (!partsDropped_ && Time::Now() - brokeAt_ >= dropDelay) DropParts();
  if (water_.HasArrived()) RunFlood();
  water_.OnFrame();
}

void GlassTankSpill::RunFlood() {
  const Vec3 axis = Owner().Position();
  // Until the gush has landed, or without one, the flood starts at the rim.
  Vec3 origin = gush && gush->HasLanded() ? gush->LastLanding() : axis + flowDirection_ * tankRadius;
  origin.y = floorY;
  // The back is how far the origin lies beyond the rim: water that lands 1.5 m from the axis of a
  // tank of 0.6 m has 0.9 m behind it, and at the rim it is 0.
  water_.Run({.origin = origin,
              .direction = flowDirection_,
              .back = std::max(Dot(origin - axis, flowDirection_) - tankRadius, 0.0f),
              .spreadLength = spreadLength,
              .startHalfWidth = startHalfWidth,
              .endHalfWidth = endHalfWidth,
              .bulge = frontBulge},
             reachLength);
}

// ---- What was in it ----------------------------------------------------------------------------------

float GlassTankSpill::ReleaseDelay(float distance, float nearest, float farthest, float stagger) {
  // With creatures from 0.2 to 1.2 m away and a stagger of 0.5 s, one at 0.7 m leaves after 0.25
  // s. A single one, or several equally far, would divide by zero and leave at once.
  return farthest - nearest < 1e-4f ? 0 : InverseLerp(nearest, farthest, distance) * stagger;
}

void GlassTankSpill::WashOut(Vec3 point) {
  float nearest = Infinity, farthest = 0;
  const auto distance = [&](const SpilledCreature& creature) { return Distance(creature.Owner().Position(), point); };
  // Both loops below dereference without a check, so empty references have to go first.
  std::erase(contents, nullptr);
  for (const auto& creature : contents) {
    nearest = std::min(nearest, distance(*creature));
    farthest = std::max(farthest, distance(*creature));
  }
  for (const auto& creature : contents)
    leaving_.push_back({creature, brokeAt_ + ReleaseDelay(distance(*creature), nearest, farthest, contentStagger)});
}

void GlassTankSpill::ReleaseContents() {
  const Vec3 sideways = Cross(flowDirection_, Up);
  // The predicate does the work, too: whoever is due is released and leaves the list in the same
  // go, so nobody is released twice.
  std::erase_if(leaving_, [&](const Leaving& one) {
    if (Time::Now() < one.at) return false;
    const float aside = Random::Range(-0.6f, 0.6f), ahead = Random::Range(0.7f, 1.2f), up = Random::Range(0.2f, 1.0f);
    // May have been destroyed while it waited. By default it moves ahead at 1.54 to 2.64 m/s.
    if (one.creature) one.creature->Release(flowDirection_ * (contentSpeed * ahead) + sideways * aside + Up * up);
    return true;
  });
}

void GlassTankSpill::DropParts() {
  constexpr float mass = 5;  // kg
  partsDropped_ = true;
  for (const auto& part : dropOnBreak) {
    if (!part) continue;
    part->SetParent(&InLevel::RootOf(*this));
    if (!part->Get<Collider>()) part->Add<BoxCollider>();
    // What was washed out may still lie below, and the part is not to land on it.
    for (const auto& creature : contents)
      if (creature) GimmickVehicleKit::PassThrough(*part, creature->Owner());
    auto& body = part->GetOrAdd<Rigidbody>();
    body.SetMass(mass);
    body.SetLockRotation(true);
    GimmickVehicleKit::MakeDynamic(&body, Zero);
  }
}

// ---- Whom it takes along -----------------------------------------------------------------------------

void GlassTankSpill::OnPhysicsStep() {
  std::erase_if(sliding_, [this](Sliding& one) { return !Slide(one); });
}

// From when he lies; before, he would glide away on his feet. Pushed above the water, too, he would sit up.
bool GlassTankSpill::Slide(Sliding& one) const {
  constexpr float lies = 0.6f;  // cosine of how far he leans
  constexpr float wet = 0.25f;  // m above the floor
  const auto* person = one.person.get();
  const auto *hips = KnockDown::HipsOf(person), *head = KnockDown::HeadOf(person);
  // False ends the sliding for good, here for somebody who was bound in the meantime.
  if (!hips || !head || person->IsBound()) return false;
  if (one.since < 0) {
    // Still upright: he stays in the list, and the time of his slide hasn't begun.
    if (!KnockDown::IsTilted(hips->Position(), head->Position(), lies)) return true;
    one.since = Time::Now();
  }
  // Falls evenly to nothing: 3.2 m/s at first, 1.6 after 0.75 s, 0 after 1.5 s.
  const float speed = slideSpeed * (1 - (Time::Now() - one.since) / std::max(slideSeconds, 0.05f));
  if (speed <= 0) return false;
  person->shape.EachBody([&](Rigidbody& part) {
    // The vertical speed stays his own, so that gravity goes on working on him.
    if (part.WorldCenterOfMass().y < floorY + wet) part.SetVelocity(flowDirection_ * speed + Up * part.Velocity().y);
  });
  return true;
}

}  // namespace Doduva
