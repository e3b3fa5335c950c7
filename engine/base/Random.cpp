/*
 * Turns a 64-bit counter into random bits, and shapes those into numbers, directions and
 * rotations. The free functions share one stream, so each draw shifts what later callers get.
 * Separate RandomStream objects leave it alone. Results repeat only for the same seed and the same
 * order of draws.
 */
#include "engine/base/Random.h"

#include <chrono>

namespace Engine {

RandomStream::RandomStream(std::uint64_t seed) : state_(seed) {}

std::uint32_t RandomStream::Bits() {
  // SplitMix64: a fixed odd step visits every 64-bit state before repeating, and the lines below
  // scramble a copy.
  std::uint64_t z = (state_ += 0x9E3779B97F4A7C15ull);
  z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
  z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
  return static_cast<std::uint32_t>((z ^ (z >> 31)) >> 32);
}

double RandomStream::Double() {
  // Takes two draws, 27 bits and then 26, for the 53 that a double holds.
  const std::uint64_t high = Bits() >> 5, low = Bits() >> 6;
  return static_cast<double>(high * 67108864ull + low) / 9007199254740992.0;
}

int RandomStream::Below(int n) {
  // Scales by multiplying: with n = 10, bits of 0x80000000 give 5.
  return n <= 0 ? 0 : static_cast<int>((static_cast<std::uint64_t>(Bits()) * static_cast<std::uint32_t>(n)) >> 32);
}

int RandomStream::Between(int low, int pastHigh) {
  // 64 bits, because the distance between two ints can overflow an int.
  const std::int64_t width = static_cast<std::int64_t>(pastHigh) - low;
  if (width <= 0) return low;
  const std::uint64_t share = static_cast<std::uint64_t>(Bits()) * static_cast<std::uint64_t>(width) >> 32;
  return static_cast<int>(low + static_cast<std::int64_t>(share));
}

// Dividing by 2^24 - 1, the largest 24-bit value, makes 1 reachable.
float RandomStream::Value() { return static_cast<float>(Bits() >> 8) / 16777215.0f; }

float RandomStream::Range(float low, float high) { return low + (high - low) * Value(); }

namespace Random {
namespace {
std::optional<std::uint64_t> fixedClock;

std::uint64_t Clock() {
  return static_cast<std::uint64_t>(std::chrono::system_clock::now().time_since_epoch().count());
}

RandomStream& Stream() {
  static RandomStream stream(Clock());
  return stream;
}
}  // namespace

void Seed(std::uint64_t seed) { Stream() = RandomStream(seed); }
// A fixed seed counts up, so successive generators differ yet repeat from run to run.
std::uint64_t ClockSeed() { return fixedClock ? (*fixedClock)++ : Clock(); }
void SetClockSeed(std::uint64_t seed) { fixedClock = seed; }
float Value() { return Stream().Value(); }
float Range(float low, float high) { return Stream().Range(low, high); }
int Range(int low, int pastHigh) { return Stream().Between(low, pastHigh); }
float Jittered(float value, float share) { return share > 0 ? value * (1 + Range(-share, share)) : value; }
int Int() { return static_cast<int>(Stream().Bits()); }

Vec3 OnUnitSphere() {
  // Equal slices of height cover equal areas of a sphere, so a uniform z spreads points evenly.
  const float z = Range(-1.0f, 1.0f), angle = Range(0.0f, 2.0f * Pi), ring = std::sqrt(std::max(0.0f, 1.0f - z * z));
  return {ring * std::cos(angle), ring * std::sin(angle), z};
}

Vec3 InUnitSphere() {
  const Vec3 direction = OnUnitSphere();
  // Volume grows with the cube of the radius; without the root points would crowd the centre.
  return direction * std::cbrt(Value());
}

Vec2 InUnitCircle() {
  const float angle = Range(0.0f, 2.0f * Pi), radius = std::sqrt(Value());
  return {radius * std::cos(angle), radius * std::sin(angle)};
}

Quat Rotation() {
  const float u = Value(), a = Range(0.0f, 2.0f * Pi), b = Range(0.0f, 2.0f * Pi);
  // The squares of p and q sum to 1, so the quaternion has unit length.
  const float p = std::sqrt(1.0f - u), q = std::sqrt(u);
  return Quat(q * std::cos(b), p * std::sin(a), p * std::cos(a), q * std::sin(b));
}
}  // namespace Random

}  // namespace Engine
