/*
 * Plays a level's background loop and fades it in and out. When a level starts, EnsureFor looks up
 * the settings row for its name and builds a child object with a silent source and this component.
 * OnStart begins the fade in; from then on OnFrame watches whether the level is played, moves
 * through the phases and derives the volume from the time spent in the current one.
 */
#include "game/sound/AmbientBed.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/sound/AmbientBedSettings.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(AmbientBed);

namespace {
constexpr const char *SettingsResourcePath = "AmbientBedSettings", *ChildName = "[AmbientBed]";

const AfterFirstScene install([] { Level::Started->Add(&AmbientBed::EnsureFor); });
}  // namespace

AmbientBed* AmbientBed::EnsureFor(Level& level) {
  if (!FeatureKeys::IsOn(LevelFeatureKeys::AmbientBed, &level)) return nullptr;
  const auto settings = Assets::Load<AmbientBedSettings>(SettingsResourcePath);
  if (!settings) {
    Log::Warning("[AmbientBed] assets/AmbientBedSettings.json が無い。環境音は鳴らない", &level);
    return nullptr;
  }
  // A second call for the same level finds the first bed, so no two loops sound at once.
  if (const SceneObject* present = level.Owner().Child(ChildName)) return present->Get<AmbientBed>();
  const AmbientBedSettings::Row* row = settings->FindRow(level.Owner().Name());
  // A level without a row is an ordinary case and, unlike missing settings, logs nothing.
  if (!row) return nullptr;

  auto& object = *new SceneObject(ChildName, &level.Owner());
  auto& source = object.Add<AudioSource>();
  source.clip = row->clip;
  source.loop = true;
  source.volume = 0;
  if (row->lowPassHz > 0) source.lowPass = row->lowPassHz;
  auto& bed = object.Add<AmbientBed>();
  bed.level_ = &level;
  bed.settings_ = settings;
  bed.volume_ = settings->VolumeFor(*row);
  bed.lowPassHz_ = row->lowPassHz;
  bed.source_ = &source;
  return &bed;
}

float AmbientBed::FadeInVolume(float target, float elapsed, float fadeSeconds) {
  // A fade of 0 s gives the target at once and avoids the division. A target of 0.2 is at 0.1
  // after 0.3 of 0.6 s.
  return fadeSeconds <= 0 ? Clamp01(target) : Clamp01(target) * Clamp01(elapsed / fadeSeconds);
}

int AmbientBed::RandomStartSample(int samples, float random01) {
  // A random01 of 1 would give samples itself, one past the end, hence the clamp; 0.5 of 1000
  // gives 500.
  return samples < 2 ? 0
                     : std::clamp(static_cast<int>(Clamp01(random01) * static_cast<float>(samples)), 0, samples - 1);
}

void AmbientBed::Enter(Phase phase) {
  phase_ = phase;
  elapsed_ = 0;
}

void AmbientBed::Begin() {
  // Without a clip the phase stays Idle, and OnFrame does nothing.
  if (!source_ || !source_->clip) return;
  source_->volume = 0;
  source_->Play();
  source_->SetPositionInSamples(RandomStartSample(static_cast<int>(source_->clip->samples.size()), Random::Value()));
  Enter(Phase::FadingIn);
  Log::Info(fmt::format("[AmbientBed] level={0} clip={1} volume={2:.2f} lowpass={3:.0f} start={4:.1f}s",
                        level_ ? level_->Owner().Name() : "-", source_->clip->name, volume_, lowPassHz_,
                        source_->Position()));
}

// Its source fell silent with the level's object.
void AmbientBed::OnEnable() {
  // Idle is left to OnStart, and Stopped to OnFrame, which begins anew once the level is played.
  if (phase_ != Phase::Idle && phase_ != Phase::Stopped) Begin();
}

void AmbientBed::OnFrame() {
  if (!source_ || phase_ == Phase::Idle) return;
  const bool isPlayed = !level_ || level_->IsPlaying();
  const bool isHeard = phase_ == Phase::FadingIn || phase_ == Phase::Holding;
  // Also cuts a fade out short: the loop starts again from silence at another random place.
  if (isPlayed && !isHeard) Begin();
  if (!isPlayed && isHeard) {
    // The volume of this moment, not the full one, so a fade in that is broken off goes down
    // without a jump.
    fadeOutFrom_ = source_->volume;
    Enter(Phase::FadingOut);
  }

  elapsed_ += Time::RealDelta();
  if (phase_ == Phase::FadingIn) {
    // Set before the phase changes: Holding leaves the volume alone, so the last value must be the
    // full target, which the clamped fraction ensures.
    source_->volume = FadeInVolume(volume_, elapsed_, settings_->fadeInSeconds);
    if (elapsed_ >= settings_->fadeInSeconds) Enter(Phase::Holding);
  } else if (phase_ == Phase::FadingOut) {
    source_->volume = SeManager::FadeVolume(fadeOutFrom_, elapsed_, settings_->fadeOutSeconds);
    if (elapsed_ < settings_->fadeOutSeconds) return;
    source_->Stop();
    Enter(Phase::Stopped);
  }
}

}  // namespace Doduva
