/*
 * Turns strikes, nearby elements and outside ignition into either a bounce or a pop. A bounce sets
 * velocity and spin afresh and can happen again after a short cooldown. Pop() runs once for each
 * object: it takes the place and velocity, makes the object vanish, plays the effects, leaves
 * pieces of the skin and raises Popped last. The pieces are objects of their own beside it, and a
 * routine shrinks and destroys them.
 */
#include "game/things/InflatablePop.h"

#include "engine/base/Random.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/BindExplosionUtil.h"

namespace Doduva::Bola {

COMPONENT(InflatablePop);

namespace {
constexpr float Tumble = 0.25f;  // of the roll, about any axis
}

bool InflatablePop::PopsNear(const BolaElementDefinition* element, Vec3 point, Vec3 center, float radius,
                             float height) {
  // Height is measured up and down from the centre, apart from the circle on the floor: with 2.5
  // m, a fire 3 m below does nothing even if it is straight underneath. A radius of 0 turns this
  // off.
  return radius > 0 && element && PopsOn(element->kind) && std::abs(point.y - center.y) <= height &&
         IgniteOnElement::WithinCircleXZ(point, center, radius);
}

Vec3 InflatablePop::BounceVelocity(Vec3 direction, float speed, float upSpeed) {
  const Vec3 way = Flat(direction);
  // A strike from straight above or below has no way along the floor, so it only hops.
  return (LengthSquared(way) > 1e-6f ? Normalize(way) * speed : Zero) + Up * upSpeed;
}

Vec3 InflatablePop::RollAxis(Vec3 direction) {
  const Vec3 way = Flat(direction);
  // For a way along +X this gives −Z, about which the top moves toward +X.
  return LengthSquared(way) > 1e-6f ? Cross(Up, Normalize(way)) : Zero;
}

Vec3 InflatablePop::PieceScale(int index, float scale, float squash) {
  // With a scale of 0.8 the first piece is 0.8 wide and the others 0.4; a squash of 0.12 makes
  // them 0.096 and 0.048 thick.
  const float size = index == 0 ? scale : scale * 0.5f;
  return {size, size * squash, size};
}

void InflatablePop::OnCreate() { body_ = Owner().Get<Rigidbody>(); }
void InflatablePop::OnEnable() { ElementFieldHub::Register(this); }
void InflatablePop::OnDisable() { ElementFieldHub::Unregister(this); }

// ---- What reaches it -------------------------------------------------------------------------------

void InflatablePop::OnBolaObstacleHit(const Strike& strike) {
  // The cooldown is checked in Bounce() alone, so fire or electricity pops it even right after a
  // bounce.
  if (strike.element && PopsOn(strike.element->kind))
    Pop("hit:" + ToText(strike.element->kind));
  else
    Bounce(strike.direction);
}

void InflatablePop::OnElementBindReaction(BolaView&, Vec3 point, const Element& element) {
  if (PopsNear(element.get(), point, Center(), nearRadius, nearHeight)) Pop("bind:" + ToText(element->kind));
}

void InflatablePop::OnElementLanded(BolaView&, Vec3 point, const Element& element) {
  if (PopsNear(element.get(), point, Center(), nearRadius, nearHeight)) Pop("land:" + ToText(element->kind));
}

bool InflatablePop::TryIgniteExternally(const Element& element) {
  // False tells the caller that nothing was lit: it has popped already or is switched off. A null
  // element still pops it.
  if (!CanIgnite()) return false;
  Pop("ignite:" + (element ? ToText(element->kind) : "fire"));
  return true;
}

void InflatablePop::Bounce(Vec3 direction) {
  // lastHitTime_ begins at minus infinity, so the first strike always gets past the cooldown.
  if (isPopped_ || !body_ || body_->IsKinematic() || Time::Now() - lastHitTime_ < hitCooldown) return;
  lastHitTime_ = Time::Now();
  ++bounceCount_;
  const float roll = rollDeg * DegToRad;
  // Raised before the spin is set, or the body would clamp it. A roll of 540 degrees/s with a
  // tumble of up to a quarter more needs 675, about 11.8 rad/s.
  body_->SetMaxAngularSpeed(std::max(body_->MaxAngularSpeed(), roll * (1 + Tumble)));
  body_->Wake();
  // Set, not added: repeated strikes do not build up speed.
  body_->SetVelocity(BounceVelocity(direction, hitSpeed, hitUpSpeed));
  body_->SetAngularVelocity(RollAxis(direction) * roll + Random::InUnitSphere() * (roll * Tumble));
}

// ---- The end of it ---------------------------------------------------------------------------------

void InflatablePop::Pop(const std::string& reason) {
  // Marked before anything else, so that whatever the steps below set off cannot pop it a second
  // time.
  if (std::exchange(isPopped_, true)) return;
  popReason_ = reason;
  const Vec3 center = Center();
  // Taken before Vanish() touches the object, for the pieces to inherit. A kinematic body passes
  // on none.
  const Vec3 velocity = body_ && !body_->IsKinematic() ? body_->Velocity() : Zero;
  BindExplosionUtil::Vanish(Owner());
  LevelFx::Spawn(popFx.get(), center, popFxScale, popFxLifetime);
  SeManager::Instance().PlayVaried(popSe, popSeVolume, 0.95f, 1.1f);
  LeavePieces(center, velocity);
  Log::Info(fmt::format("[InflatablePop] {}: pop ({}) at=({:.2f}, {:.2f}, {:.2f})", Owner().Name(), reason, center.x,
                        center.y, center.z),
            this);
  Popped(*this);
}

void InflatablePop::LeavePieces(Vec3 center, Vec3 velocity) {
  // Finds the skin even if its object is inactive by now. Without a mesh no pieces are left, but
  // the pop goes on.
  const auto* skin = Owner().InChildren<MeshRenderer>(Search::IncludeInactive);
  if (!skin || !skin->mesh) return;
  const int layer = Layers::Named(pieceLayerName);
  std::vector<Ref<SceneObject>> pieces;
  for (int i = 0; i < pieceCount; ++i) {
    auto& piece = *new SceneObject(fmt::format("{}_Deflated{}", Owner().Name(), i), Owner().Parent());
    // An unknown layer name gives a negative number, and the piece keeps its default layer.
    if (layer >= 0) piece.SetLayer(layer);
    const Vec2 aside = Random::InUnitCircle() * 0.15f;
    const float pitch = Random::Range(-12.0f, 12.0f), yaw = Random::Range(0.0f, 360.0f),
                bank = Random::Range(-12.0f, 12.0f);
    piece.SetPose(center + Vec3(aside.x, 0, aside.y), Euler(pitch, yaw, bank));
    piece.SetLocalScale(skin->Owner().Scale() * PieceScale(i, pieceScale, pieceSquash));
    auto& look = piece.Add<MeshRenderer>();
    look.mesh = skin->mesh;
    look.SetMaterials(skin->Materials());
    pieces.emplace_back(&piece);
    // Without a collider and a body nothing moves it; it still shrinks with the rest.
    if (piecesFloat) continue;

    piece.Add<BoxCollider>();
    auto& body = piece.Add<Rigidbody>();
    body.SetMass(0.05f);
    body.SetDamping(3);
    body.SetAngularDamping(2);
    const Vec2 spread = Random::InUnitCircle() * pieceSpread;
    // At a share of 0.3, a ball flying at 4 m/s hands on 1.2 m/s; the upward speed varies by a
    // fifth either way.
    body.SetVelocity(velocity * pieceInherit + Vec3(spread.x, pieceUpSpeed * Random::Range(0.8f, 1.2f), spread.y));
    body.SetAngularVelocity(Random::InUnitSphere() * 6.0f);
  }
  if (!pieces.empty()) Start(FadePieces(std::move(pieces)));
}

Routine InflatablePop::FadePieces(std::vector<Ref<SceneObject>> pieces) {
  std::vector<Vec3> scales;
  for (const auto& piece : pieces) scales.push_back(piece->LocalScale());
  const float start = Time::Now();
  for (float age = 0; age < pieceLifetime; age = Time::Now() - start) {
    // With a lifetime of 6 s and 0.5 s of shrinking, pieces keep their size until 5.5 s and are at
    // half by 5.75 s. The lower bound avoids dividing by zero.
    const float size = std::min((pieceLifetime - age) / std::max(pieceShrinkSeconds, 0.001f), 1.0f);
    // Scales are taken from the stored start values, so the shrinking does not compound from frame
    // to frame. A piece may have been destroyed elsewhere in the meantime.
    for (std::size_t i = 0; size < 1 && i < pieces.size(); ++i)
      if (pieces[i]) pieces[i]->SetLocalScale(scales[i] * size);
    co_await NextFrame();
  }
  for (const auto& piece : pieces) Destroy(piece.get());
}

}  // namespace Doduva::Bola
