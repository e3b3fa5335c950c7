// Glowing strips, balls and spirals of moving air, all with one small texture.
#pragma once

#include <span>
#include <vector>

#include "game/elements/look/FacingMesh.h"

namespace Doduva::Bola {

class BolaWindLookProfile;

// Streaks that wind round a line, in front of it and behind it.
struct WindHelix {
  int count = 0;
  float flow = 0;                       // turns
  float amplitude = 0, turnLength = 1;  // m
  float frontWidth = 0, backWidth = 0;
  Color frontColor, backColor;
  float depth = 0;  // m that they pass before and behind the line
  bool tapersToEnds = false;
};

class WindGlowLayer : public FacingMesh {
 public:
  WindGlowLayer(const char* name, SceneObject& parent, const BolaWindLookProfile& look, bool undimmed, int order = 0);

  enum class Glow { Colored, White };  // round the white core of a strip; a white one takes the strip's colour
  void AddStrip(std::span<const Vec3> points, float width, Color color, Glow glow = Glow::Colored, bool hasCaps = true,
                std::span<const float> alphas = {}, std::span<const float> widths = {});
  void AddOrbBody(Vec3 center, float radius, const BolaWindLookProfile& look);
  void AddSpiral(Vec3 center, float radius, float angle, Color color);
  void AddCrescents(Vec3 center, float radius, float rotation,
                    const BolaWindLookProfile& look);  // blades that circle it

  // Along evenly spaced points; both may be one layer.
  static void AddHelix(WindGlowLayer& front, WindGlowLayer& back, std::span<const Vec3> line, float length,
                       const WindHelix& helix);

 private:
  std::uint32_t AddPair(Vec3 point, Vec2 normal, float half, Color color, float v);
  Vec2 InPlane(Vec3 way) const;
  Vec3 FromPlane(Vec2 point) const { return right * point.x + up * point.y; }

  float texel_;  // of the texture's height
};

}  // namespace Doduva::Bola
