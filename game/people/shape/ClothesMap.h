// How far skin and clothes reach round one part of a body, in every direction: ropes are drawn on them, neither in a
// sleeve nor beside it.
#pragma once

#include <array>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ClothesMap {
 public:
  ClothesMap() = default;
  explicit ClothesMap(const std::vector<Vec3>& points);  // of all that is seen of the part, in its bone's space, m

  bool IsEmpty() const { return reach_.empty(); }
  struct Place {
    float above = Infinity;  // m off the clothes; negative inside
    Vec3 out{};              // the shortest way out of them, unit
  };
  Place Find(Vec3 point) const;  // in the bone's space
  Vec3 Center() const { return from_ + along_ * (length_ * 0.5f); }
  float Radius() const { return radius_; }  // m, of a ball round all of it

 private:
  static constexpr int Along = 14, Around = 20;  // cells; both ends are round
  struct Cell {
    float along, around;  // in cells
    float distance;       // m from the line
    Vec3 out;
  };
  Cell Locate(Vec3 point) const;
  float& At(int along, int around) { return reach_[static_cast<std::size_t>(along * Around + around)]; }
  float At(int along, int around) const { return reach_[static_cast<std::size_t>(along * Around + around)]; }
  void FillGaps();

  Vec3 from_{}, along_{0, 1, 0}, side_{1, 0, 0};  // the line in the part's middle
  float length_ = 0, radius_ = 0;
  std::vector<float> reach_;  // m
};

}  // namespace Doduva::Bola
