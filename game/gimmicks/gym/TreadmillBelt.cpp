/*
 * Turns the speed of a runner's feet into the offset of the belt's picture. Each frame adds the
 * distance run at CurrentSpeed, which follows the rider's animation while he is in the Idle state
 * and else takes the profile's mean. A change of power is also announced, so that a runner can
 * keep pace.
 */
#include "game/gimmicks/gym/TreadmillBelt.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace Doduva {

ASSET(TreadmillSpeedProfile);
COMPONENT(TreadmillBelt);

float TreadmillSpeedProfile::EvaluateSpeed(float phase01) const {
  if (speedCurve.empty()) return meanSpeed;
  // Four values and a phase of 0.875 give 3.5: halfway between the last value and the first, as
  // the clip loops.
  const float at = Repeat(phase01, 1) * static_cast<float>(speedCurve.size());
  const std::size_t before = static_cast<std::size_t>(at) % speedCurve.size();
  return Lerp(speedCurve[before], speedCurve[(before + 1) % speedCurve.size()], at - std::floor(at));
}

void TreadmillBelt::OnCreate() {
  if (!beltRenderer) beltRenderer = Owner().Get<Renderer>();
  if (!beltRenderer) Log::Error(fmt::format("[TreadmillBelt] {}: ベルトの Renderer が未配線", Owner().Name()), this);
  if (!profile)
    Log::Error(
        fmt::format("[TreadmillBelt] {}: TreadmillSpeedProfile が未設定。ベルトが止まったままになる", Owner().Name()),
        this);
}

// A scale that isn't finite counts as 1, and 0 or less becomes 0.01, so power alone can't stop the
// belt or turn it back.
float TreadmillBelt::ClampPowerScale(float scale) { return IsFinite(scale) ? std::max(scale, 0.01f) : 1; }

void TreadmillBelt::SetPowerScale(float scale) {
  const float next = ClampPowerScale(scale);
  if (Approximately(next, powerScale_)) return;
  powerScale_ = next;
  PowerScaleChanged();
}

void TreadmillBelt::SetRider(const Animator* rider) { rider_ = rider; }

// The walker has its factors, and whatever else hurries the runner or slows him down.
float TreadmillBelt::CurrentSpeed() const {
  if (!profile) return 0;
  if (!rider_ || rider_->StateName() != "Idle") return profile->meanSpeed * EffectiveSpeedMultiplier();
  return profile->EvaluateSpeed(rider_->NormalizedTime()) * rider_->GetFloat("LocoSpeedMul") * rider_->speed *
         rider_->Owner().Scale().y;
}

Vec3 TreadmillBelt::BeltTravelWorld() const {
  return DirectionOr(Flat(Owner().DirectionToWorld(beltTravelLocal)), Owner().Forward());
}

void TreadmillBelt::OnFrame() {
  constexpr float pattern = 1;  // m, in which it repeats
  offset_ = Repeat(offset_ + CurrentSpeed() * Time::Delta(), pattern);
  if (!beltRenderer) return;
  // Read, changed and put back, so that whatever else the block holds stays.
  PropertyBlock block = beltRenderer->Block();
  block.SetFloat("_Offset", offset_);
  beltRenderer->SetBlock(std::move(block));
}

}  // namespace Doduva
