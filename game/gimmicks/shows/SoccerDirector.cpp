/*
 * Runs the short show after the keeper or the shooter is out. The first event in HandleOut makes
 * the other one the performer and starts Shoot or Celebrate; an event from the performer himself
 * ends the show. Both routines ask HasToStop after their waits, as he may have been bound or
 * felled meanwhile. The gate of the level is open before there is a performer, closed while he
 * acts, and open again once isDone_ is set, which happens as the dance begins.
 */
#include "game/gimmicks/shows/SoccerDirector.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/launchers/BoundDiveLauncher.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(SoccerDirector);

namespace {
int PoseCountOf(const Bola::RagdollBindable& person) {
  const auto* walker = person.Owner().Get<ActiveRagdoll::RagdollWalker>();
  return walker ? walker->PoseCount() : 0;
}
}  // namespace

void SoccerDirector::OnStart() {
  for (const auto& [person, field] : {std::pair(&keeperRoot, "keeperRoot"), {&shooterRoot, "shooterRoot"}})
    if (!*person) Log::Error(fmt::format("[SoccerDirector] {}: {} が未配線", Owner().Name(), field), this);
  // Both are needed, but the loop above has first reported whichever is missing.
  if (!keeperRoot || !shooterRoot) return SetEnabled(false);
  for (const auto& person : {keeperRoot, shooterRoot}) {
    // One person may raise several of these; HandleOut ignores the later ones of whoever went out
    // first.
    for (auto* isOut : {&person->BindReactionEvent, &person->BoundEvent(), &person->DroppedOutEvent})
      isOut->Add(this, &SoccerDirector::HandleOut);
    if (auto* feelings = person->Owner().Get<Emotion::EnemyEmotionController>()) feelings->SetGimmickPoseHold(true);
  }
}

void SoccerDirector::HandleOut(Bola::IBindable& person) {
  if (performer_) {
    isDone_ = isDone_ || performer_.get() == &person;
    return;
  }
  performer_ = &person == keeperRoot.get() ? shooterRoot : keeperRoot;
  Start(performer_ == shooterRoot ? Shoot() : Celebrate());
}

// ---- The shooter ---------------------------------------------------------------------------------

Routine SoccerDirector::Shoot() {
  co_await Seconds(beatSeconds);
  if (HasToStop()) co_return;
  // Without the kick pose there is no shot, and he goes straight on to the dance.
  if (Kick()) {
    co_await Seconds(kickContactDelaySeconds);
    if (HasToStop()) co_return;
    LaunchBall();
    // What is left of the clip after the contact: 1.3 − 0.57 = 0.73 s.
    co_await Seconds(std::max(kickClipLengthSeconds - kickContactDelaySeconds, 0.0f));
    if (HasToStop()) co_return;
  }
  Dance();
  isDone_ = true;
}

// Bound, or something has felled him.
bool SoccerDirector::HasToStop() {
  // Once true it stays true, so someone who gets up again doesn't resume the show.
  isDone_ = isDone_ || !performer_ || !performer_->controller->IsAnimDrivenPreBind();
  return isDone_;
}

// From its start, wherever the present pose has come to.
bool SoccerDirector::Kick() {
  if (!GimmickRagdoll::ApplyPose(shooterRoot.get(), kickPoseIndex)) {
    Log::Error(fmt::format("[SoccerDirector] {}: kickPoseIndex={} が姿勢プール（{}件）に無い。キックを飛ばしてダンスへ",
                           Owner().Name(), static_cast<int>(kickPoseIndex), PoseCountOf(*shooterRoot)),
               this);
    return false;
  }
  // The delays in Shoot count from the start of the clip; from its middle, the ball would leave
  // after the foot has passed.
  if (auto* animator = shooterRoot->Owner().InChildren<Animator>()) animator->Restart();
  return true;
}

void SoccerDirector::LaunchBall() {
  if (hasShot_ || !ballBody || !goalTarget) return;
  hasShot_ = true;
  // Set before the ball can move, so that neither body deflects it from its computed path.
  for (Collider* ball : ballBody->Owner().AllInChildren<Collider>())
    for (const auto& person : {keeperRoot, shooterRoot})
      for (Collider* part : person->Owner().AllInChildren<Collider>()) Physics::IgnorePair(*ball, *part);
  const Vec3 velocity =
      BoundDiveLauncher::BallisticVelocity(ballBody->Position(), goalTarget->Position(), ballFlightSeconds);
  GimmickVehicleKit::MakeDynamic(ballBody.get(), velocity);
  // The limit is raised before the spin is set, or a lower one would cut it.
  ballBody->SetMaxAngularSpeed(std::max(ballBody->MaxAngularSpeed(), ballSpinRadPerSec));
  ballBody->SetAngularVelocity(KnockDown::RunOverSpinAxis(velocity) * ballSpinRadPerSec);
  SeManager::Instance().PlayVaried(kickSe, 1, 0.95f, 1.05f);
  // Runs beside Shoot and goes on even if the shooter is stopped. The ball lands 0.9 s after the
  // contact, 0.17 s after the dance began.
  Start(Score());
}

// The net stops it, and it falls.
Routine SoccerDirector::Score() {
  constexpr float inNet = 0.2f, lifetime = 10;  // s
  co_await Seconds(ballFlightSeconds);
  LevelFx::Spawn(goalConfettiPrefab.get(), goalTarget->Position(), goalConfettiScale, lifetime);
  SeManager::Instance().PlayVaried(goalSe, 1, 0.95f, 1.05f);
  co_await Seconds(inNet);
  // The ball may have gone during the waits.
  if (!ballBody) co_return;
  ballBody->SetVelocity(Zero);
  ballBody->SetAngularVelocity(Zero);
}

// ---- The dance -----------------------------------------------------------------------------------

Routine SoccerDirector::Celebrate() {
  co_await Seconds(beatSeconds);
  if (!HasToStop()) Dance();
  // Set even if he didn't dance, or the gate would stay closed until something else ends the show.
  isDone_ = true;
}

void SoccerDirector::Dance() {
  // The callers set isDone_ all the same, so an empty list doesn't hold up the level.
  if (dancePoseIndices.empty())
    return Log::Error("[SoccerDirector] " + Owner().Name() + ": dancePoseIndices が未配線", this);
  const int dance =
      dancePoseIndices[static_cast<std::size_t>(Random::Range(0, static_cast<int>(dancePoseIndices.size())))];
  if (!GimmickRagdoll::ApplyPose(performer_.get(), dance))
    Log::Error(fmt::format("[SoccerDirector] {}: ダンス姿勢 index={} がプール（{}件）に無い", Owner().Name(), dance,
                           PoseCountOf(*performer_)),
               this);
  if (auto* walker = performer_->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->SetEmotionFaceCamera(true);
}

}  // namespace Doduva
