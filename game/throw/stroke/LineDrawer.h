// The player's finger in a level: shows the line that is being drawn and hands the stroke to the launcher.
//
// Only the point where the finger went down and the one where it is now count, not its way.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/view/aiming/DrawCameraFxMode.h"

namespace Engine {
class Camera;
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva {
class Level;
}

namespace Doduva::Bola {

class BolaConfig;
class BolaLauncher;
class StrokeLook;

class LineDrawer : public Component {
 public:
  static constexpr int Order = 5;      // after what moves the scene
  static PerRun<bool> SuppressDrawFx;  // for recordings: no slow motion, dim or lean

  std::shared_ptr<BolaConfig> config;  // the launcher's unless set
  Ref<BolaLauncher> launcher;          // the one beside it unless set
  std::shared_ptr<Material> previewMaterial;
  FIELDS(config, launcher, previewMaterial)

  void HandlePointerDown(Vec2 screenPoint);  // pixels from the lower left corner
  void HandleDrag(Vec2 screenPoint);
  void HandlePointerUp(Vec2 screenPoint);

  struct Stroke {
    Vec3 start{}, end{};  // in the world, on the drawing plane
  };
  bool IsDrawing() const { return drawing_; }
  void SetPreviewMaterial(std::shared_ptr<Material> material);

  // The effects set in when the finger has been down and has moved for long enough.
  static bool ShouldArmDrawFx(float heldSeconds, float armDelay, float dragPixels, float minDragPixels) {
    return heldSeconds >= armDelay && dragPixels >= minDragPixels;
  }
  float ArmDelay() const;             // real seconds
  float ResolveMinDragRatio() const;  // share of the screen's height
  static DrawCameraFxMode ResolveCameraFxMode();

  LineDrawer();
  ~LineDrawer() override;
  void OnStart() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override;

 private:
  void CreatePreview();
  void ListenToFinger();
  Vec2 EffectiveStart(const Camera* camera) const;
  void RefreshPreview();
  void EndStroke();
  void TryArmDrawFx();
  void ArmCameraFx();
  void ArmDrawFx();

  Ref<Level> level_;
  bool drawing_ = false;
  Vec2 strokeStart_{}, strokeEnd_{};  // pixels
  float downAt_ = 0;                  // real seconds
  bool fxArmed_ = false, cameraFxArmed_ = false;
  std::optional<Vec3> worldStartAnchor_;  // the stroke's start in the scene, where it stays while the camera slides
  std::optional<Stroke> stroke_;
  Ref<LineRenderer> preview_;
  std::unique_ptr<StrokeLook> look_;
};

}  // namespace Doduva::Bola
