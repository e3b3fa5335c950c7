#include "game/gimmicks/GimmickVehicleKit.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/GimmickRagdoll.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollWalker;

namespace {
bool HasBody(const GimmickVehicleKit::Person& person) {
  return person.controller && !person.controller->Parts().empty();
}

void SoundKnock(const GimmickVehicleKit::Person& person, Vec3 velocity) {
  if (auto* voice = person.Owner().Get<EnemyImpactSeVoice>()) voice->ReportKnock(velocity);
}

std::vector<Collider*> CollidersOf(const SceneObject& object) {  // those of his ice among them
  auto colliders = object.AllInChildren<Collider>(Search::IncludeInactive);
  const auto* ice = Bola::IceCrystalPresenter::TryGetForOwner(&object);
  if (ice && ice->BodyCollider()) colliders.push_back(ice->BodyCollider());
  return colliders;
}
}  // namespace

// ---- People ------------------------------------------------------------------------------------

GimmickVehicleKit::Person* GimmickVehicleKit::EnemyOf(const Collider* collider) {
  if (!collider) return nullptr;
  if (auto* person = collider->Owner().InParents<Person>()) return person;
  return GimmickRagdoll::OwnerOf(collider->Body());
}

Rigidbody* GimmickVehicleKit::PartBodyOf(const Person* person, PartId id) {
  const RagdollPart* part = person && person->controller ? person->controller->Part(id) : nullptr;
  return part ? part->body.get() : nullptr;
}
Rigidbody* GimmickVehicleKit::HipsOf(const Person* person) { return PartBodyOf(person, PartId::Hips); }
Rigidbody* GimmickVehicleKit::HeadOf(const Person* person) { return PartBodyOf(person, PartId::Head); }

// ---- Knocking them over ------------------------------------------------------------------------

bool GimmickVehicleKit::ToppleStanding(Person* person, Vec3 velocity) {
  if (!person || person->IsBound() || !HasBody(*person)) return false;
  return GimmickRagdoll::Launch(person, velocity, 0);
}

bool GimmickVehicleKit::KnockOutStanding(Person* person, Vec3 velocity, float spinRadPerSec, const Clip& scream,
                                         float screamVolume, const Component* context, std::string_view forfeitReason) {
  if (!ToppleStanding(person, velocity)) return false;
  SpinAsOneBody(person, RunOverSpinAxis(velocity) * spinRadPerSec);
  SoundKnock(*person, velocity);
  Terrify(person, scream, screamVolume);
  NotifyForfeitIn(person, context, forfeitReason);
  return true;
}

bool GimmickVehicleKit::CalmBound(Person* person) {
  if (!person || !person->IsBound() || Bola::BindClusterRegistry::TryGetBoundCluster(person) || !HasBody(*person))
    return false;
  person->SuppressStandingSupport();
  person->SuppressBoundBodyMotion(true, false);
  person->controller->Relax();
  return true;
}

GimmickRagdoll::Outcome GimmickVehicleKit::ToppleBound(Person* person, Vec3 velocity) {
  if (!person || !person->IsBound()) return GimmickRagdoll::PassedOver;
  const GimmickRagdoll::Outcome outcome = GimmickRagdoll::Launch(person, velocity, 0, {.bound = false});
  if (outcome == GimmickRagdoll::InRope) CalmBound(person);
  if (outcome) SoundKnock(*person, velocity);
  return outcome;
}

bool GimmickVehicleKit::SpinAsOneBody(Person* person, Vec3 omega) {
  const Rigidbody* hips = HipsOf(person);
  if (!hips) return false;
  const Vec3 center = hips->WorldCenterOfMass();
  for (const RagdollPart& part : person->controller->Parts()) {
    if (!part.body) continue;
    Rigidbody& body = *part.body;
    body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), 1.5f * Length(omega)));
    body.SetAngularVelocity(omega);
    body.SetVelocity(body.Velocity() + Cross(omega, body.WorldCenterOfMass() - center));
  }
  return true;
}

Vec3 GimmickVehicleKit::RunOverVelocity(Vec3 center, Vec3 contact, Vec3 heading, float horizontalSpeed, float upSpeed) {
  const Vec3 away = Flat(contact - center);
  return DirectionOr(LengthSquared(away) < 1e-4f ? Flat(heading) : away, Forward) * std::max(horizontalSpeed, 0.0f) +
         Up * std::max(upSpeed, 0.0f);
}

Vec3 GimmickVehicleKit::RunOverSpinAxis(Vec3 velocity) {
  const Vec3 way = Flat(velocity);
  return LengthSquared(way) < 1e-6f ? Right : Cross(Up, Normalize(way));
}

Vec3 GimmickVehicleKit::SqueezeOut(Vec3 middle, float halfWidth, Vec3 body) {
  constexpr float metersToSpeed = 2.5f;  // 1/s: they fly for less than half a second
  const float inside = halfWidth - Length(Flat(body - middle));
  return inside > 0 ? DirectionOr(Flat(body - middle), Vec3(0, 0, -1)) * ((inside + 0.5f) * metersToSpeed) : Zero;
}

void GimmickVehicleKit::MakeDynamic(Rigidbody* body, Vec3 velocity) {
  if (!body) return;
  body->SetKinematic(false);
  body->SetUseGravity(true);
  body->SetVelocity(velocity);
  body->Wake();
}

void GimmickVehicleKit::Terrify(Person* person, const Clip& scream, float screamVolume) {
  if (!person) return;
  SeManager::Instance().PlayVaried(scream, screamVolume, 0.92f, 1.12f);
  if (auto* face = person->Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->SetBindEffectExpression(ExpressionType::Terrified);
}

Bola::BolaGameController* GimmickVehicleKit::GameOf(const Component* context) {
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  return level ? level->Owner().InChildren<Bola::BolaGameController>(Search::IncludeInactive) : nullptr;
}

void GimmickVehicleKit::NotifyForfeitIn(Bola::IBindable* target, const Component* context, std::string_view reason) {
  auto* game = GameOf(context);
  if (target && game) game->NotifyForfeit(target, reason);
}

// ---- Effects and shots -------------------------------------------------------------------------

void GimmickVehicleKit::PassThrough(const SceneObject& one, const SceneObject& other, bool pass) {
  const auto theirs = CollidersOf(other);
  for (Collider* mine : CollidersOf(one))
    for (Collider* collider : theirs) Physics::IgnorePair(*mine, *collider, pass);
}

SceneObject* GimmickVehicleKit::SpawnFx(const SceneObject* effect, Vec3 at, float scale, float lifetime) {
  SceneObject* fx = effect ? LevelFx::Spawn(effect, at, effect->Rotation()) : nullptr;
  if (!fx) return nullptr;
  if (!Approximately(scale, 1)) LevelFx::Resize(*fx, scale);
  if (lifetime > 0) Destroy(fx, lifetime);
  return fx;
}

bool GimmickVehicleKit::TryClaimShot(int& handledShotId, int shotId) {
  if (shotId == 0 || shotId == handledShotId) return false;
  handledShotId = shotId;
  return true;
}

// ---- On the ground -----------------------------------------------------------------------------

float GimmickVehicleKit::HorizontalDistanceToSegment(Vec3 p, Vec3 a, Vec3 b) {
  return GimmickRagdoll::DistanceToSegment(Flat(p), Flat(a), Flat(b));
}

float GimmickVehicleKit::SideOf(Vec3 origin, Vec3 heading, Vec3 point) {
  return Dot(Flat(point - origin), Cross(Up, Flat(heading))) >= 0 ? 1.0f : -1.0f;
}

Vec3 GimmickVehicleKit::SideLaunchVelocity(Vec3 heading, float side, float sideSpeed, float forwardSpeed,
                                           float upSpeed) {
  const Vec3 way = Flat(heading), forward = LengthSquared(way) > 1e-6f ? Normalize(way) : Forward;
  return Cross(Up, forward) * (Sign(side) * std::max(sideSpeed, 0.0f)) + forward * std::max(forwardSpeed, 0.0f) +
         Up * std::max(upSpeed, 0.0f);
}

float GimmickVehicleKit::YawToward(Vec3 from, Vec3 to) {
  const Vec3 way = Flat(to - from);
  return LengthSquared(way) <= 1e-8f ? 0 : Repeat(YawOf(way), 360);
}

bool GimmickVehicleKit::IsTilted(Vec3 hips, Vec3 head, float upDot) {
  return LengthSquared(head - hips) > 1e-6f && Dot(Normalize(head - hips), Up) < upDot;
}

void GimmickVehicleKit::SpinWheels(std::span<const Ref<SceneObject>> wheels, Vec3 localAxis, float distance,
                                   float radius) {
  if (radius <= 1e-4f) return;
  const Quat turn = AngleAxis(distance / radius * RadToDeg, localAxis);
  for (const Ref<SceneObject>& wheel : wheels)
    if (wheel) wheel->SetLocalRotation(wheel->LocalRotation() * turn);
}

}  // namespace Doduva
