// What strokes and throws do to time, picture, camera and sound.
#include <unordered_map>

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "game/bola/BolaConfig.h"
#include "game/bola/BolaHooks.h"
#include "game/bola/BolaViewHooks.h"
#include "game/presentation/CameraControl.h"
#include "game/presentation/DrawCameraLeanFx.h"
#include "game/presentation/DrawDimFx.h"
#include "game/presentation/SeManager.h"
#include "game/presentation/SlowMoEmphasisFx.h"
#include "game/presentation/TimeFxController.h"

namespace Doduva::Bola {

namespace {
void LeanCamera(const BolaConfig& config, DrawCameraFxMode mode) {
  DrawCameraLeanFx::Instance().SetDrawLean({mode, config.drawLeanMaxYaw, config.drawLeanEdgeZone, config.drawLeanPanSpeed,
                                            config.drawLeanReturnTime, config.drawTrackMaxOffset, config.drawTrackFollowTime,
                                            config.drawTrackStartAnchorDepth});
}

// Ends together what the stroke hooks below begin one by one: slow time, emphasis, lean and
// dimming.
void EndDrawEffects() {
  TimeFxController::SafeClearDrawSlow();
  SlowMoEmphasisFx::SafeClear();
  DrawCameraLeanFx::SafeClear();
  DrawDimFx::SafeClear();
}

// The last turns of a rope may fall into one frame. Together they would only be louder.
void PlayOnce(const std::shared_ptr<AudioClip>& clip, float volume, float pitch) {
  // Each clip has its own entry, so different clips can still begin in the same frame.
  static PerRun<std::unordered_map<const AudioClip*, float>> lastBegun;  // s of real time
  const float now = Time::RealNow();
  const auto [known, isNew] = lastBegun->try_emplace(clip.get(), now);
  // The exchange stores the new time and hands back the old one. Calls at 12.50, 12.50 and 12.52 s
  // play, stay silent and play; the first call's volume and pitch win.
  if (!isNew && std::exchange(known->second, now) == now) return;
  SeManager::Instance().Play(clip, volume, pitch);
}

// The value is of no interest: initialising the constant is what fills the hooks, at start-up. The
// lambdas fetch their instances only when called, so none of the effects has to exist yet.
const bool strokes = [] {
  BolaHooks& hooks = BolaHooks::Get();
  hooks.slowDown = [](float scale, float ramp) { TimeFxController::Instance().SetDrawSlow(true, scale, ramp); };
  hooks.emphasize = [](float fovDelta, float vignetteAlpha, float rampIn, float rampOut) {
    SlowMoEmphasisFx::Instance().SetDrawEmphasis(fovDelta, vignetteAlpha, rampIn, rampOut);
  };
  hooks.setOutline = [](bool on, float alpha, Color color, float widthPx1080, float depthBias) {
    DrawDimFx::Instance().SetOutlineParams(on, alpha, color, widthPx1080, depthBias);
  };
  hooks.dim = [](float amount, Color color, float rampIn, float rampOut) {
    DrawDimFx::Instance().SetDrawDim(true, amount, color, rampIn, rampOut);
  };
  // Two separate marks: one for the dimming, one for the outline.
  hooks.keepBright = [](Component& target) {
    DrawDimFx::MarkBindableRenderers(&target);
    DrawDimFx::MarkOutlineRenderers(&target);
  };
  hooks.leanCamera = &LeanCamera;
  hooks.aimCamera = [](Vec2 screenPoint) { DrawCameraLeanFx::Instance().UpdateAim(screenPoint); };
  hooks.cameraTrackOffset = &DrawCameraLeanFx::CurrentTrackOffset;
  hooks.endDrawEffects = &EndDrawEffects;
  return true;
}();

// Filled the same way, for throws. The slowdown here is given its length in seconds, while that of
// a stroke is held until EndDrawEffects clears it.
const bool throws = [] {
  BolaViewHooks& hooks = BolaViewHooks::Get();
  hooks.playSound = &PlayOnce;
  hooks.slowDown = [](float scale, float seconds, float rampIn, float rampOut) {
    TimeFxController::Instance().TriggerTimedSlow(scale, seconds, rampIn, rampOut);
  };
  hooks.shakeOnHit = [] {
    // There may be no camera rig; the hit then goes without a shake.
    if (CameraControl* rig = CameraControl::Instance()) rig->ShakeOnBolaHit();
  };
  return true;
}();
}  // namespace

}  // namespace Doduva::Bola
