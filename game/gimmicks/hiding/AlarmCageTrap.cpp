/*
 * Runs an alarm from the first trigger to the last cage. Trigger counts it, starts light, bells
 * and siren, tells the listeners and queues the planning of cages; OnFrame keeps the effects going
 * and carries out what is due. PlanCages picks the people and queues one drop for each. The list
 * of those caged is shared by all alarms, so nobody is planned twice.
 */
#include "game/gimmicks/hiding/AlarmCageTrap.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/hiding/AlarmSirenSynth.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(AlarmCageTrap);

void AlarmCageTrap::OnStart() {
  if (!alarmOnThiefBound) return;
  // The people are asked for once, at the start. No targets are passed on, so with cageAllOnAlarm
  // off such an alarm cages the lookouts alone.
  for (const auto& person : InLevel::People(*this))
    person->BoundEvent().Add(this, [this](Bola::IBindable& thief) { Trigger(dynamic_cast<Component&>(thief)); });
}

// Dark red again, however long it was off.
void AlarmCageTrap::OnEnable() {
  if (IsTriggered()) lights_.Begin(Light::Sun(), InLevel::RootOf(*this));
}

void AlarmCageTrap::Trigger(const Component& source, const People& after) {
  // Only the first alarm sets this, so a later one doesn't make the light ramp up again.
  if (++triggerCount_ == 1) alarmAt_ = Time::Now();
  Log::Info(
      fmt::format("[AlarmCageTrap] 警報#{} source={} t={:.2f}", triggerCount_, source.Owner().Name(), Time::Now()),
      this);
  // While disabled, an alarm still counts, tells its listeners and queues its cages; just the
  // effects are left out.
  if (IsActiveAndEnabled()) Ring();
  Triggered(*this);
  const float at = Time::Now() + cageDelaySeconds;
  // The list is captured by value, as the caller's may be gone when the action runs.
  due_.push_back({at, [this, at, after] { PlanCages(at, after); }});
}

// ---- Light, bells, siren -------------------------------------------------------------------------

void AlarmCageTrap::Ring() {
  // Each alarm starts the time of bells and siren anew.
  ringAt_ = Time::Now();
  if (!lights_.IsActive()) lights_.Begin(Light::Sun(), InLevel::RootOf(*this));
  // Taken once, before the first shake, for a bell in mid-swing would give a wrong rest. An empty
  // slot gets a rotation too, so the indices match those of bells.
  if (bellRest_.empty())
    for (const auto& bell : bells) bellRest_.push_back(bell ? bell->LocalRotation() : Quat());
  // A siren in full howl goes on; one that is fading is followed by a new loop.
  if (siren_ && !sirenFades_) return;
  siren_ = SeManager::Instance().PlayLoop(sirenClip ? sirenClip : AlarmSirenSynth::GetClip(), sirenVolume);
  sirenFades_ = false;
}

void AlarmCageTrap::OnFrame() {
  if (!lights_.IsActive()) return;
  lights_.Tick(Time::Now() - alarmAt_, {alarmTint, tintAmount, pulsePeriodSeconds, pulseDimFloor, rampSeconds});
  const float ringing = Time::Now() - ringAt_;
  ShakeBells(ringing);
  if (!sirenFades_ && ringing >= sirenSeconds) StopSiren(sirenFadeSeconds);
  for (std::size_t i = 0; i < due_.size();) {
    if (Time::Now() < due_[i].at) {
      ++i;
      continue;
    }
    const auto action = std::move(due_[i].action);
    // Taken out before it runs, because the action may add to due_ and move its elements. The
    // index stays, since the next entry has slid into this place.
    due_.erase(due_.begin() + static_cast<std::ptrdiff_t>(i));
    action();  // may add others
  }
}

float AlarmCageTrap::BellAngle(float t, float amplitudeDeg, float hz, float seconds) {
  // At 7 degrees and 16 Hz the first peak of 7 comes after 1/64 s. Outside the ringing time the
  // angle is exactly 0.
  return t < 0 || t >= seconds ? 0 : amplitudeDeg * std::sin(2 * Pi * hz * t);
}

// To and fro as the player sees them.
void AlarmCageTrap::ShakeBells(float t) {
  const float angle = BellAngle(t, bellShakeDeg, bellShakeHz, sirenSeconds);
  const Camera* camera = Camera::Main();
  for (std::size_t i = 0; i < bellRest_.size(); ++i) {
    if (!bells[i]) continue;
    // Back to rest first, so the tilts of successive frames don't add up.
    bells[i]->SetLocalRotation(bellRest_[i]);
    const Vec3 axis = camera ? camera->Owner().Position() - bells[i]->Position() : Forward;
    if (angle != 0) bells[i]->SetRotation(AngleAxis(angle, axis) * bells[i]->Rotation());
  }
}

void AlarmCageTrap::StopSiren(float fadeSeconds) {
  if (siren_) SeManager::Instance().StopLoopFade(siren_, fadeSeconds);
  // Also keeps OnFrame from stopping it again in each frame, and lets the next Ring start a new
  // one.
  sirenFades_ = true;
}

void AlarmCageTrap::OnDisable() {
  StopSiren(0);
  // At this time BellAngle gives 0, which puts the bells back to rest.
  ShakeBells(sirenSeconds);
  lights_.Restore();
}

// ---- Cages ---------------------------------------------------------------------------------------

bool AlarmCageTrap::NeedsCage(const Person& person) const {
  // May be null; then nobody counts as forfeited.
  const auto* game = GimmickVehicleKit::GameOf(this);
  return person.IsActiveAndEnabled() && !person.IsCaught() && !person.IsWrapHidden() &&
         Bola::BolaGameController::CountsForClear(person) && !(game && game->IsForfeited(&person)) &&
         std::find(caged_.begin(), caged_.end(), &person) == caged_.end();
}

void AlarmCageTrap::PlanCages(float at, const People& after) {
  People thieves = cageAllOnAlarm ? InLevel::People(*this, Search::Active) : after;
  if (!cageAllOnAlarm) thieves.insert(thieves.end(), lookouts.begin(), lookouts.end());
  int planned = 0;
  std::string names;
  for (const Ref<Person>& thief : thieves) {
    if (!thief || !NeedsCage(*thief)) continue;
    // Entered when planned, not when the cage drops, so a second alarm in between, or a thief who
    // is also a lookout, brings no second cage.
    caged_.push_back(thief);
    names += (planned ? "," : "") + thief->Owner().Name();
    // Counted from the planned time, whatever frame this runs in: from 10.5 s with a stagger of
    // 0.12 the cages come at 10.5, 10.62 and 10.74 s. People who are passed over leave no gap.
    due_.push_back({at + cageStaggerSeconds * static_cast<float>(planned++), [this, thief] {
                      if (thief) cages_.emplace_back(&DropCage::Over(*thief, *this, InLevel::RootOf(*this)));
                    }});
  }
  Log::Info(fmt::format("[AlarmCageTrap] 檻 +{} 個（計 {}）: {}", planned, caged_.size(), names), this);
}

}  // namespace Doduva
