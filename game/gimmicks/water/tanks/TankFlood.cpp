/*
 * Runs a spill in two stages on game time: first the water pours through the air, then it spreads
 * over the floor. The owner calls Pour, polls HasArrived, and answers it with Run; from then on
 * OnFrame moves the front of tongue_. The sheet is drawn from that tongue and people are tested
 * against it, so what knocks them down matches what is seen.
 */
#include "game/gimmicks/water/tanks/TankFlood.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/water/WaterCurrentMath.h"
#include "game/gimmicks/water/WaterGeyserVolume.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"

namespace Doduva {

void TankFlood::Pour(Vec3 direction, float ground) {
  poursSince_ = Time::Now();
  tongue_.direction = direction;
  if (settings_.gush) settings_.gush->Play(direction, ground);
  SeManager::Instance().PlayVaried(settings_.pourSe, 1, 0.7f, 0.8f);
}

bool TankFlood::HasArrived() const {
  // True just between Pour and Run, so an owner that calls Run at once gets one start. The time
  // limit below covers a missing gush or one that has not landed.
  if (poursSince_ < 0 || IsRunning()) return false;
  return (settings_.gush && settings_.gush->HasLanded()) || Time::Now() - poursSince_ >= settings_.floodFallbackSeconds;
}

void TankFlood::Run(const WaterTongue& tongue, float reach) {
  runsSince_ = Time::Now();
  tongue_ = tongue;
  reach_ = reach;
  if (settings_.sheet) settings_.sheet->Owner().SetActive(true);
}

float TankFlood::Elapsed() const { return IsRunning() ? Time::Now() - runsSince_ : 0; }

float TankFlood::FrontDistance(float elapsed, float seconds, float length) {
  // The front starts fast and slows to a stop: halfway through the time it has covered three
  // quarters, 3 m of 4. A duration of 0 puts it at the end at once.
  const float left = seconds > 0 ? 1 - Clamp01(elapsed / seconds) : 0;
  return length * (1 - left * left);
}

void TankFlood::OnFrame() {
  constexpr float knocksLonger = 0.1f;  // s than its front runs
  if (!IsRunning()) return;
  const float elapsed = Elapsed();
  tongue_.front = FrontDistance(elapsed, settings_.floodSeconds, reach_);
  // The extra frame time allows a last drawing just past surgeSeconds; after that the sheet gets
  // no new shape.
  if (elapsed <= settings_.surgeSeconds + Time::Delta()) Show(elapsed);
  if (elapsed <= settings_.floodSeconds + knocksLonger) KnockPeople();
}

void TankFlood::Show(float elapsed) const {
  constexpr float foamSeconds = 1.2f, foamLeft = 0.15f;
  if (!settings_.sheet) return;
  // Lifted on a copy, so the test for who stands in the water keeps the real floor height.
  WaterTongue shown = tongue_;
  shown.origin.y += settings_.sheetLift;
  settings_.sheet->SetShape(shown, Lerp(1, foamLeft, (elapsed - settings_.floodSeconds) / foamSeconds),
                            settings_.sheetScrollSpeed * WaterCurrentMath::SurgeDecay(elapsed, settings_.surgeSeconds));
}

void TankFlood::KnockPeople() {
  const Vec3 velocity = tongue_.direction * settings_.knockSpeed + Up * settings_.knockUpSpeed;
  for (const auto& person : InLevel::People(tank_, Search::Active)) {
    if (knocked_.contains(person) || !WaterGeyserVolume::ShouldLaunch(*person)) continue;
    if (!tongue_.Reaches(person->GetHitLine().base, settings_.footMargin)) continue;
    // Whoever could not be knocked out is not recorded, and is tried again next frame while the
    // front still knocks.
    if (!KnockDown::KnockOutStanding(person.get(), velocity, -settings_.knockSpinRadPerSec, settings_.knockScream, 1,
                                     settings_.forfeitOnKnock ? &tank_ : nullptr, Bola::ForfeitReasons::Flood))
      continue;
    // Recorded before the event, so that its listeners find this person in KnockedCount.
    knocked_.insert(person);
    Knocked(*person);
  }
}

}  // namespace Doduva
