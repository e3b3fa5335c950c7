/*
 * Sends a parked car off once. Depart notes the time, place and heading by which Drive then runs
 * it, lets it coast and calls Stop, after which stopped_ bars another start. The smoke hangs on
 * the exhaust until the car stops, is launched, explodes or is disabled.
 */
#include "game/gimmicks/traffic/RunawayCar.h"

#include "engine/core/Time.h"
#include "game/gimmicks/traffic/CarBlastConfig.h"
#include "game/gimmicks/traffic/CarBlastFeature.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(RunawayCar);

void RunawayCar::Depart() {
  if (!body_ || body_->IsKinematic() || Driving() || Stopped() || Launched()) return;
  departTime_ = Time::Now();
  departPosition_ = body_->Position();
  heading_ = CarBlastMath::FlatDir(Owner().Forward());
  SetOff();
  Smoke();
}

void RunawayCar::Drive(float dt) {
  constexpr float restSpeed = 0.15f;  // m/s
  const bool coasts = Time::Now() - departTime_ >= driveSeconds;
  if (coasts) {
    body_->SetDamping(coastDamping);
  } else {
    body_->SetVelocity(DriveVelocity(body_->Velocity(), heading_, runSpeed, acceleration, acceleration, dt));
    TurnTowards(heading_, turnDegreesPerSecond * dt);
  }
  // Slowness counts only while it coasts, or the car would stop as it sets off. The distance
  // counts from the start: at a steady 8 m/s the 22 m are covered in 2.75 s, before the 3 s of
  // driving are up.
  const bool rests = coasts && Length(body_->Velocity()) < restSpeed;
  if (rests || Distance(body_->Position(), departPosition_) >= stopDistance) Stop();
}

void RunawayCar::Stop() {
  driving_ = false;
  stopped_ = true;
  StopSmoke();
  if (auto* engine = Owner().Get<AudioSource>()) engine->Stop();
  body_->SetVelocity(Zero);
  body_->SetAngularVelocity(Zero);
  body_->Sleep();
}

void RunawayCar::Smoke() {
  SceneObject& outlet = exhaust ? *exhaust : Owner();
  smokeFx_ = LevelFx::Spawn(smokePrefab.get(), outlet.Position(), std::max(smokeScale, 0.01f), 0);
  if (smokeFx_) smokeFx_->SetParent(&outlet);
}

void RunawayCar::StopSmoke() {
  // The reference is emptied as the effect is handed on, so a second call, as when a stopped car
  // is launched, does nothing.
  if (smokeFx_) LevelFx::LetDieDown(std::exchange(smokeFx_, nullptr).get(), std::max(smokeLingerSeconds, 0.1f));
}

// ---- Struck ------------------------------------------------------------------------------------------

bool RunawayCar::OwnsObstacleImpulse() const { return CarBlastFeature::ResolveOn(this); }

const CarBurst& RunawayCar::Burst() const { return *CarBlastConfig::Load(); }

// Asks the same switch as OwnsObstacleImpulse, so the car answers for the impulse just when it
// handles the hit.
void RunawayCar::OnBolaObstacleHit(const Strike& strike) {
  if (CarBlastFeature::ResolveOn(this)) StreetCar::OnBolaObstacleHit(strike);
}

void RunawayCar::Launch(const Strike& strike) {
  StopSmoke();
  StreetCar::Launch(strike);
}

}  // namespace Doduva
