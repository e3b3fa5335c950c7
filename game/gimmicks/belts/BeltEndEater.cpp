/*
 * Catches loads that pass the end of a belt near the mouth, draws them shrinking into the throat
 * and destroys them, while three states drive the face. Physics steps catch loads and throw people
 * out; frames move the mouthfuls, advance the state and then show it. Both sides share the state,
 * its time and the list of mouthfuls. During a flinch loads are still caught, but chewing and
 * throwing people out wait until it is over.
 */
#include "game/gimmicks/belts/BeltEndEater.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(BeltEndEater);

using enum EatManShape;

// Negative parts count as 0. The defaults give 0.1 + 2 * 0.18 + 0.2 = 0.66 s.
float BeltEndEater::ChompDuration(float close, float chewPeriod, int chews, float reopen) {
  return std::max(close, 0.0f) + std::max(chewPeriod, 0.0f) * static_cast<float>(std::max(chews, 0)) +
         std::max(reopen, 0.0f);
}

// Falls from 1 to 0 while closing, opens once per chew up to chewOpen, then rises to 1 again. With
// the defaults, 0.05 s gives 0.5, 0.19 s is the middle of the first chew and gives 0.3, and 0.56 s
// gives 0.5 on the way back.
float BeltEndEater::ChompMouthOpen01(float t, float close, float chewPeriod, int chews, float chewOpen, float reopen) {
  constexpr float least = 0.001f;  // s
  if (t < 0) return 1;
  if (t < close) return 1 - t / std::max(close, least);
  const float period = std::max(chewPeriod, least), chewing = t - close;
  const float total = period * static_cast<float>(std::max(chews, 0));
  if (chewing < total) return Clamp01(chewOpen) * std::sin(Pi * Repeat(chewing, period) / period);
  return Clamp01((chewing - total) / std::max(reopen, least));
}

float BeltEndEater::FlinchShake(float t, float duration, float amplitude, float hz) {
  if (duration <= 0 || t < 0 || t >= duration) return 0;
  // The swing fades in a straight line: of 5 degrees over 0.5 s, at most 2.5 are left at 0.25 s.
  return (1 - t / duration) * amplitude * std::sin(2 * Pi * hz * t);
}

void BeltEndEater::OnStart() {
  if (shakeRoot) shakeBase_ = shakeRoot->LocalRotation();
  if (face) face->SetExternalDrive(true);
  ShowFace();
}

void BeltEndEater::Enter(State state, float time) {
  state_ = state;
  stateTime_ = time;
}

void BeltEndEater::OnBolaObstacleHit(Vec3, Vec3) {
  // Hits that follow too soon are dropped; a later one starts the flinch from its beginning, even
  // in the middle of a chomp.
  if (Time::Now() - lastFlinchAt_ < flinchCooldown) return;
  lastFlinchAt_ = Time::Now();
  Enter(State::Flinching);
}

// ---- What he eats --------------------------------------------------------------------------------

void BeltEndEater::OnPhysicsStep() {
  if (!belt || !face) return;
  const Vec3 mouth = face->MouthWorldPoint();
  for (const Ref<SceneObject>& load : belt->Cargo()) {
    auto* body = load && load->IsActiveInScene() ? load->Get<Rigidbody>() : nullptr;
    if (!body || body->IsKinematic()) continue;  // what he has caught is
    // The belt's origin is its middle, so on a belt of 4 m a load must be beyond z = 2 and also
    // within the radius.
    if (ShouldCatch(belt->Owner().PointToLocal(load->Position()).z, belt->BeltLength() * 0.5f,
                    Distance(body->WorldCenterOfMass(), mouth), catchRadius))
      Catch(*load, *body);
  }
  // A throw itself starts a flinch, so the next one waits for flinchSeconds; several people may
  // still go in the same step.
  if (!Flinching()) SpitOutPeople(mouth);
}

// Whoever came to lie between belt and lips would lie there for ever.
void BeltEndEater::SpitOutPeople(Vec3 mouth) {
  const float end = belt->BeltLength() * 0.5f;
  for (auto* person : GimmickRagdoll::WithinBall(mouth, catchRadius)) {
    const Vec3 at = belt->Owner().PointToLocal(GimmickRagdoll::BodyPoint(person));
    // People count from dropMargin before the end of the belt, whereas loads must be past it.
    if (at.z < end - belt->dropMargin || person->controller->IsAnimDrivenPreBind()) continue;
    // Out to the side on which they lie, upward, and a little back along the belt: 0.3 * 2.8 =
    // 0.84 m/s by default.
    const Vec3 out = belt->Owner().DirectionToWorld({Sign(at.x) * spitSideSpeed, spitUpSpeed, -0.3f * spitSideSpeed});
    if (!GimmickRagdoll::Launch(person, out, 200, {.bound = false})) continue;
    ++spatOut_;
    Enter(State::Flinching);
  }
}

void BeltEndEater::Catch(SceneObject& load, Rigidbody& body) {
  // From here on Swallow sets the position, so neither forces nor contacts may move the load any
  // more.
  body.SetKinematic(true);
  for (Collider* collider : load.AllInChildren<Collider>()) collider->SetEnabled(false);
  mouthfuls_.push_back({&load, load.Position(), load.LocalScale()});
  if (state_ == State::Waiting) Enter(State::Chomping);
  // Another load sets a chomp back to the start of its chews: from 0.5 s to 0.1 s by default.
  // While the mouth is still closing, the time stays as it is.
  if (state_ == State::Chomping) stateTime_ = std::min(stateTime_, closeSeconds);
  // The flinch isn't cut short; AdvanceState takes up the chomp when it ends.
  if (state_ == State::Flinching) chompAfterFlinch_ = true;
}

void BeltEndEater::Swallow() {
  constexpr float shrink = 0.85f;
  if (!face) return;
  // The mouth point looks outward, so the throat lies behind it; without one, it lies below.
  const Vec3 inward = face->mouthPoint ? -face->mouthPoint->Forward() : -Up;
  const Vec3 throat = face->MouthWorldPoint() + inward * sinkIntoMouth;
  std::erase_if(mouthfuls_, [&](Mouthful& mouthful) {
    // Whatever was destroyed elsewhere leaves the list without counting as eaten.
    if (!mouthful.what) return true;
    mouthful.t += Time::Delta() / std::max(swallowSeconds, 0.01f);
    const float share = SmoothStep01(mouthful.t);
    mouthful.what->SetPosition(Lerp(mouthful.from, throat, share));
    // Halfway the load has 1 - 0.85 * 0.5 = 0.575 of its size, at the end 0.15.
    mouthful.what->SetLocalScale(mouthful.size * (1 - shrink * share));
    if (mouthful.t < 1) return false;
    Destroy(mouthful.what.get());
    ++eaten_;
    return true;
  });
}

// ---- His face ------------------------------------------------------------------------------------

void BeltEndEater::OnFrame() {
  Swallow();
  AdvanceState();
  ShowFace();
}

void BeltEndEater::AdvanceState() {
  stateTime_ += Time::Delta();
  if (Flinching() && stateTime_ >= flinchSeconds) {
    // The exchange also clears the flag, so one flinch leads to one chomp at most. It starts at
    // closeSeconds because a flinching mouth is shut already.
    if (std::exchange(chompAfterFlinch_, false))
      Enter(State::Chomping, closeSeconds);
    else
      Enter(State::Waiting);
  }
  if (Chomping() && stateTime_ >= ChompDuration(closeSeconds, chewPeriod, chewCount, reopenSeconds))
    Enter(State::Waiting);
}

void BeltEndEater::ShowFace() {
  if (!face) return;
  const auto both = [this](EatManShape right, EatManShape left, float weight) {
    face->SetBlendOverdrive(right, weight);
    face->SetBlendOverdrive(left, weight);
  };
  float mouth = 0, smile = 0, sad = 0, side = 0, browDown = 0, browUp = 1, tilt = 0;
  switch (state_) {
    case State::Waiting:
      mouth = 0.9f + 0.1f * std::sin(2 * Pi * 0.6f * Time::Now());
      browUp = 0.6f;
      face->SetEyeShape(1.15f, 1, 1.1f);
      break;
    case State::Chomping: {
      const float chewing = stateTime_ - closeSeconds;
      // The sine isn't repeated per chew, so its sign changes with each: with 0.18 s, side is 1 at
      // 0.09 s and -1 at 0.27 s. Head and cheeks thus go from one side to the other.
      if (chewing >= 0 && chewing < chewPeriod * static_cast<float>(chewCount))
        side = std::sin(Pi * chewing / std::max(chewPeriod, 0.01f));
      mouth = ChompMouthOpen01(stateTime_, closeSeconds, chewPeriod, chewCount, chewOpen, reopenSeconds);
      smile = 0.6f;
      browUp = 0.4f;
      tilt = side * chewRollDeg;
      face->SetEyeShape(1, 0.6f, 1);
      break;
    }
    case State::Flinching:
      sad = 1;
      browDown = 1.6f;
      tilt = FlinchShake(stateTime_, flinchSeconds, flinchShakeDeg, flinchShakeHz);
      face->SetEyeShape(0.9f, 0.12f, 0.8f);
      break;
  }
  face->SetMouthOpen01(mouth);
  both(SmileR, SmileL, smile);
  both(SadR, SadL, sad);
  both(BrowRDown, BrowLDown, browDown);
  both(BrowRUp, BrowLUp, browUp);
  face->SetBlend(CheekRPuff, side * 0.8f);
  face->SetBlend(CheekLPuff, -side * 0.8f);
  // Always from the rotation taken at the start, or the tilts would add up from frame to frame.
  if (shakeRoot) shakeRoot->SetLocalRotation(shakeBase_ * AngleAxis(tilt, Forward));
}

}  // namespace Doduva
