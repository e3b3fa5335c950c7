// Fits the particles and lights of a patch to its size, which scaling it would distort.
//
// Its effect is made for a radius of 1 m. Emission shapes get the patch's radii; a system without a shape is a single
// glow as wide as the patch; lights reach as far, and small patches glow less.
#pragma once

#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ElementFieldVisualMath {
 public:
  // So that no particle sticks out over the edge. m
  static float EmissionRadius(float radius, float particleSize) {
    return std::max(0.0f, std::max(radius, 0.0f) - std::max(particleSize, 0.0f) / 2);
  }
  static float InscribedSide(float radius) {
    return std::max(radius, 0.0f) * std::sqrt(2.0f);
  }  // of the square in the circle
  static float GlowStartSize(float authoredSize, float authoredDiameter, float wantDiameter) {
    return authoredDiameter <= 1e-4f ? authoredSize : std::max(wantDiameter, 0.0f) * authoredSize / authoredDiameter;
  }
  static float SizeScaleFactor(ScalingMode mode, Vec3 worldScale, Vec3 localScale);
  static bool IsBoxLike(EmitShape shape);
};

class ElementFieldVisualFitter {
 public:
  // Inset: particles stay inside. Density: times their number.
  ElementFieldVisualFitter(const SceneObject& root, bool insetByParticleSize, float visualDensity);
  void Fit(float radiusX, float radiusZ);  // m

 private:
  struct System {  // as it was made
    Ref<ParticleSystem> particles;
    float size;                // m, of its largest particles
    float minStart, maxStart;  // of its start size
  };
  struct Lamp {
    Ref<Light> light;
    float range, intensity;
  };
  struct Animated {
    Ref<EffectLife> life;
    std::size_t index;
    EffectLife::AnimatedLight made;
  };

  void FitShape(const System& system, float radiusX, float radiusZ) const;
  void FitLights(float reach) const;

  bool inset_;
  std::vector<System> systems_;
  std::vector<Lamp> lamps_;
  std::vector<Animated> animated_;
};

}  // namespace Doduva::Bola
