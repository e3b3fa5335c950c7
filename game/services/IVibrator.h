// Vibration as the game asks for it: only while the player wants it.
#pragma once

namespace Pelko::HyperCasual {

class IVibrator {
 public:
  virtual ~IVibrator() = default;
  virtual bool HasVibrator() const = 0;       // the device's
  virtual bool VibrationEnabled() const = 0;  // the player's switch
  virtual void SetEnableVibration(bool enabled) = 0;
  virtual void VibrateWeak() = 0;
  virtual void VibrateStrong() = 0;
};

}  // namespace Pelko::HyperCasual
