// The numbers of the game: vectors, rotations, boxes and colours.
//
// Axes: x right, y up, z forward; metres, kilograms, seconds. All algebra is the plain component
// formula, so up × forward = right and a positive turn about up takes +z to +x.
// Angles are in degrees unless a name says otherwise. A × B of two rotations is B first.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;  // Quat(w, x, y, z); Quat() is no turn
using Mat4 = glm::mat4;

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegToRad = Pi / 180.0f;
inline constexpr float RadToDeg = 180.0f / Pi;
inline constexpr float Infinity = std::numeric_limits<float>::infinity();
inline constexpr float NaN = std::numeric_limits<float>::quiet_NaN();

inline constexpr Vec3 Right{1, 0, 0};
inline constexpr Vec3 Up{0, 1, 0};
inline constexpr Vec3 Forward{0, 0, 1};
inline constexpr Vec3 Zero{0, 0, 0};
inline constexpr Vec3 One{1, 1, 1};

// ---- Numbers ---------------------------------------------------------------------------------

// |a − b| < max(1e-6·max(|a|, |b|), 8 × the smallest subnormal)
bool Approximately(float a, float b);

// The lower bound is asked first and wins when the bounds cross.
template <class T>
constexpr T Clamp(T value, T low, T high) {
  return value < low ? low : (value > high ? high : value);
}
constexpr float Clamp01(float value) { return Clamp(value, 0.0f, 1.0f); }

inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
inline float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
inline float InverseLerp(float a, float b, float value) { return a == b ? 0.0f : Clamp01((value - a) / (b - a)); }
inline float SmoothStep01(float t) {
  t = Clamp01(t);
  return t * t * (3.0f - 2.0f * t);
}  // 0 at 0, 1 at 1, flat at both
inline float SmoothStep(float from, float to, float t) { return LerpUnclamped(from, to, SmoothStep01(t)); }
float MoveTowards(float current, float target, float step);  // takes the target when in reach, also for a negative step
float Repeat(float value, float length);                     // into [0, length)
float DeltaAngle(float from, float to);                      // shortest way, in (−180, 180]
float MoveTowardsAngle(float current, float target, float step);
inline int RoundToInt(float value) { return static_cast<int>(std::nearbyint(value)); }  // halves to even
inline int FloorToInt(float value) { return static_cast<int>(std::floor(value)); }
inline int CeilToInt(float value) { return static_cast<int>(std::ceil(value)); }
inline float Sign(float value) { return value >= 0.0f ? 1.0f : -1.0f; }  // 1 for 0
inline bool IsFinite(float value) { return std::isfinite(value); }

// ---- Vectors ---------------------------------------------------------------------------------

inline float Dot(Vec3 a, Vec3 b) { return glm::dot(a, b); }
inline float Dot(Vec2 a, Vec2 b) { return glm::dot(a, b); }
inline Vec3 Cross(Vec3 a, Vec3 b) { return glm::cross(a, b); }
inline float Length(Vec3 v) { return glm::length(v); }
inline float Length(Vec2 v) { return glm::length(v); }
inline float LengthSquared(Vec3 v) { return glm::dot(v, v); }
inline float LengthSquared(Vec2 v) { return glm::dot(v, v); }
inline float Distance(Vec3 a, Vec3 b) { return glm::length(a - b); }
inline float Distance(Vec2 a, Vec2 b) { return glm::length(a - b); }
Vec3 Normalize(Vec3 v);  // zero for a length of 1e-5 or less
Vec2 Normalize(Vec2 v);
inline Vec3 DirectionOr(Vec3 v, Vec3 fallback) {  // unit; the fallback for a length of 1e-4 or less
  return LengthSquared(v) > 1e-8f ? Normalize(v) : fallback;
}
bool SamePoint(Vec3 a, Vec3 b);  // squared distance below 1e-10
inline Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * Clamp01(t); }
inline Vec3 LerpUnclamped(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * Clamp01(t); }
Vec3 MoveTowards(Vec3 current, Vec3 target, float step);
Vec3 ClampLength(Vec3 v, float most);
Vec3 Project(Vec3 v, Vec3 onto);           // zero onto a zero vector
Vec3 ProjectOnPlane(Vec3 v, Vec3 normal);  // v itself for a zero normal
float Angle(Vec3 a, Vec3 b);               // 0..180; 0 when the product of the lengths is below 1e-15
float SignedAngle(Vec3 from, Vec3 to, Vec3 axis);
inline Vec3 Flat(Vec3 v) { return {v.x, 0.0f, v.z}; }                      // without its height
inline float FlatDistance(Vec3 a, Vec3 b) { return Length(Flat(b - a)); }  // whatever the heights
inline bool IsFinite(Vec3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }
inline bool IsFinite(Vec2 v) { return std::isfinite(v.x) && std::isfinite(v.y); }

// ---- Rotations -------------------------------------------------------------------------------

Quat AngleAxis(float degrees, Vec3 axis);  // the axis needn't be a unit vector; no turn about a zero axis
void ToAngleAxis(Quat rotation, float& degrees, Vec3& axis);
Quat Euler(Vec3 degrees);  // about world z, then x, then y
inline Quat Euler(float x, float y, float z) { return Euler(Vec3{x, y, z}); }
Vec3 EulerAngles(Quat rotation);  // back, each in [0, 360)
// Along its own up vector it is the shortest turn from +z to forward; no turn for a zero forward.
Quat LookRotation(Vec3 forward, Vec3 up = Up);
Quat FromToRotation(Vec3 from, Vec3 to);  // shortest; between opposites always about the same axis
float Angle(Quat a, Quat b);              // 2·acos(min(|dot|, 1)); 0 when |dot| > 0.999999
Quat Slerp(Quat a, Quat b, float t);      // the shorter way, t clamped
Quat SlerpUnclamped(Quat a, Quat b, float t);
Quat RotateTowards(Quat from, Quat to, float degrees);  // at most that far; takes the target in reach
Vec3 RotateTowards(Vec3 from, Vec3 to, float radians, float lengthChange);  // turns a direction
inline Quat Inverse(Quat q) { return glm::inverse(q); }
inline float YawOf(Vec3 direction) { return std::atan2(direction.x, direction.z) * RadToDeg; }  // 0 = +z, 90 = +x

// Where something is and how it is turned.
struct Pose {
  Vec3 position{};
  Quat rotation{};

  Vec3 ToWorld(Vec3 local) const { return position + rotation * local; }
  Vec3 ToLocal(Vec3 world) const { return Inverse(rotation) * (world - position); }
};

// ---- Boxes and rays --------------------------------------------------------------------------

struct Bounds {
  Vec3 center{};
  Vec3 extents{};  // half sizes

  static Bounds FromMinMax(Vec3 low, Vec3 high) { return {(low + high) * 0.5f, (high - low) * 0.5f}; }
  Vec3 Min() const { return center - extents; }
  Vec3 Max() const { return center + extents; }
  Vec3 Size() const { return extents * 2.0f; }
  void Include(Vec3 point);
  void Include(const Bounds& other);
  bool Contains(Vec3 point) const;
  bool Overlaps(const Bounds& other) const;
  Vec3 ClosestPoint(Vec3 point) const;
  std::optional<float> HitBy(Vec3 from, Vec3 direction) const;  // distance along the ray; 0 from inside
  Bounds Moved(const Mat4& by) const;                           // the box round the moved box
};

struct Rect {
  Vec2 min{}, size{};
  Vec2 Max() const { return min + size; }
  Vec2 Center() const { return min + size * 0.5f; }
  bool Contains(Vec2 p) const { return p.x >= min.x && p.y >= min.y && p.x < min.x + size.x && p.y < min.y + size.y; }
};

struct LineRay {
  Vec3 origin{}, direction{0, 0, 1};
  Vec3 At(float distance) const { return origin + direction * distance; }
};

// ---- Colours ---------------------------------------------------------------------------------

// Linear light unless a name says gamma; parts above 1 are bright, not clamped.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  constexpr Color() = default;
  constexpr Color(float r, float g, float b, float a = 1.0f) : r(r), g(g), b(b), a(a) {}
  explicit Color(Vec4 v) : r(v.x), g(v.y), b(v.z), a(v.w) {}
  explicit operator Vec4() const { return {r, g, b, a}; }
  Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  friend Color operator*(Color c, float f) { return {c.r * f, c.g * f, c.b * f, c.a * f}; }
  friend Color operator*(Color c, Color d) { return {c.r * d.r, c.g * d.g, c.b * d.b, c.a * d.a}; }
  friend Color operator+(Color c, Color d) { return {c.r + d.r, c.g + d.g, c.b + d.b, c.a + d.a}; }
  friend bool operator==(Color c, Color d) { return c.r == d.r && c.g == d.g && c.b == d.b && c.a == d.a; }

  static const Color White, Black, Clear;
};
bool SameColor(Color a, Color b);  // squared difference of all four parts below 1e-10
Color Lerp(Color a, Color b, float t);
Color HsvToRgb(float hue, float saturation, float value);  // hue 0..1; value may pass 1
Color GammaToLinear(Color gamma);
Color LinearToGamma(Color linear);

}  // namespace Engine
