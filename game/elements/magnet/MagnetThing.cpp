/*
 * Moves one thing to a magnet, step by step, and fixes it there. Step asks FreeBody for something
 * that can be moved; as long as the thing is under way, Draw accelerates it, and once it has tired
 * or HasReached says yes, it settles. Only a thing that arrived is welded. It is known either by
 * its metal or by a bare body, and Step treats a missing body differently for the two. PullPoint
 * and FindTumbleCollider serve only pulls with a tumble, which may turn the thing as it flies.
 */
#include "game/elements/magnet/MagnetThing.h"

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/MagnetPullMath.h"
#include "game/elements/magnet/MagnetPullTumble.h"
#include "game/elements/magnet/MagnetTargetFilter.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/things/explosive/BindExplosive.h"

namespace Doduva::Bola {

using Math = MagnetPullMath;

namespace {

// The nearest point of any other shape can't be told.
bool IsMeasurable(const Collider* collider) {
  const auto* mesh = dynamic_cast<const MeshCollider*>(collider);
  // A null collider fails the cast too and ends here as false, so callers needn't check first.
  return collider && !collider->IsTrigger() && (!mesh || mesh->convex);
}

}  // namespace

MagnetThing::MagnetThing(MagneticMetal& metal) : metal_(&metal) {}
MagnetThing::MagnetThing(Rigidbody& body) : body_(&body) {}

Rigidbody* MagnetThing::FreeBody() const {
  if (metal_) return metal_->TryGetFreeBody();
  return body_ && !body_->IsKinematic() ? body_.get() : nullptr;
}

std::optional<Vec3> MagnetThing::Position() const {
  if (metal_) return metal_->Owner().Position();
  return body_ ? std::optional(body_->Owner().Position()) : std::nullopt;
}

void MagnetThing::Step(const MagnetPull& pull) {
  Rigidbody* body = FreeBody();
  isPulled_ = body != nullptr;
  if (!body) {
    // Metal without a free body is tried again at the next step; a bare body that is gone or
    // kinematic is given up at once.
    if (!metal_) Settle();
    return;
  }
  // Tire is called only in steps with a free body, so metal doesn't tire while it is held.
  const bool isOver = Tire(pull), hasReached = HasReached(*body, pull);
  if (!isOver && !hasReached) return Draw(*body, pull);
  Settle();
  // It has settled by now, so a body that may not be welded stays as it is, in its old layer.
  if (!MagnetTargetFilter::AllowWeld(*body)) return;
  if (hasReached) Weld(*body, pull);
  IgnoreFromNowOn(*body);
}

bool MagnetThing::HasReached(const Rigidbody& body, const MagnetPull& pull) {
  const float radius = pull.element->magnet.magnetStickRadius;
  if (Math::Reached(pull.center, body.Position(), radius)) return true;
  // The near side counts as well as the origin: with a radius of 0.7 m, a barrel whose origin is 1
  // m away has arrived once its side is 0.6 m away.
  const auto* collider = body.Owner().Get<Collider>();
  return IsMeasurable(collider) && Math::Reached(pull.center, collider->ClosestPoint(pull.center), radius);
}

void MagnetThing::Draw(Rigidbody& body, const MagnetPull& pull) {
  const MagnetTuning& magnet = pull.element->magnet;
  const Vec3 change = Math::PullDeltaV(pull.center, body.Position(), body.Velocity(), magnet.magnetMaxSpeed,
                                       magnet.magnetPullAccel, Time::Step());
  body.Wake();
  // Cancels this step's gravity, so that the pull alone steers: at 9.81 m/s² and a step of 0.02 s
  // that is 0.196 m/s upwards.
  body.AddForce(-Physics::Gravity() * Time::Step(), Push::VelocityChange);
  // Change times mass as an impulse speeds up the centre of mass just as the plain velocity change
  // does; applied off centre, it adds a turn.
  if (pull.tumble)
    body.AddForceAt(change * body.Mass(), PullPoint(body, pull), Push::Impulse);
  else
    body.AddForce(change, Push::VelocityChange);
}

void MagnetThing::Weld(Rigidbody& body, const MagnetPull& pull) {
  constexpr float slack = 0.03f, turn = 10;  // m, degrees
  auto& joint = pull.anchor.Owner().Add<ConfigurableJoint>();
  // The anchor is where the body is right now, so the joint holds it there instead of tugging it
  // to the coil's middle.
  joint.SetAnchor(pull.anchor.Owner().PointToLocal(body.Position()));
  joint.SetConnected(&body);
  joint.SetConnectedAnchor(Zero);
  joint.collide = true;
  joint.Slacken(slack, turn, {pull.element->magnet.magnetStickSpring, pull.element->magnet.magnetStickDamper});

  auto* explosive = body.Owner().Get<BindExplosive>();
  if (!explosive || !explosive->CanIgnite()) return;
  // Added before the ignition below, so that the weld goes whenever the blast comes.
  explosive->Exploded().Add(&joint, [weld = &joint] { Destroy(weld); });
  // What hangs on the magnet flies as one: aside it would leave the picture before it falls.
  explosive->externalBlastSpeed *= 0.2f;
  explosive->TryIgniteExternally(pull.element);
}

// Bolas pass through what a magnet has gathered, and the next one leaves it alone.
void MagnetThing::IgnoreFromNowOn(Rigidbody& body) {
  if (const int debris = Layers::Named("Debris"); debris >= 0) body.Owner().SetLayerInChildren(debris);
}

// ---- How it turns on its way ---------------------------------------------------------------------

void MagnetThing::FindTumbleCollider(const Rigidbody& body, float magnetizationScale) {
  // Measured once, even if no collider is found: later colliders and another scale change nothing.
  if (std::exchange(isMeasured_, true)) return;
  for (Collider* collider : body.Owner().AllInChildren<Collider>())
    if (!collider_ && collider->Body() == &body && IsMeasurable(collider)) collider_ = collider;
  if (!collider_) return;
  const Vec3 extents = collider_->WorldBounds().Size() * 0.5f;
  // The offset is worked out along the world's axes, then turned into the body's space, so that it
  // can follow the body's rotation. Things of the same name get the same seed within a run.
  magnetization_ = Inverse(body.Rotation()) *
                   Math::MagnetizationOffset(extents, static_cast<int>(std::hash<std::string>()(body.Owner().Name())),
                                             magnetizationScale);
}

Vec3 MagnetThing::PullPoint(const Rigidbody& body, const MagnetPull& pull) {
  constexpr float belowBand = 0.3f;  // m under its bottom over which it stops turning
  FindTumbleCollider(body, pull.tumble->magnetizationScale);
  // A pull through the centre of mass doesn't turn the body, hence the fallback wherever tumbling
  // is out of the question.
  const Vec3 middle = body.WorldCenterOfMass();
  if (!collider_ || !collider_->IsActiveAndEnabled()) return middle;
  const float weight = Math::TumbleWeight(pull.center.y, collider_->WorldBounds().Min().y, belowBand);
  if (weight <= 0) return middle;
  const Vec3 point = Math::TumblePullPoint(middle, collider_->ClosestPoint(pull.center), pull.tumble->nearFaceBlend,
                                           body.Rotation() * magnetization_);
  return Lerp(middle, point, weight);
}

}  // namespace Doduva::Bola
