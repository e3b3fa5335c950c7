// Simple solids with rounded edges, the stuff that meshes are made of. All are closed, lie round the origin and
// come with normals and texture coordinates in metres.
#pragma once

#include <vector>

#include "engine/picture/Mesh.h"

namespace Engine::Shapes {

// A flat line with the direction that each of its points faces. Where it bends sharply, a point stands there twice.
struct Outline {
  struct Point {
    Vec2 position{}, normal{};
    float along = 0;  // m from its start
  };
  std::vector<Point> points;
  bool closed = false;
};
std::vector<Vec2> CounterClockwise(
    std::vector<Vec2> points);  // the same outline, with its outside on the right-hand side
// Through the given points with corners rounded to a radius; it faces the right-hand side of its course.
Outline RoundedOutline(const std::vector<Vec2>& points, bool closed, float round, int steps);
// A smooth curve through the points instead.
Outline SmoothOutline(const std::vector<Vec2>& points, bool closed, int steps);

// Triangles of a flat simple polygon, given counter-clockwise.
std::vector<int> Triangulate(const std::vector<Vec2>& points);

Mesh Box(Vec3 size, float round, int steps);
Mesh Ellipsoid(Vec3 radii, int sides);
Mesh Capsule(float radius, float height, int sides);  // upright, with both caps
// Turned about the y axis: x is the distance from it. The outline runs upwards on the outside.
Mesh Lathe(const Outline& outline, int sides);
Mesh Cylinder(float bottomRadius, float topRadius, float height, float hole, float round, int sides, int steps);
// A flat outline, given counter-clockwise, of some thickness along z.
Mesh Extrude(const std::vector<Vec2>& points, float thickness, float round, bool smooth, int steps);
// A rope-like body along points, with round or flat ends.
struct TubePath {
  std::vector<Vec3> points;
  std::vector<float> radii;  // one for all, or one a point
  bool closed = false, smooth = true, roundEnds = true;
};
// Along tells where each vertex lies: 1.5 is halfway from the second point to the third.
Mesh Tube(const TubePath& path, int sides, int steps, std::vector<float>* along = nullptr);

// Balls and limbs that melt into one skin, as living things have it.
struct BlobPart {
  Vec3 from{}, to{};
  float fromRadius = 0.1f, toRadius = 0.1f;
  Mat4 toLocal{1.0f};  // from the blob's space to the part's own, which may be squashed
  float leastScale = 1;
  Color color;
  int bone = -1;  // index of the bone that it follows
};
struct Blob {
  std::vector<BlobPart> parts;
  float melt = 0.05f;  // m over which two parts flow together
  float cell = 0.03f;  // m between vertices
};
Mesh Skin(const Blob& blob);  // with colours, and weights when its parts have bones

}  // namespace Engine::Shapes
