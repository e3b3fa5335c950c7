// While the player draws, the view follows the finger: it turns toward the screen's edge that the finger is at, or
// slides along with it. Everything here runs in real time.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/view/aiming/DrawCameraFxMode.h"
#include "game/view/aiming/DrawLeanTuning.h"

namespace Engine {
class Camera;
}

namespace Doduva {

// On the screen 0 is the middle, −1 and 1 are the edges.
class DrawCameraLeanFx : public Component {
 public:
  static constexpr int Order = 3000;              // the camera's writers: the lean, the emphasis, the rig
  static constexpr float TrackEpsilon = 0.0005f;  // m: smaller slides are none
  static constexpr float OutwardArmNx = 0.06f;    // so far outward the finger has to go when it began at an edge

  static DrawCameraLeanFx& Instance();                                    // made when there is none
  void SetDrawLean(DrawCameraFxMode mode, const DrawLeanTuning& tuning);  // for a stroke that begins
  void UpdateAim(Vec2 screenPoint);                                       // pixels

  // These never make an instance.
  static void SafeClear();            // the stroke is over: softly back
  static void ResetImmediate();       // back at once
  static float CurrentTrackOffset();  // m to the right

  // How far the camera slides, m: with the finger's way since the stroke began, or with its place on the screen.
  static float RelativeTrackTarget(float latestNx, float startNx, float halfWidth, float most);
  static float CenteringTrackTarget(float nx, float halfWidth, float most);

  void OnCreate() override;
  void OnLateFrame() override;
  void OnDisable() override { Reset(); }

 private:
  void Reset();
  void MoveYaw();
  void MoveTrack();
  void Apply();
  float HalfWidthAtAnchorDepth() const;

  DrawCameraFxMode mode_ = DrawCameraFxMode::Lean;
  DrawLeanTuning tuning_;
  bool active_ = false;
  bool armed_ = false;  // a stroke that begins at an edge doesn't turn the view by itself
  bool hasStrokeStart_ = false;
  float strokeStartNx_ = 0, latestNx_ = 0;
  float currentYaw_ = 0;    // degrees
  float currentTrack_ = 0;  // m
  Ref<Camera> camera_;
  Quat rest_;  // the camera's turn on its rig without all this
};

}  // namespace Doduva
