/*
 * Throws a can's contents out through its mouth, once, after a bind or a hard enough blow. Bind
 * progress notes when the rope was last at work, so that OnContactBegin can ignore the bumps it
 * causes. Both causes lead to Burst, which parts the contents from the can, gathers the pieces and
 * hands them one by one to LaunchPiece. Without contentsRoot nothing bursts.
 */
#include "game/things/TrashCanBurst.h"

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

COMPONENT(TrashCanBurst);

namespace {
// What is seen flies as a whole, with all below it.
void CollectPieces(const SceneObject& from, std::vector<SceneObject*>& into) {
  // Stops at the first renderer on the way down: a bottle with its label below it is one piece,
  // while a bare group is opened up and its children fly separately.
  for (SceneObject* child : from.Children()) {
    if (child->Get<Renderer>())
      into.push_back(child);
    else
      CollectPieces(*child, into);
  }
}
}  // namespace

void TrashCanBurst::OnCreate() {
  prop_ = Owner().Get<BindableProp>();
  createdTime_ = Time::Now();
  if (!contentsRoot)
    Log::Warning(fmt::format("[TrashCanBurst] {}: contentsRoot 未設定。噴き出しは起きない", Owner().Name()), this);
}

void TrashCanBurst::OnEnable() {
  if (!prop_) return;
  prop_->BindProgressEvent.Add(this, [this](float) { lastWrapTime_ = Time::Now(); });
  prop_->BindReactionEvent.Add(this, [this](IBindable&) { Burst("bind"); });
}
void TrashCanBurst::OnDisable() {
  if (!prop_) return;
  prop_->BindProgressEvent.Remove(this);
  prop_->BindReactionEvent.Remove(this);
}

// Somebody who walks into it is slower than 2 m/s. While a rope pulls it against others it waits for the bind.
void TrashCanBurst::OnContactBegin(const Contact& contact) {
  constexpr float windingSeconds = 0.1f;  // since it last heard of the rope
  // A speed threshold of 0 or less turns blows off and leaves the bind alone to burst it. Contacts
  // soon after creation don't count either.
  if (burst_ || impactSpeedThreshold <= 0 || Time::Now() - createdTime_ < impactGraceSeconds) return;
  if (Time::Now() - lastWrapTime_ < windingSeconds) return;
  const float speed = Length(contact.relativeVelocity);
  // Both have to be reached: something light can be fast with little impulse, and a heavy push can
  // have much impulse at low speed.
  if (speed < impactSpeedThreshold || contact.impulse < impactImpulseThreshold) return;
  Burst(fmt::format("impact {:.1f}m/s {:.1f}Ns by {}", speed, contact.impulse,
                    contact.other ? contact.other->Owner().Name() : "?"));
}

void TrashCanBurst::Burst(std::string_view reason, float speedScale) {
  // The flag is set after this check, so a call without contents doesn't use up the one burst.
  if (burst_ || !contentsRoot) return;
  burst_ = true;
  contentsRoot->SetName(Owner().Name() + "_Debris");
  // Moved up beside the can, or the pieces would go on being carried along by its transform.
  contentsRoot->SetParent(Owner().Parent());

  std::vector<SceneObject*> pieces;
  CollectPieces(*contentsRoot, pieces);
  const int layer = Layers::Named(debrisLayerName);
  if (layer < 0)
    Log::Warning(fmt::format("[TrashCanBurst] {}: レイヤー '{}' が無い。デブリがボーラの障害物弾き対象のままになる",
                             Owner().Name(), debrisLayerName),
                 this);
  SeManager::Instance().PlayVaried(burstSe, 1, 0.92f, 1.1f);
  const Vec3 mouth = Owner().Up();
  for (SceneObject* piece : pieces) {
    if (layer >= 0) piece->SetLayerInChildren(layer);
    // Contents may be kept from being drawn while they are inside; without this they would fly
    // unseen.
    for (Renderer* renderer : piece->AllInChildren<Renderer>()) renderer->forceOff = false;
    GimmickVehicleKit::PassThrough(Owner(), *piece);  // or it would burst out through its sides
    // A negative scale becomes 0: the pieces then get no push of their own and leave with what
    // they inherit from the can.
    LaunchPiece(*piece, mouth, std::max(speedScale, 0.0f));
  }
  Log::Info(
      fmt::format("[TrashCanBurst] {}: burst ({}) items={} mouth=({:.2f}, {:.2f}, {:.2f}) speed×{}", Owner().Name(),
                  reason, pieces.size(), mouth.x, mouth.y, mouth.z, std::round(speedScale * 100) / 100),
      this);
}

void TrashCanBurst::LaunchPiece(SceneObject& piece, Vec3 mouth, float speedScale) const {
  const bool isLid = &piece == lid.get();
  auto& body = piece.GetOrAdd<Rigidbody>();
  body.SetKinematic(false);
  body.SetUseGravity(true);
  body.SetMass(isLid ? lidMass : itemMass);
  body.SetInterpolate(true);
  body.SetDetection(CollisionDetection::Speculative);

  // The random part is at most `spread` long and the push toward the mouth is `upBias` long, so
  // with upBias above spread no piece starts back into the can.
  const Vec3 direction = DirectionOr(Random::InUnitSphere() * spread + mouth * upBias, mouth);
  const float speed = Random::Range(speedMin, speedMax) * (isLid ? lidSpeedScale : 1) * speedScale;
  const Rigidbody* can = prop_ ? prop_->Body() : nullptr;
  // Taken at the piece's own place, so in a can that spins, pieces far from the axis inherit more
  // than those near it.
  const Vec3 inherited = can ? can->VelocityAt(piece.Position()) * inheritCanVelocity : Zero;
  body.SetVelocity(inherited + direction * speed);
  const float spin = spinDeg * DegToRad;
  // Raised before the spin is set, since a body's limit would otherwise cut it down; a higher
  // limit is kept.
  body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), spin));
  body.SetAngularVelocity(Random::InUnitSphere() * spin);
}

}  // namespace Doduva::Bola
