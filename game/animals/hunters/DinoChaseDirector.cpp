/*
 * Steers people by a carrot that their walkers run after and by holds that set their pace. While
 * the dinosaur circles, OnFrame keeps the free ones in their places; otherwise they are held to
 * watch. Whoever is bound goes into queue_, Feed offers the front one to the dinosaur and keeps
 * him in served_, and WatchMeal calls the meal off if the eating is late to start. The level's
 * gate reads the same queue and slots. Once the dinosaur is incapacitated OnFrame does nothing
 * more, and a delayed call ends the level.
 */
#include "game/animals/hunters/DinoChaseDirector.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/animals/hunters/DinoChaseMath.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/feelings/PersonalityProfile.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(DinoChaseDirector);

using ActiveRagdoll::RagdollWalker;
using Bola::RagdollBindable;

namespace {
constexpr ActiveRagdoll::PoseIndex Cheer = "DanceCheer";  // of whoever has got away
}

// ---- Who takes part --------------------------------------------------------------------------------------

void DinoChaseDirector::OnStart() {
  if (!dino) {
    Log::Error("[DinoChaseDirector] " + Owner().Name() + ": dino 未配線", this);
    return SetEnabled(false);
  }
  // Has to be filled before AddSlot, which pairs a person's colliders with these; the other way
  // round nothing would be paired.
  for (Collider* collider : dino->Owner().AllInChildren<Collider>()) dinoColliders_.emplace_back(collider);
  for (int i = 0; i < static_cast<int>(enemyRoots.size()); ++i) AddSlot(i);
  dino->EatStarted.Add(this, [this] {
    glanceTimer_ = 0;
    HoldSurvivors(true);
  });
  dino->IncapacitatedEvent.Add(this, &DinoChaseDirector::HandleIncapacitated);
  // A crystal's collider that comes later isn't among those that AddSlot went through at the
  // start, so it is paired when the event reports it.
  Bola::IceCrystalPresenter::PhysicsAttachedEvent->Add(
      this, [this](const Bola::IceCrystalPresenter& crystal) { PassThrough(crystal.BodyCollider()); });
}

void DinoChaseDirector::AddSlot(int index) {
  const auto i = static_cast<std::size_t>(index);
  if (!enemyRoots[i]) return;
  const SceneObject& root = *enemyRoots[i];
  EnemySlot slot{root.Get<RagdollWalker>(), root.Get<RagdollBindable>(), root.Get<BoundEnemyDevour>(),
                 root.Get<Emotion::EnemyEmotionController>()};
  if (!slot.walker || !slot.person || !slot.devour)
    return Log::Error(fmt::format("[DinoChaseDirector] {}: Enemy[{}] の配線が不完全", Owner().Name(), index), this);
  slot.carrot = new SceneObject("Carrot " + root.Name(), &Owner());
  slot.carrot->SetPosition(root.Position());
  slot.walker->SetTarget(slot.carrot.get());
  slot.offset = (i < slotOffsetsDeg.size() ? slotOffsetsDeg[i] : 90) * DegToRad;
  slot.pose = ReactionPose(index, slot.feelings.get());
  // Captures devour and not the slot, which is moved into slots_ below and may move again when the
  // vector grows.
  slot.person->BoundEvent().Add(this, [this, devour = slot.devour] { HandleBound(devour.get()); });
  for (Collider* collider : root.AllInChildren<Collider>()) PassThrough(collider);
  slots_.push_back(std::move(slot));
}

// The brave mock it, each in his own way.
int DinoChaseDirector::ReactionPose(int index, const Emotion::EnemyEmotionController* feelings) const {
  constexpr int apart = 3;
  const auto* profile = feelings ? feelings->Profile() : nullptr;
  const bool taunts = profile ? profile->bravery >= 0 : index % 2 == 0;
  if (!taunts) return cowerPoseIndex;
  // Steps of 3 through the taunts: with 8 of them, people 0, 2 and 4 get the first plus 0, 6 and
  // 4. The max keeps a count of 0 out of the modulo.
  return tauntPoseFirstIndex + index * apart % std::max(tauntPoseCount, 1);
}

void DinoChaseDirector::PassThrough(Collider* other) const {
  for (const Ref<Collider>& own : dinoColliders_)
    if (own && other) Physics::IgnorePair(*own, *other);
}

bool DinoChaseDirector::EnemySlot::IsFree() const { return walker && person && !person->IsBound(); }

// ---- The chase -------------------------------------------------------------------------------------------

void DinoChaseDirector::OnFrame() {
  if (!dino || dino->IsIncapacitated()) return;
  // Goes before the phase is read, so that a meal granted here can count in this same frame.
  Feed();
  WatchMeal();
  if (dino->Phase() == DinoPhase::Circling) {
    ReleaseSurvivors();
    KeepPlaces();
  } else {
    HoldSurvivors(false);
    Gaze();
  }
  if (!victoryDeclared_ && AllDevoured()) victoryDeclared_ = dino->CelebrateVictory();
}

void DinoChaseDirector::KeepPlaces() {
  for (const EnemySlot& slot : slots_)
    if (slot.IsFree()) KeepPlace(slot);
}

void DinoChaseDirector::KeepPlace(const EnemySlot& slot) const {
  const Vec3 center = dino->CircleCenter(), body = GimmickRagdoll::BodyPoint(slot.person.get());
  const float azimuth = AnimalMotion::AngleRound(center, body), radius = dino->circleRadius;
  const bool clockwise = dino->Clockwise();
  const float outside =
      DinoChaseMath::CorrectedCarrotRadius(radius, FlatDistance(body, center), carrotRadialGain, carrotMaxOutward);
  slot.carrot->SetPosition(DinoChaseMath::CarrotPosition(center, outside, azimuth, carrotLeadArcMeters, clockwise));

  const float place = DinoChaseMath::SlotAngle(dino->CurrentAngleRad(), slot.offset, clockwise);
  const float error = DinoChaseMath::SlotErrorArcMeters(place, azimuth, radius, clockwise);
  // Divides the multiplier out again, so that the pace set by the last frame's hold doesn't feed
  // back into the next one: 3 m/s at a multiplier of 1.5 is a plain 2.
  const float plainSpeed = slot.walker->EffectiveMoveSpeed() / std::max(slot.walker->SpeedMultiplier(), 0.01f);
  const float pace = DinoChaseMath::SpeedServoMultiplier(dino->AngularSpeedRad(), radius, plainSpeed, error, servoKp,
                                                         servoMinMultiplier, servoMaxMultiplier);
  slot.walker->Hold(*this, {.lock = false, .speed = pace});
}

// ---- Meals -----------------------------------------------------------------------------------------------

void DinoChaseDirector::HandleBound(BoundEnemyDevour* devour) {
  if (!devour) return;
  if (auto* walker = devour->Owner().Get<RagdollWalker>()) {
    // Has to happen here: once bound he isn't free, so ReleaseSurvivors would pass him over and
    // leave the hold on him.
    walker->LetGo(*this);
    walker->ClearEmotionFaceTarget();
  }
  if (dino && !dino->IsIncapacitated()) queue_.emplace_back(devour);
}

void DinoChaseDirector::Feed() {
  // Some are eaten with others of their bundle.
  while (!queue_.empty() && (!queue_.front() || queue_.front()->IsDevourStarted())) queue_.pop_front();
  if (queue_.empty() || dino->Phase() != DinoPhase::Circling) return;
  // A copy, since pop_front destroys the entry before served_ takes it.
  const Ref<BoundEnemyDevour> next = queue_.front();
  Rigidbody* hips = GimmickRagdoll::HipsOf(next->Owner().Get<RagdollBindable>());
  // If refused, he stays in front and is offered again in a later frame. Without hips he is
  // dropped, or he would block those behind him.
  if (hips && !dino->RequestEat(next.get(), &hips->Owner())) return;
  queue_.pop_front();
  if (!hips) return;
  served_ = next;
  servedFor_ = 0;
}

void DinoChaseDirector::WatchMeal() {
  if (!served_) return;
  servedFor_ += Time::Delta();
  // Checked before the time, so that a bite at the last moment isn't called off. The watch covers
  // the way to the bite and not the shrinking.
  if (served_->IsDevourStarted()) served_ = nullptr;
  if (!served_ || devourWatchdogSeconds <= 0 || servedFor_ < devourWatchdogSeconds) return;
  Log::Warning(fmt::format("[DinoChaseDirector] {}: 食べに行かせてから{:.1f}秒たっても獲物が縮み始めない。"
                           "周回へ戻して詰みを避ける",
                           Owner().Name(), devourWatchdogSeconds),
               this);
  served_ = nullptr;
  dino->ForceFinishEat();
}

bool DinoChaseDirector::AllDevoured() const {
  // all_of is true for no elements, so without the first test a level with no valid slot would
  // count as eaten up at once.
  return !slots_.empty() && std::all_of(slots_.begin(), slots_.end(),
                                        [](const EnemySlot& slot) { return slot.devour && slot.devour->IsDevoured(); });
}

// ---- Those who watch -------------------------------------------------------------------------------------

void DinoChaseDirector::HoldSurvivors(bool react) {
  // Lets a call through if nobody is held yet or if it adds the reaction. After false, true goes
  // through once; after true, false changes nothing until ReleaseSurvivors.
  if (survivorsHeld_ && survivorsReact_ >= react) return;
  survivorsHeld_ = true;
  survivorsReact_ |= react;
  for (const EnemySlot& slot : slots_) {
    if (!slot.IsFree()) continue;
    slot.walker->Hold(*this, {.alert = survivorsReact_, .pose = survivorsReact_ ? slot.pose : -1});
    if (survivorsReact_) slot.walker->SetEmotionFaceTarget(&dino->Owner());
  }
}

void DinoChaseDirector::ReleaseSurvivors() {
  if (!std::exchange(survivorsHeld_, false)) return;
  survivorsReact_ = false;
  for (const EnemySlot& slot : slots_) {
    if (!slot.IsFree()) continue;
    slot.walker->LetGo(*this);
    slot.walker->ClearEmotionFaceTarget();
  }
}

void DinoChaseDirector::Gaze() {
  constexpr float head = 1.5f;  // m
  if (!survivorsReact_ || (glanceTimer_ -= Time::Delta()) > 0) return;
  glanceTimer_ = glanceRefreshSeconds;
  const Vec3 point = dinoGazeBone ? dinoGazeBone->Position() : dino->Owner().Position() + Up * head;
  for (const EnemySlot& slot : slots_)
    if (slot.IsFree() && slot.feelings) slot.feelings->RequestGlance(point, glanceHoldSeconds, glanceMaxAngleDeg);
}

// ---- The end ---------------------------------------------------------------------------------------------

void DinoChaseDirector::HandleIncapacitated() {
  queue_.clear();
  served_ = nullptr;
  for (EnemySlot& slot : slots_) slot.pose = Cheer;
  // HoldSurvivors hands out the poses set above. Without this reset it would return early if they
  // react already, and nobody would cheer.
  survivorsHeld_ = false;
  HoldSurvivors(true);
  After(forceCompleteDelaySeconds, [this] {
    auto* level = Owner().InParents<Level>(Search::IncludeInactive);
    // The level may have ended during the delay, and then it isn't completed again.
    if (!level || !level->IsPlaying()) return;
    Log::Info(fmt::format("[DinoChaseDirector] 恐竜拘束から{:.0f}秒経過。詰み防止で ForceComplete する",
                          forceCompleteDelaySeconds),
              this);
    level->ForceComplete();
  });
}

bool DinoChaseDirector::GateOpen(bool dinoIncapacitated, int pendingCount, bool allDevoured, DinoPhase phase) {
  if (dinoIncapacitated || allDevoured) return true;
  // An empty queue isn't enough, as the last one may still be in its mouth: 0 pending while Eating
  // keeps the gate shut, 0 while Circling opens it.
  return pendingCount == 0 && (phase == DinoPhase::Circling || phase == DinoPhase::Done);
}

bool DinoChaseDirector::IsGateOpen() const {
  return !dino || GateOpen(dino->IsIncapacitated(), static_cast<int>(queue_.size()), AllDevoured(), dino->Phase());
}

}  // namespace Doduva
