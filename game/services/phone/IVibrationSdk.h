// The phone's vibration motor.
#pragma once

namespace Pelko::HyperCasual {

class IVibrationSdk {
 public:
  virtual ~IVibrationSdk() = default;
  virtual bool HasVibrator() const = 0;
  virtual void Vibrate() = 0;  // as long as the phone finds right
  virtual void Vibrate(int milliseconds) = 0;
};

}  // namespace Pelko::HyperCasual
