// The player's finger in a level: shows the line that is being drawn and hands the stroke to the launcher.
//
// Only the point where the finger went down and the one where it is now count, not its way.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/flow/DrawCameraFxMode.h"

namespace Engine {
class Camera;
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

class BolaConfig;
class BolaLauncher;
class StrokeLook;

class LineDrawer : public Component {
 public:
  static constexpr int Order = 5;  // after what moves the scene

  std::shared_ptr<BolaConfig> config;  // the launcher's unless set
  Ref<BolaLauncher> launcher;          // the one beside it unless set
  std::shared_ptr<Material> previewMaterial;
  FIELDS(config, launcher, previewMaterial)

  void HandlePointerDown(Vec2 screenPoint);  // pixels from the lower left corner
  void HandleDrag(Vec2 screenPoint);
  void HandlePointerUp(Vec2 screenPoint);
  bool IsDrawing() const { return drawing_; }

  struct Stroke {
    Vec3 start{}, end{};  // in the world, on the drawing plane
  };
  std::optional<Stroke> CurrentStroke() const;  // while the finger is down

  void SetPreviewMaterial(std::shared_ptr<Material> material);

  static void SuppressDrawFx(bool suppress);  // no slow motion, dim or lean, for recordings

  LineDrawer();
  ~LineDrawer() override;
  void OnStart() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  // Redraws the line once in a frame while the camera slides sideways, and once more when it is back.
  struct TrackRefreshGate {
    long decidedFrame = -1;
    bool decision = false;
    float lastTrackOffset = 0;
    bool Decide(long frame, float trackOffset);
  };

  void CreatePreview();
  void Attach();
  void Detach();
  Vec2 EffectiveStart(const Camera* camera) const;
  void RefreshPreview();
  void RefreshPreviewIfTracking(TrackRefreshGate& gate);
  void OnCameraPoseFinalized();
  void TryArmDrawFx();
  void ArmCameraFx();
  void ArmDrawFx();
  void ClearDrawFx();

  bool drawing_ = false;
  Vec2 strokeStart_{}, strokeEnd_{};  // pixels
  float downAt_ = 0;                  // real seconds
  float minDragPixels_ = 0;           // for the effects to set in
  bool fxArmed_ = false, cameraFxArmed_ = false;
  std::optional<Vec3> worldStartAnchor_;  // where the stroke's start stays while the camera slides
  std::optional<Stroke> stroke_;
  TrackRefreshGate lateGate_, poseGate_;
  Ref<LineRenderer> preview_;
  std::unique_ptr<StrokeLook> look_;
  bool started_ = false, attached_ = false;
};

}  // namespace Doduva::Bola
