/*
 * Defines the outline of water spreading over a floor and draws it as a grid. WaterTongue answers
 * how wide the water is, how far its front has got and whether a foot is in it; SetShape builds
 * the mesh from the same width and front functions. The outline is not kept here, so the caller
 * passes it in again for each change.
 */
#include "game/gimmicks/water/tanks/WaterSpreadSheet.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(WaterSpreadSheet);

namespace {
constexpr int Rows = 19, Columns = 12;
}

float WaterTongue::HalfWidthAt(float along) const {
  return SmoothStep(startHalfWidth, endHalfWidth, spreadLength > 0 ? along / spreadLength : 1);
}

float WaterTongue::FrontAlong(float across) const {
  // Bends the front into a parabola: with a half width of 0.8 m and a bulge of 0.7 the edges trail
  // the tip by 0.56 m. The limit keeps them from falling behind the origin while front is still
  // small.
  return front - std::min(front, HalfWidthAt(front) * bulge) * across * across;
}

bool WaterTongue::Reaches(Vec3 foot, float margin) const {
  constexpr float behind = 0.2f;  // m
  const Vec3 way = Flat(foot - origin);
  const float along = Dot(way, direction), sideways = Dot(way, Cross(direction, Up));
  const float halfWidth = HalfWidthAt(std::max(along, 0.0f)) + margin;
  // Dividing by the half width turns metres into the −1..1 that FrontAlong expects. The margin is
  // in it already, so a foot just beside the water is measured against the edge of the front.
  return along >= -back - behind && std::abs(sideways) <= halfWidth && along <= FrontAlong(sideways / halfWidth);
}

void WaterSpreadSheet::OnCreate() { mesh_.Begin(Owner(), Rows, Columns); }

void WaterSpreadSheet::SetShape(const WaterTongue& tongue, float foam, float scrollSpeed) {
  const Vec3 way = DirectionOr(Flat(tongue.direction), -Forward), side = Cross(way, Up);
  for (int row = 0; row < Rows; ++row)
    for (int column = 0; column < Columns; ++column) {
      const float across = 2.0f * static_cast<float>(column) / (Columns - 1) - 1;
      const float front = tongue.FrontAlong(across);
      const float along = Lerp(-tongue.back, front, static_cast<float>(row) / (Rows - 1));
      // Grows from 0 in the middle to its full size at the edges, and depends on place alone, not
      // on time.
      const float wobble = std::abs(across) * std::sin(3.1f * along + 1.7f * across) * edgeWobble;
      const float halfWidth = tongue.HalfWidthAt(std::max(along, 0.0f));
      // Foam is thickest at the front and gone foamBand behind it: 0.35 m back it is half with the
      // default 0.7. The first row is transparent, so the back has no hard edge.
      mesh_.Set(row, column,
                {.position = tongue.origin + way * along + side * (across * (1 + wobble) * halfWidth),
                 .across = (across + 1) / 2,
                 .along = along,
                 .width = 2 * halfWidth,
                 .foam = Clamp01(foam) * Clamp01(1 - (front - along) / std::max(foamBand, 0.05f)),
                 .opacity = row == 0 ? 0.0f : 1.0f});
    }
  mesh_.Show(Time::Delta() * scrollSpeed);
}

}  // namespace Doduva
