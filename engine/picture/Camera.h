// Where the scene is seen from, and the light that it stands in.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Material.h"

namespace Engine {

class Camera final : public Component {
 public:
  float fieldOfView = 60;                  // degrees, vertical
  float nearPlane = 0.1f, farPlane = 300;  // m
  Color background{0.5f, 0.7f, 0.9f};      // without a sky
  bool hdr = true, postProcessing = true;
  int refractionUsers = 0;  // while above 0 the opaque picture is copied for them
  std::shared_ptr<Texture>
      target;  // takes the picture instead of the screen; its numbers are gamma colours, so make it linear
  FIELDS(fieldOfView, nearPlane, farPlane, background, hdr, postProcessing)

  static Camera* Main();  // the first active one; may be missing
  float Aspect() const;   // width / height
  Mat4 View() const;
  Mat4 Projection() const;

  // Screen points count from the lower left corner in pixels; z is the depth in metres, 0 or less behind.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 WorldToViewport(Vec3 world) const;  // x and y in 0..1
  Vec3 ScreenToWorld(Vec3 screen) const;   // z: metres of depth
  LineRay ScreenRay(Vec2 screen) const;
};

enum class LightKind : int { Sun, Point, Spot };
enum class ShadowKind : int { None, Hard, Soft };

class Light final : public Component {
 public:
  LightKind kind = LightKind::Point;
  Color color;  // may pass 1
  float intensity = 1;
  float range = 10;      // m, whatever the scale
  float spotAngle = 40;  // degrees
  ShadowKind shadows = ShadowKind::None;
  float shadowStrength = 1;  // 0..1
  FIELDS(kind, color, intensity, range, spotAngle, shadows, shadowStrength)

  static Light* Sun();  // the strongest active one of that kind
};

enum class AmbientKind : int { Flat, Gradient };
enum class FogKind : int { Off, Linear, Exponential, ExponentialSquared };

// What lies over the whole scene; read, changed and put back by whoever needs it.
struct SceneLook {
  AmbientKind ambient = AmbientKind::Gradient;
  Color ambientSky{0.55f, 0.65f, 0.8f}, ambientEquator{0.45f, 0.45f, 0.45f},
      ambientGround{0.25f, 0.22f, 0.2f};  // flat: the first
  FogKind fog = FogKind::Off;
  Color fogColor{0.7f, 0.8f, 0.9f};
  float fogStart = 20, fogEnd = 100;  // m
  float fogDensity = 0.01f;
  std::shared_ptr<Material> sky;
  float bloom = 0.15f;  // 0: none
  float bloomThreshold = 1.1f;
  bool occlusion = false;  // soft shade in corners
  FIELDS(ambient, ambientSky, ambientEquator, ambientGround, fog, fogColor, fogStart, fogEnd, fogDensity, sky, bloom,
         bloomThreshold, occlusion)
};
SceneLook& Look();  // reset with the scene

}  // namespace Engine
