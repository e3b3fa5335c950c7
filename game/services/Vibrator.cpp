/*
 * Passes vibration requests to the phone's SDK or the engine, both behind one shared interval, so
 * a weak request can push out a strong one that follows too soon. Enabled starts as what the
 * device can do and is only stored here; the Vibrate methods don't look at it.
 */
#include "game/services/Vibrator.h"

#include <memory>

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/services/Services.h"
#include "game/services/Names.h"
#include "game/services/phone/IVibrationSdk.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko::HyperCasual {

constexpr int EngineVibration = 50;  // ms

Vibrator::Vibrator() : enabled_(PhoneSdks::Current().vibration->HasVibrator()) {}

Vibrator& Vibrator::Instance() {
  static PerRun<std::shared_ptr<Vibrator>> instance;
  if (!*instance) *instance = std::make_shared<Vibrator>();
  return **instance;
}

// Real time never runs back, whatever happens to the phone's clock.
bool Vibrator::CheckInterval() {
  const float now = Time::RealNow();
  // The first request passes because the last time starts at minus infinity. After one at 10.0 s,
  // one at 10.1 is dropped without moving the mark, and one at 10.125 passes.
  if (now - lastFireTime_ < MinimumInterval) return false;
  lastFireTime_ = now;
  return true;
}

template <class Vibration>
void Vibrator::Vibrate(Vibration vibration) {
  if (!CheckInterval()) return;
  try {
    vibration(*PhoneSdks::Current().vibration);
  } catch (const std::exception& exception) {
    Log::Exception(exception);
    if (OnError) OnError(exception);
  }
}

void Vibrator::VibrateWeak() {
  Vibrate([this](IVibrationSdk& sdk) { sdk.Vibrate(androidWeakDuration); });
}
void Vibrator::VibrateStrong() {
  Vibrate([this](IVibrationSdk& sdk) { sdk.Vibrate(androidStrongDuration); });
}
void Vibrator::VibrateDefault() {
  Vibrate([](IVibrationSdk& sdk) { sdk.Vibrate(); });
}
void Vibrator::VibrateEngineApi() {
  if (CheckInterval() && Device::CanVibrate()) Device::Vibrate(EngineVibration);
}

}  // namespace Pelko::HyperCasual
