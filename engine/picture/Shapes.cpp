/*
 * Builds meshes from a few measures: boxes, turned and extruded outlines, and tubes along a path.
 * Most of them lay rows of vertices with Add and join them with AddGrid; turned shapes first get a
 * profile from the outline functions. AddTriangle decides which way each triangle faces from the
 * vertex normals, so the builders need right normals but no particular order of corners. Outlines
 * carry their normals on the right of their direction, which is outward when they run
 * counterclockwise. Closed rows repeat their first vertices at the end, so that texture
 * coordinates can run on to the full length.
 */
#include "engine/picture/Shapes.h"

#include <algorithm>

namespace Engine::Shapes {

namespace {

// Positions, normals and uvs grow together, so one index fits all three; it returns that of the
// new vertex.
int Add(Mesh& mesh, Vec3 position, Vec3 normal, Vec2 uv) {
  mesh.positions.push_back(position);
  mesh.normals.push_back(normal);
  mesh.uvs.push_back(uv);
  return static_cast<int>(mesh.positions.size()) - 1;
}

// Turns the triangle to the side that its normals show, and leaves it out when it has no area.
void AddTriangle(Mesh& mesh, int a, int b, int c) {
  const Vec3 pa = mesh.positions[a], pb = mesh.positions[b], pc = mesh.positions[c];
  const Vec3 across = Cross(pb - pa, pc - pa);
  // The cross product is as long as twice the area. Such triangles are normal here: where a
  // profile touches the axis a whole row shares one place, and a hard edge has two points in one
  // place.
  if (LengthSquared(across) < 1e-16f) return;
  if (Dot(across, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]) < 0.0f) std::swap(b, c);
  for (const int index : {a, b, c}) mesh.triangles.push_back(static_cast<std::uint32_t>(index));
}

// Vertices first..: so many rows of so many columns.
void AddGrid(Mesh& mesh, int first, int rows, int columns) {
  // 3 rows of 4 columns make 2 * 3 squares, so up to 12 triangles. A single row or column makes
  // none.
  for (int row = 0; row + 1 < rows; ++row)
    for (int column = 0; column + 1 < columns; ++column) {
      const int a = first + row * columns + column, b = a + columns;
      AddTriangle(mesh, a, b, a + 1);
      AddTriangle(mesh, a + 1, b, b + 1);
    }
}

// A quarter turn clockwise: (0, 1) becomes (1, 0).
Vec2 RightOf(Vec2 direction) { return {direction.y, -direction.x}; }
Vec2 Turned(Vec2 v, float radians) {
  const float c = std::cos(radians), s = std::sin(radians);
  return {v.x * c - v.y * s, v.x * s + v.y * c};
}
// Positive when b points to the left of a, and 0 when they are parallel.
float Cross2(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Call it once all points are in. The repeated last point of a closed outline then gets the whole
// length around instead of 0.
void MeasureAlong(Outline& outline) {
  float along = 0;
  for (std::size_t i = 0; i < outline.points.size(); ++i) {
    if (i > 0) along += Distance(outline.points[i - 1].position, outline.points[i].position);
    outline.points[i].along = along;
  }
}

// Passes through b at t = 0 and c at t = 1; a and d only bend the way between.
template <class V>
V CatmullRom(V a, V b, V c, V d, float t) {
  return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                 (3.0f * b - a - 3.0f * c + d) * t * t * t);
}

// The point before the first and after the last: beyond an open end the line goes straight on.
template <class V>
V PointOrBeyond(const std::vector<V>& points, int index, bool closed) {
  const int count = static_cast<int>(points.size());
  // The second remainder is for negative indices: of 5 points, -1 gives (-1 + 5) % 5 = 4.
  if (closed) return points[static_cast<std::size_t>((index % count + count) % count)];
  // Values 3 and 5 at the start give 1 before them. An open line needs at least two points for
  // this.
  if (index < 0) return 2.0f * points[0] - points[1];
  if (index >= count)
    return 2.0f * points[static_cast<std::size_t>(count) - 1] - points[static_cast<std::size_t>(count) - 2];
  return points[static_cast<std::size_t>(index)];
}

}  // namespace

// Cuts off one ear after the other.
std::vector<int> Triangulate(const std::vector<Vec2>& points) {
  // Expects points in counterclockwise order. Each round removes one point, so n points give n - 2
  // triangles, as indices into points; fewer than three give none.
  std::vector<int> left(points.size()), triangles;
  for (std::size_t i = 0; i < left.size(); ++i) left[i] = static_cast<int>(i);
  const auto isEar = [&](int a, int b, int c) {
    // A corner that turns right or goes straight is no ear.
    if (Cross2(points[b] - points[a], points[c] - points[b]) <= 0.0f) return false;
    for (const int other : left) {
      const Vec2 p = points[other];
      // Points in the same place as a corner are passed over, otherwise an outline that touches
      // itself there would block the ear.
      if (other == a || other == b || other == c || p == points[a] || p == points[b] || p == points[c]) continue;
      if (Cross2(points[b] - points[a], p - points[a]) >= 0 && Cross2(points[c] - points[b], p - points[b]) >= 0 &&
          Cross2(points[a] - points[c], p - points[c]) >= 0)
        return false;
    }
    return true;
  };
  while (left.size() > 2) {
    const std::size_t count = left.size();
    std::size_t ear = 0;
    while (ear < count && !isEar(left[(ear + count - 1) % count], left[ear], left[(ear + 1) % count])) ++ear;
    if (ear == count) ear = 0;  // an outline that crosses itself still gives a whole face
    triangles.insert(triangles.end(), {left[(ear + count - 1) % count], left[ear], left[(ear + 1) % count]});
    left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
  }
  return triangles;
}

std::vector<Vec2> CounterClockwise(std::vector<Vec2> points) {
  // The sum is twice the signed area. The square (0,0), (0,1), (1,1), (1,0) gives -2, so it is
  // reversed. isEar and the outward normals depend on this direction.
  float area = 0;
  for (std::size_t i = 0; i < points.size(); ++i) area += Cross2(points[i], points[(i + 1) % points.size()]);
  if (area < 0) std::reverse(points.begin(), points.end());
  return points;
}

// Each corner becomes one point where the line ends or hardly bends, two points with separate
// normals where it stays sharp, or else an arc. Fewer than two points give an empty outline.
Outline RoundedOutline(const std::vector<Vec2>& points, bool closed, float round, int steps) {
  Outline outline;
  outline.closed = closed;
  const int count = static_cast<int>(points.size());
  if (count < 2) return outline;
  const auto lengthFrom = [&](int i) { return Distance(points[i % count], points[(i + 1) % count]); };
  for (int i = 0; i < count; ++i) {
    const Vec2 p = points[i];
    const bool first = !closed && i == 0, last = !closed && i == count - 1;
    // An end has a neighbour on one side only; the missing direction stays zero and the normal
    // comes from the other.
    const Vec2 before = first ? Vec2{} : Normalize(p - points[(i + count - 1) % count]);
    const Vec2 after = last ? Vec2{} : Normalize(points[(i + 1) % count] - p);
    if (first || last) {
      outline.points.push_back({p, RightOf(first ? after : before)});
      continue;
    }
    // Signed: a left turn is positive, so a square's corner run counterclockwise gives Pi / 2.
    const float turn = std::atan2(Cross2(before, after), Dot(before, after));
    if (std::abs(turn) < 0.03f) {
      outline.points.push_back({p, Normalize(RightOf(before + after))});
      continue;
    }
    // An open line's end may be taken up wholly by the rounding, other stretches serve two corners.
    const float room = std::min(lengthFrom(i + count - 1) * (!closed && i == 1 ? 1.0f : 0.5f),
                                lengthFrom(i) * (!closed && i == count - 2 ? 1.0f : 0.5f));
    // An arc of radius r starts r * tan(turn / 2) before the corner: a right angle rounded by 0.2
    // loses 0.2 of each side. With only 0.1 of room the radius shrinks to 0.1. The limit of 3
    // keeps the tangent finite when the line turns back on itself.
    const float half = std::tan(std::min(std::abs(turn), 3.0f) * 0.5f);
    const float cut = std::min(round * half, room);
    // Two points in one place, each with the normal of its own side, keep the shading hard at the
    // edge.
    if (cut < 1e-5f) {
      outline.points.push_back({p, RightOf(before)});
      outline.points.push_back({p, RightOf(after)});
      continue;
    }
    // The radius takes the sign of the turn, which puts the center on the inner side of the bend
    // either way. Corner (1, 0) from direction (1, 0) turning left with cut 0.2 has its center at
    // (0.8, 0.2).
    const float radius = cut / half * Sign(turn);
    const Vec2 center = p - before * cut - RightOf(before) * radius;
    // steps counts for a quarter turn: 4 steps give 2 parts for 45 degrees.
    const int parts =
        std::max(1, static_cast<int>(std::ceil(static_cast<float>(steps) * std::abs(turn) / (Pi * 0.5f))));
    for (int part = 0; part <= parts; ++part) {
      // Runs from the normal of the stretch before to that of the stretch after, so the arc joins
      // both without a crease.
      const Vec2 normal = Turned(RightOf(before), turn * static_cast<float>(part) / static_cast<float>(parts));
      outline.points.push_back({center + normal * radius, normal});
    }
  }
  if (closed) outline.points.push_back(outline.points.front());
  MeasureAlong(outline);
  return outline;
}

Outline SmoothOutline(const std::vector<Vec2>& points, bool closed, int steps) {
  Outline outline;
  outline.closed = closed;
  const int count = static_cast<int>(points.size());
  if (count < 2) return outline;
  const int stretches = closed ? count : count - 1;
  const auto at = [&](int i, float t) {
    return CatmullRom(PointOrBeyond(points, i - 1, closed), PointOrBeyond(points, i, closed),
                      PointOrBeyond(points, i + 1, closed), PointOrBeyond(points, i + 2, closed), t);
  };
  // Each stretch leaves its end to the next one; only the last adds it. 4 closed points with 3
  // steps give 13 points, the last in the place of the first.
  for (int i = 0; i < stretches; ++i)
    for (int step = 0; step < steps + (i == stretches - 1 ? 1 : 0); ++step) {
      const float t = static_cast<float>(step) / static_cast<float>(steps);
      // The direction is measured between two places close by on the curve; at the ends the
      // polynomial simply runs a little further.
      outline.points.push_back({at(i, t), RightOf(Normalize(at(i, t + 0.01f) - at(i, t - 0.01f)))});
    }
  MeasureAlong(outline);
  return outline;
}

// Six faces, each with two of the twelve rounded edges, then eight corner pieces. The radius is
// held to half the shortest side, and without one only the flat faces remain.
Mesh Box(Vec3 size, float round, int steps) {
  Mesh mesh;
  const Vec3 half = size * 0.5f;
  const float radius = std::min({round, half.x, half.y, half.z});
  const int pieces = radius > 0.0f ? steps : 0;
  // Its edges and corners are pieces of a ball that has been pulled apart. Pictures stand upright on the walls.
  const auto add = [&](int face, Vec3 corner, Vec3 direction) {
    // The corner picks a ball's center, set in by the radius, and the normal leads from there to
    // the surface. For a cube of size 2 and radius 0.25 the center lies at 0.75 and a flat face at
    // 1.
    const Vec3 normal = glm::normalize(direction), p = corner * (half - radius) + normal * radius;
    const float side = corner[face];
    Add(mesh, p, normal, face == 1 ? Vec2{p.x, p.z} : face == 0 ? Vec2{p.z * -side, p.y} : Vec2{p.x * side, p.y});
  };
  for (int face = 0; face < 3; ++face)
    for (const float side : {-1.0f, 1.0f}) {  // with two of its edges; the others belong to its neighbours
      const int u = (face + 1) % 3, v = (face + 2) % 3, first = static_cast<int>(mesh.positions.size());
      for (const float row : {-1.0f, 1.0f})
        for (int column = -pieces; column <= pieces + 1; ++column) {
          // With 2 pieces the columns -2 to 3 give 2, 1, 0, 0, 1, 2: the flat face lies between
          // the two zeros.
          const int piece = column > 0 ? column - 1 : -column;  // from the face on
          Vec3 corner, direction;
          corner[face] = side;
          corner[u] = column > 0 ? 1.0f : -1.0f;
          corner[v] = row;
          // Without rounding the 1 keeps the direction from being zero, which could not be
          // normalized.
          direction[face] = side * static_cast<float>(std::max(pieces, 1) - piece);
          direction[u] = corner[u] * static_cast<float>(piece);
          add(face, corner, direction);
        }
      AddGrid(mesh, first, 2, 2 * pieces + 2);
    }
  for (int corner = 0; corner < 8 && pieces > 0; ++corner) {
    // The three bits of the number choose the sides: 5 gives (1, -1, 1).
    const Vec3 sides{corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1};
    for (int row = 0; row < pieces; ++row) {  // each a strip of triangles, towards the upper or lower face
      const int first = static_cast<int>(mesh.positions.size()), count = pieces - row + 1;
      for (const int up : {row, row + 1})
        for (int along = 0; along <= pieces - up; ++along) add(2, sides, sides * Vec3(pieces - up - along, up, along));
      for (int i = 0; i + 1 < count; ++i) {
        // The upper row has one point fewer, so count - 1 triangles stand on the lower row and
        // count - 2 hang between them. With 3 pieces that makes 5 + 3 + 1 = 9.
        AddTriangle(mesh, first + i, first + i + 1, first + count + i);
        if (i + 2 < count) AddTriangle(mesh, first + i + 1, first + count + i, first + count + i + 1);
      }
    }
  }
  return mesh;
}

// Turns the outline about the y axis, with x as the distance from it. An outline that runs upward
// gets normals that point away from the axis.
Mesh Lathe(const Outline& outline, int sides) {
  Mesh mesh;
  const auto& points = outline.points;
  float widest = 0;
  for (const auto& point : points) widest = std::max(widest, point.position.x);
  // A whole number of repeats lets the texture meet itself at the seam, about one for each metre
  // around: a radius of 0.5 gives 3.14, so 3.
  const float around = std::max(1.0f, std::round(2.0f * Pi * widest));
  for (int side = 0; side <= sides; ++side) {
    const float share = static_cast<float>(side) / static_cast<float>(sides), angle = share * 2.0f * Pi;
    const float c = std::cos(angle), s = std::sin(angle);
    for (const auto& point : points)
      Add(mesh, {point.position.x * c, point.position.y, point.position.x * s},
          {point.normal.x * c, point.normal.y, point.normal.x * s}, {share * around, point.along});
  }
  AddGrid(mesh, 0, sides + 1, static_cast<int>(points.size()));
  return mesh;
}

// A ball of radius 1 is turned first and stretched afterwards. The radii divide the normals, so
// none may be 0.
Mesh Ellipsoid(Vec3 radii, int sides) {
  Outline outline;
  const int rows = std::max(4, sides / 2);
  for (int row = 0; row <= rows; ++row) {
    const float share = static_cast<float>(row) / static_cast<float>(rows);
    const Vec2 direction = Turned({0, -1}, share * Pi);
    outline.points.push_back({direction, direction, share});
  }
  // The sine of a rounded Pi is not quite 0; on the exact axis the poles close and their flat
  // triangles drop out.
  outline.points.front().position.x = outline.points.back().position.x = 0;
  Mesh mesh = Lathe(outline, sides);
  for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
    mesh.positions[i] *= radii;
    // Normals stretch the opposite way to positions: with radii (2, 1, 1) they lean more towards y
    // and z.
    mesh.normals[i] = glm::normalize(mesh.normals[i] / radii);
    // Lathe has repeated the texture 6 times around its ball of radius 1; dividing by the same
    // number takes that back.
    mesh.uvs[i].x /= std::round(2.0f * Pi);  // once around
  }
  return mesh;
}

Mesh Capsule(float radius, float height, int sides) {
  // The height includes both round ends and is at least twice the radius: radius 0.5 and height
  // 0.8 make a ball.
  const float half = std::max(height * 0.5f, radius);
  return Lathe(
      RoundedOutline({{0, -half}, {radius, -half}, {radius, half}, {0, half}}, false, radius, std::max(2, sides / 4)),
      sides);
}

Mesh Cylinder(float bottomRadius, float topRadius, float height, float hole, float round, int sides, int steps) {
  const float half = height * 0.5f;
  // With a hole the profile is a closed loop beside the axis, so the inner wall gets normals
  // towards the axis.
  if (hole > 0.0f)
    return Lathe(
        RoundedOutline({{hole, -half}, {bottomRadius, -half}, {topRadius, half}, {hole, half}}, true, round, steps),
        sides);
  std::vector<Vec2> points{{0, -half}, {bottomRadius, -half}, {topRadius, half}, {0, half}};
  // At a tip the rim already lies on the axis. A second point there would leave a stretch without
  // length, which has no direction.
  if (bottomRadius <= 0.0f) points.erase(points.begin());
  if (topRadius <= 0.0f) points.pop_back();
  return Lathe(RoundedOutline(points, false, round, steps), sides);
}

// Sweeps the outline through a profile of the edge, from z = -half to half, then closes both sides
// with flat faces. The points should run counterclockwise, for the normals as well as for
// Triangulate.
Mesh Extrude(const std::vector<Vec2>& points, float thickness, float round, bool smooth, int steps) {
  Mesh mesh;
  const float half = thickness * 0.5f, radius = std::min(round, half);
  const Outline outline = smooth ? SmoothOutline(points, true, steps * 2) : RoundedOutline(points, true, round, steps);
  if (outline.points.size() < 3) return mesh;

  struct Row {  // from the back edge to the front edge
    float inset, z;
    Vec2 normal;
  };
  std::vector<Row> rows;
  if (radius <= 0.0f) {
    rows = {{0, -half, {1, 0}}, {0, half, {1, 0}}};
  } else {
    for (const float side : {-1.0f, 1.0f})
      for (int step = 0; step <= steps; ++step) {
        // The back quarter runs from 90 degrees to 0 and the front one from 0 to 90. So the first
        // and last rows lie at -half and half, set in by the radius, where the flat faces begin.
        const float turn = static_cast<float>(side < 0 ? steps - step : step) / static_cast<float>(steps) * Pi * 0.5f;
        const Vec2 normal{std::cos(turn), std::sin(turn) * side};
        rows.push_back({radius * (1.0f - normal.x), side * (half - radius) + radius * normal.y, normal});
      }
  }
  for (const auto& point : outline.points)
    for (const Row& row : rows)
      Add(mesh, Vec3(point.position - point.normal * row.inset, row.z), Vec3(point.normal * row.normal.x, row.normal.y),
          {point.along, row.z});
  AddGrid(mesh, 0, static_cast<int>(outline.points.size()), static_cast<int>(rows.size()));

  std::vector<Vec2> face;
  for (const auto& point : outline.points) {
    const Vec2 inner = point.position - point.normal * radius;
    // Setting the points in can bring a whole rounded corner together in one place, and sharp
    // corners come doubled. Such repeats would only disturb the search for ears.
    if (face.empty() || Distance(face.back(), inner) > 1e-5f) face.push_back(inner);
  }
  if (face.size() > 1 && Distance(face.front(), face.back()) < 1e-5f) face.pop_back();
  const std::vector<int> triangles = Triangulate(face);
  for (const float side : {-1.0f, 1.0f}) {
    const int first = static_cast<int>(mesh.positions.size());
    for (const Vec2 point : face) Add(mesh, Vec3(point, half * side), {0, 0, side}, {point.x * -side, point.y});
    // Both faces use the same triangles; AddTriangle turns those of one side over.
    for (std::size_t i = 0; i < triangles.size(); i += 3)
      AddTriangle(mesh, first + triangles[i], first + triangles[i + 1], first + triangles[i + 2]);
  }
  return mesh;
}

namespace {
// One cross-section of a tube. While along counts in points of the path, so 1.5 is halfway from
// the second to the third, length is in metres from the first ring before the domes.
struct Ring {
  Vec3 center, forward;
  float radius, slope, along, length;  // slope: how fast it widens
};
using Rings = std::vector<Ring>;

Rings RingsAlong(const TubePath& path, int steps) {
  const auto& points = path.points;
  const int count = static_cast<int>(points.size());
  std::vector<float> radii = path.radii.empty() ? std::vector<float>{0.05f} : path.radii;
  // A short list goes on with its last radius: 0.1, 0.2 for three points becomes 0.1, 0.2, 0.2.
  radii.resize(points.size(), radii.back());

  Rings rings;
  const auto put = [&](Vec3 center, float radius, float where) {
    // A ring in the same place as the one before would give no length to measure a slope or
    // direction by.
    if (rings.empty() || Distance(rings.back().center, center) > 1e-5f)
      rings.push_back({center, {}, std::max(radius, 0.0f), 0, where, 0});
  };
  for (int i = 0; i < (path.closed ? count : count - 1); ++i) {
    const Vec3 a = PointOrBeyond(points, i - 1, path.closed), b = points[i], c = points[(i + 1) % count],
               d = PointOrBeyond(points, i + 2, path.closed);
    const float ra = PointOrBeyond(radii, i - 1, path.closed), rb = radii[i], rc = radii[(i + 1) % count],
                rd = PointOrBeyond(radii, i + 2, path.closed);
    if (path.smooth) {
      for (int part = 0; part < steps; ++part) {
        const float t = static_cast<float>(part) / static_cast<float>(steps);
        // The curve may swing past its points; the limits keep the radius between those of the two
        // ends.
        put(CatmullRom(a, b, c, d, t), Clamp(CatmullRom(ra, rb, rc, rd, t), std::min(rb, rc), std::max(rb, rc)),
            static_cast<float>(i) + t);
      }
    } else if (i == 0 && !path.closed) {
      put(b, rb, 0);
    } else {  // a bend, as a pipe has it
      // At most 0.45 of a stretch goes to each bend, so the bends at its two ends never meet. A
      // radius of 0.1 with long stretches gives a cut of 0.25.
      const float cut = std::min({Distance(a, b) * 0.45f, Distance(b, c) * 0.45f, rb * 2.5f});
      const Vec3 from = b + Normalize(a - b) * cut, to = b + Normalize(c - b) * cut;
      for (int step = 0; step <= steps; ++step) {
        const float s = static_cast<float>(step) / static_cast<float>(steps);
        // Mixing the two mixes draws a curve from one cut to the other, with the point itself as
        // its control. Around point 2, along runs from 1.95 to 2.05.
        put(glm::mix(glm::mix(from, b, s), glm::mix(b, to, s), s), rb, static_cast<float>(i) + (s - 0.5f) * 0.1f);
      }
    }
  }
  if (path.closed)
    rings.push_back({rings.front().center, {}, rings.front().radius, 0, static_cast<float>(count), 0});
  else
    put(points.back(), radii.back(), static_cast<float>(count - 1));
  return rings;
}

void TurnAlong(Rings& rings, bool closed) {
  const int last = static_cast<int>(rings.size()) - 1;
  for (int i = 0; i <= last; ++i) {
    // In a closed path the first and last ring share a place, so the neighbours skip that double.
    // Both then get the same direction and slope.
    const Ring& before = rings[i > 0 ? i - 1 : (closed ? last - 1 : 0)];
    const Ring& after = rings[i < last ? i + 1 : (closed ? 1 : last)];
    rings[i].forward = Normalize(after.center - before.center);
    const float length = Distance(after.center, before.center);
    // From radius 0.1 to 0.2 over 0.5 m the slope is 0.2.
    rings[i].slope = length > 0 ? (after.radius - before.radius) / length : 0;
    if (i > 0) rings[i].length = rings[i - 1].length + Distance(rings[i].center, rings[i - 1].center);
  }
}

// Over an end: half a ball, or just a hint of a curve. Side −1 is the front.
Rings Dome(const Ring& end, float side, bool round, int sides) {
  const float bulge = round ? 1.0f : 0.12f;
  const int steps = end.radius < 0.025f ? 1 : std::max(2, sides / 4);
  Rings made;
  // Starts at 1 because the end ring itself is step 0. An end that is already a point gets no
  // dome.
  for (int step = 1; step <= steps && end.radius > 1e-4f; ++step) {
    const float turn = static_cast<float>(step) / static_cast<float>(steps) * Pi * 0.5f;
    // The slope grows without bound towards the tip; the limits keep it finite, yet steep enough
    // for the normal to point along the tube.
    const float slope = -side * std::min(std::tan(std::min(turn, 1.56f)) / bulge, 1e4f);
    made.push_back({end.center + end.forward * (side * bulge * end.radius * std::sin(turn)), end.forward,
                    end.radius * std::cos(turn), slope, end.along, end.length + side * end.radius * std::sin(turn)});
  }
  // The cosine leaves a tiny rest at a quarter turn; 0 closes the tip.
  if (!made.empty()) made.back().radius = 0;
  return made;
}

// Where the skin begins on each ring, so that it runs along without a twist; a closed one meets its beginning.
std::vector<Vec3> SeamOf(const Rings& rings, bool closed) {
  // Up will not do for a ring that itself faces nearly up or down, as the cross product shrinks to
  // nothing there.
  const Vec3 first = Normalize(Cross(std::abs(rings[0].forward.y) < 0.9f ? Up : Forward, rings[0].forward));
  std::vector<Vec3> seam{first};
  for (std::size_t i = 1; i < rings.size(); ++i)
    seam.push_back(Normalize(
        ProjectOnPlane(FromToRotation(rings[i - 1].forward, rings[i].forward) * seam.back(), rings[i].forward)));
  // What is left between the last ring and the first is spread evenly: 90 degrees over 10 rings
  // turns each 10 further than the one before.
  const float twist = closed ? SignedAngle(seam.back(), first, rings[0].forward) : 0.0f;
  for (std::size_t i = 0; i < rings.size(); ++i)
    seam[i] =
        AngleAxis(twist * static_cast<float>(i) / static_cast<float>(rings.size() - 1), rings[i].forward) * seam[i];
  return seam;
}
}  // namespace

// The order matters: TurnAlong sets the directions and lengths that Dome continues from, and
// SeamOf needs the directions of all rings, domes included. When along is given, one value for
// each vertex is added to what it holds. Fewer than two points give an empty mesh.
Mesh Tube(const TubePath& path, int sides, int steps, std::vector<float>* along) {
  Mesh mesh;
  if (path.points.size() < 2) return mesh;
  Rings rings = RingsAlong(path, steps);
  TurnAlong(rings, path.closed);
  if (!path.closed) {
    const Rings front = Dome(rings.front(), -1, path.roundEnds, sides),
                back = Dome(rings.back(), 1, path.roundEnds, sides);
    // Dome builds outward from the end, so the front one goes in reversed, tip first.
    rings.insert(rings.begin(), front.rbegin(), front.rend());
    rings.insert(rings.end(), back.begin(), back.end());
  }

  const std::vector<Vec3> seam = SeamOf(rings, path.closed);
  for (std::size_t i = 0; i < rings.size(); ++i) {
    const Ring& ring = rings[i];
    const Vec3 x = seam[i], y = Cross(ring.forward, x);
    for (int step = 0; step <= sides; ++step) {
      const float share = static_cast<float>(step) / static_cast<float>(sides), angle = share * 2.0f * Pi;
      const Vec3 out = x * std::cos(angle) + y * std::sin(angle);
      // Where the tube widens the normal leans back: a slope of 1 tilts it by 45 degrees.
      Add(mesh, ring.center + out * ring.radius, glm::normalize(out - ring.forward * ring.slope), {share, ring.length});
      if (along) along->push_back(ring.along);
    }
  }
  AddGrid(mesh, 0, static_cast<int>(rings.size()), sides + 1);
  return mesh;
}

}  // namespace Engine::Shapes
