// What a flying bola strikes besides its targets: loose bodies, walls and floors.
//
// Its middle is swept over the way of each physics step, once against bodies and once, much thinner so that it doesn't
// catch on every edge, against scenery.
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/things/BolaBindableBlockers.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaEnvSurfaceProxy.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"
#include "game/rope/BolaSimulation.h"

namespace Doduva::Bola {

namespace {

constexpr float LeastWay = 1e-5f;  // m, that is worth a sweep

// The rope itself wraps bind targets or turns them down.
bool IsLeftToTheRope(const Rigidbody& body) {
  return body.Owner().InParents<IBindable>() && !BolaBindableBlockers::Blocks(&body);
}

}  // namespace

void BolaView::TryObstacleHit(Vec3 from, Vec3 to) {
  const float way = Distance(from, to);
  if (!config_->obstacleHitEnabled || way < LeastWay) return;
  const Vec3 direction = (to - from) / way;
  const std::optional<Hit> hit =
      Physics::SphereCast(from, config_->obstacleHitRadius, direction, way, config_->obstacleHitMask);
  if (!hit || !hit->body || IsLeftToTheRope(*hit->body)) return;

  const float speed = Length(sim_->FlightVelocity());
  if (!sim_->TryBounceOff(hit->point, hit->normal)) return;

  auto* receiver = hit->body->Owner().InParents<IBolaObstacleHitReceiver>();
  if (receiver && receiver->DropsBolaAtFoot()) sim_->DeadenBounce();
  if (!hit->body->IsKinematic() && !(receiver && receiver->OwnsObstacleImpulse()))
    hit->body->AddForceAt(direction * config_->obstacleHitImpulse, hit->point, Push::Impulse);
  if (receiver) receiver->OnBolaObstacleHit({hit->point, direction, element_.get(), speed, this});
}

void BolaView::TryEnvHit(Vec3 from, Vec3 to) {
  const float way = Distance(from, to);
  if (!sim_->EnvHitEnabled() || way < LeastWay) return;
  const std::optional<Hit> hit = Physics::SphereCast(from, config_->envHitRadius, to - from, way, config_->envHitMask);
  if (!hit || !IsEnvBounceSurface(hit->collider)) return;
  sim_->TryEnvContact(hit->point, hit->normal, config_->envHitRadius + EnvFloorGraceHoverMargin);
}

bool BolaView::IsEnvBounceSurface(const Collider* collider) {
  if (!collider || collider->Body()) return false;
  const SceneObject& object = collider->Owner();
  if (object.InParents<IBindable>()) return false;
  return object.InParents<BolaEnvSurfaceProxy>() || object.InParents<Renderer>();
}

}  // namespace Doduva::Bola
