/*
 * Turns wishes for slow motion from drawing, menus and timed events into one time scale and a
 * matching physics step. Setters only record wishes; OnFrame counts down the timed one, picks the
 * slowest target and moves the scale there in real time. Once no wish is left and the scale is
 * back at 1, it stops writing until something is wished again or an advert plays.
 */
#include "game/view/aiming/TimeFxController.h"

#include "engine/core/Time.h"
#include "game/Singleton.h"
#include "game/flow/Main.h"

namespace Doduva {

COMPONENT(TimeFxController);

namespace {
constexpr float ShortestRamp = 1e-4f;  // s
constexpr float AtFullSpeed = 0.001f;  // this near to 1 the time scale counts as 1

Singleton<TimeFxController> instance;
const AfterFirstScene install(&TimeFxController::EnsureInstanceOnStartup);

float AllowedScale(float scale) { return Clamp(scale, TimeFxController::SlowestScale, 1.0f); }
bool IsFullSpeed(float scale) { return std::abs(scale - 1) <= AtFullSpeed; }
}  // namespace

TimeFxController& TimeFxController::Instance() { return instance.Get(); }
void TimeFxController::EnsureInstanceOnStartup() { Instance(); }

// ---- Wishes ----------------------------------------------------------------------------------

void TimeFxController::SetDrawSlow(bool on, float scale, float ramp) {
  requests_.drawActive = on;
  // The scale and ramp stay stored, because ResolveRamp still uses the draw ramp for the way back.
  if (!on) return;
  requests_.drawScale = AllowedScale(scale);
  requests_.drawRamp = std::max(ramp, ShortestRamp);
}

void TimeFxController::SetUiSlow(bool on, float scale, float ramp) {
  requests_.uiActive = on;
  if (!on) return;
  requests_.uiScale = AllowedScale(scale);
  requests_.uiRamp = std::max(ramp, ShortestRamp);
}

void TimeFxController::TriggerTimedSlow(float scale, float durationRealSec, float rampIn, float rampOut) {
  scale = AllowedScale(scale);
  // Has to be read before the flag is set below. A running 0.3 met by a new 0.5 stays 0.3, while a
  // finished one's scale doesn't count.
  requests_.timedScale = requests_.timedActive ? std::min(requests_.timedScale, scale) : scale;
  requests_.timedActive = true;
  requests_.timedRampIn = std::max(rampIn, ShortestRamp);
  requests_.timedRampOut = std::max(rampOut, ShortestRamp);
  requests_.timedRemaining = std::max(durationRealSec, requests_.timedRemaining);
}

void TimeFxController::SafeClearDrawSlow() {
  if (auto* present = instance.Present()) present->requests_.drawActive = false;
}
void TimeFxController::SafeClearUiSlow() {
  if (auto* present = instance.Present()) present->requests_.uiActive = false;
}

void TimeFxController::ResetToNormal() {
  auto* present = instance.Present();
  if (!present) {
    // The step comes first, as it is worked out from the present scale. With the scale already at
    // 1, a shortened step would be taken for the full one.
    Time::SetStep(SanitizedBaseFixedDelta());
    Time::SetScale(1);
    return;
  }
  Requests& requests = present->requests_;
  requests.drawActive = requests.uiActive = requests.timedActive = false;
  requests.timedRemaining = 0;
  present->BackToNormal();
}

// ---- Rules -----------------------------------------------------------------------------------

float TimeFxController::SanitizedBaseFixedDelta() { return BaseFixedDeltaFrom(Time::Step(), Time::Scale()); }

float TimeFxController::BaseFixedDeltaFrom(float step, float timeScale) {
  // Undoes the shortening: a step of 0.01 at scale 0.5 gives 0.02. A scale of 0, as in an advert,
  // is left out, which avoids a division by zero and fits ResolveFixedDelta, which keeps the full
  // step then.
  const bool isSlowed = timeScale >= SlowestScale && !IsFullSpeed(timeScale);
  return Clamp(isSlowed ? step / timeScale : step, 0.005f, 0.05f);
}

float TimeFxController::ResolveTargetScale(bool adPause, const Requests& requests) {
  if (adPause) return 0;
  float target = 1;
  if (requests.drawActive) target = std::min(target, requests.drawScale);
  if (requests.timedActive) target = std::min(target, requests.timedScale);
  if (requests.uiActive) target = std::min(target, requests.uiScale);
  return target;
}

// With no wish left, the way back takes the longer of the draw ramp and the timed way out.
// Otherwise a timed wish sets the pace only when slowing down or when it is alone; drawing goes
// before menus.
float TimeFxController::ResolveRamp(bool slowingDown, const Requests& requests) {
  if (!requests.Any()) return slowingDown ? requests.drawRamp : std::max(requests.drawRamp, requests.timedRampOut);
  if (slowingDown && requests.timedActive) return requests.timedRampIn;
  if (requests.drawActive) return requests.drawRamp;
  if (requests.uiActive) return requests.uiRamp;
  return requests.timedRampOut;
}

float TimeFxController::ResolveFixedDelta(float baseStep, float timeScale, bool adPause) {
  return adPause ? baseStep : baseStep * timeScale;
}

// ---- Frames ----------------------------------------------------------------------------------

void TimeFxController::OnCreate() {
  if (instance.Take(*this)) baseFixedDelta_ = SanitizedBaseFixedDelta();
}

void TimeFxController::OnEnable() {
  // A scale that is already off 1 is taken over here, so that OnFrame leads it back even without a
  // wish.
  if (IsFullSpeed(Time::Scale())) return;
  baseFixedDelta_ = SanitizedBaseFixedDelta();
  driving_ = true;  // back to 1
}

void TimeFxController::OnDisable() { BackToNormal(); }

void TimeFxController::OnFrame() {
  if (Main::AdPlaying()) {
    // Marked as driving so that time starts again from 0 after the advert even if nobody wishes
    // anything. The early return also keeps a timed wish from running out meanwhile.
    driving_ = true;
    return Apply(0, true);
  }
  const float dt = Time::RealDelta();
  CountDownTimed(dt);
  const bool isWished = requests_.Any();
  if (!isWished && !driving_) return;

  driving_ = true;
  const float present = Time::Scale(), target = ResolveTargetScale(false, requests_);
  // Real time is needed, since scaled time would slow the ramp itself. With a ramp of 0.08 s, a
  // frame of 0.02 s moves the scale by 0.25, so going from 1 to 0.3 takes about 0.056 s.
  const float scale = MoveTowards(present, target, dt / ResolveRamp(target < present, requests_));
  // Close to 1 it is set to exactly 1, and driving ends.
  if (!isWished && IsFullSpeed(scale)) return BackToNormal();
  Apply(scale);
}

void TimeFxController::CountDownTimed(float dt) {
  if (!requests_.timedActive) return;
  requests_.timedRemaining -= dt;
  if (requests_.timedRemaining > 0) return;
  requests_.timedScale = 1;
  requests_.timedActive = false;
}

void TimeFxController::Apply(float timeScale, bool adPause) {
  Time::SetScale(timeScale);
  Time::SetStep(ResolveFixedDelta(baseFixedDelta_, timeScale, adPause));
}

void TimeFxController::BackToNormal() {
  Apply(1);
  driving_ = false;
}

}  // namespace Doduva
