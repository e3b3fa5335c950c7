/*
 * Takes each new stage twice: OnPower notes it at once and sends the surge along the cables, and
 * Arrive acts on it when the surge is through, shaking the targets and feeding the power load. The
 * last stage explodes in the first half and starts the routine that throws the runners off in the
 * second. That routine then reports them out of play and, if the level still runs after a while,
 * ends it.
 */
#include "game/gimmicks/gym/TreadmillOverloadDirector.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

COMPONENT(TreadmillOverloadDirector);

void TreadmillOverloadDirector::OnStart() {
  // One entry for each target, empty ones too, as Shake finds both by the same index.
  for (const auto& target : shakeTargets)
    rest_.push_back(target ? Rest{target->LocalPosition(), target->LocalRotation(), Random::Range(0.0f, 2 * Pi)}
                           : Rest{});
}

void TreadmillOverloadDirector::OnPower(int stage) {
  if (stage <= stage_) return;
  stage_ = stage;
  if (IsLast(stage) && !std::exchange(exploded_, true)) {
    const Vec3 at = (explosionAt ? explosionAt.get() : &Owner())->Position();
    LevelFx::Spawn(explosionFxPrefab.get(), at, explosionFxScale, 0);
    SeManager::Instance().Play(explosionSe, explosionSeVolume);
    Bola::Blast{at}.GoOff();
  }
  const int last = surge ? static_cast<int>(surge->cables.size()) - 1 : -1;
  if (last < 0) return Arrive(stage);
  surge->Run(last, stage);
  // The explosion above comes at once, but shaking, speed and launch wait until the surge has run
  // its way.
  After(surge->TravelSeconds(last, stage), [this, stage] { Arrive(stage); });
}

void TreadmillOverloadDirector::Arrive(int stage) {
  // A higher stage may get here first; the lower one that comes after it is then dropped.
  if (stage <= arrived_) return;
  arrived_ = stage;
  shakeStart_ = Time::Now();
  if (powerLoad) powerLoad->OnPower(stage);
  if (IsLast(stage) && !std::exchange(launched_, true)) Start(ThrowEverybodyOff());
}

void TreadmillOverloadDirector::Tell(const std::string& what) const {
  Log::Info(fmt::format("[TreadmillOverloadDirector] {}: {}", Owner().Name(), what), this);
}

Routine TreadmillOverloadDirector::ThrowEverybodyOff() {
  co_await Seconds(launchDelay);
  Tell(fmt::format("段{} 一斉吹っ飛ばし {} 人", arrived_, powerLoad ? powerLoad->LaunchAllRunners() : 0));
  co_await Seconds(forfeitDelay);
  int out = 0;
  for (const auto& runner : powerLoad ? powerLoad->Runners() : std::vector<Ref<TreadmillRunner>>()) {
    // Only those who flew drop out; whoever was held back stays in play.
    if (!runner || !runner->HasLaunched()) continue;
    auto& person = *runner->Owner().Get<Bola::RagdollBindable>();
    Bola::ForfeitFaint::DropOut(person, Bola::ForfeitReasons::Treadmill);
    out += person.IsBound() ? 0 : 1;
  }
  if (powerLoad && GimmickVehicleKit::GameOf(this))
    Tell(fmt::format("未拘束 {} 人を脱落扱いに", out));
  else
    Log::Warning(fmt::format("[TreadmillOverloadDirector] {}: BolaGameController か PowerLoad "
                             "が無く脱落を通知できない（保険の ForceComplete に任せる）",
                             Owner().Name()),
                 this);
  if (forceCompleteAfter <= 0) co_return;
  co_await Seconds(forceCompleteAfter);
  Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  // The level may have ended by itself in the meantime, and then nothing is forced.
  if (!level || !level->IsPlaying()) co_return;
  Tell(fmt::format("脱落通知から {:.0f} 秒経過。詰み防止で ForceComplete する", forceCompleteAfter));
  level->ForceComplete();
}

// ---- Shaking -----------------------------------------------------------------------------------------------

float TreadmillOverloadDirector::ShakeEnvelope(float elapsed, float duration) {
  return duration > 0 ? 1 - Clamp01(elapsed / duration) : 0;
}

void TreadmillOverloadDirector::OnFrame() {
  if (shakeStart_ < 0) return;
  const float strength = ShakeEnvelope(Time::Now() - shakeStart_, shakeSeconds);
  // The call below still goes through with 0, which puts the targets back exactly in their rest
  // pose.
  if (strength <= 0) shakeStart_ = -1;
  Shake(strength);
}

void TreadmillOverloadDirector::Shake(float strength) {
  const float degrees = strength * GeneratorDevice::ValueForStage(shakeDeg, arrived_, 0);
  const float jitter = strength * GeneratorDevice::ValueForStage(shakeJitterM, arrived_, 0);
  for (std::size_t i = 0; i < rest_.size(); ++i) {
    if (!shakeTargets[i]) continue;
    const auto tremble = Emotion::EmotionMath::TrembleAngles(Time::Now(), shakeHz, degrees, rest_[i].phase);
    // Each pose starts from rest and not from the last one, so the shaking can't add up and drift.
    shakeTargets[i]->SetLocalPose(rest_[i].position + Random::InUnitSphere() * jitter,
                                  rest_[i].rotation * Euler(tremble.pitchDeg, 0, tremble.rollDeg));
  }
}

}  // namespace Doduva
