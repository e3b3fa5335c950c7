/*
 * Keeps for each person whether they have fainted or are being watched after a fall, and decides
 * in physics steps when the watch ends. BeginTripWatch copies its limits from the profile, so
 * later steps don't need it. Being bound ends the watch without a faint. The static queries only
 * look the component up and don't add one.
 */
#include "game/elements/water/rampage/WaterRampageFaint.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/water/rampage/WaterRampageProfile.h"
#include "game/levels/clear/DownedForfeitMath.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(WaterRampageFaint);

WaterRampageFaint& WaterRampageFaint::For(const RagdollBindable& person) {
  return person.Owner().GetOrAdd<WaterRampageFaint>();
}

bool WaterRampageFaint::IsFainted(const RagdollBindable& person) {
  const auto* faint = person.Owner().Get<WaterRampageFaint>();
  return faint && faint->fainted_;
}

bool WaterRampageFaint::WillFaint(const RagdollBindable& person) {
  const auto* faint = person.Owner().Get<WaterRampageFaint>();
  return faint && faint->watching_;
}

bool WaterRampageFaint::Faint(RagdollBindable& person, std::string_view cause) {
  // DropOut comes before any mark, so somebody it refuses isn't recorded as fainted.
  if (IsFainted(person) || !ForfeitFaint::DropOut(person, ForfeitReasons::Water)) return false;
  WaterRampageFaint& faint = For(person);
  faint.fainted_ = true;
  faint.watching_ = false;
  faint.cause_ = cause;
  Log::Info(fmt::format("[WaterRampage] {} が気絶（{}）", person.Owner().Name(), cause));
  return true;
}

void WaterRampageFaint::BeginTripWatch(const WaterRampageProfile& common) {
  if (!CanBeginTripWatch()) return;
  watching_ = true;
  watchElapsed_ = settledElapsed_ = 0;
  settleSpeed_ = common.tripFaintSettleSpeed;
  settleSeconds_ = common.tripFaintSettleSeconds;
  maxSeconds_ = common.tripFaintMaxSeconds;
}

void WaterRampageFaint::OnPhysicsStep() {
  constexpr float lyingTilt = 60;  // degrees from upright
  if (!watching_) return;
  auto* person = Owner().Get<RagdollBindable>();
  watching_ = person && !person->IsBound();
  if (!watching_) return;
  const Rigidbody* hips = person->ClusterAnchorBody();
  watchElapsed_ += Time::Delta();
  // A single step at settleSpeed_ or faster starts the count again. Without hips they count as
  // still; maxSeconds_ applies even to somebody who isn't lying.
  settledElapsed_ = !hips || Length(hips->Velocity()) < settleSpeed_ ? settledElapsed_ + Time::Delta() : 0;
  const bool isLying = DownedForfeitMath::IsDown(person->GetHitLine().axis, lyingTilt);
  if (!ShouldFaintAfterTrip(isLying, settledElapsed_, watchElapsed_, settleSeconds_, maxSeconds_)) return;
  // Cleared first, so a refused faint isn't tried again in each step.
  watching_ = false;
  Faint(*person, "水たまり");
}

}  // namespace Doduva::Bola
