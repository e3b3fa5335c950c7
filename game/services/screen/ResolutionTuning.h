// Fits the picture's cost to the device. After a level that was long enough it draws between a step down, none and a
// step up: the better a setting should do, the more likely it is. What a step costs on this device it learns from level
// to level.
#pragma once

#include "engine/base/Random.h"
#include "game/services/SystemService.h"

namespace Pelko::HyperCasual {

class ResolutionTuning {
 public:
  struct Setting {
    float dpi = 0;
    int msaa = 1;  // samples of a pixel
    bool shadowCascadeEnabled = false;
    bool operator==(const Setting&) const = default;
  };

  explicit ResolutionTuning(const SystemService::ResolutionSettings& settings);

  float ApplyResolution(float dpi, int msaa, bool shadowCascadeEnabled);  // gives the dpi in effect
  // Whether the record has a new setting, which is worth saving.
  bool TryChangeResolution(SystemService::SaveData& record, double avgFrameTime, bool downOnly);  // ms

  Setting UpResolution(Setting from) const;
  Setting DownResolution(Setting from) const;
  float CalcDpiScore(const Setting& setting) const;
  float CalcResoScore(float fps, const Setting& setting, float maxFps) const;  // how good it is to play like that
  float PhysicalDpi() const { return physicalDpi_; }

  void SetShadowDistanceOverride(float value);  // m; 0: as the settings say
  void ClearShadowDistanceOverride() { SetShadowDistanceOverride(0); }

 private:
  bool TryApplyResolution(SystemService::SaveData& record, const Setting& chosen, float fps);
  float ShadowDistance(bool cascaded) const;  // m
  int ShadowMapFor(float longSide) const;     // its place among those to choose from

  const SystemService::ResolutionSettings& settings_;
  float physicalDpi_;
  float shadowDistanceOverride_ = 0;
  RandomStream random_;
};

}  // namespace Pelko::HyperCasual
