// Lines and trails.
#include <array>

#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Ribbon.h"

namespace Engine {

// Turns lines and trails into flat bands of triangles that face the viewer, built anew whenever
// they are gathered. LinePoints and TrailPoints first make a list of points with width, colour and
// place along the band. Lines then go through AddRibbon, which bends round corners and adds caps;
// trails are smoothed by RoundOff and laid out by LayStreak, which keeps tight bends from folding
// over. TrailSystem records where each trail's object has been, and that record is what
// TrailPoints reads. WorldBounds runs through the same lists, so bounds and picture start from the
// same points.
COMPONENT(LineRenderer);
COMPONENT(TrailRenderer);

// Walks along the points and puts down pairs of vertices, left and right; two triangles join a
// pair to the one before. Fewer than two points draw nothing. A closed line has no caps.
void AddRibbon(DrawList& picture, const Renderer& renderer, const std::vector<RibbonPoint>& points, bool closed,
               int cornerVertices, int capVertices) {
  const int count = static_cast<int>(points.size());
  if (count < 2) return;
  std::uint32_t last[2] = {};
  bool hasLast = false;
  // Share narrows the band and its strip of the texture together: 0.5 reads the texture from 0.25
  // to 0.75, so a cap looks cut from it and not squeezed. Stretch widens the band alone, for
  // corners.
  const auto put = [&](const RibbonPoint& point, Vec3 center, Vec3 side, float share, float stretch) {
    const Vec3 out = side * (point.width * 0.5f * share * stretch);
    const std::uint32_t now[2] = {
        picture.AddVertex(center - out, side, {point.along, 0.5f - 0.5f * share}, point.color),
        picture.AddVertex(center + out, side, {point.along, 0.5f + 0.5f * share}, point.color)};
    if (hasLast) {
      picture.AddTriangle(last[0], last[1], now[0]);
      picture.AddTriangle(now[0], last[1], now[1]);
    }
    last[0] = now[0];
    last[1] = now[1];
    hasLast = true;
  };
  // Follows a quarter circle on both sides: with one cap vertex the turn is 45°, so the pair lies
  // 0.71 of half the width further out and is 0.71 as wide. The first cap counts backwards, from
  // the tip to the line, because pairs are joined in the order they are put.
  const auto cap = [&](const RibbonPoint& point, Vec3 way, Vec3 side, bool isEnd) {
    for (int step = 1; step <= capVertices; ++step) {
      const float turn =
          static_cast<float>(isEnd ? step : capVertices + 1 - step) / static_cast<float>(capVertices + 1) * Pi * 0.5f;
      put(point, point.position + way * (std::sin(turn) * point.width * 0.5f), side, std::cos(turn), 1);
    }
  };

  // Points that lie on each other have no direction; they take that of the stretch before them.
  Vec3 before{}, after{}, side{};
  // Looks ahead for the first stretch longer than a millionth of a unit, going round if the line
  // is closed. Zero means that there is none.
  const auto directionFrom = [&](int i) {
    for (int step = 0; step < count; ++step) {
      const int from = closed ? (i + step) % count : i + step;
      if (!closed && from + 1 >= count) break;
      const Vec3 way = points[(from + 1) % count].position - points[from].position;
      if (LengthSquared(way) > 1e-12f) return glm::normalize(way);
    }
    return Vec3{};
  };
  // A closed line visits its first point twice: four points make five sections, and the last pair
  // meets the first.
  const int sections = closed ? count + 1 : count;
  for (int i = 0; i < sections; ++i) {
    const RibbonPoint& point = points[i % count];
    // The last point of an open line has no way onward and keeps the one that led to it; a closed
    // line takes the one it began with.
    after = i + 1 < sections ? directionFrom(i % count) : (closed ? directionFrom(0) : before);
    if (after == Vec3{}) after = before;
    // A closed line comes to its first point from the last. The tiny addition keeps normalize from
    // dividing by zero when those two lie on each other. An open line starts without a bend.
    if (i == 0)
      before = closed ? glm::normalize(points[0].position - points[count - 1].position + after * 1e-6f) : after;
    const Vec3 toEye = Normalize(picture.eye - point.position);
    // A stretch that points straight at the eye has no side, as the cross product vanishes; the
    // side used before is offered instead.
    const Vec3 sideBefore = DirectionOr(Cross(before, toEye), side),
               sideAfter = DirectionOr(Cross(after, toEye), sideBefore);
    if (i == 0 && !closed) cap(point, -after, sideAfter, false);
    const float cosine = Dot(sideBefore, sideAfter);
    // Bends under about 11° get a single pair. Without corner vertices, that goes for bends up to
    // 120°.
    if (cosine > 0.98f || (cornerVertices == 0 && cosine > -0.5f)) {
      const Vec3 middle = DirectionOr(sideBefore + sideAfter, sideAfter);
      // Half way between two sides the pair must be wider to keep the band's width: a right angle
      // needs 1 / 0.71 = 1.41. The 0.6 stops this at 1.67, or sharp bends would grow long spikes.
      put(point, point.position, middle, 1, 1.0f / std::max(Dot(middle, sideAfter), 0.6f));
    } else {
      const int steps = std::max(cornerVertices, 1);
      const float turn = SignedAngle(sideBefore, sideAfter, toEye);
      // Fans out round the point: three steps over 90° put pairs at 0°, 30°, 60° and 90°.
      for (int step = 0; step <= steps; ++step)
        put(point, point.position,
            AngleAxis(turn * static_cast<float>(step) / static_cast<float>(steps), toEye) * sideBefore, 1, 1);
    }
    if (i == sections - 1 && !closed) cap(point, after, sideAfter, true);
    before = after;
    side = sideAfter;
  }
  picture.AddShape(renderer, points[static_cast<std::size_t>(count) / 2].position);
}

// Gives left and right edges for a streak, with several sections where a point bends sharply.
// Unlike AddRibbon it shortens each side so that neighbouring sections don't cross. Fewer than two
// points give none.
std::vector<StreakSection> LayStreak(const std::vector<RibbonPoint>& points, Vec3 eye, Vec3 up) {
  constexpr float Smooth = 15;   // degrees between two sections
  constexpr float Apart = 0.1f;  // what depth counts beside what is seen, so that stretches behind each other may cross
  std::vector<StreakSection> sections;
  if (points.size() < 2) return sections;

  Vec3 side = up;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Vec3 at = points[i].position, toEye = Normalize(eye - at);
    // These are the points where the stretches before and after begin. Of five points, point 2 has
    // 1 and 2, point 0 has 0 twice and point 4 has 3 twice.
    const std::size_t before = i > 0 ? i - 1 : 0, after = i + 1 < points.size() ? i : i - 1;
    const auto acrossFrom = [&](std::size_t from) {
      return Cross(points[from + 1].position - points[from].position, toEye);
    };
    const Vec3 sideBefore = DirectionOr(acrossFrom(before), side);
    side = DirectionOr(acrossFrom(after), sideBefore);
    // The sine of the angle between the streak's way and the line of sight: 1 when seen from the
    // side, 0 when it runs at the eye. It ends up as the section's strength.
    const float seen = Length(Cross(Normalize(points[after + 1].position - points[before].position), toEye));

    // Up to where this point is the nearest of all
    const auto reach = [&](Vec3 outward) {
      float reach = points[i].width * 0.5f;
      for (const RibbonPoint& other : points) {
        const Vec3 way = other.position - at;
        const float depth = Dot(way, toEye), beside = Dot(way, outward);
        // A spot r outward is equally far from both points when r is the squared distance over
        // twice the part beside. For a point 3 beside and 4 along, that is 25 / 6, about 4.2.
        // Depth counts with a tenth of its square, so points merely behind each other limit less.
        // Points not on this side are skipped, which also avoids dividing by zero.
        if (beside > 1e-5f) reach = std::min(reach, (LengthSquared(way) - (1 - Apart) * depth * depth) / (2 * beside));
      }
      return outward * reach;
    };
    const float turn = SignedAngle(sideBefore, side, toEye);
    // A turn of 50° makes three steps and so four sections; under 15° there is one, half way
    // between the two sides.
    const int steps = static_cast<int>(std::abs(turn) / Smooth);
    for (int step = 0; step <= steps; ++step) {
      const float share = steps == 0 ? 0.5f : static_cast<float>(step) / static_cast<float>(steps);
      const Vec3 right = AngleAxis(turn * share, toEye) * sideBefore;
      sections.push_back({i, at + reach(-right), at + reach(right), SmoothStep01(seen)});
    }
  }
  return sections;
}

namespace {
// Adds half the width along all three axes, since the band's side depends on an eye that isn't
// known here. Without points it is an empty box at the fallback.
Bounds BoundsRound(const std::vector<RibbonPoint>& points, Vec3 fallback) {
  if (points.empty()) return {fallback, {}};
  Vec3 low(Infinity), high(-Infinity);
  for (const RibbonPoint& point : points) {
    low = glm::min(low, point.position - Vec3(point.width * 0.5f));
    high = glm::max(high, point.position + Vec3(point.width * 0.5f));
  }
  return Bounds::FromMinMax(low, high);
}
}  // namespace

// ---- Lines -------------------------------------------------------------------------------------

void LineRenderer::SetWidths(float start, float end) {
  // Two different widths go into the curve, and width becomes 1 because LinePoints multiplies
  // both: from 0.2 to 0.5 the middle is 1 × 0.35.
  width = start == end ? start : 1.0f;
  widthCurve = start == end ? Curve() : Curve::Linear(0, start, 1, end);
}

// Goes through the points twice, because a point's share of the way needs the whole length first.
// A point 1 along a line of 4 has the share 0.25.
static void LinePoints(const LineRenderer& line, std::vector<RibbonPoint>& into) {
  into.clear();
  float length = 0;
  const Mat4& pose = line.Owner().LocalToWorld();
  for (const Vec3& point : line.points) {
    const Vec3 at = line.worldSpace ? point : Vec3(pose * Vec4(point, 1.0f));
    if (!into.empty()) length += Distance(at, into.back().position);
    into.push_back({at, line.width, {}, length});
  }
  // A gradient with colours or alphas replaces the start and end colours.
  const bool hasGradient = !line.gradient.colors.empty() || !line.gradient.alphas.empty();
  for (RibbonPoint& point : into) {
    // When all points lie on each other there is no length, and they count as the start.
    const float share = length > 0 ? point.along / length : 0;
    point.color = hasGradient ? line.gradient.At(share) : Lerp(line.startColor, line.endColor, share);
    if (line.widthCurve.IsSet()) point.width *= line.widthCurve.At(share);
    // Otherwise it stays a length, and the texture repeats along the line.
    if (line.texture == LineTexture::Stretch) point.along = share;
  }
}

Bounds LineRenderer::WorldBounds() const {
  // Kept between calls for its memory; LinePoints empties it first.
  static std::vector<RibbonPoint> band;
  LinePoints(*this, band);
  return BoundsRound(band, Owner().Position());
}

void LineRenderer::Gather(DrawList& picture) {
  static std::vector<RibbonPoint> band;
  LinePoints(*this, band);
  AddRibbon(picture, *this, band, closed, cornerVertices, capVertices);
}

// ---- Trails ------------------------------------------------------------------------------------

namespace {

// Every trail grows behind its object, once the frame's final poses stand.
class TrailSystem final : public System {
 public:
  TrailSystem() : System(900) {}
  void OnAfterLate(float) override {
    FindAll(trails_);
    const float now = Time::Now();
    for (TrailRenderer* trail : trails_) {
      // A trail that is switched off keeps its points; those that grew too old meanwhile go in its
      // next active frame.
      if (!trail->IsActiveAndEnabled()) continue;
      auto& points = trail->trail;
      std::erase_if(points, [&](const auto& point) { return now - point.time > trail->seconds; });
      const Vec3 at = trail->Owner().Position();
      // While the object stands still no points are added, and the old ones run out until the
      // trail is gone.
      if (trail->emitting && (points.empty() || Distance(points.back().position, at) >= trail->leastDistance))
        points.push_back({at, now});
    }
  }

 private:
  std::vector<TrailRenderer*> trails_;
} trailSystem;

// What moves fast leaves few points; between them it went round in arcs.
void RoundOff(std::vector<RibbonPoint>& points) {
  constexpr float Smooth = 10;  // degrees between two stretches that look like one curve
  static std::vector<RibbonPoint> given;
  static std::vector<Vec3> ways;
  const std::size_t count = points.size();
  // Without an inner point there is no bend to round.
  if (count < 3) return;
  // Swapping hands the points over without copying and reuses the memory of both lists.
  given.swap(points);
  points.clear();
  ways.assign(count, Zero);
  const auto chord = [&](std::size_t i) { return Normalize(given[i + 1].position - given[i].position); };
  for (std::size_t i = 1; i + 1 < count; ++i) {
    const float before = Distance(given[i].position, given[i - 1].position),
                after = Distance(given[i + 1].position, given[i].position);
    // The direction at an inner point mixes both stretches, and the shorter counts more: with
    // lengths 1 and 3 the first is weighted 3 and the second 1.
    ways[i] = DirectionOr(chord(i - 1) * after + chord(i) * before, chord(i));
  }
  // The ends have one stretch only, so their direction is the neighbour's reflected in it. If the
  // curve leaves that stretch 30° to one side, it enters 30° from the other, as an arc does.
  const auto mirrored = [](Vec3 way, Vec3 chord) { return chord * (2 * Dot(way, chord)) - way; };
  ways.front() = mirrored(ways[1], chord(0));
  ways.back() = mirrored(ways[count - 2], chord(count - 2));

  for (std::size_t i = 0; i + 1 < count; ++i) {
    const RibbonPoint &from = given[i], &to = given[i + 1];
    const float length = Distance(from.position, to.position);
    // A turn of 35° makes four steps. The first stretch gets four at least, so that the fading in
    // TrailPoints has points to show on.
    const int steps =
        std::max(i == 0 ? 4 : 1, 1 + static_cast<int>(Angle(ways[i], ways[i + 1]) / Smooth));  // its head fades in
    for (int step = 0; step < steps; ++step) {
      const float t = static_cast<float>(step) / static_cast<float>(steps), rest = 1 - t;
      // A cubic Hermite curve: it passes through both points and has the given directions there.
      // At t = 0.5 each point weighs a half and the directions add an eighth of the length times
      // their difference.
      const Vec3 at = from.position * (rest * rest * (1 + 2 * t)) + to.position * (t * t * (3 - 2 * t)) +
                      (ways[i] * rest - ways[i + 1] * t) * (t * rest * length);
      points.push_back(
          {at, Lerp(from.width, to.width, t), Lerp(from.color, to.color, t), Lerp(from.along, to.along, t)});
    }
  }
  // Each stretch leaves its end to the next one, so the last point is still missing here.
  points.push_back(given.back());
}

// Lists the trail from its object back to the oldest point, the reverse of how it was recorded.
void TrailPoints(const TrailRenderer& trail, std::vector<RibbonPoint>& into) {
  into.clear();
  const Vec3 scale = glm::abs(trail.Owner().Scale());
  // One width has to serve all directions, so the largest of the object's scales counts.
  const float wide = std::max({scale.x, scale.y, scale.z}), now = Time::Now();
  const auto put = [&](Vec3 position, float age) {
    // A trail without duration looks like its end throughout, and nothing is divided by zero.
    const float share = trail.seconds > 0 ? Clamp01(age / trail.seconds) : 1.0f;  // 0 at the head
    into.push_back({position, Lerp(trail.startWidth, trail.endWidth, share) * wide, trail.gradient.At(share), share});
  };
  // The newest recorded point may lag behind by almost leastDistance; the object's own position
  // closes that gap.
  if (trail.emitting && !trail.trail.empty()) put(trail.Owner().Position(), 0);
  for (auto point = trail.trail.rbegin(); point != trail.trail.rend(); ++point)
    if (into.empty() || Distance(into.back().position, point->position) > 1e-4f)
      put(point->position, now - point->time);
  // Comes before the lengths are measured, because it adds points.
  RoundOff(into);
  float length = 0;
  for (std::size_t i = 0; i < into.size(); ++i) {
    if (i > 0) length += Distance(into[i].position, into[i - 1].position);
    // For other kinds it stays the share of age, 0 at the head and 1 at the end.
    if (trail.texture == LineTexture::Tile) into[i].along = length;
    // Length still counts from the head here. With a head 0.5 wide, a point 0.25 behind it is half
    // way through the fade.
    into[i].color.a *=
        SmoothStep01(length / std::max(into.front().width, 1e-4f));  // a blunt end would cut across its object
  }
}

}  // namespace

Bounds TrailRenderer::WorldBounds() const {
  static std::vector<RibbonPoint> band;
  TrailPoints(*this, band);
  return BoundsRound(band, Owner().Position());
}

// Every section has three vertices, and four triangles join it to the one before. The middle one
// keeps the texture's centre on the trail's path where LayStreak made one side shorter than the
// other.
void TrailRenderer::Gather(DrawList& picture) {
  static std::vector<RibbonPoint> band;
  TrailPoints(*this, band);
  std::array<std::uint32_t, 3> last{};
  bool hasLast = false;
  for (const StreakSection& section : LayStreak(band, picture.eye, picture.up)) {
    const RibbonPoint& point = band[section.point];
    // Where the trail runs at the eye its strength goes towards 0 and it fades, as it has no clear
    // side there.
    const Color color = point.color.WithAlpha(point.color.a * section.strength);
    const std::array now{picture.AddVertex(section.left, picture.up, {point.along, 0}, color),
                         picture.AddVertex(point.position, picture.up, {point.along, 0.5f}, color),
                         picture.AddVertex(section.right, picture.up, {point.along, 1}, color)};
    // The first section has nothing to join, so the loop is passed over.
    for (std::size_t half = 0; hasLast && half < 2; ++half) {
      picture.AddTriangle(last[half], last[half + 1], now[half]);
      picture.AddTriangle(now[half], last[half + 1], now[half + 1]);
    }
    last = now;
    hasLast = true;
  }
  // Without sections there is no shape, and band may be empty then, so its middle must not be
  // read.
  if (hasLast) picture.AddShape(*this, band[band.size() / 2].position);
}

}  // namespace Engine
