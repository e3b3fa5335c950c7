/*
 * Works out where a crystal stands and how large it must be to enclose a body, given a coil's
 * surface, bones or skin points. The fits to bones and skin split each point into its place across
 * the axis and its height along it, put a circle round the former, take bottom and top from the
 * latter, and then let a leaning crystal down into the floor. The skin fit also records the body's
 * width in bands from the foot up, the form of input that ResampleProfileForRings turns into one
 * radius per ring.
 */
#include <algorithm>

#include "game/elements/ice/IceCrystalMeshMath.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola {

namespace {

// The plane across a crystal's axis.
struct AxisFrame {
  Vec3 up, right, forward;

  explicit AxisFrame(Vec3 axis) : up(LengthSquared(axis) > 1e-6f ? Normalize(axis) : Up) {
    // An axis along Forward has no cross product with it, so Right takes its place there.
    const Vec3 side = Cross(up, Forward);
    right = Normalize(LengthSquared(side) < 1e-6f ? Cross(up, Right) : side);
    forward = Normalize(Cross(right, up));
  }
  Vec2 Across(Vec3 p) const { return {Dot(p, right), Dot(p, forward)}; }
  // The way back from Across: with along = Dot(p, up) it returns p itself.
  Vec3 At(Vec2 across, float along) const { return right * across.x + forward * across.y + up * along; }
  // Sine of the angle between the axis and the vertical: 0 upright, 0.5 at 30 degrees.
  float Lean() const { return std::sqrt(std::max(0.0f, 1 - up.y * up.y)); }
};

// Without points there is still a crystal of about a person's size, with its foot at the origin.
CrystalFit FitOverNothing(const AxisFrame& frame) { return {.radius = 0.3f, .height = 1.8f, .up = frame.up}; }

// Lowers a leaning crystal until no side of its foot stands in the air; returns by how much.
float SinkIntoFloor(CrystalFit& fit, const AxisFrame& frame, float floorY) {
  if (frame.Lean() <= 1e-4f) return 0;
  // The raised side of the foot lies Lean × radius above its middle. At 30 degrees and 0.4 m, with
  // the middle on the floor, that is a gap of 0.2 m.
  const float gap = fit.basePoint.y + frame.Lean() * fit.radius - floorY;
  // Sinking goes along the axis, so it must be longer than the gap: 0.2 / 0.87 is 0.23 m. The
  // bound of 0.2 keeps a crystal that almost lies flat from sinking without end.
  const float sink = std::max(0.0f, gap / std::max(frame.up.y, 0.2f));
  fit.basePoint -= frame.up * sink;
  // As much as the foot went down, so that the top stays where it was.
  fit.height += sink;
  return sink;
}

// The points of a skin that lie outermost in 32 directions: enough to find its circle by.
std::vector<Vec2> Outermost(std::span<const Vec2> points) {
  constexpr std::size_t axes = 16;
  std::array<Vec2, axes> ways, least, most;
  std::array<float, axes> low, high;
  low.fill(Infinity), high.fill(-Infinity);
  for (std::size_t i = 0; i < axes; ++i) {
    // Half a turn is enough, as each direction gives a point at both of its ends.
    const float angle = Pi * static_cast<float>(i) / axes;
    ways[i] = {std::cos(angle), std::sin(angle)};
  }
  for (const Vec2 point : points)
    for (std::size_t i = 0; i < axes; ++i) {
      const float reach = Dot(point, ways[i]);
      if (reach < low[i]) low[i] = reach, least[i] = point;
      if (reach > high[i]) high[i] = reach, most[i] = point;
    }
  // 32 points, with repeats where one lies outermost in several directions. There must be at least
  // one point to choose from, which the caller checks.
  std::vector<Vec2> outline(least.begin(), least.end());
  outline.insert(outline.end(), most.begin(), most.end());
  return outline;
}

}  // namespace

CrystalFit IceCrystalMeshMath::FitOverSurface(const Sim::CylinderSurface& surface) {
  constexpr int samples = 8;
  const float height = std::max(surface.height, 0.01f);
  // A ring across a tilted axis reaches this share of its radius up and down; an upright one not
  // at all.
  const float lean = std::sqrt(std::max(0.0f, 1 - surface.axis.y * surface.axis.y));
  std::array<Vec3, samples> middles;
  std::array<float, samples> radii;
  Vec3 low(Infinity), high(-Infinity);
  for (std::size_t i = 0; i < samples; ++i) {
    const float z = height * static_cast<float>(i) / (samples - 1);
    middles[i] = surface.AxisPointAt(z);
    radii[i] = std::max({surface.RadiusAt(z), surface.FrontRadiusAt(z), 0.01f});
    const Vec3 reach(radii[i], lean * radii[i], radii[i]);
    low = glm::min(low, middles[i] - reach);
    high = glm::max(high, middles[i] + reach);
  }
  const Vec3 middle = (low + high) * 0.5f;
  CrystalFit fit{.basePoint = {middle.x, low.y, middle.z}, .height = std::max(0.01f, high.y - low.y)};
  // Measured from the middle of the box to the far side of each ring. The crystal itself stays
  // upright even where the coil leans.
  for (std::size_t i = 0; i < samples; ++i)
    fit.radius = std::max(fit.radius, Length(Flat(middles[i] - middle)) + radii[i]);
  return fit;
}

CrystalFit IceCrystalMeshMath::FitAlongAxis(std::span<const Vec3> bones, float bodyRadius, Vec3 up) {
  const AxisFrame frame(up);
  if (bones.empty()) return FitOverNothing(frame);
  // A body radius of 0.3 m gives a shell of 0.135 m and a clearance of 0.0675 m below the lowest
  // bone.
  const float shell = std::max(0.45f * bodyRadius, 0.02f), clearance = 0.5f * shell;  // of flesh round a bone
  Vec2 least(Infinity), most(-Infinity);
  float bottom = Infinity, top = -Infinity, lowest = Infinity;
  for (const Vec3 bone : bones) {
    const Vec2 across = frame.Across(bone);
    least = glm::min(least, across), most = glm::max(most, across);
    bottom = std::min(bottom, Dot(bone, frame.up)), top = std::max(top, Dot(bone, frame.up));
    lowest = std::min(lowest, bone.y);
  }
  const Vec2 center = (least + most) * 0.5f;
  CrystalFit fit{.basePoint = frame.At(center, bottom - clearance), .up = frame.up};
  for (const Vec3 bone : bones) fit.radius = std::max(fit.radius, shell + Distance(frame.Across(bone), center));
  // Reaches from the clearance below the bones to a whole shell above them, but is never squatter
  // than MinHeightPerRadius allows.
  fit.height = std::max(MinHeightPerRadius * fit.radius, top + shell - (bottom - clearance));
  SinkIntoFloor(fit, frame, lowest - clearance);
  return fit;
}

CrystalFit IceCrystalMeshMath::FitOverSilhouette(std::span<const Vec3> skin, Vec3 up) {
  const AxisFrame frame(up);
  if (skin.empty()) return FitOverNothing(frame);
  std::vector<Vec2> flat;
  flat.reserve(skin.size());
  float bottom = Infinity, top = -Infinity, lowest = Infinity;
  for (const Vec3 point : skin) {
    flat.push_back(frame.Across(point));
    const float along = Dot(point, frame.up);
    bottom = std::min(bottom, along), top = std::max(top, along);
    lowest = std::min(lowest, point.y);
  }
  Circle circle = MinEnclosingCircle(Outermost(flat));
  // The circle was found from the outermost points only, so it is widened until it holds the whole
  // skin.
  for (const Vec2 point : flat) circle.radius = std::max(circle.radius, Distance(point, circle.center));

  CrystalFit fit{.basePoint = frame.At(circle.center, bottom), .radius = circle.radius, .up = frame.up};
  // Chooses the least height by how flat the body is: DomeHeightPerRadius at that ratio,
  // MinHeightPerRadius at the seated one, a blend between them. Thus a slight change of pose
  // doesn't make the height jump.
  const float upright = InverseLerp(DomeHeightPerRadius, SeatedHeightPerRadius, (top - bottom) / fit.radius);
  fit.height = std::max(top - bottom, Lerp(DomeHeightPerRadius, MinHeightPerRadius, upright) * fit.radius);
  // The foot has moved down and the height has grown by as much, so bands counted from the old
  // bottom would be shifted.
  bottom -= SinkIntoFloor(fit, frame, lowest);

  std::vector<float>& bands = fit.radiusProfile;
  bands.assign(ProfileBands, 0);
  for (std::size_t i = 0; i < skin.size(); ++i) {
    const float share = (Dot(skin[i], frame.up) - bottom) / std::max(fit.height, 1e-4f);
    // The topmost point may have a share of 1, which would be one band too far without the clamp.
    float& band = bands[static_cast<std::size_t>(Clamp(FloorToInt(share * ProfileBands), 0, ProfileBands - 1))];
    band = std::max(band, Distance(flat[i], circle.center));
  }
  FillEmptyBands(bands);
  for (float& band : bands) band = Clamp01(band / std::max(circle.radius, 1e-4f));
  return fit;
}

Vec3 IceCrystalMeshMath::RadialUpAxis(Vec3 basePoint, Vec3 clusterCenter, float maxTiltDeg, float fullTiltDistance) {
  const Vec3 out = Flat(basePoint - clusterCenter);
  const float distance = Length(out);
  // Right at the center there is no way outward, so the crystal stands upright.
  if (maxTiltDeg <= 0 || fullTiltDistance <= 0 || distance < 1e-4f) return Up;
  // Grows with the distance: with 20 degrees at most, reached at 1 m, a crystal 0.5 m out leans 10
  // degrees.
  const float angle = Clamp01(distance / fullTiltDistance) * maxTiltDeg * DegToRad;
  return Normalize(Up * std::cos(angle) + out / distance * std::sin(angle));
}

// From the mean, ever shorter steps toward whichever point is farthest.
IceCrystalMeshMath::Circle IceCrystalMeshMath::MinEnclosingCircle(std::span<const Vec2> points) {
  if (points.empty()) return {};
  Vec2 center{};
  for (const Vec2 point : points) center += point / static_cast<float>(points.size());
  const auto farthest = [&] {
    return *std::ranges::max_element(points, {}, [&](Vec2 point) { return LengthSquared(point - center); });
  };
  for (int k = 1; k <= 160; ++k) center += (farthest() - center) / static_cast<float>(k + 1);
  // Measured last, so that the circle holds all the points however far the center still is from
  // the ideal one.
  return {center, Distance(farthest(), center)};
}

void IceCrystalMeshMath::FillEmptyBands(std::span<float> bands) {
  const auto isFilled = [](float band) { return band > 0; };
  const auto first = std::ranges::find_if(bands, isFilled);
  if (first == bands.end()) {
    std::ranges::fill(bands, 1.0f);
    return;
  }
  // From here on band[-1] is filled for each gap. {0, 2, 0, 3, 0} becomes {2, 2, 3, 3, 3}: an
  // inner gap takes the wider neighbour, the ends the nearest.
  std::fill(bands.begin(), first, *first);
  for (auto band = first; band != bands.end(); ++band) {
    if (isFilled(*band)) continue;
    const auto next = std::find_if(band, bands.end(), isFilled);
    *band = next == bands.end() ? band[-1] : std::max(band[-1], *next);
  }
}

// The sides between two rings are straight, so each ring covers every band up to its neighbours.
std::vector<float> IceCrystalMeshMath::ResampleProfileForRings(std::span<const float> bands, float heightMargin,
                                                               int ringCount) {
  if (bands.empty() || ringCount < 2) return {};
  const int count = static_cast<int>(bands.size());
  // The crystal is taller than the body by the margin, so a ring sits higher on the body than its
  // share of the crystal; those above it use the last band.
  const float scale = 1 + std::max(heightMargin, 0.0f);
  const auto shareAt = [&](int ring) {
    return Clamp01(scale * static_cast<float>(Clamp(ring, 0, ringCount - 1)) / static_cast<float>(ringCount - 1));
  };
  std::vector<float> rings;
  for (int i = 0; i < ringCount; ++i) {
    // With 4 bands, 3 rings and no margin, the lowest ring covers bands 0 to 1, the middle one 0
    // to 3 and the top one 2 to 3.
    const int start = Clamp(FloorToInt(shareAt(i - 1) * static_cast<float>(count)), 0, count - 1);
    const int end = Clamp(CeilToInt(shareAt(i + 1) * static_cast<float>(count)) - 1, start, count - 1);
    const float widest = *std::max_element(bands.begin() + start, bands.begin() + end + 1);
    rings.push_back(Clamp(widest, MinProfileRadius, 1.0f));
  }
  return rings;
}

}  // namespace Doduva::Bola
