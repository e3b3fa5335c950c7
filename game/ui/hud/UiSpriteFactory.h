// Shapes for menus that are built in code, drawn once a run. All are white, to be tinted by the image that shows them,
// but for the face. Sizes are pixels.
#pragma once

#include <memory>

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva::UI {

class UiSpriteFactory {
 public:
  using Picture = std::shared_ptr<Sprite>;

  static Picture Circle(int size);
  static Picture DashedCircle(int size, float thickness, int dashes);
  static Picture RoundedRect(int radius, bool topOnly = false);  // for Image::Fill::Sliced
  static Picture Rays(int size, int count);                      // from the middle, fading outwards
  static Picture TriangleUp(int width, int height);
  static Picture Padlock(int size);
  static Picture Cart(int size);
  static Picture HorizontalFade(int size);            // from nothing at the left to white
  static Picture EnemyFaceCross(int size, bool rim);  // somebody who is bound; the rim is dark
  static Picture White1x1();
  static void ReleaseAll();

  // ---- How they are drawn
  static float Coverage(float distance) { return Clamp01(distance + 0.5f); }   // distances: pixels, positive inside
  static float BoxDistance(Vec2 point, Vec2 center, Vec2 half, float radius);  // negative inside
  static float SegmentDistance(Vec2 point, Vec2 a, Vec2 b);
  static Color Over(Color below, Color above, float alpha);  // the upper one's own alpha doesn't count
};

}  // namespace Doduva::UI
