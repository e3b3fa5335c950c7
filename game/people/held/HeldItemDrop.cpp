// How it leaves the hand, lands, and pins its holder.
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorFxRotation.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/held/HeldItem.h"
#include "game/sound/SeManager.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;

namespace {
constexpr int LeastPinIterations = 10;
// Closer than this between the centers of mass counts as lying across the chest. SeekChest stops
// at twice this, 0.8 m, once the item has touched something.
constexpr float ChestReach = 0.4f;  // m

std::vector<Collider*> CollidersOf(const SceneObject& object, Search search) {
  return object.AllInChildren<Collider>(search);
}

template <class Each>
void EachPair(const std::vector<Collider*>& some, const std::vector<Collider*>& others, Each&& each) {
  for (Collider* a : some)
    for (Collider* b : others) each(*a, *b);
}

// Takes the collider on the object of each part's body, and passes over parts that lack either.
std::vector<Collider*> PartColliders(const ActiveRagdoll::ActiveRagdollController& holder, bool armsAlone) {
  std::vector<Collider*> found;
  for (const RagdollPart& part : holder.Parts()) {
    Collider* collider = part.body ? part.body->Owner().Get<Collider>() : nullptr;
    if (collider && (!armsAlone || HeldItem::IsArm(part.id))) found.push_back(collider);
  }
  return found;
}
}  // namespace

void HeldItem::OnEnable() {
  // Listens only while enabled, so a disabled item doesn't let go when its holder is bound.
  if (bindable_) bindable_->BindReactionEvent.Add(this, &HeldItem::HandleBindReaction);
}
void HeldItem::OnDisable() {
  if (bindable_) bindable_->BindReactionEvent.Remove(this);
}

// An item that is never let go of but follows the hand's rotation is frozen in its present pose.
// Others that stay go on gripping as before.
void HeldItem::HandleBindReaction() {
  if (releaseOnBind)
    ReleaseNow();
  else if (!released_ && gripFollowBoneRotation)
    BeginRigidFollow();
}

bool HeldItem::ReleaseNow() {
  if (released_) return false;
  // Stops ApplyFollowNow from putting it back into the hands. Nothing resets it, so an item drops
  // once in its life.
  released_ = true;
  Release();
  return true;
}

// The order matters: colliders have to be there before collisions between pairs can be ignored,
// and droppedBody_ has to be set before ThrowFromHand uses it.
void HeldItem::Release() {
  // Below the controller's object it can still be found by IgnoreSiblingItems of whatever drops
  // later.
  Owner().SetParent(controller_ ? &controller_->Owner() : nullptr);
  PrepareColliders();

  auto& body = Owner().GetOrAdd<Rigidbody>();
  droppedBody_ = &body;
  body.SetKinematic(false);
  body.SetUseGravity(true);
  body.SetMass(mass);
  body.SetDamping(dropLinearDamping);
  body.SetAngularDamping(dropAngularDamping);
  body.SetInterpolate(true);
  if (continuousCollision) body.SetDetection(CollisionDetection::ContinuousDynamic);
  if (dropMaxDepenetrationVelocity > 0) body.SetMaxPushOutSpeed(dropMaxDepenetrationVelocity);
  ThrowFromHand();

  if (controller_)
    for (const RagdollPart& part : controller_->Parts()) holderBodies_.push_back(part.body);
  ApplyDropCollision();
  IgnoreSiblingItems();
  if (lifetime > 0) Destroy(&Owner(), lifetime);
  Log::Info(fmt::format("[HeldItem] {}: released (source={}, mass={}, collision={}, upSpeed={:.2f})", Owner().Name(),
                        ToText(sourcePart), mass, ToText(dropCollision), dropUpSpeed));
}

// Enables the existing colliders, then adds a box if there are none, and sets the material last so
// that the new box gets it, too.
void HeldItem::PrepareColliders() {
  if (enableCollidersOnRelease)
    for (Collider* collider : CollidersOf(Owner(), Search::IncludeInactive)) collider->SetEnabled(true);
  EnsureCollider();
  if (dropPhysicsMaterial)
    for (Collider* collider : CollidersOf(Owner(), Search::IncludeInactive)) collider->SetMaterial(dropPhysicsMaterial);
}

void HeldItem::EnsureCollider() {
  if (Owner().InChildren<Collider>()) return;
  const auto* shown = Owner().InChildren<MeshRenderer>();
  if (!shown || !shown->mesh)
    return Log::Warning(
        fmt::format("[HeldItem] {}: MeshFilter が無く BoxCollider を自動生成できません", Owner().Name()), this);
  // The box goes on the object that shows the mesh, because the bounds are in that object's space.
  auto& box = shown->Owner().Add<BoxCollider>();
  box.SetCenter(shown->mesh->bounds.center);
  box.SetSize(shown->mesh->bounds.Size());
}

void HeldItem::ThrowFromHand() {
  Rigidbody& body = *droppedBody_;
  const RagdollPart* hand = controller_ ? controller_->Part(sourcePart) : nullptr;
  Vec3 velocity{};
  if (inheritHandVelocity && hand && hand->body) {
    // Taken at the item's own place, not at the arm's center, so the arm's turning counts:
    // something held farther out flies off faster.
    velocity = hand->body->VelocityAt(Owner().Position()) * velocityScale;
    body.SetAngularVelocity(hand->body->AngularVelocity());
  }
  // The hop is added after velocityScale and so isn't scaled by it. At 1.8 m/s, the cargo recipe's
  // default, it rises about 17 cm.
  body.SetVelocity(velocity + Up * std::max(dropUpSpeed, 0.0f));
  if (dropTorqueImpulse <= 0) return;
  const Vec3 axis = Random::OnUnitSphere();
  body.AddTorque(axis * (dropTorqueImpulse * Random::Value()), Push::Impulse);
}

// ---- What it passes through --------------------------------------------------------------------

void HeldItem::ApplyDropCollision() {
  // HitRagdoll needs no exceptions. HitRagdollExceptArms passes through the arms alone, any other
  // setting through all parts of the holder.
  if (!controller_ || dropCollision == HeldItemDropCollision::HitRagdoll) return;
  EachPair(CollidersOf(Owner(), Search::Active),
           PartColliders(*controller_, dropCollision == HeldItemDropCollision::HitRagdollExceptArms),
           [](Collider& own, Collider& part) { Physics::IgnorePair(own, part); });
}

void HeldItem::IgnoreSiblingItems() {
  if (!ignoreSiblingHeldItems || !controller_) return;
  // Includes inactive ones, since the others may still be held with their colliders disabled. It
  // is enough that one item of a pair asks for this when it drops.
  const auto own = CollidersOf(Owner(), Search::IncludeInactive);
  for (const HeldItem* item : controller_->Owner().AllInChildren<HeldItem>(Search::IncludeInactive))
    if (item != this)
      EachPair(own, CollidersOf(item->Owner(), Search::IncludeInactive),
               [](Collider& a, Collider& b) { Physics::IgnorePair(a, b); });
}

// Works pair by pair: what is clear of an arm collides with it again at once, while an overlapping
// pair waits, or the physics would shove the two apart. True also when there is nothing to
// restore, which ends the retries of OnPhysicsStep.
bool HeldItem::RestoreArmCollision() {
  if (dropCollision != HeldItemDropCollision::HitRagdollExceptArms || !controller_) return true;
  bool isClear = true;
  EachPair(CollidersOf(Owner(), Search::Active), PartColliders(*controller_, true), [&](Collider& own, Collider& arm) {
    const bool overlaps = own.Overlaps(arm);
    if (!overlaps) Physics::IgnorePair(own, arm, false);
    isClear = isClear && !overlaps;
  });
  return isClear;
}

void HeldItem::OnPhysicsStep() {
  if (!released_ || !droppedBody_) return;
  sinceRelease_ += Time::Delta();
  // Tried again at each step after the delay until every pair is clear.
  if (!armCollisionRestored_ && armCollisionRestoreDelay > 0 && sinceRelease_ >= armCollisionRestoreDelay)
    armCollisionRestored_ = RestoreArmCollision();
  // A pin or a failed attempt is final. From then on the steps neither steer the item nor watch
  // it.
  if (!pinRagdollOnLanding || IsPinning() || pinGaveUp_) return;
  SeekChest();
  WatchForPin();
}

// ---- Pinning its holder down -------------------------------------------------------------------

// So that it comes down level on whoever has hopped out from under it, and doesn't roll off them.
void HeldItem::SeekChest() {
  // A spring and a damper toward the torso. 0.1 m aside asks for 3 m/s², and a torso moving away
  // at 0.5 m/s for 4 more. The sum is cut to pinSeekAcceleration.
  constexpr float Stiffness = 30, Damping = 8;  // 1/s², 1/s
  const RagdollPart* torso = controller_ ? controller_->Part(PartId::Torso) : nullptr;
  if (pinSeekAcceleration <= 0 || !torso || !torso->body) return;
  if (bindable_ && !bindable_->May().struggles) return;  // it would drive them on while a storm carries them
  const Vec3 offset = torso->body->WorldCenterOfMass() - droppedBody_->WorldCenterOfMass(),
             drift = torso->body->Velocity() - droppedBody_->Velocity();
  if (hasTouched_ && Length(offset) > ChestReach * 2) return;  // it would balance on one end
  // Only the horizontal part is used, so the fall itself is neither slowed nor sped up.
  droppedBody_->AddForce(ClampLength(Flat(offset) * Stiffness + Flat(drift) * Damping, pinSeekAcceleration),
                         Push::Acceleration);
  const Vec3 bar = Owner().Right();
  // The cross product is the axis that turns the bar toward level, and it is zero once it is.
  // Tilted by 30 degrees it has a length of 0.43, which makes about 13 rad/s². The damper acts on
  // spin about all axes.
  droppedBody_->AddTorque(Cross(bar, Flat(bar)) * Stiffness - droppedBody_->AngularVelocity() * Damping,
                          Push::Acceleration);
}

// The bar of a large barbell stands above them on its plates, and still they can't get up.
bool HeldItem::LiesAcrossChest() const {
  const RagdollPart* torso = controller_ ? controller_->Part(PartId::Torso) : nullptr;
  if (!torso || !torso->body) return false;
  const Vec3 offset = droppedBody_->WorldCenterOfMass() - torso->body->WorldCenterOfMass();
  // 0.35 m above and 0.1 m aside is 0.36 m away and counts. The same distance below doesn't.
  return offset.y > 0 && Length(offset) < ChestReach;
}

void HeldItem::WatchForPin() {
  // Comes first, so an item that has begun to settle but isn't pinned by then gives up as well.
  if (sinceRelease_ >= pinMaxWaitSeconds) {
    pinGaveUp_ = true;
    return Log::Info(fmt::format("[HeldItem] {}: 縫い止めを諦めた（本人に乗らなかった / {}s 経過）", Owner().Name(),
                                 pinMaxWaitSeconds));
  }
  const bool rests = (touchingHolder_ || LiesAcrossChest()) && Length(droppedBody_->Velocity()) < landedSpeed &&
                     Length(droppedBody_->AngularVelocity()) < pinSettleAngularSpeed;
  // The rest must be unbroken: a single step that is too fast, or without the holder beneath,
  // starts the count again.
  settledTime_ = rests ? settledTime_ + Time::Delta() : 0;
  if (settledTime_ >= pinSettleDelay) CreatePin();
}

// They can struggle under it but not get away.
void HeldItem::CreatePin() {
  const RagdollPart* torso = controller_ ? controller_->Part(PartId::Torso) : nullptr;
  const bool hasTorso = torso && torso->body;
  // Without a torso body the bindable's anchor body is pinned instead. With neither, or without a
  // bindable, it gives up for good, which also lets IsGateOpen stop waiting for a pin.
  Rigidbody* pinned = hasTorso ? torso->body.get() : bindable_ ? bindable_->ClusterAnchorBody() : nullptr;
  if (!pinned || !bindable_) {
    pinGaveUp_ = true;
    return;
  }
  bindable_->SuppressStandingSupport();
  bindable_->struggleSitUpDeg = 0;  // or they would swing it about
  droppedBody_->SetDamping(pinLandedLinearDamping);
  droppedBody_->SetAngularDamping(pinLandedAngularDamping);
  // Raises the iterations if need be, but never lowers a body that already has more.
  droppedBody_->SetSolverIterations(std::max(droppedBody_->Current().solverIterations, LeastPinIterations));

  auto& joint = Owner().Add<ConfigurableJoint>();
  // Both anchors mark the same point, the pinned body's origin as it lies now. So the joint starts
  // without strain and holds the item where it came to rest instead of pulling it into place.
  joint.SetAnchor(Owner().PointToLocal(pinned->Position()));
  joint.SetConnected(pinned);
  joint.SetConnectedAnchor(Zero);
  // Joined bodies would otherwise pass through each other, and the item could sink into the chest.
  joint.collide = true;
  joint.Slacken(pinLinearSlack, pinAngularSlackDeg, {pinLimitSpring, pinLimitDamper});
  // From here on IsPinning() is true: OnPhysicsStep stops seeking, and the gate opens.
  pinJoint_ = &joint;
  Log::Info(fmt::format("[HeldItem] {}: pinned ragdoll to {} (slack={}m / {}deg, spring={}/{})", Owner().Name(),
                        ToText(hasTorso ? PartId::Torso : PartId::Hips), pinLinearSlack, pinAngularSlackDeg,
                        pinLimitSpring, pinLimitDamper));
}

// ---- Touching things ---------------------------------------------------------------------------

void HeldItem::OnContactBegin(const Contact& contact) {
  if (!released_) return;
  // Touching the holder counts here, too, although it doesn't count as a landing below.
  hasTouched_ = true;
  TrackHolderContact(contact, true);
  TryLandingImpact(contact);
}

bool HeldItem::IsHolderBody(const Rigidbody* body) const {
  // The null check comes first because contacts may have no body, and a part without one leaves a
  // null entry in the list.
  return body && std::find(holderBodies_.begin(), holderBodies_.end(), body) != holderBodies_.end();
}

void HeldItem::TrackHolderContact(const Contact& contact, bool touching) {
  // Parting from one body part clears the flag even if another is still touched, and OnContactStay
  // then sets it again. Once pinned, partings are ignored.
  if (released_ && (touching || !IsPinning()) && IsHolderBody(contact.otherBody)) touchingHolder_ = touching;
}

void HeldItem::TryLandingImpact(const Contact& contact) {
  const float speed = Length(contact.relativeVelocity);
  // The effects come once. Soft touches and touches of the holder return before the flag is set,
  // so they don't use up the real landing.
  if (landingImpactDone_ || speed < landingImpactMinSpeed || IsHolderBody(contact.otherBody)) return;
  landingImpactDone_ = true;
  if (auto* camera = CameraControl::Instance(); camera && shakeCameraOnLanding) {
    // With 1.5 and 5 m/s as the limits, a landing at 3.25 m/s shakes at half of landingShakeScale.
    // The minimum of 0.01 prevents a division by zero when both limits are equal.
    const float range = std::max(landingImpactFullSpeed - landingImpactMinSpeed, 0.01f);
    camera->Shake(landingShakeScale * Clamp01((speed - landingImpactMinSpeed) / range));
  }
  if (landingSe) SeManager::Instance().Play(landingSe, landingSeVolume);
  SpawnLandingEffect(contact);
}

void HeldItem::SpawnLandingEffect(const Contact& contact) const {
  // The effect needs a contact point for its place and direction; without one there is only the
  // sound and the shake.
  if (!landingImpactEffectPrefab || contact.points.empty()) return;
  const Contact::Point& at = contact.points.front();
  const Quat rotation = FloorFxRotation::ComposeAroundNormal(at.normal, FloorFxRotation::RandomYaw());
  SceneObject* effect = LevelFx::Spawn(landingImpactEffectPrefab.get(), at.position, rotation);
  // Multiplies the scale the effect already has, so the prefab's own proportions stay.
  effect->SetLocalScale(effect->LocalScale() * landingImpactEffectScale);
  Destroy(effect, std::max(landingImpactEffectLifetime, 0.1f));
}

// ---- The level's end ---------------------------------------------------------------------------

bool HeldItem::IsGateOpen() const {
  if (!gateLevelCompleteUntilLanded) return true;
  // Closed while it is still in the hands. Whoever waits gets the limit from GateTimeoutSeconds().
  if (!released_) return false;
  if (!droppedBody_ || IsPinning()) return true;
  // A slow speed alone isn't enough: at the top of its hop the item is nearly still without having
  // landed.
  if (!hasTouched_ || Length(droppedBody_->Velocity()) >= landedSpeed) return false;
  // Lying on the holder, it may still be pinned, so the gate waits for the pin or for pinGaveUp_.
  // If it rests clear of them, the gate opens at once.
  const bool mayPin = pinRagdollOnLanding && !pinGaveUp_ && touchingHolder_;
  return !mayPin;
}

}  // namespace Doduva::Bola
