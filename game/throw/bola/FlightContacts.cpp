/*
 * Sweeps the middle of a flying bola along its way and lets the rope react to the first thing in
 * it. Sweep drops tiny ways, then tries bodies, which the rope may bounce off and which get a push
 * and a message, and after that scenery, which only the rope hears of. The two don't overlap: a
 * hit without a body is no obstacle, and a collider with one is no scenery. Enabled targets are
 * left out of both, save for bodies that are declared blockers.
 */
#include "game/throw/bola/FlightContacts.h"

#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/BolaSimulation.h"
#include "game/things/BolaBindableBlockers.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaEnvSurfaceProxy.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {

namespace {

constexpr float LeastWay = 1e-5f;  // m, that is worth a sweep

bool IsHidden(const Rigidbody* body) {
  const auto* person = body ? body->Owner().InParents<RagdollBindable>() : nullptr;
  return person && person->IsWrapHidden();
}

// Who hides in something isn't there, even where his nose sticks out of it.
std::optional<Hit> FirstInTheWay(Vec3 from, float radius, Vec3 direction, float way, unsigned layers) {
  const std::optional<Hit> hit = Physics::SphereCast(from, radius, direction, way, layers);
  // The costlier sweep for several hits is needed only if the first one is hidden.
  if (!hit || !IsHidden(hit->body)) return hit;
  std::array<Hit, 64> room;
  for (const Hit& next : Physics::SphereCastAll(room, from, radius, direction, way, layers))
    if (next.distance > 0 && !IsHidden(next.body)) return next;
  return std::nullopt;
}

}  // namespace

void FlightContacts::Sweep(BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to) {
  // TryObstacleHit divides by this distance, so a way near zero must end here.
  if (Distance(from, to) < LeastWay) return;
  TryObstacleHit(bola, rope, from, to);
  TryEnvHit(bola, rope, from, to);
}

void FlightContacts::TryObstacleHit(BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to) {
  const ContactTuning& tuning = *bola.Config();
  if (!tuning.obstacleHitEnabled) return;
  const float way = Distance(from, to);
  const Vec3 direction = (to - from) / way;
  const std::optional<Hit> hit = FirstInTheWay(from, tuning.obstacleHitRadius, direction, way, tuning.obstacleHitMask);
  // A target's body is let through, or the bola would bounce off what it should wrap, unless it
  // counts as a blocker.
  if (!hit || !hit->body || (IsOfTarget(hit->body->Owner()) && !BolaBindableBlockers::Blocks(hit->body))) return;

  // Read before the bounce, which changes the flight; the receiver is told how fast the bola came.
  const float speed = Length(rope.FlightVelocity());
  // If the rope refuses the bounce, the body gets neither push nor message.
  if (!rope.TryBounceOff(hit->point, hit->normal)) return;

  auto* receiver = hit->body->Owner().InParents<IBolaObstacleHitReceiver>();
  if (receiver && receiver->DropsBolaAtFoot()) rope.DeadenBounce();
  // The push goes along the flight, not along the surface's normal. Kinematic bodies don't answer
  // to impulses, and some receivers keep the push to themselves.
  if (!hit->body->IsKinematic() && !(receiver && receiver->OwnsObstacleImpulse()))
    hit->body->AddForceAt(direction * tuning.obstacleHitImpulse, hit->point, Push::Impulse);
  if (receiver) receiver->OnBolaObstacleHit({hit->point, direction, bola.Element().get(), speed, &bola});
}

void FlightContacts::TryEnvHit(const BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to) {
  constexpr float hoverMargin = 0.01f;  // m over a floor along which it skims
  const ContactTuning& tuning = *bola.Config();
  if (!rope.EnvHitEnabled()) return;
  const std::optional<Hit> hit =
      Physics::SphereCast(from, tuning.envHitRadius, to - from, Distance(from, to), tuning.envHitMask);
  // With the default radius the middle is held 0.05 + 0.01 = 0.06 m off the surface.
  if (hit && IsEnvBounceSurface(hit->collider))
    rope.TryEnvContact(hit->point, hit->normal, tuning.envHitRadius + hoverMargin);
}

bool FlightContacts::IsEnvBounceSurface(const Collider* collider) {
  if (!collider || collider->Body()) return false;
  const SceneObject& object = collider->Owner();
  return !IsOfTarget(object) && (object.InParents<BolaEnvSurfaceProxy>() || object.InParents<Renderer>());
}

// Climbs from the object to the root; a single enabled bindable on the way is enough, so a child
// collider counts with its parent.
bool FlightContacts::IsOfTarget(const SceneObject& object) {
  const auto isOn = [](const IBindable* target) { return dynamic_cast<const Component&>(*target).IsEnabled(); };
  for (const SceneObject* above = &object; above; above = above->Parent())
    if (std::ranges::any_of(above->GetAll<IBindable>(), isOn)) return true;
  return false;
}

}  // namespace Doduva::Bola
