/*
 * Takes a pane from whole through cracked or frozen to broken. Strikes of a bola, ice that lands
 * nearby and bodies that touch it lead to Freeze, ShowCrack or Break. The shards are cut at the
 * start and wait inactive; Break hides the pane, tells its listeners and throws them. FadeShards
 * then shrinks them and hides them.
 */
#include "game/gimmicks/water/tanks/ShatterGlassPane.h"

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/water/tanks/GlassShards.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(ShatterGlassPane);

namespace {
bool IsIce(const Bola::BolaElementDefinition* element) {
  return element && element->kind == Bola::BolaElementKind::Ice;
}
}  // namespace

void ShatterGlassPane::OnEnable() { Bola::ElementFieldHub::Register(this); }
void ShatterGlassPane::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void ShatterGlassPane::OnStart() {
  auto& glass = *Owner().Get<MeshRenderer>();
  // Without a mesh there are no shards, but the pane can still break.
  if (!glass.mesh) return;
  shards_ = &GlassShards::CutFrom(glass, shape == GlassShape::Cylinder, shardCount);
  ShowShardsIn(shardMaterial);
}

void ShatterGlassPane::ShowShardsIn(const std::shared_ptr<Material>& material) const {
  // Without a material the shards keep those they took over from the glass.
  if (!material || !shards_) return;
  for (SceneObject* shard : shards_->Children()) shard->Get<MeshRenderer>()->SetMaterials({material});
}

// ---- What it meets -----------------------------------------------------------------------------------

void ShatterGlassPane::OnBolaObstacleHit(const Strike& strike) {
  // One throw counts once, even if the bola touches the glass again. A strike without a bola can't
  // be told from another, so each counts.
  if (isBroken_ || (strike.bola && strike.bola == struckBy_.get())) return;
  struckBy_ = strike.bola;
  // Ice freezes even a cracked pane instead of breaking it; the next bola, of ice or not, then
  // breaks it.
  if (IsIce(strike.element) && !isFrozen_) return Freeze(strike.point);
  if (isFrozen_ || isCracked_) return Break(strike.point, strike.direction);
  isCracked_ = true;
  SeManager::Instance().PlayVaried(crackSe, 0.7f, 1.3f, 1.5f);
  ShowCrack(strike.point);
}

void ShatterGlassPane::Chill(Bola::BolaView& bola, Vec3 point, const Element& element) {
  if (isFrozen_ || !IsIce(element.get()) || !StrikeBounds().Contains(point)) return;
  // Remembered so that the same bola, should it go on to hit the glass, doesn't break what it has
  // just frozen.
  struckBy_ = &bola;
  Freeze(point);
}

bool ShatterGlassPane::ShouldBreak(bool frozen, bool isBoundBody, float speed, float breakSpeed,
                                   float frozenBreakSpeed) {
  // Somebody unbound at 5 m/s leaves an unfrozen pane whole, somebody bound breaks it from 0.8
  // m/s. Frozen, it gives way to anything from 0.05 m/s.
  return frozen ? speed >= frozenBreakSpeed : isBoundBody && speed >= breakSpeed;
}

// What already leaned against it when it froze counts, too.
void ShatterGlassPane::OnContactStay(const Contact& contact) {
  if (isFrozen_) Feel(contact);
}

void ShatterGlassPane::Feel(const Contact& contact) {
  // What has no body or is moved by script can't break it, frozen or not.
  if (isBroken_ || !contact.otherBody || contact.otherBody->IsKinematic()) return;
  const auto* person = KnockDown::EnemyOf(contact.other);
  const Vec3 velocity = contact.otherBody->Velocity();
  // On frozen glass the body's own speed counts as well, since the relative one may be next to
  // nothing for what already rests against it.
  const float speed = std::max(Length(contact.relativeVelocity), isFrozen_ ? Length(velocity) : 0);
  if (!ShouldBreak(isFrozen_, person && person->IsBound(), speed, breakSpeed, frozenBreakSpeed)) return;
  const Vec3 at = contact.otherBody->Position();
  // A body that hardly moves gives no direction, so the way from it to the pane is taken.
  Break(contact.points.empty() ? at : contact.points.front().position, DirectionOr(velocity, Owner().Position() - at));
}

// ---- Frozen, cracked ---------------------------------------------------------------------------------

void ShatterGlassPane::Freeze(Vec3 point) {
  constexpr float fxScale = 1.2f, fxSeconds = 3;
  if (isFrozen_ || isBroken_) return;
  isFrozen_ = true;
  ShowCrack(point);
  if (frozenMaterial) Owner().Get<MeshRenderer>()->SetMaterials({frozenMaterial});
  // The shards have to change along with the pane, or it would break into unfrozen pieces.
  ShowShardsIn(frozenMaterial);
  LevelFx::Spawn(freezeFx.get(), Owner().Position(), fxScale, fxSeconds);
}

// Once, where it was hit first, and so that all of it is on the glass.
void ShatterGlassPane::ShowCrack(Vec3 point) {
  constexpr float lift = 0.013f;  // m in front of the glass
  const auto& mesh = Owner().Get<MeshRenderer>()->mesh;
  // A decal that already shows stays where it is, so freezing a cracked pane doesn't move the
  // crack.
  if (!crackDecal || crackDecal->IsActive() || !mesh) return;
  // Half a height of 0.8 m less a margin of 0.35 leaves 0.45 m up and down. On glass smaller than
  // the margin it is 0, and the crack sits at mid-height.
  const Vec3 room = glm::max(mesh->bounds.extents - Vec3(crackEdgeMargin), Zero);
  Vec3 at = Owner().PointToLocal(point);
  at.y = Clamp(at.y, mesh->bounds.center.y - room.y, mesh->bounds.center.y + room.y);
  if (shape == GlassShape::Cylinder) {
    const Vec3 outward = GlassShards::OutwardAt(at);
    // The bounds' half width serves as the radius, and the decal is turned to face the axis.
    crackDecal->SetLocalPose(outward * (mesh->bounds.extents.x + lift) + Up * at.y, LookRotation(-outward));
  } else {
    crackDecal->SetLocalPosition({Clamp(at.x, -room.x, room.x), at.y, mesh->bounds.Min().z - lift});
  }
  crackDecal->SetActive(true);
}

// ---- To pieces ---------------------------------------------------------------------------------------

void ShatterGlassPane::Break(Vec3 point, Vec3 direction) {
  // Set before anything else, so that further contacts, or a listener of Broken, can't break it a
  // second time.
  if (std::exchange(isBroken_, true)) return;
  Owner().Get<MeshRenderer>()->SetEnabled(false);
  if (crackDecal) crackDecal->SetActive(false);
  // Off before the shards appear in the same place, or they would collide with the pane they came
  // from.
  for (Collider* collider : Owner().GetAll<Collider>()) collider->SetEnabled(false);
  SeManager::Instance().PlayVaried(breakSe, 1, 0.9f, 1.05f);
  LevelFx::Spawn(burst.get(), point, 1, 0);
  Broken(*this, point, direction);
  const Vec3 through = Owner().Forward();
  // The shards leave at right angles to a flat pane, on the side to which the blow was going.
  if (shards_) ThrowShards(point, Dot(direction, through) < 0 ? -through : through);
}

// A round glass bursts outward on all sides.
void ShatterGlassPane::ThrowShards(Vec3 point, Vec3 push) {
  const int layer = Layers::Named(debrisLayerName);
  // A name that isn't a layer gives a negative number; the shards then keep their layer and
  // collide with one another.
  if (layer >= 0) shards_->SetLayerInChildren(layer);
  shards_->SetActive(true);
  for (SceneObject* shard : shards_->Children()) {
    auto& body = *shard->Get<Rigidbody>();
    body.SetMass(shardMass);
    // The body would otherwise cap the spin at its own limit; 300 degrees/s are about 5.2 rad/s.
    body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), spinDeg * DegToRad));
    if (layer >= 0) shard->Get<Collider>()->SetExcludedLayers(1u << layer);
    const Vec3 away = shape == GlassShape::Cylinder ? shard->Forward() : push;
    body.SetVelocity(ShardVelocity(point, shard->Position(), away) + Random::InUnitSphere() * jitterSpeed);
    body.SetAngularVelocity(Random::InUnitSphere() * (spinDeg * DegToRad));
  }
  Start(FadeShards());
}

Vec3 ShatterGlassPane::ShardVelocity(Vec3 impact, Vec3 shard, Vec3 push) const {
  // Only the part along the glass is kept. A shard right at the impact has no direction and gets
  // the push alone.
  const Vec3 sideways = ProjectOnPlane(DirectionOr(shard - impact, Zero), push);
  // A shard 1 m to the side is slowed by 1 + 1.2 = 2.2: about 0.55 m/s sideways and 1.1 m/s along
  // the push.
  return (sideways * spreadSpeed + push * pushSpeed) / (1 + Distance(shard, impact) * falloffPerMeter);
}

float ShatterGlassPane::ShrinkScale(float age, float lifetime, float shrinkSeconds) {
  // With a lifetime of 3.5 s and 0.5 s to shrink, it is 1 until 3 s, 0.5 at 3.25 s and 0 at the
  // end.
  return Clamp01((lifetime - age) / std::max(shrinkSeconds, 0.001f));
}

Routine ShatterGlassPane::FadeShards() {
  co_await Seconds(shardLifetime - shrinkSeconds);
  // Set back from the moment the wait really ended, so that a late frame doesn't eat into the
  // shrinking.
  const float from = Time::Now() - (shardLifetime - shrinkSeconds);
  while (Time::Now() - from < shardLifetime) {
    for (SceneObject* shard : shards_->Children())
      shard->SetLocalScale(ShrinkScale(Time::Now() - from, shardLifetime, shrinkSeconds));
    co_await NextFrame();
  }
  shards_->SetActive(false);
}

}  // namespace Doduva
