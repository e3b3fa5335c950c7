/*
 * Computes the scalar, vector, rotation, box and colour operations behind the header's
 * declarations, without shared mutable state. Short vectors normalize to exactly zero, and the
 * rotation builders test for that to fall back to no turn or another axis. Cosines are clamped
 * before acos, since rounding can carry them past 1 and yield NaN. Rotations are normalized again
 * where products or blends could let their length drift.
 */
#include "engine/base/Maths.h"

#include <algorithm>

namespace Engine {

const Color Color::White{1, 1, 1, 1};
const Color Color::Black{0, 0, 0, 1};
const Color Color::Clear{0, 0, 0, 0};

bool Approximately(float a, float b) {
  // The tolerance grows with the larger number: about 0.001 at 1000. The tiny floor lets two zeros
  // pass the strict comparison.
  return std::abs(b - a) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), std::numeric_limits<float>::denorm_min() * 8.0f);
}

float MoveTowards(float current, float target, float step) {
  if (std::abs(target - current) <= step || step < 0.0f) return target;
  return current + Sign(target - current) * step;
}

// Flooring also brings negatives up: -30 with length 360 becomes 330. The clamp catches rounding
// at the ends.
float Repeat(float value, float length) { return Clamp(value - std::floor(value / length) * length, 0.0f, length); }

float DeltaAngle(float from, float to) {
  // From 350 to 10 the difference -340 repeats to 20; from 10 to 350 it is 340, which becomes -20.
  const float turn = Repeat(to - from, 360.0f);
  return turn > 180.0f ? turn - 360.0f : turn;
}

float MoveTowardsAngle(float current, float target, float step) {
  const float delta = DeltaAngle(current, target);
  if (-step < delta && delta < step) return target;
  // The result isn't wrapped: from 350 towards 10 by 15 it gives 365.
  return MoveTowards(current, current + delta, step);
}

Vec3 Normalize(Vec3 v) {
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : Vec3{};
}

Vec2 Normalize(Vec2 v) {
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : Vec2{};
}

bool SamePoint(Vec3 a, Vec3 b) { return LengthSquared(a - b) < 1e-10f; }

Vec3 MoveTowards(Vec3 current, Vec3 target, float step) {
  const Vec3 way = target - current;
  const float squared = LengthSquared(way);
  // The negative step must be tested by itself, because its square would look like a reach.
  if (squared == 0.0f || step < 0.0f || squared <= step * step) return target;
  return current + way / std::sqrt(squared) * step;
}

Vec3 ClampLength(Vec3 v, float most) {
  const float squared = LengthSquared(v);
  return squared > most * most ? v / std::sqrt(squared) * most : v;
}

Vec3 Project(Vec3 v, Vec3 onto) {
  const float squared = LengthSquared(onto);
  return squared < std::numeric_limits<float>::min() ? Vec3{} : onto * (Dot(v, onto) / squared);
}

Vec3 ProjectOnPlane(Vec3 v, Vec3 normal) { return v - Project(v, normal); }

float Angle(Vec3 a, Vec3 b) {
  const float lengths = std::sqrt(LengthSquared(a) * LengthSquared(b));
  return lengths < 1e-15f ? 0.0f : std::acos(Clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * RadToDeg;
}

// Forward to Right about Up is +90. When the cross product has no part along the axis, the sign is
// positive.
float SignedAngle(Vec3 from, Vec3 to, Vec3 axis) { return Angle(from, to) * Sign(Dot(axis, Cross(from, to))); }

Quat AngleAxis(float degrees, Vec3 axis) {
  const Vec3 unit = Normalize(axis);
  if (unit == Vec3{}) return Quat();
  // A quaternion holds half the angle: 90 degrees about Up is w = y = 0.7071.
  const float half = degrees * DegToRad * 0.5f;
  const Vec3 part = unit * std::sin(half);
  return Quat(std::cos(half), part.x, part.y, part.z);
}

void ToAngleAxis(Quat rotation, float& degrees, Vec3& axis) {
  rotation = glm::normalize(rotation);
  degrees = 2.0f * std::acos(Clamp(rotation.w, -1.0f, 1.0f)) * RadToDeg;
  const Vec3 part{rotation.x, rotation.y, rotation.z};
  const float length = glm::length(part);
  // Without a turn there is no axis to recover, so a unit one is supplied.
  axis = length > 1e-6f ? part / length : Right;
}

Quat Euler(Vec3 degrees) {
  // AngleAxis(y, Up) * AngleAxis(x, Right) * AngleAxis(z, Forward), without all that is 0: animation lives on it.
  const Vec3 half = degrees * DegToRad * 0.5f, s{std::sin(half.x), std::sin(half.y), std::sin(half.z)},
             c{std::cos(half.x), std::cos(half.y), std::cos(half.z)};
  // Yaw times pitch comes first. Roll has only w and z parts, so two products are enough for each
  // component below.
  const float w = c.y * c.x, x = c.y * s.x, y = s.y * c.x, z = -(s.y * s.x);
  return Quat(w * c.z - z * s.z, x * c.z + y * s.z, y * c.z - x * s.z, w * s.z + z * c.z);
}

Vec3 EulerAngles(Quat rotation) {
  // The matrix is Ry·Rx·Rz: its third column is (sin y·cos x, −sin x, cos y·cos x).
  const glm::mat3 m = glm::mat3_cast(glm::normalize(rotation));
  const float sinX = Clamp(-m[2][1], -1.0f, 1.0f);
  float x = std::asin(sinX), y, z;
  // Near ±90 degrees of pitch cos x vanishes, and both atan2 calls would work on rounding noise.
  if (std::abs(sinX) < 0.999999f) {
    y = std::atan2(m[2][0], m[2][2]);
    z = std::atan2(m[0][1], m[1][1]);
  } else {  // looking straight up or down: yaw and roll turn about one axis, and yaw takes it all
    y = std::atan2(-m[0][2], m[0][0]);
    z = 0.0f;
  }
  const auto wrap = [](float radians) {
    const float degrees = radians * RadToDeg;
    const float wrapped = degrees < 0.0f ? degrees + 360.0f : degrees;
    // A tiny negative angle plus 360 rounds to 360 itself, which must become 0.
    return wrapped >= 360.0f ? 0.0f : wrapped;
  };
  return {wrap(x), wrap(y), wrap(z)};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
  const Vec3 z = Normalize(forward);
  if (z == Vec3{}) return Quat();
  const Vec3 x = Normalize(Cross(up, z));
  // Forward lies along up, or up is zero, so no sideways axis exists.
  if (x == Vec3{}) return FromToRotation(Forward, z);
  return glm::normalize(glm::quat_cast(glm::mat3(x, Cross(z, x), z)));
}

Quat FromToRotation(Vec3 from, Vec3 to) {
  const Vec3 a = Normalize(from), b = Normalize(to);
  if (a == Vec3{} || b == Vec3{}) return Quat();
  const float cosine = Dot(a, b);
  // Opposite vectors have no usable cross product. Any perpendicular axis serves; Right gives one
  // unless a itself lies along x.
  if (cosine < -0.999999f) {
    Vec3 axis = Cross(Right, a);
    if (LengthSquared(axis) < 1e-6f) axis = Cross(Up, a);
    return AngleAxis(180.0f, axis);
  }
  const Vec3 axis = Cross(a, b);
  // 1 + cos and the sine-long axis are the half-angle parts times one common factor, which
  // normalizing removes.
  return glm::normalize(Quat(1.0f + cosine, axis.x, axis.y, axis.z));
}

float Angle(Quat a, Quat b) {
  // q and -q are the same rotation, hence the absolute value.
  const float dot = std::min(std::abs(glm::dot(a, b)), 1.0f);
  return dot > 0.999999f ? 0.0f : std::acos(dot) * 2.0f * RadToDeg;
}

Quat Slerp(Quat a, Quat b, float t) { return SlerpUnclamped(a, b, Clamp01(t)); }

Quat SlerpUnclamped(Quat a, Quat b, float t) { return glm::normalize(glm::slerp(a, b, t)); }

Quat RotateTowards(Quat from, Quat to, float degrees) {
  const float angle = Angle(from, to);
  // With 90 degrees between them and 30 allowed, t is 1/3. The test for 0 guards the division when
  // degrees is negative.
  return angle <= degrees || angle == 0 ? to : SlerpUnclamped(from, to, degrees / angle);
}

Vec3 RotateTowards(Vec3 from, Vec3 to, float radians, float lengthChange) {
  const float fromLength = glm::length(from), toLength = glm::length(to);
  // A vector this short has no direction to turn, so it moves in a straight line instead.
  if (fromLength < 1e-5f || toLength < 1e-5f) return MoveTowards(from, to, lengthChange);
  const float angle = Angle(from, to) * DegToRad;
  const float length = MoveTowards(fromLength, toLength, lengthChange);
  if (angle <= radians) return to / toLength * length;
  if (radians <= 0.0f) return from / fromLength * length;
  Vec3 axis = Cross(from, to);
  // Vectors that point opposite ways need a substitute axis. The 0.9 test keeps Right from being
  // nearly parallel to from.
  if (LengthSquared(axis) < 1e-12f) axis = std::abs(from.x) < 0.9f * fromLength ? Cross(Right, from) : Cross(Up, from);
  return AngleAxis(radians * RadToDeg, axis) * (from / fromLength) * length;
}

// A default box is the point at the origin, so growing one keeps the origin inside.
void Bounds::Include(Vec3 point) { *this = FromMinMax(glm::min(Min(), point), glm::max(Max(), point)); }

void Bounds::Include(const Bounds& other) {
  *this = FromMinMax(glm::min(Min(), other.Min()), glm::max(Max(), other.Max()));
}

bool Bounds::Contains(Vec3 point) const { return glm::all(glm::lessThanEqual(glm::abs(point - center), extents)); }

bool Bounds::Overlaps(const Bounds& other) const {
  return glm::all(glm::lessThanEqual(glm::abs(other.center - center), extents + other.extents));
}

Vec3 Bounds::ClosestPoint(Vec3 point) const { return glm::clamp(point, Min(), Max()); }

std::optional<float> Bounds::HitBy(Vec3 from, Vec3 direction) const {
  // Narrows the stretch of ray inside all three pairs of faces. Starting at 0 rules out boxes
  // behind. From z = -5 along +z, a box of half size 1 at the origin is hit at 4; a direction
  // twice as long gives 2.
  float enter = 0.0f, leave = Infinity;
  for (int axis = 0; axis < 3; ++axis) {
    const float low = Min()[axis] - from[axis], high = Max()[axis] - from[axis];
    // A parallel ray never crosses these faces: it misses from outside, and otherwise this axis
    // sets no limit. Dividing could give 0/0.
    if (direction[axis] == 0.0f) {
      if (low > 0.0f || high < 0.0f) return std::nullopt;
      continue;
    }
    const float a = low / direction[axis], b = high / direction[axis];
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  }
  return enter <= leave ? std::optional(enter) : std::nullopt;
}

Bounds Bounds::Moved(const Mat4& by) const {
  const glm::mat3 turn(by);
  // Absolute columns add up how far each half size reaches. Half sizes of 1 turned 45 degrees
  // about y reach 1.414 along x and z.
  const glm::mat3 size(glm::abs(turn[0]), glm::abs(turn[1]), glm::abs(turn[2]));
  return {Vec3(by * Vec4(center, 1.0f)), size * extents};
}

bool SameColor(Color a, Color b) {
  const Vec4 difference = Vec4(a) - Vec4(b);
  return glm::dot(difference, difference) < 1e-10f;
}

Color Lerp(Color a, Color b, float t) { return Color(Vec4(a) + (Vec4(b) - Vec4(a)) * Clamp01(t)); }

Color HsvToRgb(float hue, float saturation, float value) {
  // Hue wraps, so 1.25 equals 0.25. At hue 0 and full saturation the parts are value, 0 and 0:
  // red.
  const float sector = (hue - std::floor(hue)) * 6.0f;
  const auto part = [&](float shift) {
    const float k = std::fmod(shift + sector, 6.0f);
    return value * (1.0f - saturation * Clamp01(std::min(k, 4.0f - k)));
  };
  return {part(5.0f), part(3.0f), part(1.0f)};
}

Color GammaToLinear(Color gamma) {
  // The sRGB curve: straight near black, which also keeps negatives out of pow. 0.5 becomes about
  // 0.214, and alpha passes through.
  const auto part = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
  return {part(gamma.r), part(gamma.g), part(gamma.b), gamma.a};
}

Color LinearToGamma(Color linear) {
  const auto part = [](float v) { return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1.0f / 2.4f) - 0.055f; };
  return {part(linear.r), part(linear.g), part(linear.b), linear.a};
}

}  // namespace Engine
