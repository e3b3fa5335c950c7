// How a thing flashes while its fuse burns: faster and brighter toward the end.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Material;
class SceneObject;
class Texture;
}  // namespace Engine

namespace Doduva::Bola {

class FuseBlink {
 public:
  struct Look {
    Color color;
    float startHz, endHz;
    float sharpness;  // 1: soft; more: short flashes
    float startIntensity, endIntensity;
  };
  static float Pulse(float phase, float sharpness);  // 0..1, brightest at phase 0

  bool Begin(const SceneObject& thing);  // false: nothing on it can shine
  void Advance(const Look& look, float progress01, float seconds);
  void End();  // shines as it did before
  bool IsOn() const { return !glows_.empty(); }

 private:
  struct Glow {
    std::shared_ptr<Material> material;
    Color rest;
    std::shared_ptr<Texture> restMap;
  };
  std::vector<Glow> glows_;
  float phase_ = 0;  // radians
};

}  // namespace Doduva::Bola
