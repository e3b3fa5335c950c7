// Sparks, smoke, confetti: data that a template sets, and single particles from code.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"

namespace Engine {

// A number that differs from particle to particle: between two constants, or along one of two curves.
struct Spread {
  enum class Kind : int { Constant, TwoConstants, Curve, TwoCurves };
  Kind kind = Kind::Constant;
  float low = 0, high = 0;  // a constant is the high one
  Curve lowCurve, highCurve;
  float multiplier = 1;  // of the curves
  Spread() = default;
  Spread(float value) : low(value), high(value) {}
  Spread(float low, float high) : kind(Kind::TwoConstants), low(low), high(high) {}
  float At(float time, float random) const;
  void Scale(float factor);
  FIELDS(kind, low, high, lowCurve, highCurve, multiplier)
};

struct ColorSpread {
  enum class Kind : int { Color, TwoColors, Gradient, TwoGradients, RandomFromGradient };
  Kind kind = Kind::Color;
  Color low, high;
  Gradient lowGradient, highGradient;
  ColorSpread() = default;
  ColorSpread(Color color) : low(color), high(color) {}
  Color At(float time, float random) const;
  FIELDS(kind, low, high, lowGradient, highGradient)
};

enum class SimulationSpace : int { Local, World };
enum class ScalingMode : int { Hierarchy, Local, Shape };  // whose scale reaches size, speed and shape
// All emit upwards or outwards: an effect that isn't turned rises.
enum class EmitShape : int { Point, Sphere, Hemisphere, Cone, Circle, Box, BoxShell, BoxEdge, Rectangle };

struct Particle {
  Vec3 position{}, velocity{};             // in the system's simulation space
  Vec3 size{1, 1, 1}, startSize{1, 1, 1};  // m
  Color color, startColor;
  float rotation = 0, spin = 0;  // degrees, degrees/s
  float age = 0, lifetime = 1;   // s
  float random = 0;              // its own number in 0..1
  int mesh = 0;
};

class ParticleSystem final : public Component {
 public:
  static constexpr bool Single = true;

  struct Main {
    float duration = 1;  // s
    bool looping = false;
    bool playOnAwake = true;
    bool prewarm = false;
    Spread startDelay = 0, startLifetime = 1, startSpeed = 1, startSize = 0.1f;
    Vec3 sizeShape{1, 1, 1};   // size per axis
    Spread startRotation = 0;  // degrees
    ColorSpread startColor;
    float gravity = 0;  // times the world's
    int maxParticles = 200;
    SimulationSpace space = SimulationSpace::Local;
    ScalingMode scaling = ScalingMode::Hierarchy;
    float speed = 1;  // of the whole simulation
    bool unscaledTime = false;
    FIELDS(duration, looping, playOnAwake, prewarm, startDelay, startLifetime, startSpeed, startSize, sizeShape,
           startRotation, startColor, gravity, maxParticles, space, scaling, speed, unscaledTime)
  } main;
  struct Burst {
    float time = 0;
    Spread count = 10;
    int cycles = 1;
    float interval = 0.1f, probability = 1;
    FIELDS(time, count, cycles, interval, probability)
  };
  struct Emission {
    bool enabled = true;
    Spread rate = 0;  // 1/s
    float rateMultiplier = 1;
    Spread rateOverDistance = 0;  // 1/m
    std::vector<Burst> bursts;
    FIELDS(enabled, rate, rateMultiplier, rateOverDistance, bursts)
  } emission;
  struct Shape {
    bool enabled = true;
    EmitShape kind = EmitShape::Cone;
    float radius = 0.1f, radiusThickness = 1, angle = 25;  // m, share, degrees
    Vec3 size{1, 1, 1};                                    // of boxes, m
    Vec3 position{}, rotation{};
    float randomDirection = 0;
    FIELDS(enabled, kind, radius, radiusThickness, angle, size, position, rotation, randomDirection)
  } shape;
  struct OverLife {
    Curve size;       // multiplies the start size
    Gradient color;   // multiplies the start colour
    Spread spin = 0;  // degrees/s
    bool velocityOn = true, sizeOn = true, colorOn = true;
    Vec3 velocity{};       // m/s added
    float drag = 0;        // 1/s
    float limitSpeed = 0;  // m/s; 0: none
    float limitDampen = 0.2f;
    float noise = 0, noiseFrequency = 1;  // m/s of wandering
    FIELDS(size, color, spin, velocityOn, sizeOn, colorOn, velocity, drag, limitSpeed, limitDampen, noise,
           noiseFrequency)
  } overLife;
  struct Collision {
    Ref<SceneObject> plane;  // its up side; none: no collisions
    float bounce = 0, lifetimeLoss = 0;
    FIELDS(plane, bounce, lifetimeLoss)
  } collision;
  FIELDS(main, emission, shape, overLife, collision)

  void Play(bool withChildren = true);
  void StopEmitting(bool withChildren = true);  // living particles finish
  void Clear(bool withChildren = true);
  void Restart(bool withChildren = true) {
    Clear(withChildren);
    Play(withChildren);
  }
  bool IsPlaying() const;                        // emits
  bool IsAlive(bool withChildren = true) const;  // emits or has living particles
  int Count() const { return static_cast<int>(particles.size()); }
  // One particle as given, without the emission's shape; works on a system that has ended, too.
  void Emit(const Particle& particle);
  void Emit(int count);
  std::vector<Particle> particles;  // the living ones, to be read and written

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class ParticleWork;
  bool playing_ = false;
  float time_ = 0, rateDebt_ = 0, delay_ = 0;
  Vec3 lastPosition_{};
};

// Towards the viewer; along their way; lying flat; or as the object is turned, seen from its −z.
enum class ParticleAlign : int { Camera, Stretched, Flat, World };

class ParticleRenderer final : public Renderer {
 public:
  ParticleAlign align = ParticleAlign::Camera;
  float stretch = 0;  // of stretched ones: m for each m/s
  float lengthScale = 1;
  std::vector<std::shared_ptr<Mesh>> meshes;  // instead of a quad; one at random for each particle
  int tilesX = 1, tilesY = 1;                 // of the texture: frames over life
  FIELDS_AFTER(Renderer, align, stretch, lengthScale, meshes, tilesX, tilesY)
  Bounds WorldBounds() const override;
  void Gather(DrawList& picture) override;
};

enum class EffectEnd : int { Nothing, Deactivate, Destroy };

// At the top of an effect: what happens when all of it is over, and how its lights glow meanwhile.
class EffectLife final : public Component {
 public:
  struct AnimatedLight {
    Ref<Light> light;
    bool animateIntensity = true, animateRange = false;
    float intensityStart = 1, intensityEnd = 0, rangeStart = 5, rangeEnd = 5;
    float seconds = 0.5f;
    bool looping = false;
    FIELDS(light, animateIntensity, animateRange, intensityStart, intensityEnd, rangeStart, rangeEnd, seconds, looping)
  };
  EffectEnd atEnd = EffectEnd::Destroy;
  bool cameraShake = false;
  std::vector<AnimatedLight> lights;
  FIELDS(atEnd, cameraShake, lights)

  void OnEnable() override;
  void OnFrame() override;

 private:
  float time_ = 0;
};

}  // namespace Engine
