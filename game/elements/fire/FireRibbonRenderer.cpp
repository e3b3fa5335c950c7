/*
 * Draws bands of flame through a line renderer that Create puts on the same new object. The three
 * drawing methods pass through Begin, which hides the line or else shows it and steps the shared
 * clock, and then they fill in the points. The clock goes to the shaders as one global value and
 * moves only in frames in which some ribbon is drawn.
 */
#include "game/elements/fire/FireRibbonRenderer.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(FireRibbonRenderer);

namespace {

constexpr float IntensityScale = 0.25f;  // its share in the band's alpha
constexpr float ClockLength = 3600;      // s

struct FlameClock {
  long frame = -1;
  float time = 0;
};
PerRun<FlameClock> clock;

void StepFlameClock() {  // once a frame, however many ribbons burn
  if (clock->frame == Time::Frame()) return;
  clock->frame = Time::Frame();
  // Wraps after an hour, since a float that kept growing would lose the fine steps between frames.
  clock->time = Repeat(clock->time + FireRibbonRenderer::FlameClockAdvance(), ClockLength);
  GlobalShader::SetFloat("_FireRibbonTime", clock->time);
}

// An intensity of 4 is opaque, 1.4 gives an alpha of 0.35.
float Alpha(float intensity) { return Clamp01(intensity * IntensityScale); }

}  // namespace

float FireRibbonRenderer::FlameClockAdvance(float scaledDeltaTime, float timeScale) {
  // Undoes slow motion: 0.008 s at a scale of 0.5 are 0.016 real seconds. A scale near 0 is caught
  // before the division.
  return scaledDeltaTime <= 0 || timeScale <= 1e-4f ? 0 : scaledDeltaTime / timeScale;
}
float FireRibbonRenderer::FlameClockAdvance() { return FlameClockAdvance(Time::Delta(), Time::Scale()); }

FireRibbonRenderer* FireRibbonRenderer::Create(const char* name, SceneObject& parent,
                                               std::shared_ptr<Material> material, bool excludeFromDrawDim) {
  if (!material) return nullptr;
  auto& object = *new SceneObject(name, &parent);
  auto& line = object.Add<LineRenderer>();
  line.texture = LineTexture::Tile;
  line.cornerVertices = line.capVertices = 2;
  line.castShadows = line.receiveShadows = false;
  line.SetMaterial(std::move(material));
  if (excludeFromDrawDim) line.renderLayers |= RenderLayer::Undimmed;
  line.SetEnabled(false);

  auto& ribbon = object.Add<FireRibbonRenderer>();
  ribbon.line_ = &line;
  return &ribbon;
}

void FireRibbonRenderer::Hide() {
  if (line_) line_->SetEnabled(false);
}

bool FireRibbonRenderer::Begin(float width, float intensity) {
  if (!line_ || width <= 0 || intensity <= 0) return Hide(), false;
  StepFlameClock();
  line_->width = width;
  line_->SetColors({1, 1, 1, Alpha(intensity)}, {1, 1, 1, Alpha(intensity)});
  line_->SetEnabled(true);
  return true;
}

void FireRibbonRenderer::SetSegment(Vec3 a, Vec3 b, float width, float intensity) {
  if (!Begin(width, intensity)) return;
  line_->worldSpace = true;
  line_->points.assign({a, b});
}

void FireRibbonRenderer::CopyFrom(const LineRenderer* source, float width, float intensity) {
  if (!source || source->points.size() < 2) return Hide();
  if (!Begin(width, intensity)) return;
  // The points are only right in the space they were given in, so this flag has to be copied with
  // them.
  line_->worldSpace = source->worldSpace;
  line_->points = source->points;
}

void FireRibbonRenderer::SetArc(std::span<const Vec3> points, float rootWidth, float tipWidthRatio, float intensity,
                                Color rootColor, Color tipColor) {
  if (points.size() < 2) return Hide();
  if (!Begin(rootWidth, intensity)) return;
  const float ratio = Clamp01(tipWidthRatio);
  // The curve is built anew only when the ratio changes; the initial −1 equals no clamped ratio,
  // so the first arc always builds it. A width of 0.18 m and a ratio of 0.15 taper to 0.027 m.
  if (std::exchange(arcTipWidthRatio_, ratio) != ratio) line_->widthCurve = Curve::EaseInOut(0, 1, 1, ratio);
  // Replaces the white that Begin has set. A colour's alpha scales the intensity, so a tip alpha
  // of 0 lets the arc fade out.
  line_->SetColors(rootColor.WithAlpha(Alpha(intensity) * Clamp01(rootColor.a)),
                   tipColor.WithAlpha(Alpha(intensity) * Clamp01(tipColor.a)));
  line_->worldSpace = true;
  line_->points.assign(points.begin(), points.end());
}

}  // namespace Doduva::Bola
