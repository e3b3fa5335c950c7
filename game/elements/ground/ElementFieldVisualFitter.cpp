/*
 * Fits the particles and lights of an effect to the size of a patch. The constructor records
 * sizes, ranges and intensities as they were made, and Fit works them out anew from these records.
 * It can therefore be called again and again with growing or shrinking radii without errors adding
 * up. Systems with a shape get a new area to emit from, those without one get a new particle size,
 * and lights follow the smaller radius.
 */
#include "game/elements/ground/ElementFieldVisualFitter.h"

namespace Doduva::Bola {

namespace {
constexpr float Least = 1e-4f;
// Height is ignored, and the lower bound keeps later divisions by this value from failing.
float AverageOf(Vec3 scale) { return std::max((std::abs(scale.x) + std::abs(scale.z)) / 2, Least); }
}  // namespace

float ElementFieldVisualMath::SizeScaleFactor(ScalingMode mode, Vec3 worldScale, Vec3 localScale) {
  if (mode == ScalingMode::Shape) return 1;
  return AverageOf(mode == ScalingMode::Local ? localScale : worldScale);
}

bool ElementFieldVisualMath::IsBoxLike(EmitShape shape) {
  return shape == EmitShape::Box || shape == EmitShape::BoxShell || shape == EmitShape::BoxEdge ||
         shape == EmitShape::Rectangle;
}

ElementFieldVisualFitter::ElementFieldVisualFitter(const SceneObject& root, bool insetByParticleSize,
                                                   float visualDensity)
    : inset_(insetByParticleSize) {
  const float density = std::max(visualDensity, 0.01f);
  for (ParticleSystem* particles : root.AllInChildren<ParticleSystem>(Search::IncludeInactive)) {
    auto& main = particles->main;
    const SceneObject& object = particles->Owner();
    const float factor = ElementFieldVisualMath::SizeScaleFactor(main.scaling, object.Scale(), object.LocalScale());
    // The second value is the largest particle size with scaling applied: a start size of 0.5
    // under a world scale of 2 by 4 across the floor gives 0.5 * 3 = 1.5.
    systems_.push_back({particles, main.startSize.high * factor, main.startSize.low, main.startSize.high});
    if (Approximately(density, 1)) continue;
    // Unlike the sizes in Fit, this multiplies the system's present settings, so it belongs here,
    // where it runs once per fitter.
    particles->emission.rateMultiplier *= density;
    // The cap grows with the rate, or it would swallow the added particles. Rounding up keeps a
    // small cap above 0: 0.3 * 2 gives 1.
    main.maxParticles = static_cast<int>(std::ceil(density * static_cast<float>(main.maxParticles)));
  }
  for (Light* light : root.AllInChildren<Light>(Search::IncludeInactive))
    lamps_.push_back({light, light->range, light->intensity});
  for (EffectLife* life : root.AllInChildren<EffectLife>(Search::IncludeInactive))
    for (std::size_t i = 0; i < life->lights.size(); ++i)
      if (life->lights[i].light) animated_.push_back({life, i, life->lights[i]});
}

void ElementFieldVisualFitter::Fit(float radiusX, float radiusZ) {
  const float reach = std::min(radiusX, radiusZ);
  for (const System& system : systems_) {
    if (!system.particles) continue;
    if (system.particles->shape.enabled) {
      FitShape(system, radiusX, radiusZ);
      continue;
    }
    Spread& size = system.particles->main.startSize;
    size.high = ElementFieldVisualMath::GlowStartSize(system.maxStart, system.size, 2 * reach);
    if (size.kind == Spread::Kind::TwoConstants)
      size.low = ElementFieldVisualMath::GlowStartSize(system.minStart, system.size, 2 * reach);
  }
  FitLights(reach);
}

void ElementFieldVisualFitter::FitShape(const System& system, float radiusX, float radiusZ) const {
  const auto edge = [&](float radius) {
    return inset_ ? ElementFieldVisualMath::EmissionRadius(radius, system.size) : radius;
  };
  auto& shape = system.particles->shape;
  const Vec3 scale = system.particles->Owner().Scale();
  if (ElementFieldVisualMath::IsBoxLike(shape.kind)) {
    // The side is worked out in world units and the shape is scaled by its object, so that scale
    // is divided out again.
    shape.size.x = ElementFieldVisualMath::InscribedSide(edge(radiusX)) / std::max(std::abs(scale.x), Least);
    shape.size.z = ElementFieldVisualMath::InscribedSide(edge(radiusZ)) / std::max(std::abs(scale.z), Least);
  } else {
    shape.radius = edge(std::min(radiusX, radiusZ)) / AverageOf(scale);
  }
}

void ElementFieldVisualFitter::FitLights(float reach) const {
  const auto dimmed = [reach](float madeRange) {
    // Lights get dimmer in a smaller patch but never brighter than made: a range of 4 gives half
    // the intensity at a reach of 2, and the full one at 6.
    return madeRange <= Least ? 1.0f : std::min(reach / madeRange, 1.0f);
  };
  for (const Lamp& lamp : lamps_) {
    if (!lamp.light) continue;
    lamp.light->range = reach;
    lamp.light->intensity = dimmed(lamp.range) * lamp.intensity;
  }
  for (const Animated& animated : animated_) {
    if (!animated.life) continue;
    const auto& made = animated.made;
    auto& light = animated.life->lights[animated.index];
    // The dimming comes from the recorded range of the same light, as its present range has just
    // been overwritten above.
    const auto lamp =
        std::find_if(lamps_.begin(), lamps_.end(), [&](const Lamp& each) { return each.light == made.light; });
    const float dim = lamp == lamps_.end() ? 1 : dimmed(lamp->range);
    const float widest = std::max(made.rangeStart, made.rangeEnd);
    // Both ends are scaled alike, so the wider one lands on the reach: made to go from 2 to 4, a
    // reach of 3 gives 1.5 to 3.
    if (widest > Least) {
      light.rangeStart = reach / widest * made.rangeStart;
      light.rangeEnd = reach / widest * made.rangeEnd;
    }
    light.intensityStart = made.intensityStart * dim;
    light.intensityEnd = made.intensityEnd * dim;
  }
}

}  // namespace Doduva::Bola
