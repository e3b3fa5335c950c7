/*
 * Projects places in a level onto the screen of the fixed design camera and checks with it whether
 * people are placed well. Sizes follow from depth: half the visible width or height is the depth
 * times a constant, and positions are divided by it. The three checks build on these functions,
 * append a message for each problem and compare the list's length before and after, so problems
 * already in the list don't make them fail.
 */
#include "game/view/camera/LevelFraming.h"

#include <fmt/format.h>

namespace Doduva {

namespace {
constexpr float Least = 1e-4f;  // smaller widths and depths count as none
// About 0.208 m to the side per metre of depth. MaxAbsX also takes off the body's radius, so at 10
// m somebody may stand 2.08 − 0.35 = 1.73 m from the middle. Nearer than about 1.7 m the limit is
// negative and not even the middle will do.
constexpr float SafeHalfWidthPerDepth = LevelFraming::NarrowHalfWidthPerDepth * LevelFraming::EnemySafeFraction;
}  // namespace

// ---- Sizes and places --------------------------------------------------------------------------

float LevelFraming::MaxAbsX(float depth) { return std::max(depth, 0.0f) * SafeHalfWidthPerDepth - EnemyBodyRadius; }

float LevelFraming::ScreenX01(Vec3 point, float halfWidthPerDepth) {
  const float halfWidth = VisibleHalfWidth(Depth(point), halfWidthPerDepth);
  // Without a visible width the answer is 0, which looks like the middle of the screen. Callers
  // that care test the depth first.
  return halfWidth > Least ? point.x / halfWidth : 0;
}

float LevelFraming::ScreenY01(Vec3 point) {
  const float halfHeight = std::max(Depth(point), 0.0f) * TanHalfFov;
  return halfHeight > Least ? (point.y - CameraPos.y) / halfHeight : 0;
}

float LevelFraming::ApparentHeight01(float depth, float objectHeight) {
  return depth <= Least ? 1 : objectHeight / (2 * depth * TanHalfFov);
}

float LevelFraming::DepthForApparentHeight01(float screenShare, float objectHeight) {
  // The inverse of ApparentHeight01: 1.8 m fill a fifth of the height at 1.8 / (2 · 0.2 · 0.577) ≈
  // 7.8 m.
  return screenShare <= Least ? Infinity : objectHeight / (2 * screenShare * TanHalfFov);
}

float LevelFraming::BodyHalfWidth01(float depth, float halfWidthPerDepth) {
  const float halfWidth = VisibleHalfWidth(depth, halfWidthPerDepth);
  return halfWidth > Least ? EnemyBodyRadius / halfWidth : 1;
}

float LevelFraming::MinScreenSeparation01(float depthA, float depthB, float gapMargin) {
  // The two half widths add up to the distance at which the bodies just touch; the margin widens
  // it. For two people at 7 m that is 1.15 · (0.192 + 0.192) ≈ 0.44.
  return (1 + gapMargin) *
         (BodyHalfWidth01(depthA, NarrowHalfWidthPerDepth) + BodyHalfWidth01(depthB, NarrowHalfWidthPerDepth));
}

float LevelFraming::MinDepthForRow(int count, float gapMargin) {
  const auto gaps = static_cast<float>(std::max(count, 1) - 1);
  // Half the row measured in body radii: one for the outer body and 1 + gapMargin for each gap
  // between centres. Three people need 3.3 · 0.35 / 0.208 ≈ 5.6 m. A count below 1 is taken as 1.
  return (1 + (1 + gapMargin) * gaps) * EnemyBodyRadius / SafeHalfWidthPerDepth;
}

int LevelFraming::MaxRowCountAtDepth(float depth, float gapMargin) {
  const float bodies = std::max(depth, 0.0f) * SafeHalfWidthPerDepth / EnemyBodyRadius;
  // Solves MinDepthForRow for the count. At 7 m there is room for 4.16 radii; 3.16 / 1.15 ≈ 2.7
  // leaves two whole gaps, so three people.
  return bodies < 1 ? 0 : FloorToInt((bodies - 1) / (1 + gapMargin)) + 1;
}

LevelFraming::ScreenRect LevelFraming::ScreenRect01(Vec3 foot, float radius, float height, float halfWidthPerDepth) {
  // The whole body is projected at the depth of its foot, like a flat upright board.
  const float depth = std::max(Depth(foot), 0.0f), halfWidth = depth * halfWidthPerDepth,
              halfHeight = depth * TanHalfFov;
  if (halfWidth <= Least || halfHeight <= Least) return {};
  return {(foot.x - radius) / halfWidth, (foot.x + radius) / halfWidth, (foot.y - CameraPos.y) / halfHeight,
          (foot.y + height - CameraPos.y) / halfHeight};
}

bool LevelFraming::RectsOverlap(const ScreenRect& a, const ScreenRect& b) {
  // Strict comparisons: rectangles that merely touch don't overlap.
  return a.xMin < b.xMax && b.xMin < a.xMax && a.yMin < b.yMax && b.yMin < a.yMax;
}

float LevelFraming::OverlapFraction(const ScreenRect& target, const ScreenRect& occluder) {
  const float width = std::min(target.xMax, occluder.xMax) - std::max(target.xMin, occluder.xMin);
  const float height = std::min(target.yMax, occluder.yMax) - std::max(target.yMin, occluder.yMin);
  const float area = (target.xMax - target.xMin) * (target.yMax - target.yMin);
  // Checked before multiplying, as two negative sides would give a positive area. A target without
  // area counts as not hidden.
  if (!(width > 0 && height > 0 && area > 1e-6f)) return 0;
  return Clamp01(width * height / area);
}

// ---- Checks ------------------------------------------------------------------------------------

bool LevelFraming::CheckPlacement(const std::vector<Vec3>& positions, Problems& problems) {
  const std::size_t before = problems.size();
  // Here an empty list is a problem; the other two checks accept it.
  if (positions.empty()) problems.emplace_back("敵の配置が空＝構図を検算できない");
  float nearest = Infinity;
  for (std::size_t i = 0; i < positions.size(); ++i) {
    const float depth = Depth(positions[i]), x = std::abs(positions[i].x);
    if (depth <= 0) {
      problems.push_back(fmt::format("[{}] カメラの背後にいる（奥行き {:.2f}m）", i, depth));
      // The remaining limits mean nothing behind the camera, and such a person mustn't become the
      // nearest one.
      continue;
    }
    nearest = std::min(nearest, depth);
    // The camera is 2 m up, and 2 / 0.577 ≈ 3.46 m is where the lower edge of the view meets a
    // floor at height 0.
    if (depth < FeetVisibleMinDepth)
      problems.push_back(fmt::format("[{}] 手前すぎて足元が画面下で切れる（奥行き {:.2f}m < {:.2f}m）", i, depth,
                                     FeetVisibleMinDepth));
    // The tolerance lets somebody stand exactly at MaxAbsX without rounding raising a problem.
    if (x > MaxAbsX(depth) + EdgeToleranceM)
      problems.push_back(
          fmt::format("[{}] 細長い端末で画面外へ出る＝狙えない（x={:.2f} > 上限 {:.2f}／奥行き {:.2f}m）", i, x,
                      MaxAbsX(depth), depth));
    if (depth > SupportDepthMax)
      problems.push_back(fmt::format("[{}] 遠すぎて被写体として読めない（奥行き {:.2f}m > {:.1f}m／画面高 {:.1f}%）", i,
                                     depth, SupportDepthMax, 100 * ApparentHeight01(depth, EnemyHeight)));
  }
  // Infinity means that nobody is in front of the camera, which has been reported above.
  if (nearest > HeroDepthMax && nearest < Infinity)
    problems.push_back(
        fmt::format("主役（最も手前の敵）が遠い＝画面上で小さい（奥行き {:.2f}m > {:.1f}m／画面高 {:.1f}%）。"
                    "横並びの体数を減らすか、奥行き階段（近い主役＋奥の脇役）にする",
                    nearest, HeroDepthMax, 100 * ApparentHeight01(nearest, EnemyHeight)));
  return problems.size() == before;
}

bool LevelFraming::CheckVerticalPlacement(const std::vector<Vec3>& feet, Problems& problems, float safeLimit,
                                          float height) {
  const std::size_t before = problems.size();
  for (std::size_t i = 0; i < feet.size(); ++i) {
    const Vec3 foot = feet[i];
    const float depth = Depth(foot), low = ScreenY01(foot), high = ScreenY01(foot + Up * height);
    // Skipped without a message; CheckPlacement is the one that reports people behind the camera.
    if (depth <= 0) continue;
    if (low < -safeLimit)
      problems.push_back(fmt::format("[{}] 足元が画面下で切れる（正規化Y {:.2f} < -{:.2f}・y={:.2f} 奥行き{:.1f}m）", i,
                                     low, safeLimit, foot.y, depth));
    if (high > safeLimit)
      problems.push_back(fmt::format("[{}] 頭が画面上で切れる（正規化Y {:.2f} > {:.2f}・y={:.2f} 奥行き{:.1f}m）", i,
                                     high, safeLimit, foot.y, depth));
  }
  return problems.size() == before;
}

bool LevelFraming::CheckScreenSeparation(const std::vector<Vec3>& positions, Problems& problems, float gapMargin) {
  const std::size_t before = problems.size();
  for (std::size_t i = 0; i < positions.size(); ++i)
    for (std::size_t j = i + 1; j < positions.size(); ++j) {
      const Vec3 a = positions[i], b = positions[j];
      if (Depth(a) <= 0 || Depth(b) <= 0) continue;
      const float apart = std::abs(ScreenX01(a, NarrowHalfWidthPerDepth) - ScreenX01(b, NarrowHalfWidthPerDepth));
      const float needed = MinScreenSeparation01(Depth(a), Depth(b), gapMargin);
      // Both sides shrink alike on a wider screen, so the verdict for the narrowest holds there
      // too. At 7 m, people at x = ±0.40 are reported (0.440 < 0.443) and at ±0.41 are not.
      // Heights play no part.
      if (apart < needed)
        problems.push_back(fmt::format(
            "[{}]と[{}] が画面上で重なる（正規化画面X差 {:.3f} < 必要 {:.3f}）＝奥の対象が手前の対象に隠れる", i, j,
            apart, needed));
    }
  return problems.size() == before;
}

}  // namespace Doduva
