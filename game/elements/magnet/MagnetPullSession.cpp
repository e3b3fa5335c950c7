/*
 * Pulls people and loose metal to one spot for a limited time. Begin opens the window, Scan fills
 * the lists people_ and props_, and Step moves whatever is in them. Step doesn't look at the
 * clock: Scan is what ends the session when time is up, so it has to be called on as long as the
 * pull lasts. Once taken in, nobody is dropped for being too far away.
 */
#include "game/elements/magnet/MagnetPullSession.h"

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/magnet/MagnetPullMath.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva::Bola {

namespace {

template <class List, class T>
bool Holds(const List& list, const T& one) {
  return std::find(list.begin(), list.end(), one) != list.end();
}

}  // namespace

void MagnetPullSession::Begin(Pull pull) {
  pull_ = std::move(pull);
  startTime_ = Time::Now();
  // One id for the whole pull, shared by every trip that it causes.
  eventId_ = ElementReactionApplier::ClaimFieldEventId();
  isActive_ = true;
}

void MagnetPullSession::End() {
  isActive_ = false;
  people_.clear();
  props_.clear();
}

float MagnetPullSession::Elapsed() const { return Time::Now() - startTime_; }
float MagnetPullSession::Remaining() const { return isActive_ ? std::max(pull_.seconds - Elapsed(), 0.0f) : 0; }
float MagnetPullSession::Phase() const {
  // A pull of no length counts as over, which also avoids dividing by zero.
  return isActive_ && pull_.seconds > 0 ? Clamp01(Elapsed() / pull_.seconds) : 1;
}

// ---- Whom and what it pulls ----------------------------------------------------------------------

bool MagnetPullSession::Scan(const People& people) {
  if (!isActive_) return false;
  if (Remaining() <= 0) {
    End();
    return false;
  }
  // Asked once, so that people and metal are measured from the same point even if it moves.
  const Vec3 center = pull_.center();
  TakeIn(people, center);
  TakeInMetal(center);
  return true;
}

void MagnetPullSession::TakeIn(const People& people, Vec3 center) {
  for (const auto& person : people) {
    // Those already held are skipped, or each Scan would trip them again and list them twice.
    if (!person || !person->Owner().IsActiveInScene() || person->IsBound() || Holds(people_, person)) continue;
    if (Distance(center, GimmickRagdoll::BodyPoint(person.get())) > pull_.radius) continue;
    // The trip lasts as long as the pull still does: with 2 s left 2 s, with 0.1 s left 0.5 s.
    // Whoever can't be tripped isn't listed, and the next Scan tries again.
    if (RagdollSlipReaction::Trip(person.get(), TripSeconds(Remaining()), 0, eventId_)) people_.push_back(person);
  }
}

void MagnetPullSession::TakeInMetal(Vec3 center) {
  // −1 switches the layer test below off.
  const int debris = pull_.includeDebris ? -1 : Layers::Named("Debris");
  for (const auto& metal : MagneticMetal::All()) {
    Rigidbody* body = metal && !metal.IsAside() ? metal->TryGetFreeBody() : nullptr;
    if (!body || (debris >= 0 && metal->Owner().Layer() == debris)) continue;
    // A body listed twice would get its change twice in every step.
    if (body == pull_.excluded.get() || Holds(props_, Ref(body))) continue;
    if (Distance(center, body->WorldCenterOfMass()) <= pull_.radius) props_.emplace_back(body);
  }
}

// ---- Every physics step --------------------------------------------------------------------------

void MagnetPullSession::Step() {
  if (!isActive_ || !pull_.element) return;
  const MagnetTuning& magnet = pull_.element->magnet;
  const Vec3 center = pull_.center();
  const auto change = [&](Vec3 position, Vec3 velocity) -> Vec3 {
    // Within the stick radius gravity isn't cancelled either, so things there fall and settle by
    // themselves.
    if (MagnetPullMath::Reached(center, position, magnet.magnetStickRadius)) return Zero;
    return MagnetPullMath::ArriveDeltaV(center, position, velocity, magnet.magnetMaxSpeed, magnet.magnetPullAccel,
                                        Time::Step(), Physics::Gravity());
  };

  // Cleared out before the loop, which then needs no test for null. Who is dropped here may be
  // taken in by a later Scan.
  std::erase_if(people_,
                [](const auto& person) { return !person || person->IsBound() || !person->Owner().IsActiveInScene(); });
  for (const auto& person : people_) {
    const Rigidbody* hips = person->ClusterAnchorBody();
    // With kinematic hips a person is passed over but stays listed, whereas a kinematic prop is
    // dropped.
    if (hips && !hips->IsKinematic())
      person->ApplyClusterRigidField(change(hips->Position(), hips->Velocity()), Zero, Zero);
  }

  std::erase_if(props_,
                [](const auto& body) { return !body || body->IsKinematic() || !body->Owner().IsActiveInScene(); });
  for (const auto& body : props_) {
    body->Wake();
    // Given as a change of velocity, so heavy and light things move alike.
    body->AddForce(change(body->WorldCenterOfMass(), body->Velocity()), Push::VelocityChange);
  }
}

}  // namespace Doduva::Bola
