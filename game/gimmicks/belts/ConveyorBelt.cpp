/*
 * Each physics step first eases the running speed toward its target, then moves the surface,
 * patches and riders by that one speed and lays new cargo. Bolas never set the speed itself:
 * electricity sets a time until which the target is raised, ice sets a flag that holds it at 0,
 * and the next steps do the rest. Places are reckoned in the node's own space, where z runs from
 * minus half the length to plus half.
 */
#include "game/gimmicks/belts/ConveyorBelt.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/Passenger.h"
#include "game/levels/LevelFx.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(ConveyorBelt);

void ConveyorBelt::OnCreate() {
  currentSpeed_ = speed;
  if (!belt) return;
  belt->SetKinematic(true);
  belt->SetInterpolate(false);
  // Kept in the node's space, so that MoveBelt finds the surface's place again wherever the node
  // has been moved or turned.
  home_ = {Owner().PointToLocal(belt->Owner().Position()), Inverse(Owner().Rotation()) * belt->Owner().Rotation()};
}

void ConveyorBelt::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::ElementGroundField::Placed->Add(this, &ConveyorBelt::TakePatch);
}
void ConveyorBelt::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::ElementGroundField::Placed->Remove(this);
}

void ConveyorBelt::OnStart() {
  constexpr float clearOfEnd = 0.6f;  // m
  Physics::SyncTransforms();
  // With the defaults the pieces lie at z -3.2, -1.2 and 0.8. A place beyond 3.8 - 0.6 = 3.2 ends
  // the loop, and one that is taken is left out, not moved.
  for (int i = 0; i < prewarmCargo; ++i) {
    const float z = PrewarmLocalZ(i, Half(), spawnInset, prewarmSpacing);
    if (z > Half() - clearOfEnd) break;
    if (IsFree(z)) SpawnCargo(z);
  }
}

void ConveyorBelt::OnFrame() { Run(currentSpeed_ * Time::Delta()); }
bool ConveyorBelt::Boosting() const { return Time::Now() < boostUntil_; }

// Ice wins over a boost, a negative speed counts as 0, and a multiplier below 1 can't make a boost
// slower. 0.9 m/s boosted by 2.6 gives 2.34.
float ConveyorBelt::TargetSpeed(float baseSpeed, bool boosting, float multiplier, bool frozen) {
  if (frozen) return 0;
  return std::max(baseSpeed, 0.0f) * (boosting ? std::max(multiplier, 1.0f) : 1);
}

void ConveyorBelt::OnPhysicsStep() {
  const float dt = Time::Delta();
  // This comes first, so that all that follows uses the same speed. From 0.9 m/s ice stops the
  // belt in 0.9 / 6 = 0.15 s, and a boost takes 1.44 / 3 = 0.48 s to build up.
  currentSpeed_ = MoveTowards(currentSpeed_, TargetSpeed(speed, Boosting(), boostMultiplier, frozen_),
                              (frozen_ ? stopDeceleration : acceleration) * dt);
  MoveBelt(dt);
  CarryPatches(dt);
  CarryRiders(dt);
  LayCargo(dt);
}

// Put back a little and swept home again it has the belt's speed, and never leaves its place.
void ConveyorBelt::MoveBelt(float dt) {
  if (!belt || currentSpeed_ <= 0) return;
  const Vec3 at = Owner().PointToWorld(home_.position);
  const Quat rotation = Owner().Rotation() * home_.rotation;
  belt->SetPose(at - Owner().Forward() * (currentSpeed_ * dt), rotation);
  belt->MoveTo(at, rotation);
}

// What special bolas leave on it rides along, and is soon wiped off: it would hang over the sides.
void ConveyorBelt::TakePatch(Bola::ElementGroundField& patch) {
  constexpr float seconds = 1;
  const Vec3 local = Owner().PointToLocal(patch.Owner().Position());
  // The event isn't bound to this belt, so patches that lie elsewhere are passed over.
  if (!IsRiding(local, Half(), beltWidth, topHeight, riderHeightTolerance)) return;
  patch.EndWithin(seconds);
  patches_.emplace_back(&patch);
}

void ConveyorBelt::CarryPatches(float dt) {
  // Patches may end on their own, and the loop below uses each without asking.
  std::erase(patches_, nullptr);
  for (const auto& patch : patches_)
    patch->Owner().SetPosition(patch->Owner().Position() + Owner().Forward() * (currentSpeed_ * dt));
}

// ---- Who stands on it ----------------------------------------------------------------------------

bool ConveyorBelt::IsRiding(Vec3 local, float half, float width, float top, float tolerance) {
  return std::abs(local.x) <= width * 0.5f && std::abs(local.z) <= half && std::abs(local.y - top) <= tolerance;
}

std::vector<ConveyorBelt::Person*> ConveyorBelt::Riders() const {
  constexpr float legs = 0.6f;  // m
  // The box reaches from 0.35 m below the top to 1.55 m above it and only gathers candidates; the
  // root of the controller's target then decides who rides. Whoever stays in the list has a
  // controller and a target root, which CarryRiders uses unchecked.
  auto people = GimmickRagdoll::WithinBox(Owner().PointToWorld({0, topHeight + legs, 0}),
                                          {beltWidth * 0.5f, riderHeightTolerance + legs, Half()}, Owner().Rotation());
  std::erase_if(people, [this](const Person* person) {
    const SceneObject* twin = person->controller ? person->controller->TargetRoot() : nullptr;
    return person->IsBound() || !twin ||
           !IsRiding(Owner().PointToLocal(twin->Position()), Half(), beltWidth, topHeight, riderHeightTolerance);
  });
  return people;
}

void ConveyorBelt::CarryRiders(float dt) {
  if (currentSpeed_ <= 0.001f) return;
  const Vec3 along = Owner().Forward();
  for (Person* person : Riders()) {
    if (dropped_.contains(person)) continue;
    Passenger::Carry(*person, {}, {along * (currentSpeed_ * dt)});
    // With the defaults he falls from z 3.65 on. He is marked only if toppling or, failing that,
    // dropping him worked; else the next step that finds him riding tries again.
    if (!IsPastEnd(Owner().PointToLocal(person->controller->TargetRoot()->Position()).z, Half(), dropMargin)) continue;
    if (KnockDown::ToppleStanding(person, along * (currentSpeed_ + dropForwardSpeed) + Up * dropUpSpeed) ||
        GimmickRagdoll::Drop(person))
      dropped_.insert(person);
  }
}

void ConveyorBelt::TripRiders() {
  constexpr float lean = 1.2f;  // m/s, for the belt has stopped and they haven't
  const int event = Bola::ElementReactionApplier::ClaimFieldEventId();
  for (Person* person : Riders())
    Bola::RagdollSlipReaction::Trip(person, slipDownSeconds, slipKickSpeed, event, -1, false, false,
                                    Owner().Forward() * lean);
}

// ---- Cargo ---------------------------------------------------------------------------------------

float ConveyorBelt::PrewarmLocalZ(int index, float half, float inset, float spacing) {
  return SpawnLocalZ(half, inset) + 0.1f + std::max(spacing, 0.05f) * static_cast<float>(std::max(index, 0));
}

void ConveyorBelt::LayCargo(float dt) {
  if (frozen_ || cargoTemplates.empty() || speed <= 0.001f) return;
  // Counting with the belt's speed keeps the gaps even: 2.4 s at 0.9 m/s is 2.16 m, which at 2.34
  // m/s takes 0.92 s. The return above also prevents a division by 0.
  cargoTimer_ += currentSpeed_ / speed * dt;
  const float z = SpawnLocalZ(Half(), spawnInset);
  // While the place is taken the timer isn't reset, so the piece is laid as soon as there is room.
  if (cargoTimer_ < std::max(cargoInterval, 0.2f) || !IsFree(z)) return;
  cargoTimer_ = 0;
  SpawnCargo(z);
}

// Nothing is laid into somebody who stands there.
bool ConveyorBelt::IsFree(float localZ) const {
  // The box hangs from 0.1 to 0.4 m above the top, clear of the surface. Only colliders with a
  // body count, and the belt's own doesn't.
  const Vec3 half{beltWidth * 0.3f, 0.15f, 0.25f};  // m
  std::array<Collider*, 32> room;
  const auto there =
      Physics::OverlapBox(room, Owner().PointToWorld({0, topHeight + 0.25f, localZ}), half, Owner().Rotation());
  return std::ranges::none_of(there, [this](const Collider* other) { return other->Body() && other->Body() != belt; });
}

void ConveyorBelt::SpawnCargo(float localZ) {
  constexpr std::string_view prefix = "Template_";
  constexpr float aside = 0.2f, turn = 20;  // m and degrees at most
  if (cargoTemplates.empty()) return;
  // The cursor moves on even if the template is gone, so an empty entry costs one turn and doesn't
  // block the others.
  const SceneObject* original = cargoTemplates[cargoCursor_++ % cargoTemplates.size()].get();
  if (!original) return;
  // Half the height, taken from the scale, and 5 cm more, so that it drops onto the belt and
  // doesn't start inside it: a scale of 0.4 gives 0.25 m.
  const float lift = 0.05f + (original->Get<Collider>() ? 0.5f * original->Scale().y : 0.25f);
  const Vec3 at{Random::Range(-aside, aside), topHeight + lift, localZ};
  const Quat turned = Owner().Rotation() * AngleAxis(Random::Range(-turn, turn), Up) * original->LocalRotation();
  SceneObject& load = Instantiate(*original, Owner().PointToWorld(at), turned, &Owner());
  std::string name = original->Name();
  if (name.starts_with(prefix)) name.replace(0, prefix.size(), "Cargo_");
  load.SetName(name);
  load.SetActive(true);

  // Pieces already gone mustn't count toward the limit, or the oldest one left would be destroyed
  // too soon.
  std::erase(cargo_, nullptr);
  cargo_.push_back(&load);
  const auto most = static_cast<std::size_t>(std::max(maxCargo, 1));
  while (cargo_.size() > most) {
    Destroy(cargo_.front().get());
    cargo_.erase(cargo_.begin());
  }
}

// ---- Electricity and ice -------------------------------------------------------------------------

std::vector<Vec3> ConveyorBelt::FxPoints() const {
  std::vector<Vec3> points;
  for (const float share : {-0.3f, 0.0f, 0.3f})
    points.push_back(Owner().PointToWorld({0, topHeight + 0.02f, beltLength * share}));
  return points;
}

void ConveyorBelt::Boost(const Bola::BolaElementDefinition* element) {
  constexpr float sparkSeconds = 1.5f;
  if (frozen_) return;
  // Hit again while it races, it runs for boostSeconds from now; the times don't add up.
  boostUntil_ = Time::Now() + boostSeconds;
  for (const Vec3 at : FxPoints())
    if (SceneObject* sparks = ElementSparkFx::Spawn(sparkFx.get(), at, element, sparkFxScale, true))
      Destroy(sparks, sparkSeconds);
}

void ConveyorBelt::Freeze() {
  // Nothing sets the flag back, so only the first ice has an effect.
  if (std::exchange(frozen_, true)) return;
  boostUntil_ = -1;
  for (const Vec3 at : FxPoints()) LevelFx::Spawn(iceFx.get(), at, iceFxScale, 2.5f);
  TripRiders();
  Tint(frostColor);
}

void ConveyorBelt::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  const bool isIce = element->kind == Bola::BolaElementKind::Ice;
  if (!isIce && element->kind != Bola::BolaElementKind::Electric) return;
  const float distance = GimmickVehicleKit::HorizontalDistanceToSegment(point, Owner().PointToWorld({0, 0, -Half()}),
                                                                        Owner().PointToWorld({0, 0, Half()}));
  // The distance is asked first, so that a bola too far away doesn't use up its shot. The claim
  // lets one shot react once, though both callbacks may come for it.
  if (distance > (isIce ? iceRadius : reactRadius) || !GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId()))
    return;
  if (isIce)
    Freeze();
  else
    Boost(element.get());
}

void ConveyorBelt::OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) {
  OnElementBindReaction(bola, point, element);
}

void ConveyorBelt::OnBolaObstacleHit(const Strike& strike) {
  // A direct hit needs neither distance nor claim: a repeated one merely restarts the boost, or
  // finds the belt already frozen.
  if (!strike.element) return;
  if (strike.element->kind == Bola::BolaElementKind::Ice) Freeze();
  if (strike.element->kind == Bola::BolaElementKind::Electric) Boost(strike.element);
}

}  // namespace Doduva
