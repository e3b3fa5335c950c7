// Fits the picture's cost to the device. Without one the picture stays as it is.
#pragma once

namespace Pelko::HyperCasual {

class IResolutionTuning {
 public:
  virtual ~IResolutionTuning() = default;
  virtual float ApplyResolution(float dpi, int msaa, bool shadowCascadeEnabled) = 0;  // gives the dpi in effect
  virtual void TryChangeResolution(double avgFrameTime, bool downOnly) = 0;           // ms
};

}  // namespace Pelko::HyperCasual
