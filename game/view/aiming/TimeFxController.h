// Whoever wants the game slower asks here; nobody else writes the time scale. The slowest wish counts, and an advert
// stops time. Physics steps shorten with the time scale, so that bodies stay as calm as at full speed.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class TimeFxController : public Component {
 public:
  // Times are s of real time. A ramp is how long a change of the time scale by 1 takes.
  struct Requests {
    bool drawActive = false;  // while a stroke is drawn
    float drawScale = 1;
    float drawRamp = 0.08f;
    bool uiActive = false;  // while the drawer of special bolas is open
    float uiScale = 1;
    float uiRamp = 0.15f;
    bool timedActive = false;  // hits and binds
    float timedScale = 1;
    float timedRemaining = 0;
    float timedRampIn = 0.05f;
    float timedRampOut = 0.15f;

    bool Any() const { return drawActive || uiActive || timedActive; }
  };
  static constexpr float SlowestScale = 0.05f;

  static TimeFxController& Instance();  // made when there is none
  static void EnsureInstanceOnStartup();

  void SetDrawSlow(bool on, float scale, float ramp);
  void SetUiSlow(bool on, float scale, float ramp);
  // Over a running one the slower scale and the longer time count, and the newer ramps.
  void TriggerTimedSlow(float scale, float durationRealSec, float rampIn, float rampOut);

  // These never make an instance.
  static void SafeClearDrawSlow();
  static void SafeClearUiSlow();
  static void ResetToNormal();  // no wishes, full speed at once

  // The length of a physics step at full speed: from the engine's present values, or from those given.
  static float SanitizedBaseFixedDelta();
  static float BaseFixedDeltaFrom(float step, float timeScale);
  static float ResolveTargetScale(bool adPause, const Requests& requests);
  static float ResolveRamp(bool slowingDown, const Requests& requests);
  static float ResolveFixedDelta(float baseStep, float timeScale, bool adPause);

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void CountDownTimed(float dt);
  void Apply(float timeScale, bool adPause = false);
  void BackToNormal();

  Requests requests_;
  float baseFixedDelta_ = 0.02f;  // s: a physics step at full speed
  bool driving_ = false;          // the time scale is this one's until it is back at 1
};

}  // namespace Doduva
