// A band that faces the viewer: flames along a rope or behind a weight, frost on a rope. Its materials burn by one
// clock that they all share, "_FireRibbonTime", which runs in real time and stands still while the game does.
#pragma once

#include <memory>
#include <span>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

class FireRibbonRenderer : public Component {
 public:
  // On an object of its own below the parent; null without a material. Nothing shows until something is drawn.
  static FireRibbonRenderer* Create(const char* name, SceneObject& parent, std::shared_ptr<Material> material,
                                    bool excludeFromDrawDim = false);

  // Widths in metres, intensities 0..4. One that is 0 hides it.
  void SetSegment(Vec3 a, Vec3 b, float width, float intensity);
  void CopyFrom(const LineRenderer* source, float width, float intensity);
  void SetArc(std::span<const Vec3> points, float rootWidth, float tipWidthRatio, float intensity, Color rootColor,
              Color tipColor);
  void Hide();

  // Real seconds of a frame; 0 while the game is paused. The clock of everything that makes up a bola's look.
  static float FlameClockAdvance(float scaledDeltaTime, float timeScale);
  static float FlameClockAdvance();  // of this frame

 private:
  bool Begin(float width, float intensity);

  Ref<LineRenderer> line_;
  float arcTipWidthRatio_ = -1;  // that the line tapers to
};

}  // namespace Doduva::Bola
