// The view that levels are designed for: from (0, 2, −10) level along +z, 60 degrees high. What of a level is where on
// the screen, and whether people can stand where they do.
//
// Places on the screen run from −1 at the left and lower edges to 1 at the right and upper ones. Depths are metres in
// front of the camera. Widths are those of the narrowest screen unless a half width per depth is given.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class LevelFraming {
 public:
  static constexpr Vec3 CameraPos{0, 2, -10};
  static constexpr float BaseFovDeg = 60;
  static constexpr float TanHalfFov = 0.5773503f;

  static constexpr float NarrowAspect = 0.45f, WidePhoneAspect = 0.5625f,
                         WideAspect = 0.75f;  // width / height of screens
  static constexpr float NarrowHalfWidthPerDepth =
      TanHalfFov * NarrowAspect;  // half the visible width a metre of depth
  static constexpr float WidePhoneHalfWidthPerDepth = TanHalfFov * WidePhoneAspect;
  static constexpr float WideHalfWidthPerDepth = TanHalfFov * WideAspect;

  static constexpr float EnemySafeFraction = 0.8f;  // of the half width, in which a person has to stay
  static constexpr float EnemyBodyRadius = 0.35f;   // m
  static constexpr float EnemyHeight = 1.8f;        // m
  static constexpr float DefaultGapMargin = 0.15f;  // between people, as a share of their width
  static constexpr float EdgeToleranceM = 0.005f;
  static constexpr float LegacyFixedScreenSeparation = 0.18f;    // of people, before it followed from their widths
  static constexpr float FeetVisibleMinDepth = 3.4641f;          // from here on, feet on the floor show
  static constexpr float HeroDepthMin = 4.5f, HeroDepthMax = 7;  // of the nearest person
  static constexpr float SupportDepthMax = 11;                   // of anybody

  static float Depth(Vec3 point) { return point.z - CameraPos.z; }
  static float VisibleHalfWidth(float depth, float halfWidthPerDepth) {
    return std::max(depth, 0.0f) * halfWidthPerDepth;
  }
  static float MaxAbsX(float depth);  // how far to the side somebody may stand
  static float ScreenX01(Vec3 point, float halfWidthPerDepth);
  static float ScreenY01(Vec3 point);
  static float ApparentHeight01(float depth, float objectHeight);  // share of the screen's height
  static float DepthForApparentHeight01(float screenShare, float objectHeight);
  static float BodyHalfWidth01(float depth, float halfWidthPerDepth);
  static float MinScreenSeparation01(float depthA, float depthB, float gapMargin = DefaultGapMargin);
  static float MinDepthForRow(int count, float gapMargin = DefaultGapMargin);  // so many people side by side
  static int MaxRowCountAtDepth(float depth, float gapMargin = DefaultGapMargin);

  struct ScreenRect {
    float xMin = -1, xMax = 1, yMin = -1, yMax = 1;
  };
  // Of somebody who stands there; the whole screen for one beside or behind the camera.
  static ScreenRect ScreenRect01(Vec3 foot, float radius, float height, float halfWidthPerDepth);
  static bool RectsOverlap(const ScreenRect& a, const ScreenRect& b);
  static float OverlapFraction(const ScreenRect& target,
                               const ScreenRect& occluder);  // share of the target that is hidden

  // For authoring tools: true when the people who stand there give no new problem.
  using Problems = std::vector<std::string>;
  static bool CheckPlacement(const std::vector<Vec3>& positions, Problems& problems);
  static bool CheckVerticalPlacement(const std::vector<Vec3>& feet, Problems& problems, float safeLimit, float height);
  static bool CheckScreenSeparation(const std::vector<Vec3>& positions, Problems& problems,
                                    float gapMargin = DefaultGapMargin);
};

}  // namespace Doduva
