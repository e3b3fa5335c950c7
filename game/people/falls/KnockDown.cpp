/*
 * Turns a hit into a fall: it finds the person behind a collider, works out the speed and axis of
 * his flight, and hands him to GimmickRagdoll::Launch. Standing and bound people take separate
 * paths, and each path refuses the other kind. What follows a launch, such as spin, sound or
 * scream, happens only if the launch didn't pass him over. Nothing is remembered here between
 * calls; all changes go to the person and his bodies.
 */
#include "game/people/falls/KnockDown.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/sound/SeManager.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using ActiveRagdoll::RagdollPart;

namespace {
bool HasBody(const KnockDown::Person& person) { return person.controller && !person.controller->Parts().empty(); }

void SoundKnock(const KnockDown::Person& person, Vec3 velocity) {
  if (auto* voice = person.Owner().Get<EnemyImpactSeVoice>()) voice->ReportKnock(velocity);
}
}  // namespace

// A collider that doesn't sit beneath the person, as his ice may not, is traced by its rigid body
// instead.
KnockDown::Person* KnockDown::EnemyOf(const Collider* collider) {
  if (!collider) return nullptr;
  if (auto* person = collider->Owner().InParents<Person>()) return person;
  return GimmickRagdoll::OwnerOf(collider->Body());
}

Rigidbody* KnockDown::PartBodyOf(const Person* person, PartId id) {
  const RagdollPart* part = person && person->controller ? person->controller->Part(id) : nullptr;
  return part ? part->body.get() : nullptr;
}

Rigidbody* KnockDown::HipsOf(const Person* person) { return PartBodyOf(person, PartId::Hips); }

Rigidbody* KnockDown::HeadOf(const Person* person) { return PartBodyOf(person, PartId::Head); }

bool KnockDown::ToppleStanding(Person* person, Vec3 velocity) {
  if (!person || person->IsBound() || !HasBody(*person)) return false;
  // Outcome turns into bool here: PassedOver is zero and so false, every other outcome true.
  return GimmickRagdoll::Launch(person, velocity, 0);
}

bool KnockDown::KnockOutStanding(Person* person, Vec3 velocity, float spinRadPerSec, const Clip& scream,
                                 float screamVolume, const Component* context, std::string_view forfeitReason) {
  if (!ToppleStanding(person, velocity)) return false;
  // The spin adds to the speed each body already has, so it has to come after the launch.
  SpinAsOneBody(person, RunOverSpinAxis(velocity) * spinRadPerSec);
  SoundKnock(*person, velocity);
  Terrify(person, scream, screamVolume);
  GimmickVehicleKit::NotifyForfeitIn(person, context, forfeitReason);
  return true;
}

bool KnockDown::CalmBound(Person* person) {
  if (!person || !person->IsBound() || Bola::BindClusterRegistry::TryGetBoundCluster(person) || !HasBody(*person))
    return false;
  person->SuppressStandingSupport();
  person->SuppressBoundBodyMotion(true, false);
  person->controller->Relax();
  return true;
}

GimmickRagdoll::Outcome KnockDown::ToppleBound(Person* person, Vec3 velocity) {
  if (!person || !person->IsBound()) return GimmickRagdoll::PassedOver;
  // Spares passes over bound people by default, so that has to be switched off here; sleepers keep
  // their default.
  const GimmickRagdoll::Outcome outcome = GimmickRagdoll::Launch(person, velocity, 0, {.bound = false});
  // Only whoever flies alone in his rope is calmed.
  if (outcome == GimmickRagdoll::InRope) CalmBound(person);
  if (outcome) SoundKnock(*person, velocity);
  return outcome;
}

bool KnockDown::SpinAsOneBody(Person* person, Vec3 omega) {
  const Rigidbody* hips = HipsOf(person);
  if (!hips) return false;
  const Vec3 center = hips->WorldCenterOfMass();
  // Each part gets the speed it would have on one stiff body: its own plus omega cross its offset
  // from the hips. At 10 rad/s, a part 0.5 m from the axis gains 5 m/s.
  for (const RagdollPart& part : person->controller->Parts()) {
    if (!part.body) continue;
    Rigidbody& body = *part.body;
    // The limit goes up before the spin is set, or the spin could be cut short. It is never
    // lowered.
    body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), 1.5f * Length(omega)));
    body.SetAngularVelocity(omega);
    body.SetVelocity(body.Velocity() + Cross(omega, body.WorldCenterOfMass() - center));
  }
  return true;
}

Vec3 KnockDown::RunOverVelocity(Vec3 center, Vec3 contact, Vec3 heading, float horizontalSpeed, float upSpeed) {
  // Less than 1 cm from the middle, the offset gives no usable direction.
  const Vec3 away = Flat(contact - center);
  return DirectionOr(LengthSquared(away) < 1e-4f ? Flat(heading) : away, Forward) * std::max(horizontalSpeed, 0.0f) +
         Up * std::max(upSpeed, 0.0f);
}

Vec3 KnockDown::RunOverSpinAxis(Vec3 velocity) {
  const Vec3 way = Flat(velocity);
  // Below 1 mm/s there is no way to pitch along, so Right stands in.
  return LengthSquared(way) < 1e-6f ? Right : Cross(Up, Normalize(way));
}

Vec3 KnockDown::SqueezeOut(Vec3 middle, float halfWidth, Vec3 body) {
  constexpr float metersToSpeed = 2.5f;  // 1/s: they fly for less than half a second
  // With a half width of 2 m and a body 0.5 m from the middle, inside is 1.5 and the speed (1.5 +
  // 0.5) * 2.5 = 5 m/s. Whoever is at the edge or beyond gets zero.
  const float inside = halfWidth - Length(Flat(body - middle));
  return inside > 0 ? DirectionOr(Flat(body - middle), Vec3(0, 0, -1)) * ((inside + 0.5f) * metersToSpeed) : Zero;
}

void KnockDown::Terrify(Person* person, const Clip& scream, float screamVolume) {
  if (!person) return;
  SeManager::Instance().PlayVaried(scream, screamVolume, 0.92f, 1.12f);
  if (auto* face = person->Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->SetBindEffectExpression(ExpressionType::Terrified);
}

bool KnockDown::IsTilted(Vec3 hips, Vec3 head, float upDot) {
  // An upDot of 0.5 means leaning more than 60 degrees. Points within 1 mm of each other have no
  // direction and don't count as tilted.
  return LengthSquared(head - hips) > 1e-6f && Dot(Normalize(head - hips), Up) < upDot;
}

}  // namespace Doduva
