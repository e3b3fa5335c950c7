// The device's vibration motor. It drops requests that come too close together; the player's switch is the hub's.
#pragma once

#include <exception>
#include <functional>
#include <limits>

namespace Pelko::HyperCasual {

class Vibrator {
 public:
  static constexpr float MinimumInterval = 0.125f;  // s between two accepted requests

  int androidWeakDuration = 16;                        // ms
  int androidStrongDuration = 125;                     // ms
  std::function<void(const std::exception&)> OnError;  // told of every vibration that failed

  Vibrator();
  static Vibrator& Instance();

  bool Enabled() const { return enabled_; }  // the device can vibrate
  void SetEnabled(bool enabled) { enabled_ = enabled; }

  void VibrateWeak();
  void VibrateStrong();
  void VibrateDefault();
  void VibrateEngineApi();  // the engine's own short one
  bool CheckInterval();     // whether a request may go ahead now; then it counts as the last one

 private:
  template <class Vibration>
  void Vibrate(Vibration vibration);

  bool enabled_;
  float lastFireTime_ = -std::numeric_limits<float>::infinity();  // s of real time
};

}  // namespace Pelko::HyperCasual
