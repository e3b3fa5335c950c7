/*
 * What horses gone wild have in common: taking the body over from the HorseRunner, moving it by
 * heading_ and speed_, finding people and things in a box before it, and handing it back when the
 * horse is bound. TakeOver has to run first, as the other helpers read the tuning_ and body_ it
 * sets. After that a subclass counts time, steers and calls Gallop in each physics step, and ends
 * with Hide. Whoever is knocked out goes into knocked_ and is not chased again.
 */
#include "game/animals/ranch/RanchStampede.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "game/animals/ranch/RanchStampedeFeature.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

RanchView RanchView::Now(Vec3 horse) {
  const Camera* camera = Camera::Main();
  // Without a camera, it is seen from 10 m behind the horse along the world's Forward, with the
  // default axes.
  if (!camera) return {horse - Forward * 10.0f};
  const Vec3 forward = DirectionOr(Flat(camera->Owner().Forward()), Forward);
  return {camera->Owner().Position(), forward, Cross(Up, forward)};
}

// ---- From the horse to the stampede, and back --------------------------------------------------

void RanchStampede::TakeOver(HorseRunner& horse, const Tuning& tuning) {
  tuning_ = tuning;
  horse_ = &horse;
  body_ = Owner().Get<Rigidbody>();
  animator_ = Owner().InChildren<Animator>();
  people_ = InLevel::People(*this);
  // Speed and heading are read before the body turns kinematic, so that the horse goes on from the
  // motion it had. One that stands still takes the way it faces.
  speed_ = Length(Flat(body_->Velocity()));
  heading_ = DirectionOr(Flat(body_->Velocity()), DirectionOr(Flat(Owner().Forward()), Forward));
  groundY_ = body_->Position().y;
  // Otherwise the runner and the stampede would both drive the same body.
  horse.SetEnabled(false);
  body_->SetKinematic(true);
  // The runner is switched off, so the stampede listens for the rope and passes the news on in
  // HandleBound.
  for (auto* region : Owner().AllInChildren<Bola::BindableCurveRegion>())
    region->RegionBoundEvent.Add(this, &RanchStampede::HandleBound);
  if (horse.spookWhinny) horse.Whinny();
  Enter(Stage::Rear);
}

void RanchStampede::HandleBound(Bola::BindableCurveRegion& region) {
  // First this component stops moving the body, then the body gets its momentum back, and only
  // then does the runner, enabled again, learn which region was bound.
  SetEnabled(false);
  GimmickVehicleKit::MakeDynamic(body_.get(), heading_ * speed_);
  horse_->SetEnabled(true);
  horse_->HandleRegionBound(region);
}

void RanchStampede::OnDisable() {
  // Inactive regions too, since one may have been switched off after TakeOver subscribed to it.
  for (auto* region : Owner().AllInChildren<Bola::BindableCurveRegion>(Search::IncludeInactive))
    region->RegionBoundEvent.Remove(this);
}

void RanchStampede::Enter(Stage stage) {
  stage_ = stage;
  stageTime_ = 0;
  // Charge and Exit look the same to the animator; a horse that is gone keeps its last pose.
  if (!animator_ || stage == Stage::Gone) return;
  animator_->SetBool(HorseRunner::IsAttackingParam, stage == Stage::Rear);
  animator_->SetBool(HorseRunner::IsRunningParam, stage != Stage::Rear);
}

// ---- Running -----------------------------------------------------------------------------------

Vec3 RanchStampede::SteerHeading(Vec3 current, Vec3 desired, float maxDegreesPerSecond, float dt) {
  // Height is dropped from both. With nowhere to go it keeps its heading, and without a heading it
  // takes the desired one at once. At 220 degrees a second, a step of 0.02 s turns it by at most
  // 4.4 degrees.
  const Vec3 from = DirectionOr(Flat(current), Zero), to = DirectionOr(Flat(desired), Zero);
  if (to == Zero) return from == Zero ? Forward : from;
  if (from == Zero) return to;
  return RotateTowards(LookRotation(from), LookRotation(to), std::max(maxDegreesPerSecond, 0.0f) * dt) * Forward;
}

// To be called once a step, before the times are compared: elapsed_ runs through all stages, while
// Enter sets stageTime_ back to 0.
void RanchStampede::CountTime() {
  elapsed_ += Time::Step();
  stageTime_ += Time::Step();
}

void RanchStampede::Gallop() {
  // The height stays as it was at TakeOver, because gravity does not move a kinematic body.
  const Vec3 next = Place() + heading_ * (speed_ * Time::Step());
  body_->MoveTo({next.x, groundY_, next.z}, LookRotation(heading_));
}

Vec3 RanchStampede::ThrowVelocity() const {
  // At 11 m/s with a scale of 0.8 and 5 m/s upward: 8.8 m/s ahead and 5 up.
  return heading_ * (speed_ * tuning_->knockVelocityScale) + Up * tuning_->knockUpSpeed;
}

void RanchStampede::Tell(const std::string& what) const { Log::Info("[RanchStampede] " + what, this); }

void RanchStampede::Hide() {
  Tell(fmt::format("{} が画面外へ抜けた elapsed={:.2f}s 轢いた={}人 柵={}区画", Owner().Name(), elapsed_,
                   KnockedCount(), fenceWoken_));
  // The component stays on the hidden horse at stage Gone, so that it can still be found.
  Enter(Stage::Gone);
  Owner().SetActive(false);
}

// ---- People in its way -------------------------------------------------------------------------

bool RanchStampede::IsStanding(const Person* person) const {
  if (!person || !person->IsActiveAndEnabled() || person->IsCaught()) return false;
  if (std::find(knocked_.begin(), knocked_.end(), person) != knocked_.end()) return false;
  const auto* game = GimmickVehicleKit::GameOf(this);
  // In a level without a game controller nobody counts as forfeited.
  return !game || !game->IsForfeited(person);
}

Ref<RanchStampede::Person> RanchStampede::NearestStanding() const {
  const auto distance = [&](const Ref<Person>& person) {
    // Infinity rules out whoever cannot be chased. If that is everybody, or the list is empty, the
    // result is an empty Ref.
    return IsStanding(person.get()) ? Length(Flat(GimmickRagdoll::BodyPoint(person.get()) - Place())) : Infinity;
  };
  const auto nearest = std::ranges::min_element(people_, {}, distance);
  return nearest != people_.end() && distance(*nearest) < Infinity ? *nearest : Ref<Person>();
}

std::vector<RanchStampede::Person*> RanchStampede::StandingInWay(Vec3 halfExtents) {
  std::vector<Person*> met =
      GimmickRagdoll::WithinBox(body_->Owner().PointToWorld(tuning_->probeCenter), halfExtents, body_->Rotation());
  // Those caught are dealt with here, once passed_ accepts them, and then dropped, since
  // IsStanding refuses them. Callers get only people they may knock out.
  for (Person* person : met)
    if (person->IsCaught() && passed_.Add(Owner(), *person))
      GimmickRagdoll::Launch(person, ThrowVelocity(), 0);  // only those in ice fly
  std::erase_if(met, [&](const Person* person) { return !IsStanding(person); });
  return met;
}

bool RanchStampede::KnockOut(Person& person, Vec3 velocity, float spinRadPerSec) {
  // If this fails, the person is not remembered and may be tried again in the next step.
  if (!KnockDown::KnockOutStanding(&person, velocity, spinRadPerSec, tuning_->knockScream, tuning_->knockScreamVolume,
                                   this, Bola::ForfeitReasons::Stampede))
    return false;
  knocked_.emplace_back(&person);
  passed_.Add(Owner(), person);
  return true;
}

// ---- Things in its way -------------------------------------------------------------------------

std::vector<Ref<Rigidbody>> RanchStampede::LoosenFence() const {
  std::vector<Ref<Rigidbody>> fence;
  SceneObject* root = InLevel::RootOf(*this).Descendant(RanchStampedeFeature::FenceNodeName);
  if (!root) return fence;
  for (SceneObject* section : root->Children()) {
    // Without a collider ThingsAhead could never find the section.
    if (!section->InChildren<Collider>()) continue;
    auto& body = section->GetOrAdd<Rigidbody>();
    body.SetKinematic(true);
    body.SetMass(tuning_->fenceSectionMass);
    // The only layer that ThingsAhead searches.
    section->SetLayer(Layers::Named("Debris"));
    fence.emplace_back(&body);
  }
  return fence;
}

std::vector<Rigidbody*> RanchStampede::ThingsAhead() const {
  // Half the look-ahead goes to the centre and half to the extent, so only the front of the box
  // moves: with 0.6 m it reaches from 0 to 2.4 m instead of to 1.8.
  const Vec3 reach = Forward * (tuning_->fenceWakeLookAhead / 2);
  std::array<Collider*, 256> room;
  std::vector<Rigidbody*> things;
  for (const Collider* collider :
       Physics::OverlapBox(room, Owner().PointToWorld(tuning_->probeCenter + reach), tuning_->probeHalfExtents + reach,
                           body_->Rotation(), Layers::Mask({"Debris"}))) {
    Rigidbody* thing = collider->Body();
    // A body with several colliders turns up more than once, but is listed once.
    if (thing && thing != body_ && std::find(things.begin(), things.end(), thing) == things.end())
      things.push_back(thing);
  }
  return things;
}

}  // namespace Doduva
