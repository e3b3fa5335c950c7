// Dots of light that run along a magnetic bola's rope.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
class Mesh;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class BolaMagnetLookProfile;

class MagnetCurrentView : public Component {
 public:
  // On an object of its own below the parent; null without a look or its material.
  static MagnetCurrentView* Create(SceneObject& parent, std::shared_ptr<const BolaMagnetLookProfile> look);

  // 0..1: there within a moment, gone after `total` seconds, the last of which fade.
  static float ResolveStrength(float since, float total, float fade);

  // One frame, which lasts so many real seconds.
  void Show(const LineRenderer* rope, Vec3 cameraPosition, float seconds, float strength);
  void Hide();
  int DrawnDotCount() const { return drawnDotCount_; }

 private:
  void MeasureRope(const LineRenderer& rope);
  struct Place {
    Vec3 position{}, way{};
  };
  Place At(float arc) const;  // m along the rope
  void AddDot(const Place& place, Vec3 cameraPosition, float size, float alpha);

  std::shared_ptr<const BolaMagnetLookProfile> look_;
  Ref<MeshRenderer> renderer_;
  std::shared_ptr<Mesh> mesh_;
  std::vector<Vec3> points_;       // of the rope, in the world
  std::vector<float> cumulative_;  // m from the rope's beginning to each
  float flow_ = 0;                 // m that the dots have run
  int drawnDotCount_ = 0;
};

}  // namespace Doduva::Bola
