// Vectors and rotations as text, each number in a format of {fmt}: ".2f" gives (1.50, 2.00).
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include <fmt/format.h>

#include "engine/base/Maths.h"
#include "game/services/Names.h"

namespace Pelko {

class VectorFormatSupport {
 public:
  static std::string ToString(Vec2 v, std::string_view format) { return Join({v.x, v.y}, format); }
  static std::string ToString(Vec3 v, std::string_view format) { return Join({v.x, v.y, v.z}, format); }
  static std::string ToString(Quat q, std::string_view format) { return Join({q.x, q.y, q.z, q.w}, format); }

 private:
  static std::string Join(std::initializer_list<float> numbers, std::string_view format) {
    return fmt::format(fmt::runtime(fmt::format("({{:{}}})", format)), fmt::join(numbers, ", "));
  }
};

}  // namespace Pelko
