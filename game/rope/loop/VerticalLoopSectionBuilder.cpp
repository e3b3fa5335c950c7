#include "game/rope/loop/VerticalLoopSectionBuilder.h"

#include <algorithm>

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float MinLateralSq = 0.01f;       // least share of the wrap axis, squared, that lies across the body
constexpr int CapPoints = 7;                // of the arch over the head
constexpr float MaxTiltSlope = 1.7320508f;  // 60°
constexpr float MinTiltSlope = 0.001f;
constexpr int TiltScanSteps = 48;
constexpr int BodyGridRows = 32, BodyGridCols = 16;
constexpr float DefaultArmBand = 0.06f;  // width of the rope band for which arms make room, when it has no limit
constexpr int ArmSamplesPerSegment = 10;
constexpr float ArmpitMinSkinFrac = 0.6f;  // of the body's own thickness, left where the rope lies in an armpit

// The body as the loop meets it: heights v from the crotch, and x from the body's axis, not from the thighs' middle.
struct LoopBody {
  const CylinderSurface& surface;
  VerticalLoopFrame frame;
  float crotch;  // axial coordinate of v = 0
  float mid;     // x of the thighs' middle
  float ropeRadius;

  float RadiusAt(float v, Vec3 direction) const { return surface.RadiusAt(crotch + v, direction); }
  Vec3 Side(float x) const { return x >= 0.0f ? frame.lateral : -frame.lateral; }
  // Whether a rope on the band's middle line would run through the body or touch it.
  bool Crosses(const VerticalLoopBandLine& band, float v) const {
    const float x = mid + band.At(v);
    return std::abs(x) < RadiusAt(v, Side(x)) + ropeRadius;
  }
};

// Heights between which the loop runs, up the front and down the back.
struct Span {
  float low, high;
};

// How far the body reaches at each of the rows, without the rope.
using Profile = std::vector<float>;
struct Profiles {
  Profile front, back;
};

float CrotchHeight(const CylinderSurface& body, const VerticalLoopBones& bones) {
  return body.AxialCoord((bones.leftUpperLeg + bones.rightUpperLeg) * 0.5f) - bones.crotchDrop;
}

bool TooShort(float height, float ropeRadius) { return !(height > 0.001f + 4.0f * ropeRadius); }

// x of a thigh's axis at the height of the frame's origin.
float ThighLateralAt(const VerticalLoopFrame& frame, Vec3 hip, Vec3 knee) {
  const Vec3 from = frame.ToLocal(hip), to = frame.ToLocal(knee);
  const float drop = to.y - from.y;
  const float t = std::abs(drop) > 1e-6f ? Clamp01(-from.y / drop) : 0.0f;
  return LerpUnclamped(from.z, to.z, t);
}

// Leans the loop with the throw, about the height of the hit. Where the leaning plane leaves the body above the
// crotch, the loop closes there; otherwise it comes back upright below the hit and passes between the legs.
Span TiltBand(const LoopBody& body, float slope, float pivot, float top, VerticalLoopBandLine& band) {
  VerticalLoopBandLine plane = band;
  plane.tiltSlope = slope;
  plane.tiltPivot = pivot;
  plane.tiltBelow = true;

  Span span{pivot, pivot};
  for (int i = 1; i <= TiltScanSteps; ++i) {
    const float v = pivot + (top - pivot) * static_cast<float>(i) / TiltScanSteps;
    if (body.Crosses(plane, v)) span.high = v;
  }
  const bool reachesCrotch = body.Crosses(plane, 0.0f);
  for (int i = 1; i < TiltScanSteps && !reachesCrotch; ++i) {
    const float v = pivot - pivot * static_cast<float>(i) / TiltScanSteps;
    if (body.Crosses(plane, v)) span.low = v;
  }
  if (reachesCrotch) span.low = 0.0f;
  if (TooShort(span.high - span.low, body.ropeRadius)) return {0.0f, top};

  band = plane;
  band.tiltBelow = !reachesCrotch;
  return span;
}

// How far the body with a rope round it reaches in a direction, x beside its axis; −1 when it is narrower than x.
float ChordReach(const LoopBody& body, float v, float x, Vec3 direction) {
  const float r = body.ropeRadius, ahead = body.RadiusAt(v, direction) + r;
  if (x == 0.0f) return ahead;
  const Vec3 side = body.Side(x);
  x = std::abs(x);
  if (x >= body.RadiusAt(v, side) + r) return -1.0f;

  const auto inside = [&](float u) {
    const float reach = body.RadiusAt(v, Normalize(side * x + direction * u)) + r;
    return x * x + u * u < reach * reach;
  };
  float low = 0.0f, high = x + ahead;
  for (int i = 0; i < 4 && inside(high); ++i) high *= 2.0f;
  for (int i = 0; i < 20; ++i) {
    const float middle = (low + high) * 0.5f;
    (inside(middle) ? low : high) = middle;
  }
  return low;
}

// Draws straight lines across the rows where the band misses the body; beyond the body the rope runs through u = 0.
void BridgeGaps(Profile& profile, float ropeRadius) {
  const int count = static_cast<int>(profile.size());
  int last = -1;
  for (int i = 0; i < count; ++i) {
    if (profile[i] + ropeRadius < 0.0f) continue;
    for (int k = last + 1; k < i; ++k)
      profile[k] = last < 0 ? -ropeRadius
                            : LerpUnclamped(profile[last], profile[i],
                                            static_cast<float>(k - last) / static_cast<float>(i - last));
    last = i;
  }
  std::fill(profile.begin() + last + 1, profile.end(), -ropeRadius);
}

Profile MeasureProfile(const LoopBody& body, const VerticalLoopBandLine& band, Span span, int rows, Vec3 direction) {
  Profile profile(rows + 1);
  for (int j = 0; j <= rows; ++j) {
    const float v = span.low + (span.high - span.low) * static_cast<float>(j) / static_cast<float>(rows);
    profile[j] = band.tiltSlope == 0.0f ? body.RadiusAt(v, direction)
                                        : ChordReach(body, v, body.mid + band.At(v), direction) - body.ropeRadius;
  }
  if (band.tiltSlope != 0.0f) BridgeGaps(profile, body.ropeRadius);
  return profile;
}

// Leads the rope past an arm that hangs in its way: through the armpit when there is room, else round the outside.
void ApplyArm(const VerticalLoopArm& arm, const LoopBody& body, const VerticalLoopBandLine& band, Span span,
              float halfBand, const Profiles& bare, Profiles& profiles) {
  if (!arm.Valid()) return;
  const Vec3 elbow = body.frame.ToLocal(arm.elbow);
  const float side = Sign(elbow.x), r = body.ropeRadius;
  const Profile& bareProfile = side > 0.0f ? bare.front : bare.back;
  Profile& profile = side > 0.0f ? profiles.front : profiles.back;
  const int rows = static_cast<int>(profile.size()) - 1;
  const float step = (span.high - span.low) / static_cast<float>(rows);
  const float elbowSkin = profile[Clamp(RoundToInt((elbow.y - span.low) / step), 0, rows)];
  const bool throughArmpit = side * elbow.x - arm.radius - elbowSkin >= 2.0f * r;
  const float reach = arm.radius + r;

  for (int i = 0; i <= 2 * ArmSamplesPerSegment; ++i) {
    const float t = static_cast<float>(i) / ArmSamplesPerSegment;
    const Vec3 point = body.frame.ToLocal(t <= 1.0f ? LerpUnclamped(arm.shoulder, arm.elbow, t)
                                                    : LerpUnclamped(arm.elbow, arm.hand, t - 1.0f));
    const float out = side * point.x, height = point.y - span.low;
    if (!(out > 0.0f) || height < -arm.radius || point.y > span.high + arm.radius) continue;
    if (std::abs(point.z - band.At(point.y)) > reach + halfBand) continue;

    const int from = std::max(0, CeilToInt((height - reach - step) / step));
    const int to = std::min(rows, FloorToInt((height + reach + step) / step));
    for (int j = from; j <= to; ++j) {
      const float away = std::max(0.0f, std::abs(step * static_cast<float>(j) - height) - step);
      const float width = std::sqrt(std::max(0.0f, reach * reach - away * away));
      profile[j] = throughArmpit ? std::min(profile[j], std::max(out - width - r, ArmpitMinSkinFrac * bareProfile[j]))
                                 : std::max(profile[j], out + width - r);
    }
  }
}

// From under the body up the front, over the top and down the back.
std::vector<Vec2> Outline(const Profiles& profiles, Span span, float r, bool roundBottom) {
  const Profile &front = profiles.front, &back = profiles.back;
  const int rows = static_cast<int>(front.size()) - 1;
  std::vector<Vec2> points;
  points.reserve(2 * rows + 17);
  // A point of the half ellipse that closes the outline beyond an end row; up is 1 at the top, −1 at the bottom.
  const auto addCap = [&](int row, float v, float up, float angle) {
    const float center = (front[row] - back[row]) * 0.5f, halfWidth = (front[row] + back[row]) * 0.5f + r;
    points.emplace_back(center + halfWidth * std::cos(angle), v + up * r * std::sin(angle));
  };
  constexpr float CapStep = Pi / (CapPoints + 1);

  if (roundBottom)
    for (int k = CapPoints / 2 + 1; k >= 1; --k) addCap(0, span.low, -1.0f, static_cast<float>(k) * CapStep);
  else
    points.emplace_back(0.0f, -r);

  const auto height = [&](int j) {
    return span.low + (span.high - span.low) * static_cast<float>(j) / static_cast<float>(rows);
  };
  for (int j = 0; j <= rows; ++j) points.emplace_back(r + front[j], height(j));
  for (int k = 1; k <= CapPoints; ++k) addCap(rows, span.high, 1.0f, static_cast<float>(k) * CapStep);
  for (int j = rows; j >= 0; --j) points.emplace_back(-(r + back[j]), height(j));
  if (roundBottom)
    for (int k = CapPoints; k > CapPoints / 2 + 1; --k) addCap(0, span.low, -1.0f, static_cast<float>(k) * CapStep);
  return points;
}

void AttachBody(VerticalLoopSection& section, const LoopBody& body, const VerticalLoopBones& bones) {
  const float height = body.surface.height;
  std::vector<float> grid;
  grid.reserve(BodyGridRows * BodyGridCols);
  for (int row = 0; row < BodyGridRows; ++row) {
    for (int column = 0; column < BodyGridCols; ++column) {
      const float angle = static_cast<float>(column) * 2.0f * Pi / BodyGridCols;
      grid.push_back(
          body.surface.RadiusAt(static_cast<float>(row) * height / (BodyGridRows - 1),
                                body.frame.lateral * std::sin(angle) + body.frame.forward * std::cos(angle)));
    }
  }
  std::vector<VerticalLoopArm> arms;
  for (const VerticalLoopArm& arm : {bones.leftArm, bones.rightArm})
    if (arm.Valid())
      arms.push_back(
          {body.frame.ToLocal(arm.shoulder), body.frame.ToLocal(arm.elbow), body.frame.ToLocal(arm.hand), arm.radius});
  section.AttachBody(-body.crotch, height - body.crotch, -body.mid, std::move(grid), BodyGridRows, BodyGridCols,
                     std::move(arms));
}

}  // namespace

std::shared_ptr<const VerticalLoopSection> VerticalLoopSectionBuilder::Build(const CylinderSurface& surface,
                                                                             Vec3 wrapAxis,
                                                                             const VerticalLoopBones& bones,
                                                                             float ropeRadius, int samples,
                                                                             std::optional<Vec3> pivot) {
  const Vec3 up = surface.axis;
  const float along = Dot(wrapAxis, up);
  const Vec3 across = wrapAxis - up * along;
  if (LengthSquared(across) < std::max(MinLateralSq * LengthSquared(wrapAxis), 1e-10f)) return nullptr;

  const float crotch = CrotchHeight(surface, bones), top = surface.height - crotch, r = std::max(0.0f, ropeRadius);
  if (!(crotch > 0.0f) || TooShort(top, r)) return nullptr;

  const Vec3 lateral = Normalize(across);
  LoopBody body{surface, {surface.AxisPointAt(crotch), up, lateral, Cross(up, lateral)}, crotch, 0.0f, r};
  const float left = ThighLateralAt(body.frame, bones.leftUpperLeg, bones.leftLowerLeg);
  const float right = ThighLateralAt(body.frame, bones.rightUpperLeg, bones.rightLowerLeg);
  body.mid = (left + right) * 0.5f;
  body.frame.origin += lateral * body.mid;

  const float head = Clamp(surface.AxialCoord(bones.headCenter), 0.0f, surface.height);
  VerticalLoopBandLine band{.headLateral = body.frame.ToLocal(bones.headCenter).z, .headHeight = head - crotch};
  Span span{0.0f, top};
  if (pivot) {
    const float slope = Clamp(-along / Length(across), -MaxTiltSlope, MaxTiltSlope);
    const float pivotHeight = Clamp(surface.AxialCoord(*pivot) - crotch, 0.0f, top);
    if (std::abs(slope) >= MinTiltSlope) span = TiltBand(body, slope, pivotHeight, top, band);
  }

  const int rows = std::max(8, samples);
  const Profiles bare{MeasureProfile(body, band, span, rows, body.frame.forward),
                      MeasureProfile(body, band, span, rows, -body.frame.forward)};
  Profiles profiles = bare;
  const float halfBand = (bones.maxBand > 0.0f ? bones.maxBand : DefaultArmBand) * 0.5f;
  for (const VerticalLoopArm* arm : {&bones.leftArm, &bones.rightArm})
    ApplyArm(*arm, body, band, span, halfBand, bare, profiles);

  auto section = std::make_shared<VerticalLoopSection>(body.frame, band, Outline(profiles, span, r, band.tiltBelow), r);
  section->headWidth = surface.RadiusAt(head, lateral) + surface.RadiusAt(head, -lateral);
  section->thighLateralMin = std::min(left, right) - body.mid;
  section->thighLateralMax = std::max(left, right) - body.mid;
  section->thighRadius = std::max(0.0f, bones.thighRadius);
  section->thighGap = 2.0f * std::max(0.0f, section->thighLateralMax - section->thighRadius);
  section->maxBand = bones.maxBand;
  AttachBody(*section, body, bones);
  return section;
}

std::shared_ptr<const VerticalLoopSection> VerticalLoopSectionBuilder::BuildBodyFrame(const CylinderSurface& surface,
                                                                                      Vec3 drawnAxis,
                                                                                      Vec3 fallbackLateral,
                                                                                      const VerticalLoopBones& bones,
                                                                                      float ropeRadius) {
  const float crotch = CrotchHeight(surface, bones), r = std::max(0.0f, ropeRadius);
  if (!(crotch > 0.0f) || TooShort(surface.height - crotch, r)) return nullptr;

  const Vec3 up = surface.axis;
  Vec3 drawn = LengthSquared(drawnAxis) > 1e-10f ? Normalize(drawnAxis) : up;
  if (Dot(drawn, up) < 0.0f) drawn = -drawn;
  const float along = Dot(drawn, up);
  const Vec3 across = drawn - up * along;

  Vec3 lateral;
  VerticalLoopBandLine band{.headHeight = Clamp(surface.AxialCoord(bones.headCenter), 0.0f, surface.height) - crotch};
  if (along > 1e-4f && LengthSquared(across) > 1e-6f) {
    lateral = -Normalize(across);
    band.tiltSlope = std::min(Length(across) / along, MaxTiltSlope);
  } else {
    lateral = fallbackLateral - up * Dot(fallbackLateral, up);
    if (LengthSquared(lateral) < 1e-8f) lateral = Cross(up, std::abs(up.x) < 0.9f ? Right : Forward);
    lateral = Normalize(lateral);
  }

  const LoopBody body{surface, {surface.AxisPointAt(crotch), up, lateral, Cross(up, lateral)}, crotch, 0.0f, r};
  auto section = std::make_shared<VerticalLoopSection>(body.frame, band, std::vector<Vec2>(), r);
  section->thighRadius = std::max(0.0f, bones.thighRadius);
  AttachBody(*section, body, bones);
  return section;
}

}  // namespace Doduva::Bola::Sim
